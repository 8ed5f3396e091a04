#pragma once

#include "engine/animation/skeleton.h"

namespace Engine {

/// The inverse kinematics of an arm or a leg: three poses, each in the space of the one before. Points are given in the
/// space of the upper bone's parent. Only the rotations of `upper` and `middle` change.
struct TwoBoneLimb {
    Pose upper;
    Pose middle;
    Pose tip;

    Vec3 Joint() const { return upper.Point(middle.position); }
    Vec3 Tip() const { return upper.Point(middle.Point(tip.position)); }

    /// Bends the joint within its plane, and swings the limb so that its tip is at the point. If the point is out of
    /// reach, the limb points at it, almost straight.
    void Reach(const Vec3& point);

    /// Rolls the limb about the line from its root to its tip, so that the joint points at `goal`.
    void PointJointAt(const Vec3& goal, float weight = 1);
};

}  // namespace Engine
