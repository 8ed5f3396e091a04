/*
 * Gathers the contacts of a physics step into one best zone, which the next fixed update hands to
 * the soldier before it starts afresh.
 */
#include "game/match/triggers/player_trigger_controller.h"

#include "engine/physics/collider.h"
#include "game/match/soldier/interaction/interactive_collider.h"
#include "game/match/soldier/player_behaviour.h"

namespace Kestrum::Morvask2::Player {

using GameCore::InteractiveCollider;

/// Contacts are reported after a physics step, so this handles those of the last step.
void PlayerTriggerController::OnFixedUpdate() {
    // The exchange empties `nearest`, so a zone he has left is not reported again. If no contact
    // has come since, he is told that he is in none.
    if (const Ref<InteractiveCollider> zone = std::exchange(nearest, nullptr)) {
        player->OnInteractiveEnter(*zone);
    } else {
        player->OnInteractiveExit();
    }
}

void PlayerTriggerController::OnTriggerStay(Collider& other) {
    const Ref<InteractiveCollider> zone = other.GetEntity().Get<InteractiveCollider>();
    if (!zone || zone->_interactive == GameCore::Interactive::door) {
        return;
    }
    const auto order = [this](const InteractiveCollider& each) {
        // Pairs compare the refusal first, and false sorts before true: a willing zone 3 m away
        // beats a refusing one at 1 m.
        return std::pair(each.refuses && each.refuses(*player), each.DistanceFrom(GetEntity().Position()));
    };
    if (!nearest || order(*zone) < order(*nearest)) {
        nearest = zone;
    }
}

}  // namespace Kestrum::Morvask2::Player
