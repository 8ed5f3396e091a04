/*
 * Assembles the equipment panel from four pages, a shared tab bar and a title, and registers it
 * with the menu shell. The pages bring their own managers, and EquipmentHeader holds what they
 * share: the tabs, the tab manager, the title and the bar.
 */
#include "content/screens/equipment/equipment.h"

#include "content/screens/equipment/item_lists.h"
#include "content/screens/equipment/pages.h"
#include "game/menu/equipment/equipment_header.h"
#include "game/services/input/touchpad.h"

namespace Content {

using namespace Kestrum::Morvask2;
using GameManagement::MainManager;
using Kestrum::UI::TabManager;

void BuildEquipment(const MenuShell& shell) {
    using Item::EquipmentHeader;
    const auto header = shell.AddManager<EquipmentHeader>("Equipment Manager");
    header->mainManager = shell.menu;

    using namespace Kestrum::InputSystem;
    const Ui::Node pad = Stack().Named("Equipment turntable");
    // The menu's entity must already have a UITouchInput, because the result of Get is used at
    // once.
    shell.menu->GetEntity().Get<UITouchInput>()->touchpads.push_back(pad.Add<Touchpad>());

    // The turntable is the first child, so the pages, title and bar added later lie over it.
    const Ui::Node panel = Stack(pad);
    header->equipmentTabManager = panel.Add<TabManager>();
    const Ui::Node bar = Row({.gap = 0}).Named("Tab bar").Background(Theme::Panel).Border(Theme::Line).Blocking();
    // A braced list is evaluated from left to right, so the pages are built, and their managers
    // added, in the order of the tabs. header->tabs, the bar and the panel's children all follow
    // it.
    for (const Equipment::Page& page : {Equipment::SoldierPage(shell), Equipment::WeaponPage(shell),
                                        Equipment::VehiclePage(shell), Equipment::HelicopterPage(shell)}) {
        header->tabs.push_back({page.titleKey, page.manager});
        bar.Children(TabButton(header->equipmentTabManager, {page.name, page.titleKey, page.page}).Grow(page.tabShare));
        panel.Children(page.page);
    }
    const Ui::Node title =
        TitleBar(BackButton().OnClick(header, &EquipmentHeader::OnClickBackButton), "soldier").Shadowed();
    header->title = title.Get<Ui::Text>();
    panel.Children(
        title.Width(Equipment::LeftWidth).Anchor(At::TopLeft, Vec2(Theme::Margin)),
        bar.Width(Equipment::LeftWidth).Anchor(At::BottomLeft, {Theme::Margin, Theme::WideGap}).Bind(header->tabPanel));
    // The data is requested each time prepare runs, not while the menu is built.
    shell.AddPanel(panel, {.panelName = EquipmentHeader::PanelName,
                           .scene = GameManagement::MenuScene::Lobby,
                           .prepare = [header] { header->Start(header->GetItemDataAndOpenUI()); }});
    // Opens the panel by the name it was registered with above, so both must use PanelName.
    shell.entries.Children(MenuButton("equipment", "shield")
                               .OnClick(shell.menu, &MainManager::OpenPanel, std::string(EquipmentHeader::PanelName)));
}

}  // namespace Content
