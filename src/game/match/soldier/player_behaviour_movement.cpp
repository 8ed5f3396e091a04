/*
 * Turns the player's input into walking, running, crouching and jumping, and adapts the soldier to
 * vehicles. PlayerControl drives the continuous part: it advances stamina, then, if the soldier is
 * free to act, the walk, the run and a shot held back by running. Crouching and jumping come in as
 * separate requests. StopMoving is the common reset, used when he dies or boards a vehicle.
 * InitializeCrouch has to run before the first crouch, because standing up restores the sizes it
 * saves.
 */
#include "engine/physics/character_controller.h"
#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/base/framework/game_layers.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/soldier/character_sounds.h"
#include "game/match/soldier/player_animation.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/input/input_controller.h"

namespace Kestrum::Morvask2::Player {

using InputSystem::InputController;

namespace {

// At 60 frames a second a step is 0.25, so a full deflection from rest takes four frames.
constexpr float MovementLerpSpeed = 15;  ///< stick deflections a second
constexpr float LeastRunDeflection = 0.3f;

}  // namespace

// Reads the raw input and not the smoothed `forward` and `strafe`, which still change for a moment
// after the stick is released.
bool PlayerBehaviour::IsMoving() const {
    const InputController& input = GetApp().Shared<InputController>();
    return input.VerticalMovement != 0 || input.HorizontalMovement != 0;
}

void PlayerBehaviour::PlayerControl() {
    // Runs even when the soldier cannot act, so that stamina and its events stay current. It sees
    // `running` as the previous update left it.
    UpdateStamina();
    if (IsFreeToAct()) {
        UpdateWalk();
        // Must follow UpdateWalk, whose `forward` it reads, and precede the shot: a pending shot
        // makes UpdateRun clear `running`, without which FireRequested would only postpone the
        // shot again.
        UpdateRun();
        // Fires the shot for which the soldier stopped running, even if the trigger has been released since.
        if (std::exchange(firesAfterRun, false)) {
            FireRequested();
        }
    }
}

void PlayerBehaviour::UpdateStamina() {
    const bool wasTired = stamina.tired;
    if (alive) {
        stamina.Advance(running, IsMoving(), Time::Delta());
    } else {
        // Death resets everything but the calculated tire value, which has to survive into the
        // next life.
        stamina = {.calculatedTireValue = stamina.calculatedTireValue};
    }
    // Compares with the state before the update, so the sound and the event come once per change
    // and not in each frame.
    if (stamina.tired && !wasTired) {
        OnCharacterTired();
    } else if (wasTired && !stamina.tired) {
        TiredChanged.Call(false);
    }
}

void PlayerBehaviour::OnCharacterTired() {
    playerAudio.characterSound->PlayTiredSound();
    TiredChanged.Call(true);
}

void PlayerBehaviour::UpdateWalk() {
    const InputController& input = InputController::Get();
    const float step = MovementLerpSpeed * Time::Delta();
    forward = MoveTowards(forward, input.VerticalMovement, step);
    strafe = MoveTowards(strafe, input.HorizontalMovement, step);
    playerAnimation->UpdateMovementValue(forward, strafe);
}

void PlayerBehaviour::UpdateRun() {
    const InputController& input = InputController::Get();
    const bool isBusy = aiming || crouching || reloading || input.PressFireButton || firesAfterRun;
    // Only forward movement allows running. The deflection must exceed 0.3, so exactly 0.3 is
    // still a walk.
    running = input.IsRun && forward > LeastRunDeflection && !isBusy && !stamina.tired;
    playerAnimation->UpdateRunValue(running);
}

void PlayerBehaviour::InitializeCrouch() {
    characterControllerInitialHeight = characterController->Height();
    characterControllerInitialCenter = characterController->Center();
}

void PlayerBehaviour::StopMoving() {
    StopEmote();
    if (crouching) {
        Stand();
    }
    forward = 0;
    strafe = 0;
    running = false;
    // Drops a postponed shot, which would otherwise go off when the soldier can act again.
    firesAfterRun = false;
    // Sent directly, because UpdateWalk does not run while he is not free to act and the animation
    // would keep its last values.
    playerAnimation->UpdateMovementValue(0, 0);
    playerAnimation->UpdateRunValue(false);
}

void PlayerBehaviour::StopEmote() {
    // Clears the emote while testing it, so a second call does nothing and the events are raised
    // once per emote.
    if (std::exchange(currentGenericAnim, NoEmote) != NoEmote) {
        playerAnimation->PlayEmote(NoEmote);
        GenericAnimIsStopped.Call();
        PlayerStand.Call();  // Raises the camera, which an emote on the ground has lowered.
    }
}

void PlayerBehaviour::SetInVehicle(bool state) {
    inVehicle = state;
    // Leaving a vehicle returns the controller only to a living soldier; a dead one stays without
    // it.
    SetCharacterController(!state && alive);
    for (const Ref<Entity>& zone : playerBody.layerObjects) {
        zone->SetLayer(state ? GameLayers::IN_VEHICLE_PLAYER : GameLayers::PLAYER_BOUNDS);
    }
    if (state) {
        CancelReload();
    }
    // The layers and the reload above change on all copies, whereas this part concerns only the
    // owner's input and weapon.
    if (state && IsMine()) {
        DeactivateAiming();
        PlayerDeadHideRifle();
        OnInteractiveTimeOut();
        StopMoving();
    }
    ShowLoad();
}

/// Shows the slung weapons and the backpack, except in a vehicle, where a seat has no room for them.
void PlayerBehaviour::ShowLoad() {
    playerWeaponSettings.WeaponHolder_R->SetActive(!inVehicle);
    playerWeaponSettings.WeaponHolder_L->SetActive(!inVehicle);
    playerBody.BackpackRoot->SetActive(!inVehicle && playerItems.visualManager->BackpackState());
}

void PlayerBehaviour::OnCrouchRequested() {
    if (!IsFreeToAct()) {
        return;
    }
    // Has to come before Crouch: StopEmote may raise PlayerStand, which would lift the camera
    // again if it came after PlayerCrouch.
    StopEmote();
    if (!crouching) {
        Crouch();
    } else if (HasHeadroom()) {
        Stand();
    }
}

/// Whether there is room to stand up. Under a low beam a soldier would get stuck.
bool PlayerBehaviour::HasHeadroom() const {
    constexpr float Skull = 0.15f;  // m
    const Vec3 feet = playerObject->Position();
    // Covers only the space the head gains by rising. With heights of 1.2 and 1.8 m the centres
    // lie at 1.05 and 1.65 m, so the solid reaches from 0.9 to 1.8 m.
    const RoundSolid head{feet + Axis::Up * (crouchSettings.CharacterHeightCrouching - Skull),
                          feet + Axis::Up * (characterControllerInitialHeight - Skull), Skull};
    return !Physics::IsOccupied(head, {.layers = SceneryLayers});
}

void PlayerBehaviour::Crouch() {
    crouching = true;
    playerAnimation->SetCrouching(true);
    // Height and centre change together, here and in Stand; with only one of them changed, the
    // controller's lower end would no longer be at the feet.
    characterController->SetHeight(crouchSettings.CharacterHeightCrouching);
    characterController->SetCenter(crouchSettings.CharacterCenterCrouching);
    PlayerCrouch.Call();
}

void PlayerBehaviour::Stand() {
    crouching = false;
    playerAnimation->SetCrouching(false);
    characterController->SetHeight(characterControllerInitialHeight);
    characterController->SetCenter(characterControllerInitialCenter);
    PlayerStand.Call();
}

void PlayerBehaviour::JumpRequested() {
    // While crouching or in an emote the request is dropped and not remembered, so the player must
    // press again.
    if (IsFreeToAct() && !crouching && currentGenericAnim == NoEmote) {
        playerAnimation->Jump();
    }
}

}  // namespace Kestrum::Morvask2::Player
