#include "game/player/target_dedector.h"

#include "engine/animation/animator.h"
#include "game/player/player_animation.h"
#include "game/player/player_behaviour.h"

namespace Kestrum::Morvask2::Player {

namespace {

constexpr float NoiseStep = 5;       ///< What walking and running each add, and crouching takes away.
constexpr float FollowShare = 0.1f;  ///< of the gap, in each frame

}  // namespace

void TargetDedector::OnStart() {
    targetId = playerBehaviour->onlinePlayer.pw->Id();
}

void TargetDedector::OnUpdate() {
    namespace Names = PlayerAnimationParameters;
    const Animator& anim = *playerBehaviour->playerAnimation->anim;
    const bool walking =
        anim.GetFloat(Names::horizontalMovementFloat) != 0 || anim.GetFloat(Names::verticalMovementFloat) != 0;
    const int steps = walking + anim.GetBool(Names::runBool) - anim.GetBool(Names::crouchBool);
    noiseLevel = std::max(Lerp(noiseLevel, NoiseStep * static_cast<float>(steps), FollowShare), 0.0f);
}

}  // namespace Kestrum::Morvask2::Player
