#pragma once

#include "engine/core/math.h"
#include "game/base/framework/engine.h"

namespace Kestrum::InputSystem {

/// The current state of all controls. One source writes it in each frame, and anyone may read it.
struct InputController {
    /// Returns the instance of the current App.
    static InputController& Get();

    /// Resets all values except for SteerAxis, ThrottleAxis and BrakeAxis.
    void ResetValues();

    float VerticalMovement = 0;    ///< -1..1, forward
    float HorizontalMovement = 0;  ///< -1..1, to the right
    float VerticalRotation = 0;    ///< upwards in this frame (degrees)
    float HorizontalRotation = 0;  ///< to the right in this frame (degrees)
    bool IsRun = false;
    bool PressFireButton = false;

    float SteerAxis = 0;     ///< -1..1
    float ThrottleAxis = 0;  ///< 0..1
    float BrakeAxis = 0;     ///< 0..1
    Vec2 Cylics;
    float Pedals = 0;
    float Collective = 0;
};

/// Returns the look sensitivity that the player has set for the current view.
float LookSensitivity();

}  // namespace Kestrum::InputSystem
