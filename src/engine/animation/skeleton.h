#pragma once

#include <span>
#include <string>
#include <vector>

#include "engine/core/math.h"

namespace Engine {

/// Interpolates along the shorter way. Cheaper than a spherical blend, and as good between neighbouring postures.
Pose Blend(const Pose& from, const Pose& to, float share);

/// The local pose of every bone of a skeleton, in the skeleton's order.
using Posture = std::vector<Pose>;

/// A tree of named bones. An `Animator` binds each to the entity of the same name.
struct Skeleton {
    static constexpr int NoBone = -1;

    struct Bone {
        std::string name;     ///< empty for the animator's own entity
        int parent = NoBone;  ///< always listed before its children
        Pose rest;
    };

    /// A two-bone limb whose tip is put back on its `goal` bone after clips have been blended. Blending joint angles
    /// bends a foot's path; blending the goal does not, so a planted foot stays planted in any mix of gaits.
    struct PinnedLimb {
        int tip = NoBone;
        int goal = NoBone;
    };

    std::vector<Bone> bones;
    std::vector<PinnedLimb> pinnedLimbs;

    Posture RestPosture() const;

    /// Where a bone of the posture is in the space of the whole figure. `NoBone` is that space itself.
    Pose InModel(std::span<const Pose> posture, int bone) const;

    /// The given bones and all below them, as a layer's mask.
    std::vector<int> Branches(std::initializer_list<int> roots) const;

    /// Moves the tip of every pinned limb to its goal.
    void PinLimbs(std::span<Pose> posture) const;
};

}  // namespace Engine
