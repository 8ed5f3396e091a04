/*
 * Builds the equipment panel with its three tabs: the soldier's gear, weapons with their
 * attachments, and land vehicles. BuildEquipment makes the managers first; each tab's builder then
 * gives its manager a row template and an icon lookup, and binds the lists, the item panel and the
 * figures to its fields. Lists, InfoPanel and Choices work through the shared ItemTab type, so
 * buying, equipping and customising are wired once for the three kinds of item and for
 * attachments. The managers get the clicks and decide which of the stacked nodes show.
 */
#include "content/screens/menu/equipment.h"

#include "content/models/weapons/weapon_model.h"
#include "content/photographs/item_icons.h"
#include "content/screens/menu/vehicle_stage.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/menu/equipment/equipment_header.h"
#include "game/menu/equipment/item_row.h"
#include "game/menu/equipment/soldier_item_manager.h"
#include "game/menu/equipment/vehicle_item_manager.h"
#include "game/menu/equipment/weapon_attachment_manager.h"
#include "game/menu/equipment/weapon_item_manager.h"
#include "game/menu/stage/all_weapon_menu_manager.h"
#include "game/menu/stage/menu_camera.h"
#include "game/services/input/touchpad.h"

namespace Content {

using namespace Kestrum::Morvask2;
using GameManagement::MainManager;
using Item::AttachmentTab;
using Item::CostType;
using Item::ItemRow;
using Item::ItemTab;
using Item::SoldierItemManager;
using Item::StageTab;
using Item::VehicleItemManager;
using Item::WeaponAttachmentManager;
using Item::WeaponItemManager;
using Kestrum::UI::StatsBarType;
using Kestrum::UI::TabManager;

namespace {

// Lists places these two side by side, 312 + 440 = 752 plus one gap, and its tab bar spans the
// whole of that.
constexpr float InfoWidth = 312;
constexpr float ListWidth = 440;
constexpr float LeftWidth = 456;  ///< What stands over the stage, left of the lists.

Ui::Node PriceLabel(const char* icon, Color color, Ref<Ui::Text>& text) {
    return IconLabel(icon).Tint(color).Bind(text);
}

Template ItemRowTemplate(float iconWidth, SoundType sound) {
    // Captures by value, because the template is run after this function has returned and its
    // parameters are gone. The icon's width is 64 for gear and 112 for weapons, attachments and
    // vehicles, while its height stays 64.
    return NodeTemplate("Item", [=](const Ui::Node& root) {
        constexpr float IconHeight = 64;
        constexpr float StateWidth = 92;
        const Ref<ItemRow> row = root.Add<ItemRow>();
        const Ui::Node name =
            Column({.gap = 2}, Value().Strong().Height(44).Bind(row->itemName), Value().Caption().Bind(row->rarity));
        const Ui::Node look =
            Row({.gap = Theme::WideGap}, PictureBox().Size(iconWidth, IconHeight).Bind(row->itemIcon), name.Grow());
        // These markers are alternatives, but none is hidden here: each has its own field in
        // ItemRow, which has to switch off those that don't apply. The column's fixed width keeps
        // names aligned from row to row.
        const Ui::Node state =
            Column({.gap = 0, .justify = Align::Center},
                   IconLabel("check-circle")
                       .Named("Equipped")
                       .Tint(Theme::Positive)
                       .Bind(row->usingItemIcon, row->usingItemNumber),
                   Icon("check").Named("Owned").Muted().Bind(row->ownedIcon), IconLabel("lock").Bind(row->condition),
                   PriceLabel(SoftCoinIcon, Theme::Positive, row->softPrice),
                   PriceLabel(PremiumCoinIcon, Theme::Accent, row->premiumPrice));
        root.Sound(sound)
            .OnClick(row, &ItemRow::OnClick)
            .Children(ListRow({.gap = Theme::Gap, .padding = Ui::Edges(Theme::WideGap, Theme::Gap)})
                          .Children(Block(Theme::Muted).Width(4).Height(IconHeight).Bind(row->rarityColor),
                                    look.Grow().Bind(row->look), state.Width(StateWidth)),
                      Dot(12, Theme::Accent).Anchor(At::TopRight, Vec2(6)).Floating().Bind(row->NewIndactor),
                      Highlight().Bind(row->highlight));
    });
}

/// What can be done with the chosen item, and so only some of these at a time.
Ui::Node Choices(const Ref<ItemTab>& tab) {
    Item::ItemInfoPanel& panel = tab->itemInfoPanel;
    // The cost type must agree with the icon on the button: VavuzizOdaz goes with the soft coin,
    // MorvaskCoin with the premium one. The 0 is only a first text, to be replaced through the
    // bound text field.
    const Ui::Node prices = Row(Button(Raw("0"), SoftCoinIcon)
                                    .Named("Buy with coins")
                                    .Bind(panel.zizazurCButton, panel.zizazurCText)
                                    .OnClick(tab, &ItemTab::BuyItemOnClick, CostType::VavuzizOdaz)
                                    .MinWidth(0)
                                    .Grow(),
                                Button(Raw("0"), PremiumCoinIcon)
                                    .Named("Buy with premium coins")
                                    .Bind(panel.morvaskCButton, panel.morvaskCText)
                                    .OnClick(tab, &ItemTab::BuyItemOnClick, CostType::MorvaskCoin)
                                    .MinWidth(0)
                                    .Grow());
    const Ui::Node condition =
        Column({.gap = Theme::Gap, .justify = Align::Center}, Value().Wrapped().Bind(panel.conditionText),
               Column(Bar().Bind(panel.totalKillRequiredBar)));
    const Ui::Node lock =
        Row(Icon("lock").Tint(Theme::Accent), condition.Grow(), PictureBox().Size(40).Bind(panel.unlockLevelImage));
    // Unlike the lock and the prices, this row is not bound as a whole. Its two buttons are bound
    // one by one, so an item that can't be customised can still offer to be taken off.
    const Ui::Node equipped = Row(
        Button("unequip")
            .Sound(SoundType::Negative)
            .Bind(panel.unequipButton)
            .OnClick(tab, &ItemTab::UnEquipItemOnClick)
            .MinWidth(0)
            .Grow(),
        Button("customize").Bind(panel.customizeButton).OnClick(tab, &ItemTab::CustomizeOnClick).MinWidth(0).Grow());
    // The choices lie in one place, and the minimum height keeps that place open when none of them
    // shows, so the panel doesn't jump.
    return Stack(lock.Bind(panel.conditions), prices.Bind(panel.moneyPanel),
                 Button("equip").Primary().Bind(panel.equipButton).OnClick(tab, &ItemTab::EquipItemOnClick), equipped,
                 Spinner().Anchor(At::Center).Bind(panel.loadingIcon))
        .MinHeight(Theme::ControlHeight);
}

/// The chosen item: of what kind and how rare it is, its name, its details, and what can be done with it.
Ui::Node InfoPanel(const Ref<ItemTab>& tab, const Arrangement& arrangement, float nameHeight, const Ui::Node& details) {
    Item::ItemInfoPanel& panel = tab->itemInfoPanel;
    // Starts hidden, as no item is chosen yet. The name has a fixed height, so the details below
    // it stay at one level for short and long names.
    return Panel(arrangement,
                 Row(Icon("target").Bind(panel.itemClassImage), Value().Muted().Grow().Bind(panel.itemClass),
                     Value().Strong().Bind(panel.itemInfo)),
                 Value().Heading().Height(nameHeight).Bind(panel.itemName), details, Choices(tab))
        .Named("Item info")
        .Hidden()
        .Bind(panel.panelMain);
}

// The name is held as a pointer and not copied, so its text must outlive the list, as string
// literals do.
struct ItemList {
    const char* name;
    Words words;
    const char* icon = "";
};

// Bar and pages are returned apart because Lists stretches the bar over the item panel too, while
// CustomizePanel sets it above the pages alone.
struct TabbedLists {
    Ui::Node bar;
    Ui::Node pages;
};

// The manager must already be set, since the tab buttons are made with it. Pages, buttons and
// listContents grow in the order of the lists, so that order ties a list to its content.
TabbedLists MakeLists(const Ref<ItemTab>& tab, const Ref<TabManager>& manager, const std::vector<ItemList>& lists) {
    const Ui::Node bar = Row({.gap = 0}).Named("Tab bar").Background(Theme::Panel).Border(Theme::Line).Blocking();
    const Ui::Node pages = Stack().Named("Pages").Width(ListWidth);
    for (const ItemList& list : lists) {
        // The new, empty entry is bound at once. If listContents starts empty, list n gets entry
        // n: for gear, Suit gets 0 and Extra gets 4.
        const Ui::Node page = Column(ScrollList().BindContent(tab->listContents.emplace_back()));
        bar.Children(TabButton(manager, {list.name, list.words, page, list.icon}).Grow());
        pages.Children(page);
    }
    return {bar, pages};
}

/// The tabs of the lists, the lists at the right, and the chosen item beside them.
Ui::Node Lists(const Ref<ItemTab>& tab, Ref<TabManager>& manager, const std::vector<ItemList>& lists,
               const Ui::Node& details) {
    constexpr float NameHeight = 56;
    const Ui::Node root = Column({.gap = Theme::Gap});
    // Sets the component's own field through the reference, before MakeLists reads it.
    manager = root.Add<TabManager>();
    const TabbedLists made = MakeLists(tab, manager, lists);
    const Ui::Node chosen =
        InfoPanel(tab, {.gap = Theme::WideGap}, NameHeight, details).Width(InfoWidth).Anchor(At::TopLeft);
    // The row stretches this stack to its full height, while the panel, anchored inside, needs
    // only its own. The stack also holds the width of 312 while the panel is hidden, so the lists
    // don't move.
    const Ui::Node info = Stack(chosen).Width(InfoWidth);
    return root.Children(made.bar, Row({.gap = Theme::Gap, .align = Align::Stretch}, info, made.pages).Grow())
        .Width(InfoWidth + Theme::Gap + ListWidth)
        .Dock(Side::Right)
        .Margin({0, Theme::WideGap, Theme::Margin, Theme::WideGap});
}

// ---- The other views of a tab with a stage

/// The lists of attachments at the right, and below the stage what is customised and the chosen attachment.
Ui::Node CustomizePanel(const Ref<AttachmentTab>& tab, const std::vector<ItemList>& lists, const Ui::Node& figures) {
    constexpr float NameHeight = 32;
    constexpr float BelowStageWidth = 784;
    const Arrangement compact{.gap = Theme::Gap, .padding = Ui::Edges(Theme::WideGap)};
    const Ui::Node root = Stack();
    tab->tabManager = root.Add<TabManager>();
    const TabbedLists made = MakeLists(tab, tab->tabManager, lists);
    const Ui::Node parent = Panel(compact, Value().Heading().Height(NameHeight).Bind(tab->parentName), figures);
    // The left panel takes half of 784, that is 392, and the item panel grows into the other 392
    // less the gap. A spacer stands in for the details and pushes the choices to the bottom.
    const Ui::Node belowStage = Row({.gap = Theme::Gap, .align = Align::Stretch}, parent.Width(BelowStageWidth / 2),
                                    InfoPanel(tab, compact, NameHeight, Spacer()).Grow());
    return root
        .Children(belowStage.Width(BelowStageWidth).Anchor(At::BottomLeft, {Theme::Margin, Theme::WideGap}),
                  Column({.gap = Theme::Gap}, made.bar, made.pages.Grow())
                      .Width(ListWidth)
                      .Dock(Side::Right)
                      .Margin({0, Theme::WideGap, Theme::Margin, Theme::WideGap}))
        .Bind(tab->customizePanel);
}

/// Only what the item is, beside it.
Ui::Node ReviewPanel(const Ref<StageTab>& tab) {
    // Has text fields of its own, apart from those of itemInfoPanel, so both panels have to be
    // filled.
    return Stack(Panel({.gap = Theme::Gap},
                       Row(Value().Muted().Grow().Bind(tab->p_itemInfo), Value().Strong().Bind(tab->p_itemRarity)),
                       Value().Title().Height(40).Bind(tab->p_itemName))
                     .Width(InfoWidth)
                     .Anchor(At::Right, {Theme::Margin, 0}))
        .Bind(tab->reviewPanel);
}

Ui::Node ReviewButton(const Ref<StageTab>& tab) {
    // Counts up from the bottom: the tab bar's own distance, set in BuildEquipment, then 64 to
    // clear the bar, then a gap. If the bar moves or grows, this has to follow.
    constexpr float AboveTabBar = Theme::WideGap + 64 + Theme::WideGap;
    return Button("review", "eye")
        .OnClick(tab, &StageTab::ReviewOnClick)
        .Anchor(At::BottomLeft, {Theme::Margin, AboveTabBar});
}

// ---- The soldier's gear

Ui::Node SoldierTab(const Ref<SoldierItemManager>& gear) {
    gear->rowTemplate = ItemRowTemplate(64, SoundType::SoldierItem);
    // An item without a picture gets a sign instead, so its row is never left without one.
    gear->iconOf = [](int itemId) {
        const TextureRef icon = GearIcon(itemId);
        return icon ? Ui::Picture::Of(icon) : Ui::Picture::Icon("block-helper");
    };
    const auto measure = [](const Words& words, Color color, Ref<Ui::Image>& bar) {
        return Column({.gap = 4}, Label(words).Caption(), Bar(0, color).Bind(bar));
    };
    const Ui::Node details =
        Column({.gap = Theme::WideGap}, measure("protection", Theme::Positive, gear->ballisticSlider),
               measure("ammoLoad", Theme::Friend, gear->ammoLoadSlider),
               measure("itemWeight", Theme::Muted, gear->weightSlider));
    // Lists returns a node docked to the right, which needs a parent to dock in; the stack is that
    // parent and serves as the tab's page.
    return Stack(
        Lists(gear, gear->combatTabManager,
              {{"Suit", "Suit"}, {"Helmet", "Helmet"}, {"Vest", "Vest"}, {"Backpack", "Backpack"}, {"Extra", "Extra"}},
              details));
}

// ---- Weapons

/// Every weapon, turning about its middle at the height of the eyes.
Template WeaponDisplay() {
    return {"Weapon display", [](Entity& root) {
                // The root is what turns, and the weapons hang from it moved back by 0.14. A point
                // 0.14 ahead of the grip thus lands at 0.14 - 0.14 = 0, on the axis, and the
                // weapon turns about its middle instead of swinging round the grip.
                constexpr float FromGripToMiddle = 0.14f;
                root.SetLocalPose({-0.15f, 1.32f, 0}, Euler(0, 112, 0));
                root.Add<Menu::MenuCamera>().rotateObject = root;
                BuildWeaponSet(root.AddChild("Weapons").SetLocalPosition({0, 0, -FromGripToMiddle}));
            }};
}

Ui::Node SlotSelector(const Ref<WeaponItemManager>& weapons) {
    const Ui::Node slots = Row({.gap = Theme::Gap});
    // The slot's value does three jobs: it finds the entry in weaponSelection, goes to the click
    // handler, and plus one gives the number shown, so 0 would read as 1. Entries for both slots
    // must exist before the page is built.
    for (const int slot : {WeaponItemManager::Primary, WeaponItemManager::Secondary}) {
        Item::WeaponSelectionTab& tab = weapons->weaponSelection.at(slot);
        // Made for both slots with the second weapon's rank; the bound Locked field decides
        // whether it shows.
        const Ui::Node lock = Row({.gap = Theme::Gap, .justify = Align::Center}, Icon("lock").Muted(),
                                  Label("levelShort"), Value(std::to_string(Item::SecondWeaponRank)).Strong());
        const Ui::Node card = Column({.gap = 4, .padding = Theme::Gap}, PictureBox().Height(56).Bind(tab.WeaponImage),
                                     Value().Strong().Centered().Height(24).Bind(tab.WeaponName));
        slots.Children(Stack(card, lock.Bind(tab.Locked),
                             Value(std::to_string(slot + 1)).Caption().Floating().Margin({Theme::Gap, 4, 0, 0}),
                             Highlight().Bind(tab.Highlight))
                           .Named("Slot " + std::to_string(slot + 1))
                           .Background(Theme::Panel)
                           .Border(Theme::Line)
                           .Height(104)
                           .Grow()
                           .Sound(SoundType::SubTab)
                           .OnClick(weapons, &WeaponItemManager::ChangeWeaponSelectorTab, slot));
    }
    return slots.Width(LeftWidth).Anchor(At::TopLeft, {Theme::Margin, Theme::Margin + Theme::ControlHeight + 16});
}

/// A name over a bar.
Ui::Node Measure(const Words& words, StatsBarType type, Ref<Kestrum::UI::StatsBarUI>& field) {
    return Column({.gap = 4}, Label(words).Caption(), StatsBar(type).Bind(field));
}

Ui::Node AttachmentsPanel(const Ref<WeaponAttachmentManager>& attachments) {
    attachments->rowTemplate = ItemRowTemplate(112, SoundType::WeaponItem);
    // An attachment's picture depends on the weapon it is for. CustomizedParent is therefore asked
    // at each call, not once here, and the reference is captured by value because the function
    // outlives this one.
    attachments->iconOf = [attachments](int itemId) {
        const TextureRef icon = AttachmentIcon(attachments->CustomizedParent(), itemId);
        return icon ? Ui::Picture::Of(icon) : Ui::Picture::Icon("block-helper");
    };
    // The order is fixed as damage, accuracy, range and rate of fire, the same as in WeaponTab.
    auto& bars = attachments->statsBars;
    const Ui::Node figures =
        Column({.gap = 10},
               Row({.gap = Theme::WideGap}, Measure("statDamage", StatsBarType::Damage, bars[0]).Grow(),
                   Measure("statAccuracy", StatsBarType::Accuracy, bars[1]).Grow()),
               Row({.gap = Theme::WideGap}, Measure("statRange", StatsBarType::Range, bars[2]).Grow(),
                   Measure("statRateOfFire", StatsBarType::RateOfFire, bars[3]).Grow()),
               Row(Label("statMagazine").Caption().Grow(), Value().Strong().Bind(attachments->magazineCapText)));
    const Ui::Node panel = CustomizePanel(
        attachments, {{"Skin", "skin"}, {"Scope", "scope"}, {"Grip", "grip"}, {"Muzzle", "muzzle"}}, figures);
    // Has to come after CustomizePanel, which binds this image; before that there is nothing to
    // set. It replaces the target icon that InfoPanel puts in.
    attachments->itemInfoPanel.itemClassImage->SetPicture(Ui::Picture::Icon("wrench"));
    return panel;
}

Ui::Node WeaponTab(const Ref<WeaponItemManager>& weapons, const Ref<WeaponAttachmentManager>& attachments) {
    weapons->rowTemplate = ItemRowTemplate(112, SoundType::WeaponItem);
    weapons->iconOf = [](int itemId) { return DynamicIcons::Instance()->GetWeaponIcons(itemId); };
    weapons->displayTemplate = WeaponDisplay();
    // Links the two managers, so that the weapon tab can hand over to the attachments when a
    // weapon is customised.
    weapons->customization = attachments;

    auto& bars = weapons->statsBars;
    const Ui::Node magazine = Row(Label("statMagazine").Caption().Grow(),
                                  Icon("arrow-up-bold", 20).Tint(Theme::Positive).Bind(weapons->magUpIcon),
                                  Icon("arrow-down-bold", 20).Tint(Theme::Negative).Bind(weapons->magDownIcon),
                                  Value().Strong().Bind(weapons->magazineCapText));
    const Ui::Node progression =
        Column({.gap = 4},
               Row(Label("weaponProgression").Caption().Grow(), Value().Caption().Bind(weapons->weaponProgressionText)),
               Bar().Bind(weapons->weaponProgressionBar));
    const Ui::Node details = Column(
        {.gap = 10}, Measure("statDamage", StatsBarType::Damage, bars[0]),
        Measure("statAccuracy", StatsBarType::Accuracy, bars[1]), Measure("statRange", StatsBarType::Range, bars[2]),
        Measure("statRateOfFire", StatsBarType::RateOfFire, bars[3]), magazine,
        Value().Caption().Height(20).Bind(weapons->compareInfoText), progression.Bind(weapons->weaponProgressionMain));
    const Ui::Node lists = Lists(
        weapons, weapons->weaponTabManager,
        {{"Assault Rifle", "assaultRifle"}, {"Smg", "smg"}, {"Lmg", "lmg"}, {"Sniper Rifle", "sniperRifle"}}, details);
    // Three views share the page: choosing, customising and reviewing. The slots, the lists and
    // the review button are bound as one panel, so they go together. None of the views is hidden
    // here.
    return Stack(Stack(SlotSelector(weapons), lists, ReviewButton(weapons)).Bind(weapons->selectionPanel),
                 AttachmentsPanel(attachments), ReviewPanel(weapons));
}

// ---- Land vehicles

/// Nine tabs leave room for a sign or an abbreviation, so the chosen vehicle's panel tells its class in words.
std::vector<ItemList> VehicleLists() {
    std::vector<ItemList> lists;
    for (const Item::VehicleClassList& list : Item::LandVehicleLists) {
        // Three classes get a sign and no words; the others show their panel name as it stands. A
        // class added later falls under the default and needs no change here. With nine tabs on
        // 752 and a gap, each has only about 84.
        switch (list.vehicleClass) {
            case Item::VehicleClass::Unarmored: lists.push_back({list.panelName, Raw(), "car"}); break;
            case Item::VehicleClass::Medic: lists.push_back({list.panelName, Raw(), "ambulance"}); break;
            case Item::VehicleClass::Trucks: lists.push_back({list.panelName, Raw(), "truck"}); break;
            default: lists.push_back({list.panelName, Raw(list.panelName)}); break;
        }
    }
    return lists;
}

Ui::Node VehicleTab(const Ref<VehicleItemManager>& vehicles) {
    vehicles->rowTemplate = ItemRowTemplate(112, SoundType::WeaponItem);
    vehicles->iconOf = [](int itemId) { return DynamicIcons::Instance()->GetVehicleIcons(itemId); };
    vehicles->displayTemplate = VehicleStage();

    // One helper serves seats and weight, so its arrows stay muted: a rise doesn't mean a gain in
    // both, as it does for the magazine's coloured ones.
    const auto figure = [](const Words& words, Item::ComparedFigure& field) {
        return Row({.gap = Theme::Gap}, Label(words).Caption().Grow(),
                   Icon("arrow-up-bold", 20).Muted().Bind(field.upIcon),
                   Icon("arrow-down-bold", 20).Muted().Bind(field.downIcon), Value().Strong().Bind(field.text));
    };
    const Ui::Node details = Column({.gap = 10}, Value().Caption().Wrapped().Bind(vehicles->typeText),
                                    Measure("statSpeed", StatsBarType::Speed, vehicles->speedBar),
                                    Measure("statArmor", StatsBarType::Armor, vehicles->armorBar),
                                    figure("statSeats", vehicles->passanger), figure("itemWeight", vehicles->weight));
    const Ui::Node lists = Lists(vehicles, vehicles->vehicleTabManager, VehicleLists(), details);
    // Only after Lists has run is this image bound and ready to be set.
    vehicles->itemInfoPanel.itemClassImage->SetPicture(Ui::Picture::Icon("car"));
    return Stack(lists);
}

}  // namespace

void BuildEquipment(const MenuShell& shell) {
    using Item::EquipmentHeader;
    // The managers are made before any page, because the builders need their fields and the weapon
    // tab needs two of them.
    const auto header = shell.AddManager<EquipmentHeader>("Equipment Manager");
    const auto gear = shell.AddManager<SoldierItemManager>("Equipment Manager");
    const auto weapons = shell.AddManager<WeaponItemManager>("Equipment Manager");
    const auto attachments = shell.AddManager<WeaponAttachmentManager>("Equipment Manager");
    const auto vehicles = shell.AddManager<VehicleItemManager>("Equipment Manager");
    header->mainManager = gear->mainManager = weapons->mainManager = vehicles->mainManager = shell.menu;
    attachments->mainManager = shell.menu;
    // Keep this in the same order as the tab buttons below, and the words the same too.
    header->tabs = {{"soldier", gear}, {"weapon", weapons}, {"vehicle", vehicles}};

    using namespace Kestrum::InputSystem;
    // The pad goes in first, so the pages, the title and the bar lie over it and it gets the drags
    // that they leave free.
    const Ui::Node pad = Stack().Named("Equipment turntable");
    shell.menu->GetEntity().Get<UITouchInput>()->touchpads.push_back(pad.Add<Touchpad>());

    const Ui::Node panel = Stack(pad);
    header->equipmentTabManager = panel.Add<TabManager>();
    const Ui::Node bar = Row({.gap = 0}).Named("Tab bar").Background(Theme::Panel).Border(Theme::Line).Blocking();
    // The braces build the three pages from left to right, and all of them are done before the
    // first button is made. The tab manager has to be set by then, as the loop hands it to the
    // buttons.
    for (const Tab& tab :
         {Tab{"Soldier", "soldier", SoldierTab(gear)}, Tab{"Weapon", "weapon", WeaponTab(weapons, attachments)},
          Tab{"Vehicle", "vehicle", VehicleTab(vehicles)}}) {
        bar.Children(TabButton(header->equipmentTabManager, tab).Grow());
        panel.Children(tab.page);
    }
    const Ui::Node title =
        TitleBar(BackButton().OnClick(header, &EquipmentHeader::OnClickBackButton), "soldier").Shadowed();
    // The header keeps the title's text so that it can change with the tab; it starts with the
    // soldier, the first one.
    header->title = title.Get<Ui::Text>();
    panel.Children(title.Width(LeftWidth).Anchor(At::TopLeft, Vec2(Theme::Margin)),
                   bar.Width(LeftWidth).Anchor(At::BottomLeft, {Theme::Margin, Theme::WideGap}).Bind(header->tabPanel));
    // The header is captured by value, since this function is kept by the panel and runs after
    // BuildEquipment has returned.
    shell.AddPanel(panel, {.panelName = EquipmentHeader::PanelName,
                           .scene = GameManagement::MenuScene::Lobby,
                           .prepare = [header] { header->Start(header->GetItemDataAndOpenUI()); }});
    // Opens the panel by name, so it must use the very constant that AddPanel was given.
    shell.entries.Children(MenuButton("equipment", "shield")
                               .OnClick(shell.menu, &MainManager::OpenPanel, std::string(EquipmentHeader::PanelName)));
}

}  // namespace Content
