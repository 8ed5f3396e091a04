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
    float viewHeightRatio = 0.5f;  ///< The share of the height that it looks at.
    float heightDamping = 4.3f;    ///< 1/s, see ShareCovered
    float rotationDamping = 3.2f;
};

struct MouseOrbitSettings {
    float distance = 9;  ///< m
    float minVerticalAngle = -10;
    float maxVerticalAngle = 80;
};

/// The views of whoever sits in a vehicle: from the seat, from behind, and all round. Its entity is active only while
/// the local player sits there, and always starts with the view from behind.
class VehicleCamera final : public Component {
public:
    Ref<VehicleBehaviour> _vehicle;
    Ref<RigidBody> target;
    Ref<Camera> camera;  ///< On a child, which is left to shakes.
    SmoothFollowSettings smoothFollow;
    MouseOrbitSettings mouseOrbit;
    float seatPitch = 7;  ///< degrees by which a view from a seat looks down

    CameraMode Mode() const { return mode; }
    void NextCameraMode();
    /// The one that the first-person view is from.
    void SetSeat(int seat);

    void OnEnable() override;
    void OnLateUpdate() override;

private:
    void LookAhead();
    float Lean() const;
    void UpdateAttachTo();
    void UpdateSmoothFollow();
    void UpdateMouseOrbit();
    /// From outside.
    void Show(Vec3 pivot, const Pose& lens);
    Vec3 Pivot() const;

    CameraMode mode = CameraMode::SmoothFollow;
    int seatNumber = 0;
    float orbitX = 0;  ///< degrees, as the look input has turned it
    float orbitY = 0;
    float followYaw = 0;  ///< degrees
    float followHeight = 0;
    float followAside = 0;  ///< degrees to which it has stepped aside, for want of room behind
    ClearView view;
};

}  // namespace Kestrum::Morvask2::Vehicle
