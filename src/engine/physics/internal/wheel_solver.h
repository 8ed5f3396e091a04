#pragma once

#include <vector>

#include "engine/physics/facet.h"
#include "engine/physics/internal/collider_index.h"

namespace Engine {

class Wheel;

/// Carries bodies on their wheels. All wheels of a body are solved together, for the velocities at the end of the step.
/// So neither a stiff spring nor a strong engine can shake the body, and a braked one does not creep.
class WheelSolver {
public:
    explicit WheelSolver(ColliderIndex& index);
    ~WheelSolver();

    /// Whether a motor or a changed brake acts on the wheels, which wakes their body.
    static bool AreDriven(const RigidBody& body);
    /// Returns the region that the wheels may touch, which is empty for a body without wheels.
    static Bounds ReachOf(const RigidBody& body);
    /// Adds the effect of the wheels in one step to the body's velocities.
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
    std::vector<Facet> facets;           ///< The surfaces around a wheel.
    std::vector<Collider*> facetOwners;  ///< The collider of each facet.
    std::vector<Footing> footings;
};

}  // namespace Engine
