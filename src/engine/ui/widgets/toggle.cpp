/*
 * Keeps one flag and two looks that mirror it; SetOn refreshes the looks even when the value stays
 * the same, but raises the event only on a change.
 */
#include "engine/ui/widgets/toggle.h"

namespace Engine::Ui {

void Toggle::SetOn(bool value, Notice notice) {
    const bool changed = std::exchange(on, value) != value;
    Show();
    if (changed && notice == Notice::Raise) {
        onValueChanged.Raise(on);
    }
}

void Toggle::OnCreate() {
    Show();
}

void Toggle::OnClick(const Pointer&) {
    if (IsInteractable()) {
        SetOn(!on);
    }
}

void Toggle::Show() {
    if (onLook) {
        onLook->SetActive(on);
    }
    if (offLook) {
        offLook->SetActive(!on);
    }
}

}  // namespace Engine::Ui
