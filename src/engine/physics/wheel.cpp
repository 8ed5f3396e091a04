/*
 * Places a wheel for display between two physics steps and ties it to its body. Join keeps `body`
 * and that body's `wheels` in agreement, and a real change of body clears the contact, load and
 * spin.
 */
#include "engine/physics/wheel.h"

#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "engine/scene/app.h"
#include "engine/scene/entity.h"

namespace Engine {

float SlipCurve::GripAt(float slip) const {
    return stiffness * Lerp(extremumValue, asymptoteValue, InverseLerp(extremumSlip, asymptoteSlip, slip));
}

float Wheel::Rpm() const {
    return spin * 60 / (2 * Pi);
}

Pose Wheel::WorldPose() const {
    const float blend = body && body->interpolate ? GetApp().GetTime().stepBlend : 1;
    // Takes back the part of the last turn not yet shown: after a turn of 10 degrees, a blend of
    // 0.25 takes back 7.5.
    const float shownTurn = turn - lastTurn * (1 - blend);
    return {GetEntity().TransformPoint({0, -Lerp(dropBefore, drop, blend), 0}),
            GetEntity().Rotation() * AngleAxis(steerAngle, Axis::Up) * AngleAxis(shownTurn, Axis::Right)};
}

void Wheel::Join() {
    RigidBody* next = IsLive() ? RigidBody::Above(GetEntity()) : nullptr;
    if (next == body) {
        return;
    }
    if (body) {
        std::erase(body->wheels, this);
    }
    body = next;
    contact = {};
    load = spin = 0;
    drop = dropBefore = travel;
    if (body) {
        body->wheels.push_back(this);
        body->WakeUp();
    }
}

}  // namespace Engine
