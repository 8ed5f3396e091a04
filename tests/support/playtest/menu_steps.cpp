/*
 * Drives a player through sign-in, menu and match by acting on the screen, and waits on simulated
 * time where the outcome matters. New and returning accounts part after the agreements and meet
 * again in the wait for the menu. The Player references handed back point to objects that the
 * Playtest owns.
 */
#include "support/playtest/menu_steps.h"

#include "game/menu/shell/main_manager.h"
#include "game/services/loading/loading_scene_manager.h"
#include "online/relay/relay_types.h"

namespace Testing {

// A menu that cannot be found yet counts as not ready, so the wait may begin while another scene
// is still active.
void WaitForMenu(Playtest& world, Player& player) {
    world.RunUntil(
        [&] {
            const auto menu = player.Find<Kestrum::Morvask2::GameManagement::MainManager>();
            return menu && menu->IsReady();
        },
        60s);
}

void RegisterIntoMenu(Playtest& world, Player& player, std::string_view mail, std::string_view username) {
    player.Register(mail, CommonPassword);
    player.CreateCharacter(username);
    WaitForMenu(world, player);
}

Player& RegisteredInMenu(Playtest& world, std::string device, std::string_view mail, std::string_view username) {
    Player& player = world.AddPlayer(std::move(device));
    player.AcceptAgreements();
    RegisterIntoMenu(world, player, mail, username);
    return player;
}

// The account must already exist with CommonPassword, for example from RegisteredInMenu on another
// device.
Player& SignedInInMenu(Playtest& world, std::string device, std::string_view mail) {
    Player& player = world.AddPlayer(std::move(device));
    player.AcceptAgreements();
    player.SignIn(mail, CommonPassword);
    WaitForMenu(world, player);
    return player;
}

void StartQuickPlay(Player& player, std::string_view map) {
    player.Tap("Lobby choice");
    player.Tap(map, "Quick play window");
    player.Tap("Confirm", "Quick play window");
    player.Tap("Play");
    player.Tap("Find a match");
}

void QuickPlay(Playtest& world, Player& player, std::string_view map) {
    StartQuickPlay(player, map);
    world.RunUntil(
        [&] {
            // The scene name is tested first, so the loading screen is looked up only once a match
            // scene is active.
            return player.GetApp().GetScenes().ActiveName().starts_with(Online::MatchScenePrefix) &&
                   !player.Find<Kestrum::UI::LoadingSceneManager>()->LoadiginScreenActive();
        },
        60s);
}

void LeaveMatch(Player& player) {
    player.Tap("Options");
    player.Tap("leaveOperation");
    player.Tap("Confirm");
}

}  // namespace Testing
