/*
 * Works out poses along a tree of bones and corrects limbs once a posture has been blended.
 */
#include "engine/animation/skeleton.h"

#include <algorithm>

#include "engine/animation/two_bone.h"

namespace Engine {

Pose Blend(const Pose& from, const Pose& to, float share) {
    // A quaternion and its negative are the same rotation. Flipping the sign here avoids the long
    // way round.
    const float towards = glm::dot(from.rotation, to.rotation) < 0 ? -share : share;
    return {glm::mix(from.position, to.position, share),
            glm::normalize(from.rotation * (1 - share) + to.rotation * towards)};
}

Posture Skeleton::RestPosture() const {
    Posture posture;
    posture.reserve(bones.size());
    for (const Bone& bone : bones) {
        posture.push_back(bone.rest);
    }
    return posture;
}

Pose Skeleton::InModel(std::span<const Pose> posture, int bone) const {
    Pose pose;
    for (; bone != NoBone; bone = bones[bone].parent) {
        pose = posture[bone] * pose;
    }
    return pose;
}

std::vector<int> Skeleton::Branches(std::initializer_list<int> roots) const {
    std::vector<int> found;
    for (int bone = 0; bone < std::ssize(bones); ++bone) {
        // One pass is enough, because a parent is listed before its children.
        if (std::ranges::count(roots, bone) > 0 || std::ranges::count(found, bones[bone].parent) > 0) {
            found.push_back(bone);
        }
    }
    return found;
}

void Skeleton::PinLimbs(std::span<Pose> posture) const {
    for (const PinnedLimb& limb : pinnedLimbs) {
        const int middle = bones[limb.tip].parent;
        const int upper = bones[middle].parent;
        // The limb is solved in the space of the upper bone's parent, so the tip needs at least
        // two bones above it.
        const Pose goal = InModel(posture, bones[upper].parent).Inverse() * InModel(posture, limb.goal);

        TwoBoneLimb bent{posture[upper], posture[middle], posture[limb.tip]};
        bent.Reach(goal.position);
        posture[upper] = bent.upper;
        posture[middle] = bent.middle;
        // Takes out the rotations of the two bent bones, so that the tip ends up with the goal's
        // rotation and not merely at its position.
        posture[limb.tip].rotation = glm::conjugate(bent.upper.rotation * bent.middle.rotation) * goal.rotation;
    }
}

}  // namespace Engine
