#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "engine/physics/contacts.h"
#include "engine/physics/internal/wheel_solver.h"

namespace Engine {

class Obstacle;
class RigidBody;
class SimulatedBody;

/// Steps an App's rigid bodies. The dynamics library only knows the dynamic bodies and the few colliders near them, so
/// the size of the map costs nothing, and without a dynamic body the library does not run.
class Dynamics {
public:
    explicit Dynamics(ColliderIndex& index);
    ~Dynamics();

    /// A body stays until a step finds it disabled or destroyed.
    void Add(RigidBody& body);
    /// Moves the bodies, then raises the collision events. `sinceMoves` is the time over which game code has moved
    /// things since the last step (s). In a frame's later steps it is 0.
    void Step(float seconds, float sinceMoves);
    /// Poses the bodies' entities. `blend` takes interpolated ones from their last pose but one (0) to the last (1).
    void ShowPoses(float blend);

private:
    class Solver;
    using PairIds = std::pair<std::uint32_t, std::uint32_t>;

    void UpdateObstacles(float seconds, float sinceMoves);
    /// Call it when something disappears on which bodies may be resting.
    void WakeBodiesNear(const Bounds& region);
    void DropStaleBodies();
    void DropStaleObstacles();
    void Simulate(float seconds, float sinceMoves);
    void CollectContacts();
    void StopFastBodies();
    /// Notes that two colliders touch. Returns the event to fill in, or null if no listener needs one.
    Collision* NoteTouch(Collider& own, Collider& other, Vec3 relativeVelocity);
    void RaiseEvents();

    ColliderIndex& index;
    WheelSolver wheels{index};
    std::unique_ptr<Solver> solver;
    std::vector<std::unique_ptr<SimulatedBody>> bodies;
    std::map<std::uint32_t, std::unique_ptr<Obstacle>> obstacles;  ///< By the collider's id.
    std::vector<PairIds> touching;
    std::vector<PairIds> touchedBefore;  ///< Sorted.
    std::vector<Collision> started;
    std::vector<Collision> lasting;
};

}  // namespace Engine
