/// The lobby and the play panel, with which the menu opens.
#pragma once

#include "content/screens/menu/menu_shell.h"

namespace Content {

/// Fills the "Lobby" panel: the pad that turns the soldier, the flag, the news, the bonuses and the guest notice.
void BuildLobby(const MenuShell& shell);

/// The play button with its panel and windows, and the "Matchmaking Manager".
void BuildPlayPanel(const MenuShell& shell);

}  // namespace Content
