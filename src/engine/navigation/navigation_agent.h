#pragma once

#include <memory>
#include <optional>

#include "engine/core/math.h"
#include "engine/scene/component.h"

namespace Engine {

/// Plans a path over the scene's navigation mesh and moves its entity along it, in the late update. It never turns the
/// entity. If other code moves the entity, the agent goes on from the nearest point of the mesh.
class NavigationAgent final : public Component {
public:
    NavigationAgent();
    ~NavigationAgent() override;

    /// Plans a path to the point, or to the nearest one that can be reached. Setting the same point again changes
    /// nothing. Refuses a point that is not finite, and keeps the old path.
    bool SetDestination(Vec3 point);
    /// Returns the destination as it was set, or the agent's own position while there is none.
    Vec3 Destination() const;
    /// True from a new destination until it has been planned, usually later in the same frame. An agent whose
    /// speed is 0 puts its planning off.
    bool IsPathPending() const { return pathPending; }
    /// In metres along the path. Infinity while the path is pending; 0 without a destination.
    float RemainingDistance() const { return pathPending ? Infinity : remainingDistance; }
    bool HasArrived() const { return RemainingDistance() <= stoppingDistance; }

    /// The horizontal velocity towards the next corner, at `speed` or less when about to arrive. Zero once arrived or
    /// stopped.
    Vec3 DesiredVelocity() const;
    Vec3 Velocity() const { return velocity; }
    /// Moves the agent at this velocity in this frame; root motion calls it. In a frame without a call the agent
    /// accelerates towards its desired velocity by itself.
    void SetVelocity(Vec3 value);

    /// A stopped agent keeps its destination and does not move.
    void SetStopped(bool value);
    bool IsOnMesh() const;

    void OnEnable() override;
    void OnDisable() override;
    void OnLateUpdate() override;

    float speed = 3.5f;             ///< m/s
    float acceleration = 8;         ///< m/s², also for braking ahead of the destination
    float stoppingDistance = 0.3f;  ///< m
    /// The agent steers round others that are nearer than this (m), and stops short of one that stands on its goal. At
    /// 0 it walks through others.
    float personalSpace = 0;
    float radius = 0.3f;  ///< radius of the body (m); the distance to walls depends on the mesh

private:
    struct Route;

    bool FollowEntity();
    void Plan();
    void Advance(float seconds);
    void Steer();
    void AvoidOthers();
    Vec3 Jostle() const;

    std::unique_ptr<Route> route;
    std::optional<Vec3> destination;
    Vec3 plannedDestination;
    Vec3 heading;
    Vec3 velocity;
    float remainingDistance = 0;
    bool pathPending = false;
    bool velocityGiven = false;
    bool stopped = false;
};

}  // namespace Engine
