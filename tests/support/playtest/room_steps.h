/// What a player does in the room browser and the room panel.
#pragma once

#include <string>
#include <string_view>

#include "support/playtest/playtest.h"

namespace Testing {

/// Starts in the lobby.
void OpenRoomBrowser(Player& player);
/// From the room's set-up page: confirms the creation, without waiting for its outcome.
void ConfirmRoomCreation(Player& player);
/// From the browser: has the operator grant a card, and opens a room with the default settings. Returns its id.
std::string CreateRoom(Playtest& world, Player& player, std::string_view name);
/// From the lobby: opens a room called "Night patrol" in the same way.
std::string OpenRoom(Playtest& world, Player& commander);
/// From the lobby: enters a room, and waits for the room panel.
void EnterRoom(Player& member, std::string_view roomId);
/// From the browser: joins a room by its id, without waiting for the outcome.
void JoinRoomById(Player& player, std::string_view roomId);
/// Waits for the room panel, and returns the room's id.
std::string WaitForRoomPanel(Player& player);
/// Starts the match with the commander's two taps. It loads some seconds later.
void StartRoomMatch(Player& commander);

}  // namespace Testing
