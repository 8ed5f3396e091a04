#pragma once

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"
#include "game/match/vehicles/clear_view.h"

namespace Engine {
class Camera;
class RigidBody;
}  // namespace Engine

namespace Kestrum::Morvask2::Vehicle {

class VehicleBehaviour;

enum class CameraMode { AttachTo, SmoothFollow, MouseOrbit };

struct SmoothFollowSettings {
    float distance = 8.5f;  ///< m
    float height = 3.2f;
    float viewHeightRatio = 0.5f;  ///< The height of the point that the camera looks at, as a share of `height`.
    float heightDamping = 4.3f;    ///< 1/s, see ShareCovered
    float rotationDamping = 3.2f;
};

struct MouseOrbitSettings {
    float distance = 9;  ///< m
    float minVerticalAngle = -10;
    float maxVerticalAngle = 80;
};

/// The local player's views from a vehicle: from his seat, from behind, and all round. The entity is active only while
/// he sits in the vehicle. The view always starts from behind.
class VehicleCamera final : public Component {
public:
    Ref<VehicleBehaviour> _vehicle;
    Ref<RigidBody> target;
    Ref<Camera> camera;  ///< On a child, which only shakes.
    SmoothFollowSettings smoothFollow;
    MouseOrbitSettings mouseOrbit;
    float seatPitch = 7;  ///< how far a view from a seat looks down (degrees)

    CameraMode Mode() const { return mode; }
    void NextCameraMode();
    /// Sets the seat of the first-person view.
    void SetSeat(int seat);

    void OnEnable() override;
    void OnLateUpdate() override;

private:
    void LookAhead();
    float Lean() const;
    void UpdateAttachTo();
    void UpdateSmoothFollow();
    void UpdateMouseOrbit();
    /// Shows the view from outside.
    void Show(Vec3 pivot, const Pose& lens);
    Vec3 Pivot() const;

    CameraMode mode = CameraMode::SmoothFollow;
    int seatNumber = 0;
    float orbitX = 0;  ///< degrees by which the look input has turned the view
    float orbitY = 0;
    float followYaw = 0;  ///< degrees
    float followHeight = 0;
    float followAside = 0;  ///< how far the camera has moved aside, for lack of room behind (degrees)
    ClearView view;
};

}  // namespace Kestrum::Morvask2::Vehicle
