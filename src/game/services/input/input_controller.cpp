/*
 * Hands out the shared state of the controls, resets it, and reads the look sensitivity from the
 * options at each call.
 */
#include "game/services/input/input_controller.h"

#include "engine/scene/app.h"
#include "game/services/settings/options_manager.h"

namespace Kestrum::InputSystem {

InputController& InputController::Get() {
    return Shared<InputController>();
}

// A field that is not named here returns to its default initializer, so a new one that must
// survive a reset has to be listed.
void InputController::ResetValues() {
    *this = {.SteerAxis = SteerAxis, .ThrottleAxis = ThrottleAxis, .BrakeAxis = BrakeAxis};
}

float LookSensitivity() {
    return Morvask2::Options::OptionsManager::Instance()->Sensivity;
}

}  // namespace Kestrum::InputSystem
