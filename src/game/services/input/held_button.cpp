#include "game/services/input/held_button.h"

#include "engine/ui/element.h"

namespace Kestrum::InputSystem {

void HeldButton::OnPointerDown(const Ui::Pointer& pointer) {
    fingers.insert(pointer.id);
    Ui::ElementOf(GetEntity()).looksPressed = true;
}

void HeldButton::OnPointerUp(const Ui::Pointer& pointer) {
    // If LetGo has already released the button, the finger is no longer in the list.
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
