#pragma once

#include "engine/scene/component.h"
#include "engine/scene/tween.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "game/match/soldier/bystanders.h"
#include "game/match/soldier/camera/shoulder_view.h"

namespace Engine {
class Camera;
}

namespace Kestrum::Morvask2 {
class Footing;
}

namespace Kestrum::Morvask2::World {
class WaterSurface;
}

namespace Kestrum::Morvask2::Player {

class PlayerBehaviour;

struct PlayerCameraSettings {
    float normalFieldOfView = 60;  ///< degrees
    Vec3 rifleCameraPosition;      ///< The shift of the view while a weapon is in hand.
    float yMinStandLimit = -89;    ///< degrees of pitch
    float yMaxStandLimit = 89;
    Vec3 crouchPivotPositionOffset{0, -0.4f, 0};
    float zoomSpeedIn = 12;  ///< 1/s, see ShareCovered
    float zoomSpeedOut = 33;
};

/// The view over the local soldier's shoulder and down its sights. The soldier faces where it looks.
///
///     rig (follows the soldier) / pivot (turns) / cameraPositionHelper / cameraContainer / cameraTransform / camera
///
/// The container gives way to walls and moves to the sight, `cameraTransform` turns to the fallen body, and the
/// camera's own entity is left to shakes.
class PlayerCamera final : public Component {
public:
    PlayerCameraSettings playerCameraSettings;
    Ref<PlayerBehaviour> playerBehaviour;
    Ref<Entity> pivot;
    Ref<Entity> cameraPositionHelper;
    Ref<Entity> cameraContainer;
    Ref<Entity> cameraTransform;
    Ref<Entity> scopePoint;  ///< The eye while aiming: a child of the pivot.
    Ref<Camera> mainCamera;
    Ref<Ui::Group> blackCanvas;

    void SetActiveCamera(bool state);
    /// Level, and in the direction of that yaw in degrees, at once.
    void LookAlong(float yaw);
    /// For a soldier who appears somewhere: the same, or as nearly as leaves a view ahead and room for the camera.
    void LookAbout(float yaw);
    void FadeBlack(float alpha, float seconds, Ease ease = Ease::InOutSine);

    void OnCreate() override;
    void OnStart() override;
    void OnLateUpdate() override;

private:
    void Subscribe();
    void UpdateCamera();
    /// The ground on which the soldier seems to stand.
    Vec3 Feet() const;
    void RotatePlayerPivot();
    void RotateTarget();
    // Both from the pivot, in its axes.
    Vec3 PlaceInTheOpen() const;
    Vec3 PlaceOverShoulder() const;
    void SettleOverShoulder();
    void LookOverShoulder();
    /// m by which that place lies below where a view shows the water from above.
    float TooDeep(Vec3 place, float clearance) const;
    bool IsOpen(float yaw) const;
    void SetAimingCameraPosition();
    void ChangeFieldOfView();
    void PlaceLineOfSight();
    /// Turns so that what is under the crosshair will still be when the eye is at that place beside the pivot.
    void KeepTargetFrom(Vec3 newEye);

    void UpdatePivotLocalPosition(Vec3 newPosition);
    void UpdateCameraPosition(Vec3 newPosition);
    void OnPlayerAimActivated();
    void OnPlayerAimDeactivated();
    void OnPlayerCrouch();
    void OnPlayerStand();
    void OnPlayerRifle();
    void OnPlayerUnarmed();
    void OnPlayerFire();
    void OnPlayerDead();
    void OnPlayerRespawn();

    Ref<World::WaterSurface> water;  ///< The map's, if it has any.
    Ref<Footing> footing;
    float sink = 0;  ///< m: the footing's, eased, or stairs would shake the view.
    Vec3 startPivotLocalPosition;
    Vec3 startCamContainterLocalPosition;
    Vec3 startScopePosition;
    float newX = 0;                  ///< degrees of yaw that the controls ask for
    float newY = 0;                  ///< degrees of pitch
    Vec2 currentPivotRotationEuler;  ///< Pitch and yaw, on their way there.
    ShoulderView shoulder;
    Bystanders bystanders;
    Vec2 keptTurn;                ///< What KeepTargetFrom last added to them,
    std::uint64_t keptFrame = 0;  ///< and when.
};

}  // namespace Kestrum::Morvask2::Player
