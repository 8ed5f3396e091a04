/// The ways of an account with an e-mail address into the main menu, and from there into a match and back.
#pragma once

#include <string_view>

#include "support/playtest/playtest.h"

namespace Testing {

/// Until the loading screen has lifted from the main menu.
void WaitForMenu(Playtest& world, Player& player);

/// The password of every account that these steps make.
inline constexpr char CommonPassword[] = "a long password";
/// From the sign-in methods, with the agreements accepted: makes an account with that e-mail address and a soldier, and
/// goes on to the menu.
void RegisterIntoMenu(Playtest& world, Player& player, std::string_view mail, std::string_view username);
/// The same on a new device.
Player& RegisteredInMenu(Playtest& world, std::string device, std::string_view mail, std::string_view username);
/// Signs such an account in on a new device.
Player& SignedInInMenu(Playtest& world, std::string device, std::string_view mail);

/// From the lobby: chooses the map by its name and starts the search. It does not wait for the match.
void StartQuickPlay(Player& player, std::string_view map = "Marusha");
/// The same, and then waits until the loading screen has lifted from the match.
void QuickPlay(Playtest& world, Player& player, std::string_view map = "Marusha");

/// Through the settings screen. It does not wait for the menu.
void LeaveMatch(Player& player);

}  // namespace Testing
