/// The tabs of the panel "Equipment". Each function also adds the page's managers.
#pragma once

#include "content/screens/menu/menu_shell.h"
#include "game/menu/equipment/item_tab.h"

namespace Content::Equipment {

struct Page {
    std::string name;
    const char* titleKey = "";
    Ref<Kestrum::Morvask2::Item::ItemTab> manager;
    Ui::Node page;
    float tabShare = 1;  ///< Of the tab bar; a long title needs more.
};

Page SoldierPage(const MenuShell& shell);
Page WeaponPage(const MenuShell& shell);
Page VehiclePage(const MenuShell& shell);
Page HelicopterPage(const MenuShell& shell);

/// degrees: where the lobby's camera looks beside the lists. The wall behind the weapons faces it.
inline constexpr float StageYaw = 9;

/// Puts a tab's behaviour where the menu's other screens find it too.
template <class T>
Ref<T> AddTab(const MenuShell& shell) {
    const Ref<T> tab = shell.AddManager<T>("Equipment Manager");
    tab->mainManager = shell.menu;
    return tab;
}

}  // namespace Content::Equipment
