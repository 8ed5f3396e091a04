#include "game/match/triggers/player_trigger_controller.h"

#include "engine/physics/collider.h"
#include "game/match/soldier/interaction/interactive_collider.h"
#include "game/match/soldier/player_behaviour.h"

namespace Kestrum::Morvask2::Player {

void PlayerTriggerController::OnTriggerStay(Collider& other) {
    if (other.GetEntity().Tag() == GameCore::InteractiveTag) {
        player->OnInteractiveEnter(*other.GetEntity().Get<GameCore::InteractiveCollider>());
    }
}

void PlayerTriggerController::OnTriggerExit(Collider& other) {
    if (other.GetEntity().Tag() == GameCore::InteractiveTag) {
        player->OnInteractiveExit();
    }
}

}  // namespace Kestrum::Morvask2::Player
