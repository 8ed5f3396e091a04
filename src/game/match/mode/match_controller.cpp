#include "game/match/mode/match_controller.h"

#include "engine/core/text.h"
#include "engine/core/waits.h"
#include "game/base/framework/events.h"
#include "game/base/ui/main_notification_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/loading/loading_scene_manager.h"
#include "game/services/loading/timeout_helper.h"
#include "online/relay/room_objects.h"
#include "online/replication/relay_service.h"
#include "rules/user_tree.h"

namespace Kestrum::Morvask2::GameManagement {

using Online::Relay;

void MatchController::OnCreate() {
    Relay().disconnected.Add(this, &MatchController::ShowConnectionLost);
    GetApp().quitting.Add(this, [this] {
        leaving = true;
        Relay().LeaveRoom();
        Relay().Disconnect();
    });
    Events::Get().GameSceneOpened.Call();
    Start(AwaitMastership());
    if (const auto screen = Networking::TimeoutHelper::Instance(); screen && !Relay().InRoom()) {
        // The connection was lost while the scene was loading. Without a room the loading screen would never close.
        ShowConnectionLost(screen->lastCause);
    }
}

Task<> MatchController::AwaitMastership() {
    co_await Until([] { return Relay().IsMaster(); });
    co_await NextFrame();  // One frame later, the objects that the last master destroyed on leaving are gone.
    if (Relay().IsMaster()) {
        RemoveLeftovers();
        OnBecameMaster();
    }
}

/// Destroys the room's objects that the match has no use for, because the relay limits their number. These include
/// objects for which there is no template, and therefore no NetworkView.
void MatchController::RemoveLeftovers() const {
    Online::RoomObjects& objects = Relay().Objects();
    for (const Online::ViewId id : objects.Table().IdsBelongingTo(0)) {
        const Ref<Online::NetworkView> view = Relay().FindView(id);
        if (!view || !Belongs(*view)) {
            objects.Destroy(id);
        }
    }
}

void MatchController::ShowConnectionLost(Online::DisconnectCause cause) {
    if (const auto screen = Networking::TimeoutHelper::Instance(); screen && !leaving) {
        screen->Timeout(static_cast<int>(cause));
    }
}

void MatchController::OnDisable() {
    Events::Get().GameSceneClosed.Call();
}

void MatchController::ShowPresence() {
    const int room = ParseInt(Relay().CurrentRoom()->name).value_or(Rules::InMenu);
    DBManager::Instance()->SetPlayerOnlineStatus(room);
}

void MatchController::LeaveGame() {
    if (std::exchange(leaving, true)) {
        return;
    }
    OnLeaving();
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
