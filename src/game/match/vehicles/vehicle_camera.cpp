#include "game/match/vehicles/vehicle_camera.h"

#include <algorithm>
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
constexpr float SeatNearPlane = 0.1f;      ///< m
constexpr float OutsideNearPlane = 0.18f;  ///< m: its corners lie within the collision radius, and cut no wall open
constexpr float EnoughShare = 0.7f;        ///< of the way back, with which it stays behind the vehicle
constexpr float AsideStep = 30;            ///< degrees
constexpr float FarthestAside = 60;
constexpr float AsideRate = 1.5f;  ///< share of the remaining way in a second
constexpr float LiftStep = 1.2f;   ///< m
constexpr float HighestLift = 3.6f;
constexpr float LiftRate = 2.5f;
constexpr float WayRate = 4;
constexpr float FenceRate = 1.5f;
constexpr float LeastShare = 0.5f;  ///< of the way out, to which it comes closer for a fence
constexpr float ShownFrom = 0.85f;  ///< of the way, where the vehicle begins

/// Cloth and lattices, which stop nobody else.
constexpr LayerMask VeilLayer = MaskOf(GameLayers::IGNORE_RAYCAST);

/// m that a camera can go from one place toward another.
float FreeWay(const Entity& vehicle, Vec3 from, Vec3 to, LayerMask layers) {
    const float length = glm::distance(from, to);
    const auto hit =
        Physics::SphereCast({from, to - from}, CollisionRadius, length, {.layers = layers, .ignore = &vehicle});
    return hit ? hit->distance : length;
}

/// How far to the side of that way one looks past a post or a trunk.
Vec3 BesidePost(Vec3 way) {
    constexpr float HalfWidth = 1.2f;  // m
    return Normalized(glm::cross(Axis::Up, way)) * HalfWidth;
}

/// Whether only a post or a trunk stands in the way, which one looks past on either side.
bool IsSeenPast(const Entity& vehicle, Vec3 from, Vec3 to) {
    const auto isClear = [&](Vec3 start, Vec3 end) {
        const float length = glm::distance(start, end);
        return !Physics::Raycast({start, end - start}, length, {.layers = SceneryLayers, .ignore = &vehicle});
    };
    const Vec3 aside = BesidePost(to - from);
    const bool isBesideWall = !isClear(to + aside, to - aside);
    const bool isOnGround = FreeWay(vehicle, from, to, MaskOf(GameLayers::TERRAIN)) < glm::distance(from, to);
    return !isBesideWall && !isOnGround && isClear(from + aside, to + aside) && isClear(from - aside, to - aside);
}

/// m to the fence or wall across the way. Where one looks past it on either side, as past a post, there is none.
std::optional<float> FenceAcross(const Entity& hull, Vec3 from, Vec3 to) {
    constexpr LayerMask Built = MaskOf(GameLayers::DEFAULT, GameLayers::COVER);
    const Vec3 way = to - from;
    const Vec3 aside = BesidePost(way);
    float nearest = glm::length(way);
    for (const Vec3& start : {from - aside, from, from + aside}) {
        const auto hit = Physics::Raycast({start, way}, glm::length(way), {.layers = Built, .ignore = &hull});
        if (!hit) {
            return std::nullopt;
        }
        nearest = std::min(nearest, hit->distance);
    }
    return nearest;
}

/// Whether one fills the foot of the picture, before the vehicle.
bool IsFenced(const Entity& hull, const Pose& lens) {
    constexpr float Slope = 0.45f;  // of the line of sight in the middle of the picture's lower quarter
    constexpr float Kerb = 0.5f;    // m that may stand there
    const Vec3 way = lens.rotation * Vec3(0, -Slope, 1);
    const float drop = lens.position.y - hull.Position().y - Kerb;
    const float reach = std::min(drop / std::max(-way.y, 0.01f), glm::distance(lens.position, hull.Position()));
    return reach > 0 && FenceAcross(hull, lens.position, lens.position + way * reach);
}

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
    lift = 0;
    wayShare = 1;
    fenceShare = 1;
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
    const auto eyeAt = [&](float aside, float higher) {
        const Vec3 eye = pivot - Euler(0, followYaw + aside, 0) * Axis::Forward * smoothFollow.distance;
        return Vec3(eye.x, followHeight + higher, eye.z);
    };
    // Over a low wall or an awning it looks from higher up. With more than that close behind, it would see nothing
    // but the roof, and steps aside. Past a tower's beams or stairs it looks only where there is no room at its sides.
    const auto risenEye = [&](float higher) { return eyeAt(0, higher); };
    float most = Outlook(point, eyeAt(0, 0));
    float wantedLift = most < EnoughShare ? LeastLift(point, risenEye, View::Open) : 0;
    float wanted = 0;
    for (float aside = AsideStep; aside <= FarthestAside && most < EnoughShare && wantedLift == 0; aside += AsideStep) {
        for (const float side : {std::copysign(aside, followAside), -std::copysign(aside, followAside)}) {
            if (const float way = Outlook(point, eyeAt(side, 0)); way > most + 0.1f) {
                most = way;
                wanted = side;
            }
        }
    }
    if (most < EnoughShare && wantedLift == 0) {
        wantedLift = LeastLift(point, risenEye, View::Any);
        wanted = wantedLift > 0 ? 0 : wanted;
    }
    const auto lensAt = [&](float higher) {
        const Vec3 eye = eyeAt(0, higher);
        return Pose{eye, LookRotation(point - eye)};
    };
    const bool isBehind = wanted == 0 && (most >= EnoughShare || wantedLift > 0);
    GlideTo(isBehind ? AvoidFence(wantedLift, lensAt, point) : Stand{.lift = wantedLift});
    followAside = Lerp(followAside, wanted, Clamp01(AsideRate * seconds));
    const Vec3 eye = KeepClear(point, glm::mix(point, eyeAt(followAside, lift), fenceShare));
    GetEntity().SetPose(eye, LookRotation(point - eye));
}

