#pragma once

#include "game/services/input/held_button.h"

namespace Kestrum::InputSystem {

/// A pedal: its value rises while it is held and falls once it is not. A hidden one is at 0.
class AxisInputButton final : public HeldButton {
public:
    float sensibility = 3;  ///< in a second

    float Value() const { return value; }

    void OnUpdate() override;
    void OnDisable() override;

private:
    float value = 0;  ///< 0..1
};

}  // namespace Kestrum::InputSystem
