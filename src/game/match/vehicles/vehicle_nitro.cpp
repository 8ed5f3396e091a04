#include "game/match/vehicles/vehicle_nitro.h"

#include "engine/input/input.h"
#include "engine/physics/rigid_body.h"
#include "engine/scene/scene.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_input_system.h"

namespace Kestrum::Morvask2::Vehicle {

void VehicleNitro::OnFixedUpdate() {
    // Keys play only while the pointer is locked to the view.
    const Input& input = Input::Current();
    const bool isAsked = input.IsPointerLocked() && input.IsHeld(key) && vehicle->compoments.vehicleInput->IsEnabled();
    RigidBody& body = *vehicle->compoments.body;
    if (isAsked && vehicle->IsMine() && glm::length(body.Velocity()) < maxVelocity) {
        body.AddLocalForce(Axis::Forward * value, ForceMode::Acceleration);
    }
}

}  // namespace Kestrum::Morvask2::Vehicle
