#pragma once

#include "content/screens/menu/menu_shell.h"

namespace Kestrum::Morvask2::Clan {
class ClanBrowser;
class ClanManager;
}  // namespace Kestrum::Morvask2::Clan

namespace Content {

/// The name of the entity for the clan's chat.
inline constexpr char BelowClanFlag[] = "Below the flag";

/// The panel "Clan" with its entry in the lobby.
void BuildClan(const MenuShell& shell);

// ---- The parts of the panel. Each page fills in its fields of `clan`.

Ui::Node ClanCreatePageLayout(Kestrum::Morvask2::Clan::ClanManager& clan);
/// Lists of other clans, with the selected one beside them. If the player can join clans here, `touchBlock` covers the
/// screen until the server has answered.
Ui::Node ClanBrowserLayout(Kestrum::Morvask2::Clan::ClanManager& clan,
                           Ref<Kestrum::Morvask2::Clan::ClanBrowser>& browser, Ref<Entity> touchBlock = {});
Ui::Node ClanBadgeWindow(Kestrum::Morvask2::Clan::ClanManager& clan);

}  // namespace Content
