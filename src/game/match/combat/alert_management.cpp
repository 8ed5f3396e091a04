/*
 * Finds the colliders around a sound and sends each one's entity a message; a parent of several
 * colliders is told once for each.
 */
#include "game/match/combat/alert_management.h"

#include "engine/physics/physics.h"

namespace Kestrum::Morvask2 {

void AlertManagement::AlertNearby(Vec3 origin, float soundWaveDistance) const {
    for (const Ref<Collider>& hearer : Physics::OverlapSphere(origin, soundWaveDistance, {.layers = alertMask})) {
        hearer->GetEntity().SendMessageUpwards("AlertCallback", origin);
    }
}

}  // namespace Kestrum::Morvask2
