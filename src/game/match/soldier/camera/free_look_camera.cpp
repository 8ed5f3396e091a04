/*
 * Keeps the offset from the target that the entity had at the start, and turns it by two angles
 * that add up the stick's input. The place is computed anew from that offset in every frame, so
 * rounding errors do not pile up in it.
 */
#include "game/match/soldier/camera/free_look_camera.h"

#include "engine/scene/scene.h"
#include "game/services/input/virtual_joystick.h"

namespace Kestrum::Morvask2::Player {

namespace {

constexpr float SteepestAngle = 50;  ///< degrees
constexpr float FocusHeight = 2;     ///< m

}  // namespace

void FreeLookCamera::OnStart() {
    initialOffset = GetEntity().Position() - playerTransform->Position();
}

void FreeLookCamera::OnLateUpdate() {
    const Vec2 turn = joystick->Value() * rotationSpeed * Time::Delta();
    angleAroundPlayer += turn.x;
    // From 40 degrees, a full push for 0.2 s at the default speed would give 60, so the angle
    // stops at 50.
    angleAbovePlayer = Clamp(angleAbovePlayer + turn.y, -SteepestAngle, SteepestAngle);
    const Quat orbit = AngleAxis(angleAbovePlayer, Axis::Right) * AngleAxis(angleAroundPlayer, Axis::Up);
    const Vec3 target = playerTransform->Position();
    GetEntity().SetPosition(target + orbit * initialOffset).LookAt(target + Axis::Up * FocusHeight);
}

}  // namespace Kestrum::Morvask2::Player
