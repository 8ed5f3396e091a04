#pragma once

#include "engine/animation/skeleton.h"

namespace Engine {

/// The parameters of a gait, which determine the path of each foot. A foot's phase is 0 in the middle of its
/// time on the ground; the other foot is half a cycle behind.
struct Gait {
    Vec3 velocity{0};      ///< velocity of the body in its own space (m/s)
    float turnRate = 0;    ///< to the right (rad/s)
    float cycle = 1;       ///< duration of two steps (s)
    float contact = 0.6f;  ///< fraction of the cycle that a foot is on the ground; below 0.5 the figure runs
    float lift = 0.1f;     ///< greatest height of the foot in its swing (m)
    float kick = 0.3f;     ///< 0 to 1; the greater it is, the earlier in its swing the foot is highest

    struct Footfall {
        Pose sole;  ///< relative to the body, so that a planted foot moves as the ground does
        bool planted = true;
        float progress = 0;  ///< 0 to 1: through its time on the ground if `planted`, else through its time in the air
    };

    /// Returns the foot's pose at a phase. In the middle of its stance it is at `home`.
    Footfall Foot(float phase, const Pose& home) const;
};

/// Returns the pose of a body that has moved and turned steadily for some seconds, relative to where it started.
Pose Travel(const Vec3& velocity, float turnRate, float seconds);

}  // namespace Engine
