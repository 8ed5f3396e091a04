#include "game/match/vehicles/vehicle_input_system.h"

#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_drive.h"
#include "game/services/input/input_controller.h"

namespace Kestrum::InputSystem {

void VehicleInputSystem::OnFixedUpdate() {
    const InputController& hub = InputController::Get();
    vehBehaviour->compoments.drive->TakeControls(Clamp(hub.SteerAxis, -1, 1), Clamp01(hub.ThrottleAxis),
                                                 Clamp01(hub.BrakeAxis));
}

void VehicleInputSystem::OnDisable() {
    vehBehaviour->compoments.drive->ReleaseControls();
}

}  // namespace Kestrum::InputSystem
