/*
 * Runs a soldier's life cycle and connects his state to the camera, the HUD and the buttons of
 * interactive zones. OnCreate fetches the match's shared objects before it subscribes and sets up
 * the online side; OnStart then begins the longer set-up. In each frame the owner's copy reads the
 * controls first, then every copy updates its solvers, and a living owner is checked against the
 * operation area. Zones reach the buttons through OnInteractiveEnter, and a click comes back
 * through OnClickInteractive.
 */
#include "game/match/soldier/player_behaviour.h"

#include "engine/physics/character_controller.h"
#include "engine/render/camera.h"
#include "engine/scene/scene.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/match/mode/game_mode_helper.h"
#include "game/match/mode/match_controller.h"
#include "game/match/soldier/camera/vision_modes.h"
#include "game/match/soldier/character_sounds.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/interaction/interactive_collider.h"
#include "game/match/soldier/interactive_button.h"
#include "game/match/soldier/player_camera.h"
#include "game/match/soldier/player_weapon.h"
#include "game/match/soldier/relay_player_variable_view.h"
#include "game/match/soldier/soldier_canvases.h"

namespace Kestrum::Morvask2::Player {

using GameCore::Interactive;
using Kestrum::UI::PlayerNotificationEntry;

namespace {

constexpr float HealStep = 5;
constexpr float HealInterval = 0.5f;  ///< s
constexpr float ShakeSeconds = 2;
constexpr float WaitingRadius = 5;  ///< m

}  // namespace

void PlayerBehaviour::OnCreate() {
    currentPlayerGameMode = GameManagement::GameModeHelper::Instance()->gameMode;
    gameController = GameManagement::GameController::Instance();
    matchController = GameManagement::MatchController::Instance();
    if (currentPlayerGameMode == GameValues::GameMode::TDM) {
        startUnarmed = false;
    }
    InitializeCrouch();
    currentActiveCamera = playerCompoments.playerCamera;
    playerHudReferance = currentActiveCamera->GetEntity();
    Subscribe();
    SetupOnlinePlayer();
}

void PlayerBehaviour::OnStart() {
    Start(SetupPlayer());
    OnFootEvent.Call();
    CalculateCurrentMapBounds();
}

void PlayerBehaviour::OnUpdate() {
    if (IsMine()) {
        PlayerControl();
    }
    UpdateIK();
    if (IsMine() && alive) {
        CheckPlayerMapBounds();
    }
}

bool PlayerBehaviour::IsAwaitingDeployment() const {
    // The position alone decides, so a mirror can tell as well. At (3, -20, 0) the distance is 3 m
    // and he is waiting; at the origin it is 20 m and he is not.
    return currentPlayerGameMode == GameValues::GameMode::TDM &&
           glm::distance(playerObject->Position(), WaitingPosition) < WaitingRadius;
}

void PlayerBehaviour::AddDeltaHP(float deltaHP) {
    // The signal is called even if the clamp leaves the value unchanged: 198 + 5 becomes 200, and
    // 200 + 5 stays 200.
    hp = Clamp(hp + deltaHP, 0, MaxHP);
    PlayerChangedHP.Call();
}

void PlayerBehaviour::HealRequest() {
    // The extra frame covers a heal request that is handled before the trigger in the same frame.
    // A trigger pulled in frame 100 blocks healing in frames 100 and 101.
    const bool isShooting = Time::Frame() <= triggerFrame + 1;
    if (alive && hp < MaxHP && !isShooting && Time::Now() >= nextTimeToFire) {
        // Healing and firing share this time, so a heal holds back the next shot, and a pending
        // delay between shots holds back the heal.
        nextTimeToFire = Time::Now() + HealInterval;
        AddDeltaHP(HealStep);
    }
}

void PlayerBehaviour::SetPlayingState(bool state) {
    isPlaying = state;
    if (IsMine()) {
        playerCompoments.playerCameraScript->SetActiveCamera(state);
        playerCompoments.playerCanvasManager->SetAllUIVisibilty(state);
    }
    // Death has put the weapon away. It is drawn here, so that the player need not do so under fire.
    if (state && IsUnarmedMode() && Carries(PrimarySlot)) {
        Hold(PrimarySlot);
    }
}

void PlayerBehaviour::SetPosition(Vec3 position) {
    playerObject->SetPose(position, Quat());
    onlinePlayer.playerVariableView->OnTeleported();
}

void PlayerBehaviour::SetCharacterController(bool state) {
    characterController->SetEnabled(state);
}

void PlayerBehaviour::FinishRound() {
    CancelReload();  // The end of a reload could make him aim again.
    DeactivateAiming();
    SetPlayingState(false);
}

void PlayerBehaviour::OnClickNightVision() {
    if (!HaveNightVision) {
        return;
    }
    NightVisionIsActive = !NightVisionIsActive;
    playerCompoments.playerCanvasManager->SetStateNightVisionEffect(NightVisionIsActive);
    SetNightVisionEffect();
}

void PlayerBehaviour::SetNightVisionEffect() {
    // Without a manager in the scene, the flag and the sound still change.
    if (const auto nightVisionManager = FindComponent<GameCore::NightVisionManager>()) {
        nightVisionManager->SetNightVisionIsOn(NightVisionIsActive);
    }
    if (NightVisionIsActive) {
        playerAudio.characterSound->PlayNightVisionAudio();
    }
}

void PlayerBehaviour::PlayerCameraShake(float shakeForce) {
    // A blast out of reach has force 0. It must not suppress the shake of the next one.
    if (shakeForce > 0 && Time::Now() >= shakeEnds) {
        // Shakes do not add up: one that starts at 10 s keeps out all others until 12 s, even
        // stronger ones.
        shakeEnds = Time::Now() + ShakeSeconds;
        TweenShakeRotation(currentActiveCamera->GetEntity(), ShakeSeconds, shakeForce);
    }
}

void PlayerBehaviour::SendPlayerNotification(std::string_view message, Kestrum::UI::PlayerNotificationType type) {
    const Ref<Entity> parent = playerCompoments.playerNotificationParent;
    // The earlier notices are collected before the new one is created under the same parent, or it
    // would be dismissed with them.
    for (const Ref<PlayerNotificationEntry>& earlier : parent->GetAllInChildren<PlayerNotificationEntry>()) {
        earlier->QuickExit();
    }
    Instantiate(playerCompoments.playerNotificationPrefab, {.parent = parent})
        .Get<PlayerNotificationEntry>()
        ->SetText(message, type);
}

// Whole shows head, body and slung weapons, Headless the body alone, Arms just the first-person
// arms, and None nothing. The weapon in hand and the vehicle are looked up at the time of the
// call, so a change of either takes effect only with another call.
void PlayerBehaviour::ShowBody(BodyView view) {
    playerBody.MainHead->SetActive(view == BodyView::Whole);
    playerBody.Body->SetActive(view == BodyView::Whole || view == BodyView::Headless);
    // Without a weapon, the bare arms would hang beside the camera.
    playerBody.FPSBody->SetActive(view == BodyView::Arms && !IsUnarmedMode());
    playerWeaponSettings.WeaponHolder_R->SetActive(view == BodyView::Whole && !inVehicle);
    playerWeaponSettings.WeaponHolder_L->SetActive(view == BodyView::Whole && !inVehicle);
}

void PlayerBehaviour::OnInteractiveEnter(GameCore::InteractiveCollider& zone) {
    if (!IsMine() || !IsFreeToAct()) {
        return;
    }
    // Every button is called, even if the zone has fewer options, because a button without a
    // matching option hides itself and so drops what an earlier zone had offered.
    for (int option = 0; option < std::ssize(interactiveButtons); ++option) {
        interactiveButtons[option]->OnEnterInteractive(zone, option);
    }
}

void PlayerBehaviour::OnInteractiveExit() {
    if (IsMine()) {
        OnInteractiveTimeOut();
    }
}

void PlayerBehaviour::OnInteractiveTimeOut() {
    for (const Ref<InteractiveButton>& button : interactiveButtons) {
        button->OnExitInteractive();
    }
}

void PlayerBehaviour::OnClickInteractive(GameCore::InteractiveCollider& zone, int option) {
    InteractionRequested.Call(zone, option);
    // The need is tested again, since the reserve may have changed after the button appeared. It
    // is filled before ReloadIfEmpty, so that a reload finds the new ammunition.
    if (zone._interactive == Interactive::AmmoSupply && NeedsAmmo()) {
        m_Ammo = m_MaxAmmoLoad;
        AmmoLoadChanged.Call();
        ReloadIfEmpty();
    }
}

}  // namespace Kestrum::Morvask2::Player
