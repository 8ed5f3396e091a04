#include "game/services/input/held_button.h"

#include "engine/ui/element.h"

namespace Kestrum::InputSystem {

void HeldButton::OnPointerDown(const Ui::Pointer& pointer) {
    fingers.insert(pointer.id);
    Ui::ElementOf(GetEntity()).looksPressed = true;
}

void HeldButton::OnPointerUp(const Ui::Pointer& pointer) {
    // One that has been let go of may still lift.
    if (fingers.erase(pointer.id) > 0 && fingers.empty()) {
        LetGo();
    }
}

void HeldButton::OnDisable() {
    if (IsHeld()) {
        LetGo();
    }
}

void HeldButton::LetGo() {
    fingers.clear();
    Ui::ElementOf(GetEntity()).looksPressed = false;
    OnRelease();
}

}  // namespace Kestrum::InputSystem
