/*
 * Drives the menus from the lobby to a running match by tapping controls by their labels. One
 * player goes through OpenRoom, whose result is the id that the others hand to EnterRoom;
 * StartRoomMatch then begins the match. The steps build on each other, so each needs the screen
 * that the one before it leaves.
 */
#include "support/playtest/room_steps.h"

#include "game/services/record/user_data.h"
#include "online/replication/relay_service.h"

namespace Testing {

void OpenRoomBrowser(Player& player) {
    player.Tap("Play");
    player.Tap("Browse rooms");
    player.WaitToTap("Create room");
}

void ConfirmRoomCreation(Player& player) {
    player.Tap("createOperation");
    player.Tap("Confirm", "Create room window");
}

// The operator command names the account by the username in the player's own UserData, so that has
// to be loaded by now.
std::string CreateRoom(Playtest& world, Player& player, std::string_view name) {
    world.Operate({"grant", player.Find<Kestrum::Morvask2::UserData>()->GetUsername(), "cards", "1"});
    player.Tap("Create room");
    player.Type("roomName", name);
    ConfirmRoomCreation(player);
    return WaitForRoomPanel(player);
}

std::string OpenRoom(Playtest& world, Player& commander) {
    OpenRoomBrowser(commander);
    return CreateRoom(world, commander, "Night patrol");
}

void EnterRoom(Player& member, std::string_view roomId) {
    OpenRoomBrowser(member);
    JoinRoomById(member, roomId);
    WaitForRoomPanel(member);
}

void JoinRoomById(Player& player, std::string_view roomId) {
    player.Type("roomId", roomId);
    player.Tap("Join by id");
}

// The invite button is the sign that the panel is up. The room is read only after that, because
// CurrentRoom() must hold one.
std::string WaitForRoomPanel(Player& player) {
    player.WaitToTap("roomInvite");
    return player.GetApp().Shared<Online::RelayService>().CurrentRoom()->name;
}

void StartRoomMatch(Player& commander) {
    commander.Tap("startGame");
    commander.Tap("Confirm", "Question window");
}

}  // namespace Testing
