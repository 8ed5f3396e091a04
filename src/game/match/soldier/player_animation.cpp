/*
 * Moves the owner's soldier and switches his animator between states. The animator's moved signal
 * runs Move, which applies root motion on the ground and hands over to Fly while isJumping is set.
 * A jump or the loss of the ground goes through LeaveGround, and Fly clears the flag on landing. A
 * soldier who dies in the air falls on first, and Move lays him down when he lands.
 */
#include "game/match/soldier/player_animation.h"

#include <cmath>

#include "engine/animation/animator.h"
#include "engine/physics/character_controller.h"
#include "engine/scene/scene.h"
#include "game/match/combat/footing.h"
#include "game/match/combat/resting_place.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/player_weapon.h"
#include "game/services/input/input_controller.h"

namespace Kestrum::Morvask2::Player {

namespace Names = PlayerAnimationParameters;

namespace {

constexpr int BodyLayer = 0;
constexpr int LeftHandLayer = 1;
constexpr float EmoteFadeSeconds = 0.1f;

}  // namespace

const char* GetAnimationStringIndex(int index) {
    constexpr std::array States{"Salute",      "Comfy",      "Ready",    "Pushup",  "Crunches",
                                "JumpingJack", "ChairSit_0", "lowSit_0", "lowSit_1"};
    if (index == NoEmote) {
        return "Walking_Locomotion";
    }
    // There are nine states, so an index outside 0 to 8 gives null, and PlayEmote then leaves the
    // animator as it is.
    return index >= 0 && index < std::ssize(States) ? States[index] : nullptr;
}

void PlayerAnimation::OnCreate() {
    Receive("ReloadingIsFinish", &PlayerAnimation::ReloadingIsFinish);
    anim->moved.Add(this, &PlayerAnimation::Move);
}

void PlayerAnimation::Move() {
    const PlayerBehaviour& soldier = *playerBehaviour;
    CharacterController& controller = *soldier.characterController;
    // Clearing the flag drops an unfinished arc, so its old velocity is not resumed when the
    // soldier can move again.
    if (!soldier.IsMine() || !controller.IsEnabled() || !soldier.IsInPlay()) {
        isJumping = false;
        return;
    }
    if (isJumping) {
        Fly(Time::Delta());
        // Fly has just cleared the flag, so this runs in the frame of landing. With the controller
        // off, later calls end at the first test and root motion no longer moves the body.
        if (!isJumping && !soldier.IsAlive()) {
            controller.SetEnabled(false);
            LieDown();
        }
        return;
    }
    controller.Move(anim->DeltaPosition() - Axis::Up * stepDown);
    // The ground is gone even after the step down, as at a ledge, so he falls without any upward
    // speed.
    if (!controller.IsGrounded()) {
        LeaveGround(0);
    }
}

void PlayerAnimation::Fly(float seconds) {
    Vec3 steering;
    if (playerBehaviour->IsAlive()) {
        const InputSystem::InputController& input = InputSystem::InputController::Get();
        steering = GetEntity().TransformDirection({input.HorizontalMovement, 0, input.VerticalMovement});
    }
    const Vec3 fall = -Axis::Up * gravity * seconds;
    CharacterController& controller = *playerBehaviour->characterController;
    // Half of this frame's fall is added because the speed grows evenly during the frame. With
    // gravity 20 and 0.1 s, fall is 2 m/s downwards, and from rest he sinks 1 m/s * 0.1 s = 0.1 m,
    // just as g * t² / 2 gives. Steering is not stored in velocity, so it ends when the stick is
    // released.
    controller.Move((velocity + fall / 2.0f + steering * airControl) * seconds);
    velocity += fall;
    isJumping = !controller.IsGrounded();
}

void PlayerAnimation::Jump() {
    if (!isJumping) {
        // This is the speed that gravity uses up over jumpHeight: with 20 m/s² and 0.5 m, the root
        // of 20, or about 4.5 m/s.
        LeaveGround(std::sqrt(2 * gravity * jumpHeight));
    }
}

void PlayerAnimation::LeaveGround(float upwardSpeed) {
    isJumping = true;
    velocity = Flat(anim->Velocity()) * jumpDamp + Axis::Up * upwardSpeed;
}

void PlayerAnimation::UpdateMovementValue(float forward, float strafe) {
    anim->SetFloat(Names::verticalMovementFloat, forward);
    anim->SetFloat(Names::horizontalMovementFloat, strafe);
}

void PlayerAnimation::UpdateRunValue(bool running) {
    anim->SetBool(Names::runBool, running);
}

void PlayerAnimation::SetCrouching(bool crouching) {
    anim->SetBool(Names::crouchBool, crouching);
}

void PlayerAnimation::SetWeaponIndex(int index) {
    anim->SetInt(Names::weaponInt, index);
}

void PlayerAnimation::SetLeftHandValue(float value) {
    anim->SetLayerWeight(LeftHandLayer, value == FreeHand ? 0 : 1);
    if (value != FreeHand) {
        anim->SetFloat(Names::leftHandValue, value);
    }
}

void PlayerAnimation::ReloadingTrigger() {
    if (const Ref<Weapon::PlayerWeapon> weapon = playerBehaviour->CurrentWeaponBehaviour()) {
        anim->SetInt(Names::weaponTypeInt, static_cast<int>(weapon->abilities->weaponType));
    }
    anim->SetTrigger(Names::reloadTrigger);
}

void PlayerAnimation::StopReloading() {
    // A trigger that the animator has not yet consumed would start the reload again later.
    anim->ResetTrigger(Names::reloadTrigger);
    anim->Play("Reload Layer.NO_MOTION");
}

void PlayerAnimation::ReloadingIsFinish() {
    playerBehaviour->FinishedReloading();
}

void PlayerAnimation::PlayEmote(int index) {
    if (const char* state = GetAnimationStringIndex(index)) {
        anim->CrossFadeSeconds(state, EmoteFadeSeconds);
    }
}

void PlayerAnimation::PlayInVehicleAnimation(const std::string& state) {
    anim->Play(state);
    GetEntity().Get<Footing>()->isSettled = true;
}

void PlayerAnimation::PlayDieAnim(bool isSeated) {
    anim->Play(isSeated ? "Vehicle Die" : "Die");
    GetEntity().Get<Footing>()->isSettled = true;
    // A seated body stays in its seat, and one in the air is laid down by Move after the fall.
    if (!isSeated && !isJumping) {
        LieDown();
    }
}

/// Only the owner's copy chooses where the body lies. The others follow its stream, so the place is the same for all.
void PlayerAnimation::LieDown() {
    if (playerBehaviour->IsMine()) {
        Entity& body = GetEntity();
        LayDown(body, FindRestingPlace({body.Position(), body.Rotation()}, FallWay::Forward, true).pose);
    }
}

void PlayerAnimation::PlayStandingAnim() {
    KillTweens(GetEntity());
    GetEntity().Get<Footing>()->isSettled = false;
    anim->Play("Weapon Type");
    // On a mirror, the emote may have arrived before the soldier stood up. Standing up ended it, so it starts again.
    if (playerBehaviour->currentGenericAnim != NoEmote) {
        PlayEmote(playerBehaviour->currentGenericAnim);
    }
}

bool PlayerAnimation::AnimationTranstionState() const {
    return anim->InTransition(BodyLayer, "Walking_Locomotion -> Rifle_Walking_Locomotion") ||
           anim->InTransition(BodyLayer, "Rifle_Walking_Locomotion -> Walking_Locomotion");
}

}  // namespace Kestrum::Morvask2::Player
