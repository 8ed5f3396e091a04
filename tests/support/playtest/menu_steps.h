/// What a player does in the main menu on the way to somewhere else.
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

}  // namespace Testing
