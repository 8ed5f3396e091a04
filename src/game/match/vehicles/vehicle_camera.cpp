#include "game/match/vehicles/vehicle_camera.h"

#include <algorithm>
#include <cmath>

#include "engine/core/easing.h"
#include "engine/physics/rigid_body.h"
#include "engine/render/camera.h"
#include "engine/scene/scene.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/services/input/input_controller.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

using Air = ClearView::Air;
constexpr float EnoughShare = ClearView::EnoughShare;

constexpr float TurnRate = 19;      ///< 1/s, see ShareCovered
constexpr float EyesAhead = 0.1f;   ///< m in front of the head, which is hidden
constexpr float LeanAhead = 0.2f;   ///< m farther, to see past the posts of a windscreen
constexpr float MaxSideLook = 120;  ///< degrees
constexpr float MaxLookUp = 90;
constexpr float MaxLookDown = 60;
constexpr float StartPitch = 14;
constexpr float SeatLookRate = 2;
constexpr float SeatFieldOfView = 68;
constexpr float OutsideFieldOfView = 60;
constexpr float SeatNearPlane = 0.1f;      ///< m
constexpr float OutsideNearPlane = 0.18f;  ///< m; any farther, its corners would cut holes into walls
constexpr float AsideStep = 30;            ///< degrees
constexpr float FarthestAside = 60;
constexpr float AsideRate = 1.5f;   ///< 1/s, see ShareCovered
constexpr float ShownFrom = 0.85f;  ///< plants within this share of the way to the vehicle's middle are hidden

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
    followAside = 0;
    view = ClearView(target);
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

/// A soldier who looks ahead leans forward. To look behind, or down at the dials, he sits back, or his own shoulders
/// would be in view.
float VehicleCamera::Lean() const {
    const float ahead = 1 - SmoothStep(30, 90, std::abs(orbitX));
    const float level = 1 - SmoothStep(seatPitch + 5, seatPitch + 30, orbitY);
    return LeanAhead * ahead * level;
}

/// Shows the view from the soldier's own eyes or, under armour, from the seat's sight.
void VehicleCamera::UpdateAttachTo() {
    orbitX = Clamp(orbitX, -MaxSideLook, MaxSideLook);
    orbitY = Clamp(orbitY, -MaxLookUp, MaxLookDown);
    const Entity& hull = _vehicle->GetEntity();
    const SeatPosition& place = _vehicle->seats.seatPositions[seatNumber];
    const std::optional<Pose>& sight = place.specialPosition;
    const Entity& seat = *_vehicle->seats.seat[seatNumber];
    const Vec3 eyes = sight ? hull.TransformPoint(sight->position)
                            : seat.TransformPoint(place.eyes + Axis::Forward * (EyesAhead + Lean()));
    const Quat base = sight ? hull.Rotation() * sight->rotation : seat.Rotation();
    GetEntity().SetPose(eyes, base * Euler(orbitY, orbitX, 0));
    camera->nearPlane = SeatNearPlane;
    camera->subjectDistance = 0;
}

void VehicleCamera::UpdateSmoothFollow() {
    const Vec3 pivot = Pivot();
    const float seconds = Time::Delta();
    const float yaw = _vehicle->GetEntity().EulerAngles().y;
    followYaw += std::remainder(yaw - followYaw, 360.0f) * ShareCovered(smoothFollow.rotationDamping, seconds);
    followHeight = Lerp(followHeight, pivot.y + smoothFollow.height, ShareCovered(smoothFollow.heightDamping, seconds));

    const Vec3 point = pivot + Axis::Up * smoothFollow.height * smoothFollow.viewHeightRatio;
    const auto eyeAt = [&](float aside, float higher) {
        const Vec3 eye = pivot - Euler(0, followYaw + aside, 0) * Axis::Forward * smoothFollow.distance;
        return Vec3(eye.x, followHeight + higher, eye.z);
    };
    // The camera rises to look over a low wall or an awning, if there is open air above. Otherwise it moves aside. Only
    // if there is no room at either side does it rise between the beams or stairs of a tower.
    const auto risenEye = [&](float higher) { return eyeAt(0, higher); };
    float most = view.FreeShare(point, eyeAt(0, 0));
    float wantedLift = most < EnoughShare ? view.LeastLift(point, risenEye, Air::Open) : 0;
    float wanted = 0;
    for (float aside = AsideStep; aside <= FarthestAside && most < EnoughShare && wantedLift == 0; aside += AsideStep) {
        for (const float side : {std::copysign(aside, followAside), -std::copysign(aside, followAside)}) {
            if (const float way = view.FreeShare(point, eyeAt(side, 0)); way > most + 0.1f) {
                most = way;
                wanted = side;
            }
        }
    }
    if (most < EnoughShare && wantedLift == 0) {
        wantedLift = view.LeastLift(point, risenEye, Air::Any);
        wanted = wantedLift > 0 ? 0 : wanted;
    }
    const auto lensAt = [&](float higher) {
        const Vec3 eye = eyeAt(0, higher);
        return Pose{eye, LookRotation(point - eye)};
    };
    const bool isBehind = wanted == 0 && (most >= EnoughShare || wantedLift > 0);
    view.GlideTo(isBehind ? view.AvoidFence(wantedLift, lensAt, point) : ClearView::Stand{.lift = wantedLift});
    followAside = Lerp(followAside, wanted, ShareCovered(AsideRate, seconds));
    const Vec3 eye = view.Place(point, eyeAt(followAside, view.Lift()));
    Show(point, {eye, LookRotation(point - eye)});
}

void VehicleCamera::UpdateMouseOrbit() {
    orbitY = Clamp(orbitY, mouseOrbit.minVerticalAngle, mouseOrbit.maxVerticalAngle);
    const Vec3 pivot = Pivot() + Axis::Up;
    const auto turnAt = [&](float higher) {
        return Euler(std::min(orbitY + Degrees(higher / mouseOrbit.distance), mouseOrbit.maxVerticalAngle), orbitX, 0);
    };
    const auto eyeAt = [&](const Quat& turn) { return pivot - turn * Axis::Forward * mouseOrbit.distance; };
    float wantedLift = 0;
    if (view.FreeShare(pivot, eyeAt(turnAt(0))) < EnoughShare) {
        wantedLift = view.LeastLift(pivot, [&](float higher) { return eyeAt(turnAt(higher)); }, Air::Any);
    }
    view.GlideTo(view.AvoidFence(
        wantedLift,
        [&](float higher) {
            const Quat turn = turnAt(higher);
            return Pose{eyeAt(turn), turn};
        },
        pivot));
    const Quat turned = Slerp(GetEntity().Rotation(), turnAt(view.Lift()), ShareCovered(TurnRate, Time::Delta()));
    Show(pivot, {view.Place(pivot, eyeAt(turned)), turned});
}

void VehicleCamera::Show(Vec3 pivot, const Pose& lens) {
    GetEntity().SetPose(lens.position, lens.rotation);
    camera->nearPlane = OutsideNearPlane;
    camera->subjectDistance = glm::distance(pivot, lens.position) * ShownFrom;  // Hides plants that are in the way.
}

}  // namespace Kestrum::Morvask2::Vehicle
