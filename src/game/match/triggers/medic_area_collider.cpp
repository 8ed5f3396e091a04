/*
 * Asks for healing at each reported contact, and looks on the root entity because the touching
 * collider may belong to a child.
 */
#include "game/match/triggers/medic_area_collider.h"

#include "engine/physics/collider.h"
#include "game/match/soldier/player_behaviour.h"

namespace Kestrum::Morvask2::GameManagement {

void MedicAreaCollider::OnTriggerStay(Collider& other) {
    if (const auto soldier = other.GetEntity().Root().Get<Player::PlayerBehaviour>()) {
        soldier->HealRequest();
    }
}

}  // namespace Kestrum::Morvask2::GameManagement
