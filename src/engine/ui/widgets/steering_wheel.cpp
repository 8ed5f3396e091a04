/*
 * Turns a wheel by the angle that a finger sweeps around its centre, and brings it back to zero
 * while no finger is down. Each drag adds to the angle, so it can pass half a turn if fullLock
 * allows.
 */
#include "engine/ui/widgets/steering_wheel.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/app.h"
#include "engine/ui/element.h"

namespace Engine::Ui {

void SteeringWheel::Turn(float degrees) {
    angle = Clamp(degrees, -fullLock, fullLock);
    if (wheel) {
        wheel->SetLocalEulerAngles({0, 0, -angle});
    }
}

void SteeringWheel::OnUpdate() {
    if (fingers == 0 && angle != 0) {
        Turn(MoveTowards(angle, 0, returnSpeed * Time::Delta()));
    }
}

void SteeringWheel::OnDisable() {
    fingers = 0;
    Turn(0);
}

void SteeringWheel::OnPointerDown(const Pointer&) {
    ++fingers;
}

void SteeringWheel::OnPointerUp(const Pointer&) {
    fingers = std::max(fingers - 1, 0);
}

void SteeringWheel::OnDrag(const Pointer& pointer) {
    constexpr float HubShare = 0.08f;  // fraction of the width; nearer to the centre, a finger has no clear direction
    const Rect rect = ElementOf(GetEntity()).ScreenRect();
    const Vec2 now = pointer.position - rect.Center();
    const Vec2 before = now - pointer.delta;
    if (std::min(glm::length(now), glm::length(before)) < rect.Size().x * HubShare) {
        return;
    }
    // With x before y, atan2 measures clockwise from the top: a move from (0, 100) to (100, 0)
    // goes from 0 to 90 degrees.
    Turn(angle + DeltaAngle(Degrees(std::atan2(before.x, before.y)), Degrees(std::atan2(now.x, now.y))));
}

}  // namespace Engine::Ui
