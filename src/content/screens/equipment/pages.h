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
    float tabShare = 1;  ///< The tab's relative width in the bar. A long title needs more than 1.
};

Page SoldierPage(const MenuShell& shell);
Page WeaponPage(const MenuShell& shell);
Page VehiclePage(const MenuShell& shell);
Page HelicopterPage(const MenuShell& shell);

/// The lobby camera's direction while the lists are open (degrees). The wall behind the weapons faces the camera.
inline constexpr float StageYaw = 9;

/// Adds the behaviour of a tab to the entity on which the menu's other screens look for it.
template <class T>
Ref<T> AddTab(const MenuShell& shell) {
    const Ref<T> tab = shell.AddManager<T>("Equipment Manager");
    tab->mainManager = shell.menu;
    return tab;
}

}  // namespace Content::Equipment
