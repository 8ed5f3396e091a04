#include "engine/animation/gait.h"

#include <algorithm>
#include <cmath>

namespace Engine {
namespace {

/// A foot leaves and meets the ground at the ground's speed, but at most at this one, in stance lengths per swing. The
/// faster it is, the farther the foot swings past both ends of the stance: in a sprint, too far.
constexpr float LongestFollowThrough = 2.0f;

}  // namespace

Pose Travel(const Vec3& velocity, float turnRate, float seconds) {
    const float half = turnRate * seconds / 2;
    const float chord = std::abs(half) > 1e-4f ? std::sin(half) / half : 1;
    return {glm::angleAxis(half, Axis::Up) * velocity * (seconds * chord), glm::angleAxis(2 * half, Axis::Up)};
}

Gait::Footfall Gait::Foot(float phase, const Pose& home) const {
    const float sinceLanding = glm::fract(phase + contact / 2);
    Footfall foot;
    foot.planted = sinceLanding <= contact;
    float stance = 0;  // 0 where the foot lands, 1 where it lifts off
    float height = 0;
    if (foot.planted) {
        foot.progress = sinceLanding / contact;
        stance = foot.progress;
    } else {
        const float swung = (sinceLanding - contact) / (1 - contact);
        const float arch = swung * (1 - swung);
        const float followThrough = std::min((1 - contact) / contact, LongestFollowThrough);
        foot.progress = swung;
        stance = 1 - swung * swung * (3 - 2 * swung) + followThrough * arch * (1 - 2 * swung);
        height = lift * std::sin(Pi * (swung + kick * arch));
    }
    foot.sole = Travel(velocity, turnRate, (stance - 0.5f) * contact * cycle).Inverse() * home;
    foot.sole.position.y += height;
    return foot;
}

}  // namespace Engine
