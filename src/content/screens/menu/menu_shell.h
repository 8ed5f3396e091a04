#pragma once

#include "content/screens/kit/kit.h"
#include "game/menu/shell/main_manager.h"

namespace Content {

inline constexpr char SoftCoinIcon[] = "cash-multiple";
inline constexpr char PremiumCoinIcon[] = "diamond";
inline constexpr char RoomCardIcon[] = "ticket";

/// The frame into which the screens of the main menu are built. Each screen has one function that takes it, called from
/// content/scenes/main_menu.cpp:
///
///     const auto friends = shell.AddManager<FriendManager>("Friend Manager");
///     shell.AddPanel(Page(...), {.panelName = "Friends", .prepare = [friends] { friends->OpenPanel(); }});
///     shell.entries.Children(MenuButton("friends", "account-multiple").OnClick(shell.menu, &MainManager::OpenPanel,
///     "Friends"));
struct MenuShell {
    Ref<Kestrum::Morvask2::GameManagement::MainManager> menu;
    Ui::Node panels;   ///< The area below the top bar.
    Ui::Node lobby;    ///< The "Lobby" panel, for whatever is anchored over the 3D view.
    Ui::Node entries;  ///< The column of MenuButtons at the lobby's left.
    Ui::Node windows;  ///< The whole screen, over the panels and the top bar.

    /// Adds a T to the child of "Main Manager" with this name. Creates the child if necessary.
    template <class T>
    Ref<T> AddManager(const std::string& name) const {
        const Ref<Entity> existing = menu->GetEntity().Find(name);
        return (existing ? *existing : menu->GetEntity().AddChild(name)).Add<T>();
    }

    /// Adds a full-screen panel, which is hidden until it is opened. Sets `item.canvasGroup`.
    void AddPanel(const Ui::Node& panel, Kestrum::Morvask2::GameManagement::MainPanelItem item) const;
};

/// Builds the entity "Main Manager" with the top bar, the empty lobby panel and the shared windows.
MenuShell BuildMenuShell();

/// The list of invitations into rooms, or a text if there are none. The marker shows that some are waiting.
Ui::Node InvitationList(const MenuShell& shell);
Ui::Node InvitationMarker(const MenuShell& shell);

}  // namespace Content
