#pragma once

#include "content/screens/menu/menu_shell.h"

namespace Kestrum::Morvask2::Clan {
class ClanManager;
}

namespace Content {

/// The pages of the clan face through which members run their clan. Each enters its tabs in `clan`.
Ui::Node ClanMembersPage(const MenuShell& shell, Kestrum::Morvask2::Clan::ClanManager& clan);
Ui::Node ClanRequestsPage(const MenuShell& shell, Kestrum::Morvask2::Clan::ClanManager& clan);
Ui::Node ClanManagePage(const MenuShell& shell, Kestrum::Morvask2::Clan::ClanManager& clan);

/// Says that somebody asks to join.
Ui::Node ClanRequestMarker(Kestrum::Morvask2::Clan::ClanManager& clan);

/// Covers its parent, with all that could be pressed there, while an answer is under way.
Ui::Node WaitingCover(Ref<Entity>& field);
/// Covers a page from those whose role does not allow what it is for.
Ui::Node NoPermissionCover();

}  // namespace Content
