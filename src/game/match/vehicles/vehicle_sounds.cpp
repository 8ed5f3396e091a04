/*
 * Tells whether the local player listens from a given vehicle's cabin, and ties one-shot sounds to
 * a moving entity.
 */
#include "game/match/vehicles/vehicle_sounds.h"

#include "engine/scene/scene.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"

namespace Kestrum::Morvask2::Vehicle {

bool IsHeardInside(const VehicleBehaviour& vehicle) {
    const auto match = GameManagement::GameController::Instance();
    const Ref<Player::PlayerBehaviour> soldier = match ? match->LocalPlayerBehaviour() : nullptr;
    if (!soldier) {
        // Without a match or a local soldier, every vehicle counts as heard from outside.
        return false;
    }
    const SoldierSeat& seat = SoldierSeat::Of(*soldier);
    // The interior view alone is not enough, because the soldier may sit in another vehicle.
    return seat.VehicleInteriorViewActive() && seat.CurrentVehicleBehaviour().Get() == &vehicle;
}

void PlayOneTime(Entity& carrier, const AudioSettings& sound, Vec3 position) {
    if (const Ref<AudioSource> source = PlayOneShotAt(position, sound)) {
        source->GetEntity().SetParent(carrier);
    }
}

}  // namespace Kestrum::Morvask2::Vehicle
