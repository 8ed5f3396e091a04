/// The objects that represent our bodies and colliders in the dynamics library's world.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/physics/collider.h"

class btCollisionObject;
class btCollisionShape;
class btCompoundShape;
class btDiscreteDynamicsWorld;
class btRigidBody;

namespace Engine {

class ColliderIndex;
class WheelSolver;

class Participant {
public:
    /// One collider, as it was when the library's shape was made.
    struct Part {
        Ref<Collider> collider;
        std::uint32_t revision = 0;
        ColliderShape source;  ///< Keeps the geometry alive that `shape` points into.
        std::shared_ptr<btCollisionShape> shape;
        Pose pose;  ///< Relative to the body's centre of mass.
    };

    static Participant& Of(const btCollisionObject& object);

    /// Returns the collider of a contact by the index that the library gives, or null once it has been destroyed.
    Collider* ColliderAt(int partIndex) const;
    /// Returns the velocity of a point as the step began.
    Vec3 VelocityBeforeAt(Vec3 point) const;

protected:
    explicit Participant(btDiscreteDynamicsWorld& world);
    ~Participant();

    void EnterWorld(btCollisionShape& shape, float mass, Vec3 inertia, const Pose& pose);
    void LeaveWorld();
    void SetMotion(Vec3 velocity, Vec3 angularVelocity);

    btDiscreteDynamicsWorld& world;
    std::vector<Part> parts;
    std::unique_ptr<btRigidBody> object;
    Vec3 centerBefore;
    Vec3 velocityBefore;
    Vec3 spinBefore;
};

/// A solid collider that physics does not move: scenery, a character, or part of a kinematic body.
class Obstacle final : public Participant {
public:
    Obstacle(btDiscreteDynamicsWorld& world, Collider& collider);

    /// False once the collider has changed its shape or is no obstacle any more.
    bool IsCurrent() const;
    /// Adopts the collider's pose, and the velocity that leads to it in `seconds`.
    void Follow(float seconds);
    const Bounds& LastBounds() const { return bounds; }

    int idleSteps = 0;  ///< steps since a body was last near

private:
    Pose pose;
    Bounds bounds;
};

/// A RigidBody. It is in the library's world only while it is dynamic.
class SimulatedBody final : public Participant {
public:
    /// The first thing that a fast body ran into between two steps.
    struct Impact {
        Collider* own;
        Collider* other;
        SurfaceHit hit;   ///< `distance` is a fraction of the step's movement.
        float clearance;  ///< how far the part extends beyond its core at the hit (m)
    };

    SimulatedBody(btDiscreteDynamicsWorld& world, RigidBody& body);
    ~SimulatedBody();

    RigidBody* Body() const { return body.Get(); }
    bool IsDynamic() const;
    /// Returns the region that the body may touch in this step.
    Bounds Reach(float seconds) const;

    /// Adopts a position or rotation that other code has given the entity.
    void TakeOverPose();
    void BeforeStep(float seconds, float sinceMoves, WheelSolver& wheels);
    void AfterStep();
    std::optional<Impact> FindImpact(ColliderIndex& index) const;
    /// Moves the body back to the place of the impact, and returns the impulse that turns it away.
    Vec3 Rebound(const Impact& impact);
    /// Poses the entity; a blend of 1 is the last step's true pose.
    void Show(float blend);

private:
    bool PartsAreCurrent() const;
    void Rebuild();
    Pose PoseOfPart(const Collider& collider) const;
    Pose CenterPose() const;

    Ref<RigidBody> body;
    std::unique_ptr<btCompoundShape> compound;
    Vec3 center;  ///< centre of mass, in the entity's axes
    float mass = 0;
    Bounds wheelReach;
    Pose previous;
    Pose current;
    Pose shown;  ///< The entity's pose as the body last set it.
    bool displaced = false;
};

/// Whether a collider can stop or push a body, regardless of their layers.
bool IsAffectedBy(const RigidBody& body, const Collider& other);

/// How two surfaces act together. The more slippery one decides the friction; bounciness is the average.
float CombinedFriction(const Collider& first, const Collider& second);
float CombinedBounciness(const Collider& first, const Collider& second);

}  // namespace Engine
