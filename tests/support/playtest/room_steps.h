/// What a player does in the room browser and the room panel.
#pragma once

#include <string>
#include <string_view>

#include "support/playtest/playtest.h"

namespace Testing {

/// From the lobby.
void OpenRoomBrowser(Player& player);
/// From the room's set-up page: confirms the creation, without waiting for its outcome.
void ConfirmRoomCreation(Player& player);
/// From the browser: has the operator grant a card, and opens a room with the default settings. Answers its id.
std::string CreateRoom(Playtest& world, Player& player, std::string_view name);
/// The same from the lobby, for a room called "Night patrol".
std::string OpenRoom(Playtest& world, Player& commander);
/// From the lobby, until the room panel shows.
void EnterRoom(Player& member, std::string_view roomId);
/// From the browser. It does not wait for the outcome.
void JoinRoomById(Player& player, std::string_view roomId);
/// Until the room panel shows. Answers the room's id.
std::string WaitForRoomPanel(Player& player);
/// The commander's two taps. The match loads some seconds later.
void StartRoomMatch(Player& commander);

}  // namespace Testing
