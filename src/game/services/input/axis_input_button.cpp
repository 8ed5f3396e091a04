/*
 * Moves a pedal's value towards 1 while held and back to 0 otherwise; at the default sensibility
 * of 3 the full way takes a third of a second.
 */
#include "game/services/input/axis_input_button.h"

#include "engine/scene/scene.h"

namespace Kestrum::InputSystem {

void AxisInputButton::OnUpdate() {
    value = MoveTowards(value, IsHeld() ? 1 : 0, sensibility * Time::Delta());
}

void AxisInputButton::OnDisable() {
    HeldButton::OnDisable();
    value = 0;
}

}  // namespace Kestrum::InputSystem
