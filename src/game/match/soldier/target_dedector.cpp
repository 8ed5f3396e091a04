#include "game/match/soldier/target_dedector.h"

#include <cmath>

#include "engine/animation/animator.h"
#include "engine/core/easing.h"
#include "engine/scene/scene.h"
#include "game/match/soldier/player_animation.h"
#include "game/match/soldier/player_behaviour.h"

namespace Kestrum::Morvask2::Player {

namespace {

// What walking and running add to the noise, and crouching takes from it.
constexpr float WalkingValue = 5;
constexpr float RunningValue = 5;
constexpr float CrouchValue = 5;

/// The least movement that counts as walking. A mirror's values creep towards 0 for seconds after the soldier has
/// stopped.
constexpr float LeastStep = 0.1f;

constexpr float NoiseRate = 3.16f;  ///< 1/s, see ShareCovered

}  // namespace

float NoiseAfter(float seconds, float noise, float target) {
    return std::max(Lerp(noise, target, ShareCovered(NoiseRate, seconds)), 0.0f);
}

void TargetDedector::OnStart() {
    targetId = playerBehaviour->onlinePlayer.pw->Id();
}

void TargetDedector::OnUpdate() {
    namespace Names = PlayerAnimationParameters;
    const Animator& anim = *playerBehaviour->playerAnimation->anim;
    const bool walking = std::abs(anim.GetFloat(Names::horizontalMovementFloat)) > LeastStep ||
                         std::abs(anim.GetFloat(Names::verticalMovementFloat)) > LeastStep;
    const float target = (walking ? WalkingValue : 0) + (anim.GetBool(Names::runBool) ? RunningValue : 0) -
                         (anim.GetBool(Names::crouchBool) ? CrouchValue : 0);
    noiseLevel = NoiseAfter(Time::Delta(), noiseLevel, target);
}

}  // namespace Kestrum::Morvask2::Player
