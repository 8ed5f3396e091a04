#include "game/match/mode/match_controller.h"

#include "engine/core/text.h"
#include "game/base/framework/events.h"
#include "game/base/ui/main_notification_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/loading/loading_scene_manager.h"
#include "game/services/loading/timeout_helper.h"
#include "online/replication/relay_service.h"
#include "rules/user_tree.h"

namespace Kestrum::Morvask2::GameManagement {

using Online::Relay;

void MatchController::OnCreate() {
    Relay().disconnected.Add(this, &MatchController::TellOfLostLink);
    GetApp().quitting.Add(this, [this] {
        leaving = true;
        Relay().LeaveRoom();
        Relay().Disconnect();
    });
    Events::Get().GameSceneOpened.Call();
    if (!Relay().InRoom()) {
        // The link ended while the scene was loading, and without a room the loading screen would never lift.
        TellOfLostLink(Online::DisconnectCause::None);
    }
}

void MatchController::TellOfLostLink(Online::DisconnectCause cause) {
    if (const auto screen = Networking::TimeoutHelper::Instance(); screen && !leaving) {
        screen->Timeout(static_cast<int>(cause));
    }
}

void MatchController::OnDisable() {
    Events::Get().GameSceneClosed.Call();
}

void MatchController::ShowPresence() {
    // Its creator named the room, and need not have kept to a number.
    const int room = ParseInt(Relay().CurrentRoom()->name).value_or(Rules::InMenu);
    DBManager::Instance()->SetPlayerOnlineStatus(room);
}

void MatchController::LeaveGame() {
    if (std::exchange(leaving, true)) {
        return;
    }
    DBManager::Instance()->SetPlayerOnlineStatus(Rules::InMenu);
    LoadingMainMenuScene();
    Relay().LeaveRoom();
}

void MatchController::LoadingMainMenuScene() {
    const auto loading = Kestrum::UI::LoadingSceneManager::Instance();
    loading->LoadMenuLevel();
    if (const auto notifications = Kestrum::UI::MainNotificationManager::Instance()) {
        notifications->CloseWindowNotification();
    }
    loading->ShowProgress(GetApp().GetScenes().Load(GameValues::MAIN_MENU));
}

}  // namespace Kestrum::Morvask2::GameManagement
