/*
 * Feeds the local player's controls to the drive in each physics step, and clears them when
 * disabled, so that no input outlasts the driver.
 */
#include "game/match/vehicles/vehicle_input_system.h"

#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_drive.h"
#include "game/services/input/input_controller.h"

namespace Kestrum::InputSystem {

void VehicleInputSystem::OnFixedUpdate() {
    vehBehaviour->compoments.drive->ReadInput(InputController::Get());
}

void VehicleInputSystem::OnDisable() {
    vehBehaviour->compoments.drive->ReleaseControls();
}

}  // namespace Kestrum::InputSystem
