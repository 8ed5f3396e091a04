#include "content/screens/menu/equipment.h"

#include "content/photographs/item_icons.h"
#include "game/menu/equipment/equipment_header.h"
#include "game/menu/equipment/item_row.h"
#include "game/menu/equipment/soldier_item_manager.h"
#include "game/services/input/touchpad.h"

namespace Content {

using namespace Kestrum::Morvask2;
using GameManagement::MainManager;
using Item::CostType;
using Item::ItemRow;
using Item::SoldierItemManager;

namespace {

constexpr float InfoWidth = 312;
constexpr float ListWidth = 440;

Ui::Node PriceLabel(const char* icon, Color color, Ref<Ui::Text>& text) {
    return IconLabel(icon).Tint(color).Bind(text);
}

Template ItemRowTemplate() {
    return NodeTemplate("Item", [](const Ui::Node& root) {
        constexpr float IconSize = 64;
        constexpr float StateWidth = 92;
        const Ref<ItemRow> row = root.Add<ItemRow>();
        const Ui::Node name =
            Column({.gap = 2}, Value().Strong().Height(44).Bind(row->itemName), Value().Caption().Bind(row->rarity));
        const Ui::Node look =
            Row({.gap = Theme::WideGap}, PictureBox().Size(IconSize).Bind(row->itemIcon), name.Grow());
        const Ui::Node state = Column(
            {.gap = 0, .justify = Align::Center},
            Icon("check-circle").Named("Equipped").Tint(Theme::Positive).Bind(row->usingItemIcon),
            Icon("check").Named("Owned").Muted().Bind(row->ownedIcon), IconLabel("lock").Bind(row->requiredLevel),
            PriceLabel(SoftCoinIcon, Theme::Positive, row->softPrice),
            PriceLabel(PremiumCoinIcon, Theme::Accent, row->premiumPrice));
        root.Sound(SoundType::SoldierItem)
            .OnClick(row, &ItemRow::OnClick)
            .Children(ListRow({.gap = Theme::Gap, .padding = Ui::Edges(Theme::WideGap, Theme::Gap)})
                          .Children(Block(Theme::Muted).Width(4).Height(IconSize).Bind(row->rarityColor),
                                    look.Grow().Bind(row->look), state.Width(StateWidth)),
                      Dot(12, Theme::Accent).Anchor(At::TopRight, Vec2(6)).Floating().Bind(row->NewIndactor),
                      Highlight().Bind(row->highlight));
    });
}

Ui::Node Measure(const Words& words, Color color, Ref<Ui::Image>& bar) {
    return Column({.gap = 4}, Label(words).Caption(), Bar(0, color).Bind(bar));
}

Ui::Node InfoPanel(const Ref<SoldierItemManager>& gear) {
    Item::ItemInfoPanel& panel = gear->itemInfoPanel;
    const Ui::Node prices = Column(Button(Raw("0"), SoftCoinIcon)
                                       .Named("Buy with coins")
                                       .Bind(panel.zizazurCButton, panel.zizazurCText)
                                       .OnClick(gear, &SoldierItemManager::BuyItemOnClick, CostType::VavuzizOdaz),
                                   Button(Raw("0"), PremiumCoinIcon)
                                       .Named("Buy with premium coins")
                                       .Bind(panel.morvaskCButton, panel.morvaskCText)
                                       .OnClick(gear, &SoldierItemManager::BuyItemOnClick, CostType::MorvaskCoin));
    const Ui::Node lock =
        Row({.gap = Theme::Gap}, Icon("lock").Tint(Theme::Accent), Value().Wrapped().Grow().Bind(panel.conditionText));
    // Only one of these shows at a time.
    const Ui::Node choices =
        Stack(lock.Bind(panel.conditions), prices.Bind(panel.moneyPanel),
              Button("equip").Primary().Bind(panel.equipButton).OnClick(gear, &SoldierItemManager::EquipItemOnClick),
              Button("unequip")
                  .Sound(SoundType::Negative)
                  .Bind(panel.unequipButton)
                  .OnClick(gear, &SoldierItemManager::UnEquipItemOnClick),
              Spinner().Anchor(At::Center).Bind(panel.loadingIcon))
            .MinHeight(Theme::ControlHeight);
    return Panel({.gap = Theme::WideGap},
                 Row(Icon("account").Bind(panel.itemClassImage), Value().Muted().Grow().Bind(panel.itemClass),
                     Value().Strong().Bind(panel.itemInfo)),
                 Value().Heading().Height(56).Bind(panel.itemName),
                 Measure("protection", Theme::Positive, gear->ballisticSlider),
                 Measure("ammoLoad", Theme::Friend, gear->ammoLoadSlider),
                 Measure("itemWeight", Theme::Muted, gear->weightSlider), choices)
        .Named("Item info")
        .Width(InfoWidth)
        .Anchor(At::TopLeft)
        .Hidden()
        .Bind(panel.panelMain);
}

Ui::Node GearLists(const Ref<SoldierItemManager>& gear) {
    std::vector<Tab> tabs;
    for (const char* kind : {"Suit", "Helmet", "Vest", "Backpack", "Extra"}) {
        tabs.push_back({kind, kind, Column(ScrollList().BindContent(gear->listContents.emplace_back()))});
    }
    const Ui::Node root = Column({.gap = Theme::Gap});
    gear->combatTabManager = root.Add<Kestrum::UI::TabManager>();
    const Ui::Node bar = Row({.gap = 0}).Named("Tab bar").Background(Theme::Panel).Border(Theme::Line).Blocking();
    const Ui::Node pages = Stack().Named("Pages").Width(ListWidth);
    for (const Tab& tab : tabs) {
        bar.Children(TabButton(gear->combatTabManager, tab).Grow());
        pages.Children(tab.page);
    }
    return root.Children(
        bar, Row({.gap = Theme::Gap, .align = Align::Stretch}, Stack(InfoPanel(gear)).Width(InfoWidth), pages).Grow());
}

}  // namespace

void BuildEquipment(const MenuShell& shell) {
    const auto header = shell.AddManager<Item::EquipmentHeader>("Equipment Manager");
    const auto gear = shell.AddManager<SoldierItemManager>("Equipment Manager");
    header->mainManager = shell.menu;
    header->soldierItemManager = gear;
    gear->mainManager = shell.menu;
    gear->rowTemplate = ItemRowTemplate();
    gear->iconOf = [](int itemId) {
        const TextureRef icon = GearIcon(itemId);
        return icon ? Ui::Picture::Of(icon) : Ui::Picture::Icon("block-helper");
    };

    using namespace Kestrum::InputSystem;
    const Ui::Node pad = Stack().Named("Equipment turntable");
    shell.menu->GetEntity().Get<UITouchInput>()->touchpads.push_back(pad.Add<Touchpad>());
    const Ui::Node title = TitleBar(BackButton().OnClick(header, &Item::EquipmentHeader::OnClickBackButton), "soldier")
                               .Shadowed()
                               .Width(400)
                               .Anchor(At::TopLeft, Vec2(Theme::Margin));
    const Ui::Node lists = GearLists(gear)
                               .Width(InfoWidth + Theme::Gap + ListWidth)
                               .Dock(Side::Right)
                               .Margin({0, Theme::WideGap, Theme::Margin, Theme::WideGap});
    shell.AddPanel(Stack(pad, title, lists), {.panelName = Item::EquipmentHeader::PanelName,
                                              .scene = GameManagement::MenuScene::Lobby,
                                              .prepare = [header] { header->Start(header->GetItemDataAndOpenUI()); }});
    shell.entries.Children(
        MenuButton("equipment", "shield")
            .OnClick(shell.menu, &MainManager::OpenPanel, std::string(Item::EquipmentHeader::PanelName)));
}

}  // namespace Content
