#pragma once

#include "engine/core/math.h"
#include "engine/scene/component.h"

namespace Engine {

class Collider;
class RigidBody;

/// The friction coefficient of a tyre by its slip. It grows up to the extremum, falls to the asymptote and stays there.
/// Slip is the speed at which the tread slides, as a fraction of the wheel's speed.
struct SlipCurve {
    float extremumSlip = 0.15f;
    float extremumValue = 1;
    float asymptoteSlip = 0.7f;
    float asymptoteValue = 0.75f;
    float stiffness = 1;  ///< Scales both values.

    /// Returns the most that the tyre can hold at this slip. Up to the extremum, that is the extremum's value.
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
    float mass = 20;              ///< kg. It only affects how readily the wheel spins.
    float travel = 0.3f;          ///< from fully pressed to fully dropped (m)
    float targetPosition = 0.5f;  ///< Where the wheel stands at rest, from 0 (pressed) to 1 (dropped).
    float spring = 35'000;        ///< N/m
    float damper = 3'500;         ///< N s/m
    float dampingRate = 0.25f;    ///< braking torque for each rad/s of spin (N m s)
    float forceHeight = 0;        ///< height at which the grip acts on the body (m); more makes the body lean less
    SlipCurve forwardFriction;
    SlipCurve sidewaysFriction;

    // ---- Controls

    float steerAngle = 0;   ///< degrees, to the right
    float motorTorque = 0;  ///< N m; negative for reverse
    float brakeTorque = 0;  ///< N m

    // ---- What the last physics step left

    bool IsGrounded() const { return contact.ground.Get() != nullptr; }
    /// The collider that the wheel stands on. Its material and layer tell the kind of ground. Empty in the air.
    const Ref<Collider>& Ground() const { return contact.ground; }
    Vec3 ContactPoint() const { return contact.point; }
    /// The force with which the ground carries the wheel, in N.
    float Load() const { return load; }
    /// In rad/s, positive when the wheel rolls forwards.
    float AngularVelocity() const { return spin; }
    float Rpm() const;
    /// The speed at which the tread slides over the ground (m/s): x to the right, y above 0 while the wheel spins and
    /// below 0 while it brakes.
    Vec2 Slip() const { return slip; }
    /// The body's velocity over the ground (m/s) where the wheel touches it.
    Vec3 Velocity() const { return velocity; }
    /// Returns the pose of the wheel itself, with its steering and its spin about the local x. Smooth in every frame.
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

    /// Joins the body that the wheel now belongs to.
    void Join();

    RigidBody* body = nullptr;
    Contact contact;
    float drop = 0;  ///< below its entity (m)
    float dropBefore = 0;
    float turn = 0;      ///< degrees
    float lastTurn = 0;  ///< turn that the last step added (degrees)
    float spin = 0;
    float load = 0;
    Vec2 slip;
    Vec3 velocity;
    Vec3 carriedFrom;     ///< Where the wheel was in the step before, under a kinematic body.
    Vec3 impulse;         ///< impulse in the last step: to the right, away from the ground, forwards (N s)
    float heldBrake = 0;  ///< the brake torque when its body last moved (N m)
};

}  // namespace Engine
