/*
 * Announces the opening and closing of the game scene, and takes the player out of the room on a
 * return to the menu or when the application quits.
 */
#include "game/match/match_controller.h"

#include "game/backend/db_manager.h"
#include "game/framework/events.h"
#include "online/replication/relay_service.h"
#include "rules/user_tree.h"

namespace Kestrum::Morvask2::GameManagement {

using Online::Relay;

void MatchController::OnCreate() {
    GetApp().quitting.Add(this, [] {
        Relay().LeaveRoom();
        Relay().Disconnect();
    });
    Events::Get().GameSceneOpened.Call();
}

void MatchController::OnDisable() {
    Events::Get().GameSceneClosed.Call();
}

void MatchController::LeaveGame() {
    // The flag is set before the room is left, and a second call stops here.
    if (std::exchange(leaving, true)) {
        return;
    }
    DBManager::Instance()->SetPlayerOnlineStatus(Rules::InMenu);
    LoadingMainMenuScene();
    Relay().LeaveRoom();
}

void MatchController::LoadingMainMenuScene() {
    GetApp().GetScenes().Load(GameValues::MAIN_MENU);
}

}  // namespace Kestrum::Morvask2::GameManagement
