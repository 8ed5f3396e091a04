#include "game/match/soldier/player_camera.h"

#include <cmath>

#include "engine/core/easing.h"
#include "engine/input/input.h"
#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/scene/scene.h"
#include "engine/ui/group.h"
#include "game/match/combat/footing.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/soldier/camera/camera_collision.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/player_weapon.h"
#include "game/match/world/water_surface.h"
#include "game/services/input/input_controller.h"

namespace Kestrum::Morvask2::Player {

namespace {

// 1/s, see ShareCovered.
constexpr float TurnRate = 19;
constexpr float ScopeRate = 33;
constexpr float SinkRate = 5.5f;

constexpr float AlongBase = 0;  ///< yaw towards the base, which is north of every spawn point (degrees)

// Metres.
constexpr float InsideBodyDistance = 0.7f;  ///< Once the camera is this close to the sight, only the arms are shown.
constexpr float ClearOfHead = 0.5f;
constexpr float ChestDepth = 0.2f;      ///< Below the pivot.
constexpr float NearestKeptTarget = 2;  ///< Nearer targets may leave the crosshair, or the view would turn too far.
constexpr float PivotAboveWater = 0.3f;
constexpr float CameraAboveWater = 0.15f;
constexpr float NearPlane = 0.1f;
constexpr float ScopeNearPlane = 0.03f;
/// The camera's place relative to the pivot, if there is no room behind the soldier. The stock and the elbows are out
/// of view from here.
constexpr Vec3 Eye{0.02f, 0.04f, 0.05f};

// Seconds.
constexpr float CrouchSeconds = 1;
constexpr float ShiftSeconds = 0.8f;
constexpr float LookAtBodySeconds = 2;
constexpr float FadeInSeconds = 0.4f;

/// Returns the offset of an eye that swings about the chest. Without it, the shoulders would come into view when the
/// soldier looks down.
Vec3 LeanOf(const Entity& pivot) {
    return (Axis::Up - pivot.InverseTransformDirection(Axis::Up)) * ChestDepth;
}

float RecoilRate(bool moving, bool crouching) {
    if (crouching) {
        return moving ? 0.5f : 0.35f;
    }
    return moving ? 0.85f : 0.5f;
}

}  // namespace

void PlayerCamera::OnCreate() {
    startPivotLocalPosition = pivot->LocalPosition();
    startCamContainterLocalPosition = cameraContainer->LocalPosition();
    startScopePosition = scopePoint->LocalPosition();

    Subscribe();
}

void PlayerCamera::OnStart() {
    water = FindComponent<World::WaterSurface>();
    footing = playerBehaviour->playerObject->Get<Footing>();
}

void PlayerCamera::Subscribe() {
    PlayerBehaviour& soldier = *playerBehaviour;
    soldier.PlayerAimActivated.Add(this, &PlayerCamera::OnPlayerAimActivated);
    soldier.PlayerAimDeactivated.Add(this, &PlayerCamera::OnPlayerAimDeactivated);
    soldier.PlayerCrouch.Add(this, &PlayerCamera::OnPlayerCrouch);
    soldier.PlayerStand.Add(this, &PlayerCamera::OnPlayerStand);
    soldier.RifleMode.Add(this, &PlayerCamera::OnPlayerRifle);
    soldier.UnarmedMode.Add(this, &PlayerCamera::OnPlayerUnarmed);
    soldier.PlayerFire.Add(this, &PlayerCamera::OnPlayerFire);
    soldier.PlayerDeadEvent.Add(this, &PlayerCamera::OnPlayerDead);
    soldier.PlayerRespawnEvent.Add(this, &PlayerCamera::OnPlayerRespawn);
}

void PlayerCamera::SetActiveCamera(bool state) {
    mainCamera->SetEnabled(state);
}

void PlayerCamera::LookAlong(float yaw) {
    newX = yaw;
    newY = 0;
    currentPivotRotationEuler = {0, yaw};
    SettleOverShoulder();
}

void PlayerCamera::LookAbout(float yaw) {
    constexpr int Directions = 24;
    constexpr float Step = 360.0f / Directions;
    for (int turn = 0; turn < Directions; ++turn) {
        const int steps = (turn + 1) / 2;
        const float aside = Step * static_cast<float>(steps);
        const float tried = turn % 2 == 0 ? yaw + aside : yaw - aside;
        if (IsOpen(tried)) {
            LookAlong(tried);
            return;
        }
    }
    LookAlong(yaw);
}

bool PlayerCamera::IsOpen(float yaw) const {
    constexpr float LeastView = 6;  // m
    const Vec3 neck = playerBehaviour->playerObject->Position() + startPivotLocalPosition;
    const Quat heading = Euler(0, yaw, 0);
    const auto isFree = [&](Vec3 boom) { return RoomAlong(neck, heading * boom) >= glm::length(boom); };
    return isFree(startCamContainterLocalPosition) && isFree(Axis::Forward * LeastView);
}

void PlayerCamera::OnLateUpdate() {
    if (playerBehaviour->InVehicle()) {
        bystanders.ShowAll();
        return;
    }
    UpdateCamera();
    ChangeFieldOfView();
    PlaceLineOfSight();
}

Vec3 PlayerCamera::Feet() const {
    return playerBehaviour->playerObject->Position() - Axis::Up * sink;
}

void PlayerCamera::UpdateCamera() {
    sink = Lerp(sink, footing->Sink(), ShareCovered(SinkRate, Time::Delta()));
    // The camera of a soldier who crouches in deep water stays above it.
    const Vec3 feet = Feet();
    GetEntity().SetPosition(feet + Axis::Up * RiseToClearWater(feet + pivot->LocalPosition(), PivotAboveWater));
    if (playerBehaviour->IsAlive()) {
        RotatePlayerPivot();
        RotateTarget();
    }
    if (playerBehaviour->IsAiming()) {
        SetAimingCameraPosition();
    } else {
        LookOverShoulder();
    }
}

void PlayerCamera::RotatePlayerPivot() {
    const InputSystem::InputController& input = InputSystem::InputController::Get();
    const Vec2 before(newY, newX);
    newX += input.HorizontalRotation;
    newY =
        Clamp(newY - input.VerticalRotation, playerCameraSettings.yMinStandLimit, playerCameraSettings.yMaxStandLimit);
    // Smoothing steadies touch input, but would make a mouse lag.
    if (Input::Current().IsPointerLocked()) {
        currentPivotRotationEuler += Vec2(newY, newX) - before;
    }
    // Blending the angles, and not the rotations, keeps the horizon level.
    currentPivotRotationEuler =
        Lerp(currentPivotRotationEuler, Vec2(newY, newX), ShareCovered(TurnRate, Time::Delta()));
    pivot->SetRotation(Euler(currentPivotRotationEuler.x, currentPivotRotationEuler.y, 0));
}

void PlayerCamera::RotateTarget() {
    playerBehaviour->playerObject->SetRotation(Euler(0, currentPivotRotationEuler.y, 0));
}

float PlayerCamera::RiseToClearWater(Vec3 place, float clearance) const {
    return water ? std::max(water->DepthOf(place) + clearance, 0.0f) : 0;
}

Vec3 PlayerCamera::PlaceInTheOpen() const {
    return cameraPositionHelper->LocalPosition() + startCamContainterLocalPosition;
}

/// Moves the camera to its place over the shoulder at once.
void PlayerCamera::SettleOverShoulder() {
    const Vec3 neck = Feet() + pivot->LocalPosition();
    shoulder.Settle({neck, Euler(currentPivotRotationEuler.x, currentPivotRotationEuler.y, 0)}, PlaceInTheOpen());
}

Vec3 PlayerCamera::PlaceOverShoulder() const {
    // A dead soldier is shown from outside, because he has fallen out of the camera's way.
    const float inside = playerBehaviour->IsAlive() ? SmoothStep(0, 1, shoulder.Inside()) : 0;
    return Lerp(shoulder.Place(), Eye + LeanOf(*pivot), inside);
}

void PlayerCamera::LookOverShoulder() {
    const Pose neck{pivot->Position(), pivot->Rotation()};
    shoulder.Follow(neck, PlaceInTheOpen(), Time::Delta());
    Vec3 boom = neck.rotation * PlaceOverShoulder();
    if (const float sunk = RiseToClearWater(neck.position + boom, CameraAboveWater); sunk > 0 && boom.y < 0) {
        boom *= Clamp01(1 + sunk / boom.y);
    }
    cameraContainer->SetPosition(neck.position + boom);
    const Vec3 head = playerBehaviour->playerBody.headCollider->GetEntity().Position();
    const bool isInsideBody = glm::distance(head, cameraContainer->Position()) < ClearOfHead;
    playerBehaviour->ShowBody(isInsideBody ? BodyView::Arms : BodyView::Whole);
    mainCamera->nearPlane = NearPlane;
    mainCamera->subjectDistance = isInsideBody ? 0 : glm::length(boom);
    if (isInsideBody || Camera::Active() != mainCamera) {
        bystanders.ShowAll();
    } else {
        bystanders.HideObstructing(*playerBehaviour, {cameraContainer->Position(), neck.rotation});
    }
}

void PlayerCamera::SetAimingCameraPosition() {
    bystanders.ShowAll();
    const Vec3 eye = startScopePosition + LeanOf(*pivot);
    // Only the move to the sight is smoothed. After that, the camera follows the sight exactly.
    const Vec3 gap = cameraContainer->LocalPosition() - scopePoint->LocalPosition();
    scopePoint->SetLocalPosition(eye);
    cameraContainer->SetLocalPosition(Lerp(eye + gap, eye, ShareCovered(ScopeRate, Time::Delta())));
    const float wayLeft = glm::distance(cameraContainer->LocalPosition(), eye);
    const Weapon::PlayerWeapon& weapon = *playerBehaviour->CurrentWeaponBehaviour();
    // A sniper's scope fills the screen before the camera has reached it. The soldier and his weapon are hidden, or the
    // scope would magnify his own back.
    const bool fillsScreen = weapon.IsSniperRifle();
    const BodyView body = wayLeft > InsideBodyDistance ? BodyView::Headless : BodyView::Arms;
    weapon.weaponVisuals->SetActive(!fillsScreen);
    playerBehaviour->ShowBody(fillsScreen ? BodyView::None : body);
    mainCamera->nearPlane = ScopeNearPlane;
    mainCamera->subjectDistance = 0;
}

void PlayerCamera::ChangeFieldOfView() {
    float target = playerCameraSettings.normalFieldOfView;
    float rate = playerCameraSettings.zoomSpeedOut;
    if (playerBehaviour->IsAiming()) {
        target = GameValues::GetScopeFieldOfView(playerBehaviour->CurrentWeaponBehaviour()->Scope().scopeType);
        rate = playerCameraSettings.zoomSpeedIn;
    }
    mainCamera->fieldOfView = Lerp(mainCamera->fieldOfView, target, ShareCovered(rate, Time::Delta()));
}

/// Starts the line of sight beside the soldier, wherever the camera is, so that he can't aim at anything behind his
/// back.
void PlayerCamera::PlaceLineOfSight() {
    const Entity& eye = mainCamera->GetEntity();
    const float behind = std::max(glm::dot(pivot->Position() - eye.Position(), eye.Forward()), 0.0f);
    playerBehaviour->playerCompoments.cameraRaycastPosition->SetPose(eye.Position() + eye.Forward() * behind,
                                                                     eye.Rotation());
}

void PlayerCamera::KeepTargetFrom(Vec3 newEye) {
    // If the soldier changes weapons while he aims, this is called twice in a frame: when he leaves the old sight, and
    // when he takes the new one. Both turns start from the same view, so the second replaces the first.
    if (std::exchange(keptFrame, Time::Frame()) == Time::Frame()) {
        newY -= keptTurn.x;
        newX -= keptTurn.y;
    }
    keptTurn = {};
    const Entity& sight = *playerBehaviour->playerCompoments.cameraRaycastPosition;
    const auto seen = Physics::Raycast({sight.Position(), sight.Forward()}, Infinity,
                                       {.layers = ShotLayers, .ignore = &playerBehaviour->GetEntity()});
    if (!seen || seen->distance < NearestKeptTarget) {
        return;
    }
    const Vec3 target = pivot->InverseTransformPoint(seen->point);
    // The soldier turns about the vertical axis. The more steeply he looks, the less a turn moves the view.
    const float levelDistance = target.z * std::max(std::cos(Radians(currentPivotRotationEuler.x)), 0.5f);
    keptTurn = {-Degrees(std::atan2(target.y - newEye.y, target.z)),
                Degrees(std::atan2(target.x - newEye.x, levelDistance))};
    newY += keptTurn.x;
    newX += keptTurn.y;
}

void PlayerCamera::UpdatePivotLocalPosition(Vec3 newPosition) {
    KillTweens(*pivot);
    TweenLocalPosition(*pivot, newPosition, CrouchSeconds).SetEase(Ease::OutExpo);
}

void PlayerCamera::UpdateCameraPosition(Vec3 newPosition) {
    KillTweens(*cameraPositionHelper);
    TweenLocalPosition(*cameraPositionHelper, newPosition, ShiftSeconds).SetEase(Ease::OutCubic);
}

void PlayerCamera::OnPlayerAimActivated() {
    KeepTargetFrom(startScopePosition);
    const Vec3 view = cameraContainer->Position();
    KillTweens(*cameraPositionHelper);
    cameraPositionHelper->SetLocalPosition({});
    cameraContainer->SetPosition(view);
}

void PlayerCamera::OnPlayerAimDeactivated() {
    // Keeps the camera in place, because after a change of weapons it moves from here to the next sight.
    const Vec3 view = cameraContainer->Position();
    cameraPositionHelper->SetLocalPosition(playerCameraSettings.rifleCameraPosition);
    cameraContainer->SetPosition(view);
    SettleOverShoulder();
    KeepTargetFrom(PlaceOverShoulder());
}

void PlayerCamera::OnPlayerCrouch() {
    UpdatePivotLocalPosition(startPivotLocalPosition + playerCameraSettings.crouchPivotPositionOffset);
}

void PlayerCamera::OnPlayerStand() {
    UpdatePivotLocalPosition(startPivotLocalPosition);
}

void PlayerCamera::OnPlayerRifle() {
    UpdateCameraPosition(playerCameraSettings.rifleCameraPosition);
}

void PlayerCamera::OnPlayerUnarmed() {
    UpdateCameraPosition({});
}

void PlayerCamera::OnPlayerFire() {
    const Item::WeaponTPSRecoilSettings& recoil =
        playerBehaviour->CurrentWeaponBehaviour()->abilities->TpsRecoilSettings;
    const float recoilRate = RecoilRate(playerBehaviour->IsMoving(), playerBehaviour->IsCrouching());
    newY -= Dice().Float(recoil.recoilMinY, recoil.recoilMaxY) * recoilRate;
    newX += Dice().Float(-recoil.recoilAxisX, recoil.recoilAxisX) * recoilRate;
}

void PlayerCamera::OnPlayerDead() {
    const GameManagement::GameController& match = *GameManagement::GameController::Instance();
    const bool isCoop = playerBehaviour->currentPlayerGameMode == GameValues::GameMode::Sandbox;
    if (isCoop && !match.respawn) {
        return;
    }
    // The camera may still be on its way back from the sight, so the direction to the body changes in every frame.
    TweenShare(*cameraTransform, LookAtBodySeconds, {}, [this](float share) {
        const Vec3 toBody = playerBehaviour->spineTarget->Position() - cameraTransform->Position();
        cameraTransform->SetRotation(Slerp(cameraContainer->Rotation(), LookRotation(toBody), share));
    }).SetEase(Ease::OutQuad);
    if (isCoop) {
        // The fade is slow at first, so that the fall is visible.
        FadeBlack(1, std::max(match.respawnTime - LookAtBodySeconds, 0.0f), Ease::InQuad);
    }
}

void PlayerCamera::OnPlayerRespawn() {
    KillTweens(*cameraTransform);
    cameraTransform->SetLocalRotation({});
    LookAbout(AlongBase);
    FadeBlack(0, FadeInSeconds);
}

void PlayerCamera::FadeBlack(float alpha, float seconds, Ease ease) {
    KillTweens(*blackCanvas);
    TweenValue(*blackCanvas, blackCanvas->Alpha(), alpha, seconds, [this](float value) {
        blackCanvas->SetAlpha(value);
    }).SetEase(ease);
}

}  // namespace Kestrum::Morvask2::Player
