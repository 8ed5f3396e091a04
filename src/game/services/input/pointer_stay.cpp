/*
 * Raises one event in each update while the button is held, and another when it is let go or
 * disabled.
 */
#include "game/services/input/pointer_stay.h"

#include "engine/ui/element.h"

namespace Kestrum::InputSystem {

void PointerStay::OnPointerDown(const Ui::Pointer&) {
    SetHeld(true);
}

void PointerStay::OnPointerUp(const Ui::Pointer&) {
    SetHeld(false);
}

void PointerStay::OnDisable() {
    SetHeld(false);
}

void PointerStay::OnUpdate() {
    if (isPointerStay) {
        pointerStayEvent.Call();
    }
}

void PointerStay::SetHeld(bool state) {
    // Only a change of state goes further, so disabling a button that is already released does not
    // raise pointerUpEvent again.
    if (std::exchange(isPointerStay, state) == state) {
        return;
    }
    Ui::ElementOf(GetEntity()).looksPressed = state;
    if (!state) {
        pointerUpEvent.Call();
    }
}

}  // namespace Kestrum::InputSystem
