#pragma once

#include "game/services/input/held_button.h"

namespace Kestrum::InputSystem {

/// A pedal, whose value rises while the button is held and then falls again. It is 0 while the button is hidden.
class AxisInputButton final : public HeldButton {
public:
    float sensibility = 3;  ///< change of the value per second

    float Value() const { return value; }

    void OnUpdate() override;
    void OnDisable() override;

private:
    float value = 0;  ///< 0..1
};

}  // namespace Kestrum::InputSystem
