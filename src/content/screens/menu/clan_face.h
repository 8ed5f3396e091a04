#pragma once

#include "content/screens/menu/menu_shell.h"

namespace Kestrum::Morvask2::Clan {
class ClanManager;
}

namespace Content {

/// The pages with which members run their clan. Each adds its tabs to `clan`.
Ui::Node ClanMembersPage(const MenuShell& shell, Kestrum::Morvask2::Clan::ClanManager& clan);
Ui::Node ClanRequestsPage(const MenuShell& shell, Kestrum::Morvask2::Clan::ClanManager& clan);
Ui::Node ClanManagePage(const MenuShell& shell, Kestrum::Morvask2::Clan::ClanManager& clan);

/// A marker that shows when a player asks to join.
Ui::Node ClanRequestMarker(Kestrum::Morvask2::Clan::ClanManager& clan);

/// Covers its parent while a request runs, so that none of the buttons can be pressed.
Ui::Node WaitingCover(Ref<Entity>& field);
/// Covers a page for members whose role does not allow its use.
Ui::Node NoPermissionCover();

}  // namespace Content