void VehicleCamera::UpdateMouseOrbit() {
    orbitY = Clamp(orbitY, mouseOrbit.minVerticalAngle, mouseOrbit.maxVerticalAngle);
    const Vec3 pivot = Pivot() + Axis::Up;
    const auto turnAt = [&](float higher) {
        return Euler(std::min(orbitY + Degrees(higher / mouseOrbit.distance), mouseOrbit.maxVerticalAngle), orbitX, 0);
    };
    const auto eyeAt = [&](const Quat& turn) { return pivot - turn * Axis::Forward * mouseOrbit.distance; };
    float wantedLift = 0;
    if (Outlook(pivot, eyeAt(turnAt(0))) < EnoughShare) {
        wantedLift = LeastLift(pivot, [&](float higher) { return eyeAt(turnAt(higher)); }, View::Any);
    }
    GlideTo(AvoidFence(
        wantedLift,
        [&](float higher) {
            const Quat turn = turnAt(higher);
            return Pose{eyeAt(turn), turn};
        },
        pivot));
    const Quat turned = Slerp(GetEntity().Rotation(), turnAt(lift), Clamp01(TurnRate * Time::Delta()));
    GetEntity().SetPose(KeepClear(pivot, glm::mix(pivot, eyeAt(turned), fenceShare)), turned);
}

VehicleCamera::Stand VehicleCamera::AvoidFence(float least, const std::function<Pose(float lift)>& lensAt,
                                               Vec3 pivot) const {
    constexpr float WaistHeight = 0.9f;  // m
    constexpr float SillHeight = 0.5f;
    constexpr float Room = 0.6f;  // m before the fence
    const Entity& hull = _vehicle->GetEntity();
    const Pose lens = lensAt(least);
    const Vec3 waist = hull.Position() + Axis::Up * WaistHeight;
    const Vec3 below(lens.position.x, waist.y, lens.position.z);
    const Vec3 sill = hull.Position() + Axis::Up * SillHeight + Normalized(below - waist);
    if (!IsFenced(hull, lens) && !FenceAcross(hull, sill, lens.position)) {
        return {.lift = least};
    }
    const std::optional<float> fence = FenceAcross(hull, waist, below);
    const float share = fence ? (*fence - Room) / glm::distance(waist, below) : 1;
    if (share >= LeastShare) {
        return {.lift = least, .share = share};
    }
    float higher = least;
    while (higher + LiftStep <= HighestLift && FenceAcross(hull, sill, lensAt(higher).position)) {
        higher += LiftStep;
    }
    return {.lift = Outlook(pivot, lensAt(higher).position) >= EnoughShare ? higher : least};
}

void VehicleCamera::GlideTo(const Stand& stand) {
    lift = Lerp(lift, stand.lift, Clamp01(LiftRate * Time::Delta()));
    fenceShare = Lerp(fenceShare, stand.share, Clamp01(FenceRate * Time::Delta()));
}

float VehicleCamera::Outlook(Vec3 pivot, Vec3 eye) const {
    float share = 1;
    for (const Vec3& from : {pivot, Pivot()}) {
        const float way = FreeWay(_vehicle->GetEntity(), from, eye, SceneryLayers | VeilLayer);
        share = std::min(share, way / glm::distance(from, eye));
    }
    return share;
}

float VehicleCamera::LeastLift(Vec3 pivot, const std::function<Vec3(float)>& eyeAt, View view) const {
    constexpr LayerMask Beams = (SceneryLayers | VeilLayer) & ~MaskOf(GameLayers::TERRAIN);
    constexpr float OpenAir = 2;  // m around the lens
    const QueryFilter filter{.layers = Beams, .ignore = &_vehicle->GetEntity()};
    for (float higher = LiftStep; higher <= HighestLift; higher += LiftStep) {
        const Vec3 eye = eyeAt(higher);
        if (Outlook(pivot, eye) >= EnoughShare &&
            (view == View::Any || Physics::OverlapSphere(eye, OpenAir, filter).empty())) {
            return higher;
        }
    }
    return 0;
}

Vec3 VehicleCamera::KeepClear(Vec3 pivot, Vec3 wanted) {
    const float length = glm::distance(pivot, wanted);
    const Entity& hull = _vehicle->GetEntity();
    const float solid = FreeWay(hull, pivot, wanted, SceneryLayers);
    // Walls stop it at once. Before posts, cloth and lattices, and back out, it glides.
    const float free = std::min(solid, FreeWay(hull, pivot, wanted, VeilLayer));
    wayShare = Lerp(wayShare, free / length, Clamp01(WayRate * Time::Delta()));
    if (solid < length && !IsSeenPast(hull, pivot, wanted)) {
        wayShare = std::min(wayShare, solid / length);
    }
    const float distance = wayShare * length;
    camera->nearPlane = OutsideNearPlane;
    camera->subjectDistance = distance * ShownFrom;  // A crown on the way would hide the vehicle.
    return pivot + glm::normalize(wanted - pivot) * distance;
}

}  // namespace Kestrum::Morvask2::Vehicle
