#pragma once

#include <span>
#include <string>
#include <vector>

#include "engine/core/math.h"

namespace Engine {

/// Interpolates along the shorter arc. Cheaper than a spherical blend, and as good between similar postures.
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

    /// A two-bone limb whose tip is moved to its `goal` bone after clips have been blended. Blended joint angles alone
    /// would let a planted foot slide. A blended goal keeps it planted.
    struct PinnedLimb {
        int tip = NoBone;
        int goal = NoBone;
    };

    std::vector<Bone> bones;
    std::vector<PinnedLimb> pinnedLimbs;

    Posture RestPosture() const;

    /// Returns the pose of a bone in the space of the whole figure. For `NoBone` that is the identity.
    Pose InModel(std::span<const Pose> posture, int bone) const;

    /// Returns the given bones and all below them, to be used as a layer's mask.
    std::vector<int> Branches(std::initializer_list<int> roots) const;

    /// Moves the tip of every pinned limb to its goal.
    void PinLimbs(std::span<Pose> posture) const;
};

}  // namespace Engine
