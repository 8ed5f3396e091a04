#include "engine/animation/two_bone.h"

#include <algorithm>
#include <cmath>

namespace Engine {
namespace {

constexpr float Tiny = 1e-10f;

/// The longest that a limb may stretch, as a fraction of its length. A straight limb would lose the direction in which
/// its joint bends.
constexpr float LongestReach = 0.9995f;

}  // namespace

void TwoBoneLimb::Reach(const Vec3& point) {
    // `along`, `lower` and `fold` are in the upper bone's own space.
    const float upperLength = glm::length(middle.position);
    const float lowerLength = glm::length(tip.position);
    if (upperLength * lowerLength < Tiny) {
        return;
    }
    const Vec3 along = middle.position / upperLength;
    const Vec3 lower = middle.rotation * tip.position;
    const Vec3 folded = ProjectOnPlane(lower, along);
    const Vec3 fold = glm::dot(folded, folded) > Tiny ? glm::normalize(folded) : Perpendicular(along);

    const Vec3 wanted = point - upper.position;
    const float distance = std::min(glm::length(wanted), (upperLength + lowerLength) * LongestReach);
    const float squares = distance * distance - upperLength * upperLength - lowerLength * lowerLength;
    const float cosine = std::max(squares / (2 * upperLength * lowerLength), -LongestReach);
    const Vec3 newLower = (along * cosine + fold * std::sqrt(1 - cosine * cosine)) * lowerLength;

    middle.rotation = FromToRotation(lower, newLower) * middle.rotation;
    upper.rotation = FromToRotation(upper.rotation * (middle.position + newLower), wanted) * upper.rotation;
}

void TwoBoneLimb::PointJointAt(const Vec3& goal, float weight) {
    const Vec3 line = Tip() - upper.position;
    if (glm::dot(line, line) < Tiny) {
        return;
    }
    const Vec3 axis = glm::normalize(line);
    const Vec3 now = ProjectOnPlane(Joint() - upper.position, axis);
    const Vec3 wanted = ProjectOnPlane(goal - upper.position, axis);
    const float roll = std::atan2(glm::dot(glm::cross(now, wanted), axis), glm::dot(now, wanted));
    upper.rotation = glm::angleAxis(roll * weight, axis) * upper.rotation;
}

}  // namespace Engine
