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

/// The view over the local soldier's shoulder or through his sight. The soldier faces where the camera looks.
///
///     rig (follows the soldier) / pivot (turns) / cameraPositionHelper / cameraContainer / cameraTransform / camera
///
/// The container keeps out of walls and moves to the sight, `cameraTransform` turns to the dead soldier's body, and the
/// camera's own entity only shakes.
class PlayerCamera final : public Component {
public:
    PlayerCameraSettings playerCameraSettings;
    Ref<PlayerBehaviour> playerBehaviour;
    Ref<Entity> pivot;
    Ref<Entity> cameraPositionHelper;
    Ref<Entity> cameraContainer;
    Ref<Entity> cameraTransform;
    Ref<Entity> scopePoint;  ///< Where the camera is while the soldier aims: a child of the pivot.
    Ref<Camera> mainCamera;
    Ref<Ui::Group> blackCanvas;

    void SetActiveCamera(bool state);
    /// Looks level and in the direction of `yaw`, in degrees, at once.
    void LookAlong(float yaw);
    /// Points the camera of a soldier who has just appeared. Takes the direction nearest to `yaw` that has a free view
    /// ahead and room for the camera behind him.
    void LookAbout(float yaw);
    void FadeBlack(float alpha, float seconds, Ease ease = Ease::InOutSine);

    void OnCreate() override;
    void OnStart() override;
    void OnLateUpdate() override;

private:
    void Subscribe();
    void UpdateCamera();
    /// The soldier's place. On uneven ground it is lowered together with his hips.
    Vec3 Feet() const;
    void RotatePlayerPivot();
    void RotateTarget();
    // Both places are relative to the pivot, in its axes.
    Vec3 PlaceInTheOpen() const;
    Vec3 PlaceOverShoulder() const;
    void SettleOverShoulder();
    void LookOverShoulder();
    /// Returns how many metres a place must rise to be `clearance` above the water.
    float RiseToClearWater(Vec3 place, float clearance) const;
    bool IsOpen(float yaw) const;
    void SetAimingCameraPosition();
    void ChangeFieldOfView();
    void PlaceLineOfSight();
    /// Turns the view so that the same point stays under the crosshair when the eye moves to `newEye`, which is
    /// relative to the pivot.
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

    Ref<World::WaterSurface> water;  ///< Empty on a map without water.
    Ref<Footing> footing;
    float sink = 0;  ///< how far uneven ground lowers the hips (m); smoothed, or stairs would shake the view
    Vec3 startPivotLocalPosition;
    Vec3 startCamContainterLocalPosition;
    Vec3 startScopePosition;
    float newX = 0;                  ///< degrees of yaw that the controls ask for
    float newY = 0;                  ///< degrees of pitch
    Vec2 currentPivotRotationEuler;  ///< The present pitch and yaw, on their way to `newY` and `newX`.
    ShoulderView shoulder;
    Bystanders bystanders;
    Vec2 keptTurn;                ///< The last turn that KeepTargetFrom added.
    std::uint64_t keptFrame = 0;  ///< The frame in which `keptTurn` was added.
};

}  // namespace Kestrum::Morvask2::Player
