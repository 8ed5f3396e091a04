#pragma once

#include <vector>

#include "engine/physics/facet.h"
#include "engine/physics/internal/collider_index.h"

namespace Engine {

class Wheel;

/// Carries bodies on their wheels. All wheels of a body are solved together, for the velocities at the end of the step,
/// so neither a stiff spring nor a strong engine can shake it, and what is braked does not creep.
class WheelSolver {
public:
    explicit WheelSolver(ColliderIndex& index);
    ~WheelSolver();

    /// Whether the wheels have something to do, although their body may be asleep.
    static bool AreDriven(const RigidBody& body);
    /// All that the wheels may touch. Empty for a body without wheels.
    static Bounds ReachOf(const RigidBody& body);
    /// Adds to the body's velocities what its wheels do to it in a step.
    void Carry(RigidBody& body, float seconds);
    /// Lets the wheels of a kinematic body roll along. `sinceMoves` is as in Dynamics::Step.
    void Follow(const RigidBody& body, float seconds, float sinceMoves);

private:
    struct Rim;
    struct Landing;
    struct Motion;
    struct Axle;
    struct Footing;

    void CollectGround(const Wheel& wheel, const Bounds& region);
    Landing FindLanding(const Wheel& wheel, const Rim& rim);
    /// Lowers the wheel onto the ground, or as far as it goes.
    void Settle(Wheel& wheel, const Rim& rim);
    static Motion MotionOf(const RigidBody& body);
    static void Roll(Wheel& wheel, const Rim& rim, float seconds);
    static void FinishStep(Wheel& wheel, float spin, float seconds);

    ColliderIndex& index;
    std::vector<Facet> facets;           ///< Of the ground around a wheel,
    std::vector<Collider*> facetOwners;  ///< and the collider of each.
    std::vector<Footing> footings;
};

}  // namespace Engine
