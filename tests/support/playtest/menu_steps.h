/// The ways from the main menu into a match and back.
#pragma once

#include <string_view>

#include "support/playtest/playtest.h"

namespace Testing {

/// Until the loading screen has lifted from the main menu.
void WaitForMenu(Playtest& world, Player& player);

/// From the lobby: chooses the map by its name and starts the search. It does not wait for the match.
void StartQuickPlay(Player& player, std::string_view map = "Marusha");
/// The same, and then waits until the loading screen has lifted from the match.
void QuickPlay(Playtest& world, Player& player, std::string_view map = "Marusha");

/// Through the settings screen. It does not wait for the menu.
void LeaveMatch(Player& player);

}  // namespace Testing
