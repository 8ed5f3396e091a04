/*
 * Leaves the relay room and raises the timeout screen when the local player's own soldier is
 * destroyed outside team deathmatch.
 */
#include "game/match/soldier/player_object_checker.h"

#include "engine/scene/app.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/services/loading/timeout_helper.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2::Player {

void PlayerObjectChecker::OnDestroy() {
    // Quitting is tested first, so `behaviour` is not touched while the application shuts down.
    if (GetApp().IsQuitting() || behaviour->currentPlayerGameMode == GameValues::GameMode::TDM) {
        return;
    }
    Online::RelayService& relay = Online::Relay();
    if (relay.InRoom() && behaviour->userId == relay.UserId()) {
        relay.LeaveRoom();
        if (const auto screen = Networking::TimeoutHelper::Instance()) {
            screen->Timeout(static_cast<int>(Online::DisconnectCause::None));
        }
    }
}

}  // namespace Kestrum::Morvask2::Player
