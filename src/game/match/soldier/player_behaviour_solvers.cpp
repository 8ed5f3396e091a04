#include <cmath>

#include "engine/animation/solvers.h"
#include "engine/scene/scene.h"
#include "game/match/soldier/player_animation.h"
#include "game/match/soldier/player_behaviour.h"

namespace Kestrum::Morvask2::Player {

namespace {

constexpr float WeightSmoothTime = 0.2f;  ///< s, for the aim
/// In each fiftieth of a second, the weights of the hand and head solvers make this share of their remaining change.
constexpr float LookweightSmoothTime = 0.1f;
constexpr float BlendsPerSecond = 50;
constexpr float NegligibleWeight = 0.01f;

float Blended(float weight, bool wanted) {
    return Lerp(weight, wanted ? 1 : 0, 1 - std::pow(1 - LookweightSmoothTime, BlendsPerSecond * Time::Delta()));
}

}  // namespace

/// The owner decides which solvers it wants, and every copy blends towards that.
void PlayerBehaviour::UpdateIK() {
    if (IsMine()) {
        solverWishes = {.aimIK = AimIK_Active(), .limbIK = LeftHandIK_Active(), .lookIK = LookIK_Active()};
    }
    UpdatePlayerIK();
    UpdateLeftHandIK();
    UpdatePlayerLookIK();
    CheckIKCompomentsEnable();
}

bool PlayerBehaviour::IsFreeToPose() const {
    return IsFreeToAct() && currentGenericAnim == NoEmote && !playerAnimation->AnimationTranstionState();
}

bool PlayerBehaviour::AimIK_Active() const {
    return !IsUnarmedMode() && !running && IsFreeToPose();
}

bool PlayerBehaviour::LeftHandIK_Active() const {
    return !IsUnarmedMode() && !reloading && IsFreeToPose();
}

bool PlayerBehaviour::LookIK_Active() const {
    return IsUnarmedMode() && !crouching && IsFreeToPose();
}

void PlayerBehaviour::UpdatePlayerIK() {
    AimSolver& aim = *playerIK.aimIK;
    aim.weight = Clamp01(SmoothDamp(aim.weight, solverWishes.aimIK ? 1 : 0, weightV, WeightSmoothTime, Time::Delta()));
}

/// Also updates the right hand, with the same weight.
void PlayerBehaviour::UpdateLeftHandIK() {
    for (const Ref<LimbSolver>& hand : {playerIK.leftHandIK, playerIK.rightHandIK}) {
        hand->positionWeight = Blended(hand->positionWeight, solverWishes.limbIK);
        hand->rotationWeight = hand->positionWeight;
    }
}

void PlayerBehaviour::UpdatePlayerLookIK() {
    playerIK.lookIK->weight = Blended(playerIK.lookIK->weight, solverWishes.lookIK);
}

void PlayerBehaviour::CheckIKCompomentsEnable() {
    const auto enable = [this](Solver& solver, bool wanted, float weight) {
        solver.SetEnabled(alive && (wanted || weight >= NegligibleWeight));
    };
    enable(*playerIK.aimIK, solverWishes.aimIK, playerIK.aimIK->weight);
    enable(*playerIK.lookIK, solverWishes.lookIK, playerIK.lookIK->weight);
    enable(*playerIK.leftHandIK, solverWishes.limbIK, playerIK.leftHandIK->positionWeight);
    enable(*playerIK.rightHandIK, solverWishes.limbIK, playerIK.rightHandIK->positionWeight);
}

}  // namespace Kestrum::Morvask2::Player
