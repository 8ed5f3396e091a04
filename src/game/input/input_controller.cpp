/*
 * Gives access to the shared input state, resets it between uses, and supplies a fixed look
 * sensitivity.
 */
#include "game/input/input_controller.h"

#include "engine/scene/app.h"
#include "rules/game_values.h"

namespace Kestrum::InputSystem {

InputController& InputController::Get() {
    return Shared<InputController>();
}

// Everything except the three driving axes returns to its initial value.
void InputController::ResetValues() {
    *this = {.SteerAxis = SteerAxis, .ThrottleAxis = ThrottleAxis, .BrakeAxis = BrakeAxis};
}

float LookSensitivity() {
    return Morvask2::GameValues::DEFUALT_SENSIVITY;
}

}  // namespace Kestrum::InputSystem
