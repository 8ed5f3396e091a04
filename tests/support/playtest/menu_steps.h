/// Takes accounts with an e-mail address into the main menu, and from there into a match and back.
#pragma once

#include <string_view>

#include "support/playtest/playtest.h"

namespace Testing {

/// Waits until the loading screen has lifted from the main menu.
void WaitForMenu(Playtest& world, Player& player);

/// The password of every account that these steps make.
inline constexpr char CommonPassword[] = "a long password";
/// From the sign-in methods, with the agreements accepted: makes an account with that e-mail address and a soldier, and
/// goes on to the menu.
void RegisterIntoMenu(Playtest& world, Player& player, std::string_view mail, std::string_view username);
/// Makes such an account on a new device, and goes on to the menu.
Player& RegisteredInMenu(Playtest& world, std::string device, std::string_view mail, std::string_view username);
/// Signs such an account in on a new device.
Player& SignedInInMenu(Playtest& world, std::string device, std::string_view mail);

/// From the lobby: chooses the map by its name and starts the search. It does not wait for the match.
void StartQuickPlay(Player& player, std::string_view map = "Marusha");
/// Starts a quick match, and waits until its loading screen has lifted.
void QuickPlay(Playtest& world, Player& player, std::string_view map = "Marusha");

/// Leaves through the settings screen, without waiting for the menu.
void LeaveMatch(Player& player);

}  // namespace Testing
