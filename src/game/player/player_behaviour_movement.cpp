/*
 * Turns input into stride, running, stance and stamina, and fades the animation solvers to match.
 * UpdateWalk smooths the stick into stride, which UpdateRun then tests, and the running flag it
 * sets feeds both UpdateStamina and ChooseSolvers. ChooseSolvers only records wishes; UpdateIK
 * moves the weights towards them over several frames, so the last wish steers the fade until the
 * next choice.
 */
#include <cmath>

#include "engine/animation/solvers.h"
#include "engine/physics/character_controller.h"
#include "engine/scene/scene.h"
#include "game/input/input_controller.h"
#include "game/player/audio/character_sounds.h"
#include "game/player/player_animation.h"
#include "game/player/player_behaviour.h"

namespace Kestrum::Morvask2::Player {

using InputSystem::InputController;

namespace {

// From rest to full deflection takes 1/15 s, about 0.07 s.
constexpr float MovementLerpSpeed = 15;  ///< stick deflections a second
constexpr float LeastRunDeflection = 0.3f;

constexpr float AimSmoothTime = 0.2f;  ///< s
/// The hands' and the head's weights close this share of their gap in each fiftieth of a second.
constexpr float BlendShare = 0.1f;
constexpr float BlendsPerSecond = 50;
constexpr float NegligibleWeight = 0.01f;

float Blended(float weight, bool wanted) {
    // The power makes the blend independent of the frame rate: a frame of 0.02 s closes 0.1 of the
    // gap, and one of 0.04 s closes 1 - 0.9^2 = 0.19, the same as two short ones.
    return Lerp(weight, wanted ? 1 : 0, 1 - std::pow(1 - BlendShare, BlendsPerSecond * Time::Delta()));
}

}  // namespace

bool PlayerBehaviour::IsMoving() const {
    const InputController& input = GetApp().Shared<InputController>();
    return input.VerticalMovement != 0 || input.HorizontalMovement != 0;
}

void PlayerBehaviour::UpdateStamina() {
    const bool wasTired = stamina.tired;
    if (alive) {
        stamina.Advance(running, IsMoving(), Time::Delta());
    } else {
        // Death refills the stamina and clears tiredness but keeps the drain, which depends on the
        // load and not on the run.
        stamina = {.drain = stamina.drain};
    }
    if (stamina.tired == wasTired) {
        return;
    }
    if (stamina.tired) {
        playerAudio.characterSound->PlayTiredSound();
    }
    TiredChanged.Call(stamina.tired);
}

void PlayerBehaviour::UpdateWalk() {
    const InputController& input = InputController::Get();
    const float step = MovementLerpSpeed * Time::Delta();
    stride = {MoveTowards(stride.x, input.HorizontalMovement, step),
              MoveTowards(stride.y, input.VerticalMovement, step)};
    playerAnimation->UpdateMovementValue(stride.y, stride.x);
}

void PlayerBehaviour::UpdateRun() {
    const InputController& input = InputController::Get();
    const bool isBusy = aiming || crouching || reloading || input.PressFireButton;
    // stride.y is signed, so running needs a forward push above 0.3; backward or purely sideways
    // movement does not count.
    running = input.IsRun && stride.y > LeastRunDeflection && !isBusy && !stamina.tired;
    playerAnimation->UpdateRunValue(running);
}

void PlayerBehaviour::OnCrouchRequested() {
    if (!alive || currentGenericAnim != NoEmote) {
        return;
    }
    if (crouching) {
        Stand();
    } else {
        Crouch();
    }
}

void PlayerBehaviour::Crouch() {
    crouching = true;
    playerAnimation->SetCrouching(true);
    characterController->SetHeight(crouchSettings.CharacterHeightCrouching);
    characterController->SetCenter(crouchSettings.CharacterCenterCrouching);
    PlayerCrouch.Call();
}

void PlayerBehaviour::Stand() {
    crouching = false;
    playerAnimation->SetCrouching(false);
    characterController->SetHeight(standingHeight);
    characterController->SetCenter(standingCenter);
    PlayerStand.Call();
}

void PlayerBehaviour::JumpRequested() {
    if (alive && !crouching) {
        playerAnimation->Jump();
    }
}

void PlayerBehaviour::ChooseSolvers() {
    const bool isFree = alive && currentGenericAnim == NoEmote && !playerAnimation->AnimationTranstionState();
    const bool isArmed = !IsUnarmedMode();
    // Running turns off the aim but keeps the hands on the weapon, and reloading frees the hands
    // but keeps the aim.
    solverWishes = {.aimIK = isFree && isArmed && !running,
                    .limbIK = isFree && isArmed && !reloading,
                    .lookIK = isFree && !isArmed && !crouching};
}

void PlayerBehaviour::UpdateIK() {
    const auto enable = [&](Solver& solver, bool wanted, float weight) {
        // A solver no longer wanted stays on until its weight is under 0.01, so the pose fades out
        // instead of snapping. A dead soldier's solvers go off at once.
        solver.SetEnabled(alive && (wanted || weight >= NegligibleWeight));
    };
    AimSolver& aim = *playerIK.aimIK;
    aim.weight =
        Clamp01(SmoothDamp(aim.weight, solverWishes.aimIK ? 1 : 0, aimWeightSpeed, AimSmoothTime, Time::Delta()));
    enable(aim, solverWishes.aimIK, aim.weight);

    LookAtSolver& look = *playerIK.lookIK;
    look.weight = Blended(look.weight, solverWishes.lookIK);
    enable(look, solverWishes.lookIK, look.weight);

    for (const Ref<LimbSolver>& hand : {playerIK.leftHandIK, playerIK.rightHandIK}) {
        hand->positionWeight = hand->rotationWeight = Blended(hand->positionWeight, solverWishes.limbIK);
        enable(*hand, solverWishes.limbIK, hand->positionWeight);
    }
}

}  // namespace Kestrum::Morvask2::Player
