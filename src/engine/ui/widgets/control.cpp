/*
 * Counts the fingers on a control and shows its state on the element. Fingers are counted even
 * while it is not interactable, so enabling it under a finger can show the press at once.
 */
#include "engine/ui/widgets/control.h"

#include "engine/ui/element.h"

namespace Engine::Ui {

void Control::SetInteractable(bool value) {
    interactable = value;
    ShowState();
}

void Control::OnPointerDown(const Pointer&) {
    ++fingers;
    ShowState();
}

void Control::OnPointerUp(const Pointer&) {
    // OnDisable may have cleared the count before this release arrives.
    fingers = std::max(fingers - 1, 0);
    ShowState();
}

void Control::OnDisable() {
    fingers = 0;
    if (const Ref<Element> element = GetEntity().Get<Element>()) {
        element->looksPressed = false;
    }
}

void Control::ShowState() {
    Element& element = ElementOf(GetEntity());
    element.looksPressed = showsPress && interactable && IsPressed();
    element.looksDisabled = !interactable;
}

}  // namespace Engine::Ui
