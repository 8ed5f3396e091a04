/*
 * Moves the entities of a weapon view a little while the soldier aims: one lags behind turns, the
 * other bobs with his steps. Both read the input each frame and return to their origin when he
 * stops aiming.
 */
#include "game/match/soldier/aim_motion.h"

#include <cmath>

#include "engine/scene/scene.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/services/input/input_controller.h"

namespace Kestrum::Morvask2::Utilitis {

using InputSystem::InputController;

void WeaponSway::OnUpdate() {
    // A delta of zero, as in a paused game, would be divided by below.
    if (!playerBehaviour->IsAiming() || Time::Delta() == 0) {
        GetEntity().SetLocalPosition({});
        velocity = {};
        return;
    }
    const InputController& input = InputController::Get();
    // Scales the frame's turn to one fixed step, so the same turning speed gives the same sway at
    // any frame rate.
    const Vec3 turn =
        Vec3(input.HorizontalRotation, input.VerticalRotation, 0) * (FrameTime::FixedStep / Time::Delta());
    const Vec3 target = glm::clamp(-turn * amount, -maxAmount, maxAmount);
    GetEntity().SetLocalPosition(SmoothDamp(GetEntity().LocalPosition(), target, velocity, smoothTime, Time::Delta()));
}

void HeadBob::OnUpdate() {
    const InputController& input = InputController::Get();
    const float pace = Clamp01(std::abs(input.HorizontalMovement) + std::abs(input.VerticalMovement));
    // Wrapped at a full circle to keep the sine exact. Standing still or lowering the weapon
    // resets it, so each walk starts from the centre.
    phase = playerBehaviour->IsAiming() && pace > 0 ? Repeat(phase + bobbingSpeed * Time::Delta(), 2 * Pi) : 0;
    GetEntity().SetLocalPosition(Axis::Up * std::sin(phase) * bobbingAmount * pace);
}

}  // namespace Kestrum::Morvask2::Utilitis
