#include "game/match/vehicles/vehicle_camera.h"

#include <cmath>

#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/scene/scene.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/services/input/input_controller.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

constexpr float TurnRate = 14;           ///< share of the remaining turn in a second
constexpr float CollisionRadius = 0.3f;  ///< m
constexpr float EyesAhead = 0.1f;        ///< m in front of the head, which is hidden
constexpr float MaxSideLook = 120;       ///< degrees
constexpr float MaxLookUp = 90;
constexpr float MaxLookDown = 60;
constexpr float StartPitch = 14;
constexpr float SeatLookRate = 2;
constexpr float SeatFieldOfView = 68;
constexpr float OutsideFieldOfView = 60;
constexpr float SeatNearPlane = 0.1f;  ///< m
constexpr float ClippedShare = 0.3f;   ///< of the way to the vehicle, which an outside view leaves out
constexpr float EnoughShare = 0.6f;    ///< of the way back, with which it stays behind the vehicle
constexpr float AsideStep = 30;        ///< degrees
constexpr float FarthestAside = 60;
constexpr float AsideRate = 1.5f;   ///< share of the remaining way in a second
constexpr float ShownFrom = 0.85f;  ///< of the way, where the vehicle begins

}  // namespace

void VehicleCamera::SetSeat(int seat) {
    seatNumber = seat;
    if (mode == CameraMode::AttachTo) {
        LookAhead();
    }
}

void VehicleCamera::LookAhead() {
    orbitX = 0;
    orbitY = _vehicle->seats.seatPositions[seatNumber].specialPosition ? 0 : seatPitch;
}

void VehicleCamera::NextCameraMode() {
    mode = static_cast<CameraMode>((static_cast<int>(mode) + 1) % 3);
    LookAhead();
    if (mode == CameraMode::MouseOrbit) {
        orbitX = GetEntity().EulerAngles().y;
        orbitY = StartPitch;
    }
    camera->fieldOfView = mode == CameraMode::AttachTo ? SeatFieldOfView : OutsideFieldOfView;
    followYaw = _vehicle->GetEntity().EulerAngles().y;
    followHeight = Pivot().y + smoothFollow.height;
}

void VehicleCamera::OnEnable() {
    mode = CameraMode::SmoothFollow;
    camera->fieldOfView = OutsideFieldOfView;
    followYaw = _vehicle->GetEntity().EulerAngles().y;
    followHeight = Pivot().y + smoothFollow.height;
}

Vec3 VehicleCamera::Pivot() const {
    return target->WorldCenterOfMass();
}

void VehicleCamera::OnLateUpdate() {
    const InputSystem::InputController& input = InputSystem::InputController::Get();
    const float rate = mode == CameraMode::AttachTo ? SeatLookRate : 1;
    orbitX += rate * input.HorizontalRotation;
    orbitY -= rate * input.VerticalRotation;
    switch (mode) {
        case CameraMode::AttachTo: UpdateAttachTo(); break;
        case CameraMode::SmoothFollow: UpdateSmoothFollow(); break;
        case CameraMode::MouseOrbit: UpdateMouseOrbit(); break;
    }
}

/// From the soldier's own eyes or, under armour, from the seat's sight.
void VehicleCamera::UpdateAttachTo() {
    orbitX = Clamp(orbitX, -MaxSideLook, MaxSideLook);
    orbitY = Clamp(orbitY, -MaxLookUp, MaxLookDown);
    const Entity& hull = _vehicle->GetEntity();
    const SeatPosition& place = _vehicle->seats.seatPositions[seatNumber];
    const std::optional<Pose>& sight = place.specialPosition;
    const Entity& seat = *_vehicle->seats.seat[seatNumber];
    const Vec3 eyes =
        sight ? hull.TransformPoint(sight->position) : seat.TransformPoint(place.eyes + Axis::Forward * EyesAhead);
    const Quat base = sight ? hull.Rotation() * sight->rotation : seat.Rotation();
    GetEntity().SetPose(eyes, base * Euler(orbitY, orbitX, 0));
    camera->nearPlane = SeatNearPlane;
    camera->subjectDistance = 0;
}

void VehicleCamera::UpdateSmoothFollow() {
    const Vec3 pivot = Pivot();
    const float seconds = Time::Delta();
    const float yaw = _vehicle->GetEntity().EulerAngles().y;
    followYaw += std::remainder(yaw - followYaw, 360.0f) * Clamp01(smoothFollow.rotationDamping * seconds);
    followHeight = Lerp(followHeight, pivot.y + smoothFollow.height, Clamp01(smoothFollow.heightDamping * seconds));

    const Vec3 point = pivot + Axis::Up * smoothFollow.height * smoothFollow.viewHeightRatio;
    const auto eyeAt = [&](float aside) {
        const Vec3 eye = pivot - Euler(0, followYaw + aside, 0) * Axis::Forward * smoothFollow.distance;
        return Vec3(eye.x, followHeight, eye.z);
    };
    // With a net or a wall close behind, it would see nothing but the roof.
    const float enough = EnoughShare * smoothFollow.distance;
    float most = FreeWay(point, eyeAt(0));
    float wanted = 0;
    for (float aside = AsideStep; aside <= FarthestAside && most < enough; aside += AsideStep) {
        for (const float side : {std::copysign(aside, followAside), -std::copysign(aside, followAside)}) {
            if (const float way = FreeWay(point, eyeAt(side)); way > most + 1) {
                most = way;
                wanted = side;
            }
        }
    }
    followAside = Lerp(followAside, wanted, Clamp01(AsideRate * seconds));
    const Vec3 eye = KeepClear(point, eyeAt(followAside));
    GetEntity().SetPose(eye, LookRotation(point - eye));
}

void VehicleCamera::UpdateMouseOrbit() {
    orbitY = Clamp(orbitY, mouseOrbit.minVerticalAngle, mouseOrbit.maxVerticalAngle);
    const Quat turned = Slerp(GetEntity().Rotation(), Euler(orbitY, orbitX, 0), Clamp01(TurnRate * Time::Delta()));
    const Vec3 pivot = Pivot() + Axis::Up;
    GetEntity().SetPose(KeepClear(pivot, pivot - turned * Axis::Forward * mouseOrbit.distance), turned);
}

float VehicleCamera::FreeWay(Vec3 pivot, Vec3 wanted) const {
    const Vec3 way = wanted - pivot;
    const float length = glm::length(way);
    constexpr LayerMask Layers = SceneryLayers | MaskOf(GameLayers::IGNORE_RAYCAST);
    const auto hit = Physics::SphereCast({pivot, way}, CollisionRadius, length,
                                         {.layers = Layers, .ignore = &_vehicle->GetEntity()});
    return hit ? hit->distance : length;
}

Vec3 VehicleCamera::KeepClear(Vec3 pivot, Vec3 wanted) const {
    const float distance = FreeWay(pivot, wanted);
    // What is around the lens would hide the vehicle, and so would a crown on the way.
    camera->nearPlane = std::max(distance * ClippedShare, SeatNearPlane);
    camera->subjectDistance = distance * ShownFrom;
    return pivot + glm::normalize(wanted - pivot) * distance;
}

}  // namespace Kestrum::Morvask2::Vehicle
