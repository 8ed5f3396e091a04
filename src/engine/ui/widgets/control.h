#pragma once

#include "engine/core/signal.h"
#include "engine/ui/pointer.h"

namespace Engine::Ui {

/// An event of a control. Game code listens with `Add` and may `Clear` its listeners at any time, even inside the call.
/// The screen's own listeners are in `wiring`: they run first, and `Clear` leaves them alone.
template <class... Arguments>
class ControlEvent : public Signal<Arguments...> {
public:
    Signal<Arguments...> wiring;

    void Raise(Arguments... arguments) const {
        wiring.Call(arguments...);
        this->Call(arguments...);
    }
};

/// Whether setting a value raises the control's event.
enum class Notice { Raise, Silent };

/// Something that is pressed. It looks lighter under a finger, and grey while it is not interactable.
class Control : public Component, public PressHandler {
public:
    bool IsInteractable() const { return interactable; }
    void SetInteractable(bool value);
    bool IsPressed() const { return fingers > 0; }

    /// Off for a large or invisible control that should not flash.
    bool showsPress = true;

    void OnPointerDown(const Pointer& pointer) override;
    void OnPointerUp(const Pointer& pointer) override;
    void OnDisable() override;

private:
    void ShowState();

    int fingers = 0;
    bool interactable = true;
};

}  // namespace Engine::Ui
