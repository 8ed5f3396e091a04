#pragma once

#include "engine/core/signal.h"
#include "game/services/input/held_button.h"

namespace Kestrum::InputSystem {

/// A button that acts in every frame while it is held.
class PointerStay final : public HeldButton {
public:
    Signal<> pointerStayEvent;
    Signal<> pointerUpEvent;

    void OnUpdate() override {
        if (IsHeld()) {
            pointerStayEvent.Call();
        }
    }

private:
    void OnRelease() override { pointerUpEvent.Call(); }
};

}  // namespace Kestrum::InputSystem
