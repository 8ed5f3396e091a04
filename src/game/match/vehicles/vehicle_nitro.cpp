/*
 * Turns a key into a forward push on the hull. A press is looked for in each frame, since a
 * physics step could miss it, while a held key pushes in each physics step.
 */
#include "game/match/vehicles/vehicle_nitro.h"

#include "engine/input/input.h"
#include "engine/scene/scene.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_input_system.h"

namespace Kestrum::Morvask2::Vehicle {

void VehicleNitro::OnUpdate() {
    if (mode == Mode::Impulse && Input::Current().WasPressed(key)) {
        Push(ForceMode::VelocityChange);
    }
}

void VehicleNitro::OnFixedUpdate() {
    if (mode == Mode::Acceleration && Input::Current().IsHeld(key)) {
        Push(ForceMode::Acceleration);
    }
}

void VehicleNitro::Push(ForceMode how) {
    // Keys control the vehicle only while the pointer is locked to the view.
    const bool isDriving = Input::Current().IsPointerLocked() && vehicle->compoments.vehicleInput->IsEnabled();
    RigidBody& body = *vehicle->compoments.body;
    // The speed counts in any direction, and only before the push: at 49 m/s, an impulse of 10
    // still goes through.
    if (isDriving && vehicle->IsMine() && glm::length(body.Velocity()) < maxVelocity) {
        body.AddLocalForce(Axis::Forward * value, how);
    }
}

}  // namespace Kestrum::Morvask2::Vehicle
