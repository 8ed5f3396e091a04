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

/// Steps an App's rigid bodies. The dynamics library only ever hears of the dynamic bodies and of the few colliders
/// near them, so the size of the map costs nothing, and without a dynamic body nothing runs at all.
class Dynamics {
public:
    explicit Dynamics(ColliderIndex& index);
    ~Dynamics();

    /// A body stays until a step finds it switched off or gone.
    void Add(RigidBody& body);
    /// Moves the bodies, then raises the collision events. Whatever else has moved took `sinceMoves` seconds for it, or
    /// a step if that is 0, as in a frame's later steps.
    void Step(float seconds, float sinceMoves);
    /// Poses the bodies' entities: the interpolated ones `blend` of the way from the last step but one to the last.
    void ShowPoses(float blend);

private:
    class Solver;
    using PairIds = std::pair<std::uint32_t, std::uint32_t>;

    void UpdateObstacles(float seconds, float sinceMoves);
    /// For when something goes that they may be resting on.
    void WakeBodiesNear(const Bounds& region);
    void DropStaleBodies();
    void DropStaleObstacles();
    void Simulate(float seconds, float sinceMoves);
    void CollectContacts();
    void StopFastBodies();
    /// Notes that two colliders touch. Answers the event to fill in, or null if nobody wants to hear of it any more.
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
