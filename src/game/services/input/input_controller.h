#pragma once

#include "engine/core/math.h"
#include "game/base/framework/engine.h"

namespace Kestrum::InputSystem {

/// The hub through which every control reaches the game. One source writes it in a frame; anyone may read.
struct InputController {
    /// The current App's.
    static InputController& Get();

    /// Leaves the three driving axes alone.
    void ResetValues();

    float VerticalMovement = 0;    ///< -1..1, forward
    float HorizontalMovement = 0;  ///< -1..1, to the right
    float VerticalRotation = 0;    ///< degrees up, in this frame
    float HorizontalRotation = 0;  ///< degrees to the right, in this frame
    bool IsRun = false;
    bool PressFireButton = false;

    float SteerAxis = 0;     ///< -1..1
    float ThrottleAxis = 0;  ///< 0..1
    float BrakeAxis = 0;     ///< 0..1
    Vec2 Cylics;
    float Pedals = 0;
    float Collective = 0;
};

/// The look sensitivity that the settings give the present view.
float LookSensitivity();

}  // namespace Kestrum::InputSystem
