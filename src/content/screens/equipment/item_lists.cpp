/*
 * Builds the parts that the equipment pages put together: item rows, tabbed lists, the info panel
 * with its actions, and the customising and review views. Nodes are bound to fields of the given
 * tab, and clicks go back to methods of that same tab. Lists and CustomizePanel follow the same
 * path: they add a TabManager, let MakeLists fill the tab's listContents, and place an InfoPanel
 * next to the result. They differ in layout and in which tab they serve.
 */
#include "content/screens/equipment/item_lists.h"

#include "content/screens/menu/menu_shell.h"
#include "game/menu/equipment/item_row.h"

namespace Content::Equipment {

using Item::AttachmentTab;
using Item::CostType;
using Item::ItemRow;
using Item::ItemTab;
using Item::StageTab;
using Kestrum::UI::TabManager;

namespace {

constexpr float InfoWidth = 312;
constexpr float ListWidth = 440;

// The text is a reference to the caller's field, which Bind fills, so the row can set the price
// later.
Ui::Node PriceLabel(const char* icon, Color color, Ref<Ui::Text>& text) {
    return IconLabel(icon).Tint(color).Bind(text);
}

/// The buttons and notices for what can be done with the chosen item. Only some of them show at a time.
Ui::Node Choices(const Ref<ItemTab>& tab) {
    // A reference, not a copy: the bindings below have to reach the tab's own panel.
    Item::ItemInfoPanel& panel = tab->itemInfoPanel;
    // Both buttons call BuyItemOnClick and differ in the cost type they pass. The "0" is a
    // placeholder in the text that is bound along with the button. A minimum width of 0 with Grow
    // lets the two share the line, however long the prices are.
    const Ui::Node prices = Row(Button(Raw("0"), SoftCoinIcon)
                                    .Named("Buy with coins")
                                    .Sound(SoundType::Positive)
                                    .Bind(panel.zizazurCButton, panel.zizazurCText)
                                    .OnClick(tab, &ItemTab::BuyItemOnClick, CostType::VavuzizOdaz)
                                    .MinWidth(0)
                                    .Grow(),
                                Button(Raw("0"), PremiumCoinIcon)
                                    .Named("Buy with premium coins")
                                    .Sound(SoundType::Positive)
                                    .Bind(panel.morvaskCButton, panel.morvaskCText)
                                    .OnClick(tab, &ItemTab::BuyItemOnClick, CostType::MorvaskCoin)
                                    .MinWidth(0)
                                    .Grow());
    const Ui::Node condition =
        Column({.gap = Theme::Gap, .justify = Align::Center}, Value().Wrapped().Bind(panel.conditionText),
               Column(Bar().Bind(panel.totalKillRequiredBar)));
    const Ui::Node lock =
        Row(Icon("lock").Tint(Theme::Accent), condition.Grow(), PictureBox().Size(40).Bind(panel.unlockLevelImage));
    // This row is not bound itself, unlike the prices and the lock. The tab switches its two
    // buttons one by one, so an item that can't be customised can leave the whole line to
    // "unequip".
    const Ui::Node equipped = Row(Button("unequip")
                                      .Sound(SoundType::Negative)
                                      .Bind(panel.unequipButton)
                                      .OnClick(tab, &ItemTab::UnEquipItemOnClick)
                                      .MinWidth(0)
                                      .Grow(),
                                  Button("customize")
                                      .Sound(SoundType::Positive)
                                      .Bind(panel.customizeButton)
                                      .OnClick(tab, &ItemTab::CustomizeOnClick)
                                      .MinWidth(0)
                                      .Grow());
    // The alternatives lie in one place, and the tab shows those that fit the item. The minimum
    // height keeps the panel from shrinking when none of them is visible, for example between two
    // states.
    return Stack(lock.Bind(panel.conditions), prices.Bind(panel.moneyPanel),
                 Button("equip")
                     .Primary()
                     .Sound(SoundType::Positive)
                     .Bind(panel.equipButton)
                     .OnClick(tab, &ItemTab::EquipItemOnClick),
                 equipped,
                 Row(Icon("check-circle").Tint(Theme::Positive), Label("equipped").Strong()).Bind(panel.equippedNotice),
                 Spinner().Anchor(At::Center).Bind(panel.loadingIcon))
        .MinHeight(Theme::ControlHeight);
}

/// The details of the chosen item: its kind, rarity, name and stats, and what can be done with it.
Ui::Node InfoPanel(const Ref<ItemTab>& tab, const Arrangement& arrangement, float nameHeight, const Ui::Node& details) {
    // The panel starts hidden, since nothing is chosen at first. The name has a fixed height, so
    // the details below stay in place whether it takes one line or two.
    Item::ItemInfoPanel& panel = tab->itemInfoPanel;
    return Panel(arrangement,
                 Row(Icon("target").Bind(panel.itemClassImage), Value().Muted().Grow().Bind(panel.itemClass),
                     Value().Strong().Bind(panel.itemInfo)),
                 Value().Heading().Height(nameHeight).Bind(panel.itemName), details, Choices(tab))
        .Named("Item info")
        .Hidden()
        .Bind(panel.panelMain);
}

// Bar and pages are returned separately, because Lists puts the bar across the info panel and the
// pages, while CustomizePanel puts it over the pages alone.
struct TabbedLists {
    Ui::Node bar;
    Ui::Node pages;
};

// Makes one page and one tab button for each list. The manager must exist by now, as the buttons
// are created with it.
TabbedLists MakeLists(const Ref<ItemTab>& tab, const Ref<TabManager>& manager, const std::vector<ItemList>& lists) {
    const Ui::Node bar = Row({.gap = 0}).Named("Tab bar").Background(Theme::Panel).Border(Theme::Line).Blocking();
    const Ui::Node pages = Stack().Named("Pages").Width(ListWidth);
    for (const ItemList& list : lists) {
        const Ui::Node page = Column({.gap = Theme::Gap});
        // A tab with a picture shows no words, so the page repeats them as a heading. Tabs with
        // words need none.
        if (list.picture) {
            page.Children(Panel({.padding = Ui::Edges(Theme::WideGap, Theme::Gap)}, Label(list.words).Strong()));
        }
        // Adds a slot to listContents for each list, in the order of the lists. The tab can
        // therefore find a list's content by its position, and reordering the lists reorders the
        // slots.
        page.Children(ScrollList().BindContent(tab->listContents.emplace_back()).Grow());
        bar.Children(TabButton(manager, {list.name, list.words, page, list.icon, list.picture}).Grow());
        pages.Children(page);
    }
    return {bar, pages};
}

}  // namespace

Template ItemRowTemplate(float pictureWidth, SoundType sound) {
    // Captures by value, because the template keeps the function after ItemRowTemplate has
    // returned and its parameters are gone.
    return NodeTemplate("Item", [=](const Ui::Node& root) {
        constexpr float IconHeight = 64;
        constexpr Color PaleGround = Color::Hex(0x5E6C79);  ///< Black items stand out from it.
        constexpr float StateWidth = 104;
        const Ref<ItemRow> row = root.Add<ItemRow>();
        const Ui::Node name = Column({.gap = 2}, Value().Strong().Height(44).Bind(row->itemName),
                                     Value().FontSize(Theme::SmallText).Bind(row->rarity));
        const Ui::Node look =
            Row({.gap = Theme::Gap},
                Stack(Block(PaleGround).FadeTo(Theme::Line).Radius(Theme::Radius), PictureBox().Bind(row->itemIcon))
                    .Size(pictureWidth, IconHeight),
                name.Grow().Bind(row->words));
        // Holds a label for every state a row can have: equipped with a number, owned, locked, or
        // for sale in either currency. ItemRow has a binding for each and picks what applies. The
        // fixed width given below keeps the names of all rows equally wide.
        const Ui::Node state =
            Column({.gap = 0, .justify = Align::Center},
                   IconLabel("check-circle")
                       .Named("Equipped")
                       .Tint(Theme::Positive)
                       .Bind(row->usingItemIcon, row->usingItemNumber),
                   Icon("check").Named("Owned").Muted().Bind(row->ownedIcon), IconLabel("lock").Bind(row->condition),
                   PriceLabel(SoftCoinIcon, Theme::Positive, row->softPrice),
                   PriceLabel(PremiumCoinIcon, Theme::Accent, row->premiumPrice));
        // The whole row is the click target, so sound and click belong to the root. The dot floats
        // over the corner without taking space, and the highlight comes last so that it lies over
        // the rest.
        root.Sound(sound)
            .OnClick(row, &ItemRow::OnClick)
            .Children(ListRow({.gap = Theme::Gap, .padding = Ui::Edges(Theme::WideGap, Theme::Gap)})
                          .Children(Block(Theme::Muted).Width(4).Height(IconHeight).Bind(row->rarityColor), look.Grow(),
                                    state.Width(StateWidth)),
                      Dot(12, Theme::Accent).Anchor(At::TopRight, Vec2(6)).Floating().Bind(row->NewIndactor),
                      Highlight().Bind(row->highlight));
    });
}

Ui::Node Lists(const Ref<ItemTab>& tab, Ref<TabManager>& manager, const std::vector<ItemList>& lists,
               const Ui::Node& details) {
    constexpr float NameHeight = 56;
    const Ui::Node root = Column({.gap = Theme::Gap});
    // Writes to the caller's reference before MakeLists runs, because the tab buttons need the
    // manager. Callers pass a field of their own tab here, which differs between pages.
    manager = root.Add<TabManager>();
    const TabbedLists made = MakeLists(tab, manager, lists);
    const Ui::Node chosen =
        InfoPanel(tab, {.gap = Theme::WideGap}, NameHeight, details).Width(InfoWidth).Anchor(At::TopLeft);
    // The outer Stack keeps 312 free even while the chosen item's panel is hidden, so the lists
    // don't jump sideways at the first choice. The panel inside is anchored to the top left and
    // keeps its own height.
    const Ui::Node info = Stack(chosen).Width(InfoWidth);
    return root.Children(made.bar, Row({.gap = Theme::Gap, .align = Align::Stretch}, info, made.pages).Grow())
        .Width(InfoWidth + Theme::Gap + ListWidth)
        .Dock(Side::Right)
        .Margin({0, Theme::WideGap, Theme::Margin, Theme::WideGap});
}

Ui::Node CustomizePanel(const Ref<AttachmentTab>& tab, const std::vector<ItemList>& lists, const Ui::Node& figures) {
    constexpr float NameHeight = 32;
    constexpr float BelowStageWidth = 784;
    const Arrangement compact{.gap = Theme::Gap, .padding = Ui::Edges(Theme::WideGap)};
    const Ui::Node root = Stack();
    tab->tabManager = root.Add<TabManager>();
    const TabbedLists made = MakeLists(tab, tab->tabManager, lists);
    const Ui::Node parent = Panel(compact, Value().Heading().Height(NameHeight).Bind(tab->parentName), figures);
    // The customised item takes half of 784, which is 392, and the attachment's panel grows into
    // the other 392 less the gap. Aligned to the end, both stand on the same bottom line.
    const Ui::Node belowStage = Row({.gap = Theme::Gap, .align = Align::End}, parent.Width(BelowStageWidth / 2),
                                    InfoPanel(tab, compact, NameHeight, Spacer()).Grow());
    return root
        .Children(belowStage.Width(BelowStageWidth).Anchor(At::BottomLeft, {Theme::Margin, Theme::WideGap}),
                  Column({.gap = Theme::Gap}, made.bar, made.pages.Grow())
                      .Width(ListWidth)
                      .Dock(Side::Right)
                      .Margin({0, Theme::WideGap, Theme::Margin, Theme::WideGap}))
        .Bind(tab->customizePanel);
}

// Uses the tab's p_ fields, not those of itemInfoPanel, so the texts of the review and of the
// lists are set independently.
Ui::Node ReviewPanel(const Ref<StageTab>& tab) {
    return Stack(Panel({.gap = Theme::Gap},
                       Row(Value().Muted().Grow().Bind(tab->p_itemInfo), Value().Strong().Bind(tab->p_itemRarity)),
                       Value().Title().Height(40).Bind(tab->p_itemName))
                     .Width(InfoWidth)
                     .Anchor(At::Right, {Theme::Margin, 0}))
        .Bind(tab->reviewPanel);
}

Ui::Node ReviewButton(const Ref<StageTab>& tab) {
    // Counted from the bottom: the space below the main tab bar, 64 for the bar, and the same
    // space again above it.
    constexpr float AboveTabBar = Theme::WideGap + 64 + Theme::WideGap;
    return Button("review", "eye")
        .OnClick(tab, &StageTab::ReviewOnClick)
        .Anchor(At::BottomLeft, {Theme::Margin, AboveTabBar});
}

}  // namespace Content::Equipment
