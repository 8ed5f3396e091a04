#include "game/services/input/axis_input_button.h"

#include "engine/scene/scene.h"
#include "engine/ui/element.h"

namespace Kestrum::InputSystem {

void AxisInputButton::Press(bool state) {
    pressing = state;
    Ui::ElementOf(GetEntity()).looksPressed = state;
}

void AxisInputButton::OnPointerDown(const Ui::Pointer&) {
    Press(true);
}

void AxisInputButton::OnPointerUp(const Ui::Pointer&) {
    Press(false);
}

void AxisInputButton::OnDisable() {
    Press(false);
    value = 0;
}

void AxisInputButton::OnUpdate() {
    value = MoveTowards(value, pressing ? 1 : 0, sensibility * Time::Delta());
}

}  // namespace Kestrum::InputSystem
