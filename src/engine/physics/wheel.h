#pragma once

#include "engine/core/math.h"
#include "engine/scene/component.h"

namespace Engine {

class Collider;
class RigidBody;

/// How a tyre holds the ground, as a friction coefficient by slip. It grows up to the extremum, falls to the asymptote
/// and stays there. Slip is the speed at which the tread slides, as a share of the speed at which the wheel goes.
struct SlipCurve {
    float extremumSlip = 0.15f;
    float extremumValue = 1;
    float asymptoteSlip = 0.7f;
    float asymptoteValue = 0.75f;
    float stiffness = 1;  ///< Scales both values.

    /// The most that the tyre can hold while it slips so much.
    float GripAt(float slip) const;
};

/// A sprung wheel of the nearest RigidBody on or above its entity:
///
///     Wheel& wheel = hull.AddChild("Wheel").SetLocalPosition({0.8f, 0.7f, 1.4f}).Add<Wheel>(0.4f);
///     wheel.steerAngle = 20;
///     wheel.motorTorque = 900;
///
/// The entity stands where the wheel's centre is while the spring is fully pressed. From there the wheel hangs down by
/// up to `travel`. Whatever spring it has, a body stands on its wheels at their `targetPosition`.
/// It is no collider, but rolls over whatever its entity's layer collides with, except figures and loose things that
/// weigh next to nothing against its body. A body that stands still on its wheels falls asleep; a changed torque wakes
/// it. Under a kinematic body a wheel only follows the ground, and turns as it is carried along.
class Wheel final : public Component {
public:
    explicit Wheel(float radius = 0.4f) : radius(radius) {}

    // ---- Build. All of it may change in play.

    float radius;                 ///< m
    float width = 0.25f;          ///< m
    float mass = 20;              ///< kg. It only counts for how readily the wheel spins.
    float travel = 0.3f;          ///< m from fully pressed to fully dropped
    float targetPosition = 0.5f;  ///< Where it stands at rest, from 0 (pressed) to 1 (dropped).
    float spring = 35'000;        ///< N/m
    float damper = 3'500;         ///< N s/m
    float dampingRate = 0.25f;    ///< N m s: what brakes the spin for each rad/s
    float forceHeight = 0;        ///< m above the ground at which the tyre pushes its body. More of it, less lean.
    SlipCurve forwardFriction;
    SlipCurve sidewaysFriction;

    // ---- Controls

    float steerAngle = 0;   ///< degrees, to the right
    float motorTorque = 0;  ///< N m; negative for reverse
    float brakeTorque = 0;  ///< N m

    // ---- What the last physics step left

    bool IsGrounded() const { return contact.ground.Get() != nullptr; }
    /// The very collider that it stands on, whose material and layer tell the kind of ground. Empty in the air.
    const Ref<Collider>& Ground() const { return contact.ground; }
    Vec3 ContactPoint() const { return contact.point; }
    /// N with which the ground carries it.
    float Load() const { return load; }
    /// rad/s, positive when it rolls forwards.
    float AngularVelocity() const { return spin; }
    float Rpm() const;
    /// m/s at which the tread slides over the ground: x to the right, y forwards (spinning) or backwards (braking).
    Vec2 Slip() const { return slip; }
    /// m/s of the body over the ground, where the wheel touches it.
    Vec3 Velocity() const { return velocity; }
    /// Of the wheel itself, with its steering and its spin about the local x. Smooth in every frame.
    Pose WorldPose() const;

    void OnEnable() override { Join(); }
    void OnDisable() override { Join(); }
    void OnParentChanged() override { Join(); }

private:
    friend class RigidBody;
    friend class WheelSolver;

    struct Contact {
        Ref<Collider> ground;
        Vec3 point;
        Vec3 normal;
    };

    /// Reports to the body that it now belongs to.
    void Join();

    RigidBody* body = nullptr;
    Contact contact;
    float drop = 0;  ///< m below its entity
    float dropBefore = 0;
    float turn = 0;      ///< degrees
    float lastTurn = 0;  ///< degrees that the last step added
    float spin = 0;
    float load = 0;
    Vec2 slip;
    Vec3 velocity;
    Vec3 carriedFrom;     ///< Where a kinematic body had it in the step before.
    Vec3 impulse;         ///< N s of the last step: to the right, outwards, forwards
    float heldBrake = 0;  ///< N m at which its body last moved
};

}  // namespace Engine
