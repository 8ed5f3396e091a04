/*
 * Passes contact with tagged interactive zones on to the player, on staying inside and on leaving,
 * and ignores other colliders.
 */
#include "game/player/interaction/player_trigger_controller.h"

#include "engine/physics/collider.h"
#include "game/player/interaction/interactive_collider.h"
#include "game/player/player_behaviour.h"

namespace Kestrum::Morvask2::Player {

void PlayerTriggerController::OnTriggerStay(Collider& other) {
    if (other.GetEntity().Tag() == GameCore::InteractiveTag) {
        // An entity with the tag must also carry an InteractiveCollider.
        player->OnInteractiveEnter(*other.GetEntity().Get<GameCore::InteractiveCollider>());
    }
}

void PlayerTriggerController::OnTriggerExit(Collider& other) {
    if (other.GetEntity().Tag() == GameCore::InteractiveTag) {
        player->OnInteractiveExit();
    }
}

}  // namespace Kestrum::Morvask2::Player
