#pragma once

#include "engine/animation/skeleton.h"

namespace Engine {

/// The arithmetic of an arm or a leg: three local poses, each in the one before. Points are given in the space
/// of the upper bone's parent. Only the rotations of `upper` and `middle` change.
struct TwoBoneLimb {
    Pose upper;
    Pose middle;
    Pose tip;

    Vec3 Joint() const { return upper.Point(middle.position); }
    Vec3 Tip() const { return upper.Point(middle.Point(tip.position)); }

    /// Opens or closes the joint in the plane it is bent in, and swings the limb to the point. Out of reach, the
    /// limb points at it, all but straight.
    void Reach(const Vec3& point);

    /// Rolls the limb about the line from its root to its tip, so that the joint points at `goal`.
    void PointJointAt(const Vec3& goal, float weight = 1);
};

}  // namespace Engine
