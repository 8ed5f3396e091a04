#pragma once

#include <optional>
#include <vector>

#include "engine/core/math.h"
#include "engine/scene/component.h"

namespace Engine {

class Collider;
class Wheel;

enum class ForceMode {
    Force,          ///< N, through the next step
    Acceleration,   ///< m/s², through the next step, regardless of the mass
    Impulse,        ///< N s, at once
    VelocityChange  ///< m/s, at once, whatever the mass
};

/// Has physics move its entity, as one solid with all colliders on and below it. It needs no collider to fly.
/// Setting the entity's position or rotation moves the body and keeps its velocity.
/// Angular velocities are in rad/s. A kinematic body is moved by its transform alone and ignores forces.
class RigidBody final : public Component {
public:
    explicit RigidBody(float mass = 1) : mass(mass) {}

    bool IsKinematic() const { return kinematic; }
    /// Becoming kinematic stops the body.
    void SetKinematic(bool value);

    /// In the entity's axes, unscaled. Until it is set, it follows from the colliders.
    Vec3 CenterOfMass() const;
    void SetCenterOfMass(Vec3 local);
    Vec3 WorldCenterOfMass() const;

    Vec3 Velocity() const { return velocity; }
    void SetVelocity(Vec3 value);
    Vec3 AngularVelocity() const { return angularVelocity; }
    void SetAngularVelocity(Vec3 value);
    Vec3 VelocityAt(Vec3 worldPoint) const;

    void AddForce(Vec3 force, ForceMode mode = ForceMode::Force);
    void AddLocalForce(Vec3 force, ForceMode mode = ForceMode::Force);
    void AddForceAt(Vec3 force, Vec3 worldPoint, ForceMode mode = ForceMode::Force);
    void AddTorque(Vec3 torque, ForceMode mode = ForceMode::Force);
    void AddLocalTorque(Vec3 torque, ForceMode mode = ForceMode::Force);

    /// A body that has lain still for a while is not simulated until something disturbs it.
    bool IsSleeping() const { return sleeping; }
    void WakeUp() { sleeping = false; }

    /// The nearest live RigidBody on or above an entity, or null.
    static RigidBody* Above(const Entity& entity);

    void OnEnable() override;
    void OnDisable() override;

    float mass;                 ///< kg
    float drag = 0;             ///< 1/s: each step takes velocity * drag * step off the velocity
    float angularDrag = 0.05f;  ///< 1/s
    float maxAngularSpeed = 7;  ///< rad/s
    bool useGravity = true;
    /// Looks along each step's path, so that a fast body cannot pass through something thin.
    bool continuous = false;
    /// Between steps, shows the entity between its last two poses, so that it moves smoothly.
    bool interpolate = false;
    /// Lets the listeners of its collisions hear OnCollisionStay, too, for the sound of scraping.
    bool raisesCollisionStay = false;
    /// The one body that this one passes through, such as the gun that fired a shell.
    Ref<RigidBody> ignoredBody;

private:
    friend class ColliderIndex;
    friend class SimulatedBody;
    friend class Wheel;
    friend class WheelSolver;

    /// How the colliders' volume is distributed, in the entity's axes.
    struct MassProperties {
        Vec3 center;
        Vec3 inertiaPerKilogram;  ///< m²
    };

    float SafeMass() const;
    MassProperties ComputeMassProperties() const;
    const MassProperties& CurrentMassProperties() const;
    Vec3 SpinFrom(Vec3 angularImpulse) const;
    /// Applies gravity, the forces gathered, drag and the angular speed cap to the velocities.
    void Accelerate(float seconds);
    void ReassignColliders();

    bool kinematic = false;
    bool sleeping = false;
    std::optional<Vec3> chosenCenterOfMass;
    Vec3 velocity;
    Vec3 angularVelocity;
    Vec3 acceleration;                 ///< Gathered for the next step.
    Vec3 angularAcceleration;          ///< Likewise.
    std::vector<Collider*> colliders;  ///< Only live ones; kept by the ColliderIndex.
    std::vector<Wheel*> wheels;        ///< Only live ones; see Wheel::Join.
    mutable std::optional<MassProperties> massProperties;
};

}  // namespace Engine
