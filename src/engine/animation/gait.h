#pragma once

#include "engine/animation/skeleton.h"

namespace Engine {

/// The numbers of one way of walking, and the path that they give a foot. A foot's phase is 0 in the middle of its
/// time on the ground; the other foot is half a cycle behind.
struct Gait {
    Vec3 velocity{0};      ///< m/s of the body, in its own space
    float turnRate = 0;    ///< radians a second to the right
    float cycle = 1;       ///< s for two steps
    float contact = 0.6f;  ///< share of the cycle that a foot is on the ground; under a half is running
    float lift = 0.1f;     ///< m, the highest point of the swing
    float kick = 0.3f;     ///< 0 to 1: how early in the swing the foot is highest

    struct Footfall {
        Pose sole;  ///< in the body's space; on the ground it is at rest in the world
        bool planted = true;
        float progress = 0;  ///< 0 to 1 through the stance or through the swing
    };

    /// The foot that passes through `home` in the middle of its stance.
    Footfall Foot(float phase, const Pose& home) const;
};

/// Where a body is after moving and turning steadily for some seconds, in the space that it started in.
Pose Travel(const Vec3& velocity, float turnRate, float seconds);

}  // namespace Engine
