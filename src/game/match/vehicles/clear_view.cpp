#include "game/match/vehicles/clear_view.h"

#include <algorithm>
#include <optional>

#include "engine/core/easing.h"
#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/match/combat/shot_layers.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

constexpr float CollisionRadius = 0.3f;  ///< m
constexpr float LiftStep = 1.2f;         ///< m
constexpr float HighestLift = 3.6f;
constexpr float LiftRate = 2.6f;  ///< 1/s, as are the next two rates; see ShareCovered
constexpr float WayRate = 4.3f;
constexpr float FenceRate = 1.5f;
constexpr float LeastShare = 0.5f;  ///< of the boom; if a fence leaves less, the camera rises to look over the fence

/// Returns how far a camera can go from one place towards another, in m.
float FreeWay(const Entity& vehicle, Vec3 from, Vec3 to, LayerMask layers) {
    const float length = glm::distance(from, to);
    const auto hit =
        Physics::SphereCast({from, to - from}, CollisionRadius, length, {.layers = layers, .ignore = &vehicle});
    return hit ? hit->distance : length;
}

/// Returns the sideways offset at which a line of sight passes a post or a tree.
Vec3 BesidePost(Vec3 way) {
    constexpr float HalfWidth = 1.2f;  // m
    return Normalized(glm::cross(Axis::Up, way)) * HalfWidth;
}

/// Whether only a post or a tree is in the way, with a free view on either side of it.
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

/// Returns the distance to a fence or wall across the way. Something narrow, such as a post, does not count.
std::optional<float> FenceAcross(const Entity& vehicle, Vec3 from, Vec3 to) {
    constexpr LayerMask Built = MaskOf(GameLayers::DEFAULT, GameLayers::COVER);
    const Vec3 way = to - from;
    const Vec3 aside = BesidePost(way);
    float nearest = glm::length(way);
    for (const Vec3& start : {from - aside, from, from + aside}) {
        const auto hit = Physics::Raycast({start, way}, glm::length(way), {.layers = Built, .ignore = &vehicle});
        if (!hit) {
            return std::nullopt;
        }
        nearest = std::min(nearest, hit->distance);
    }
    return nearest;
}

/// Whether a fence between the camera and the vehicle fills the bottom of the picture.
bool IsFenced(const Entity& vehicle, const Pose& lens) {
    constexpr float Slope = 0.45f;  // downward slope of the line of sight through the picture's lower quarter
    constexpr float Kerb = 0.5f;    // m; anything lower does not count
    const Vec3 way = lens.rotation * Vec3(0, -Slope, 1);
    const float drop = lens.position.y - vehicle.Position().y - Kerb;
    const float reach = std::min(drop / std::max(-way.y, 0.01f), glm::distance(lens.position, vehicle.Position()));
    return reach > 0 && FenceAcross(vehicle, lens.position, lens.position + way * reach);
}

}  // namespace

float ClearView::FreeShare(Vec3 pivot, Vec3 eye) const {
    float share = 1;
    for (const Vec3& from : {pivot, hull->WorldCenterOfMass()}) {
        const float way = FreeWay(hull->GetEntity(), from, eye, SceneryLayers | CameraBlockerLayer);
        share = std::min(share, way / glm::distance(from, eye));
    }
    return share;
}

float ClearView::LeastLift(Vec3 pivot, const std::function<Vec3(float)>& eyeAt, Air air) const {
    constexpr LayerMask Beams = (SceneryLayers | CameraBlockerLayer) & ~MaskOf(GameLayers::TERRAIN);
    constexpr float OpenAir = 2;  // m around the lens
    const QueryFilter filter{.layers = Beams, .ignore = &hull->GetEntity()};
    for (float higher = LiftStep; higher <= HighestLift; higher += LiftStep) {
        const Vec3 eye = eyeAt(higher);
        if (FreeShare(pivot, eye) >= EnoughShare &&
            (air == Air::Any || Physics::OverlapSphere(eye, OpenAir, filter).empty())) {
            return higher;
        }
    }
    return 0;
}

ClearView::Stand ClearView::AvoidFence(float least, const std::function<Pose(float lift)>& lensAt, Vec3 pivot) const {
    constexpr float WaistHeight = 0.9f;  // m
    constexpr float SillHeight = 0.5f;
    constexpr float Room = 0.6f;  // m before the fence
    const Entity& vehicle = hull->GetEntity();
    const Pose lens = lensAt(least);
    const Vec3 waist = vehicle.Position() + Axis::Up * WaistHeight;
    const Vec3 below(lens.position.x, waist.y, lens.position.z);
    const Vec3 sill = vehicle.Position() + Axis::Up * SillHeight + Normalized(below - waist);
    if (!IsFenced(vehicle, lens) && !FenceAcross(vehicle, sill, lens.position)) {
        return {.lift = least};
    }
    const std::optional<float> fence = FenceAcross(vehicle, waist, below);
    const float share = fence ? (*fence - Room) / glm::distance(waist, below) : 1;
    if (share >= LeastShare) {
        return {.lift = least, .share = share};
    }
    float higher = least;
    while (higher + LiftStep <= HighestLift && FenceAcross(vehicle, sill, lensAt(higher).position)) {
        higher += LiftStep;
    }
    return {.lift = FreeShare(pivot, lensAt(higher).position) >= EnoughShare ? higher : least};
}

void ClearView::GlideTo(const Stand& stand) {
    lift = Lerp(lift, stand.lift, ShareCovered(LiftRate, Time::Delta()));
    fenceShare = Lerp(fenceShare, stand.share, ShareCovered(FenceRate, Time::Delta()));
}

Vec3 ClearView::Place(Vec3 pivot, Vec3 eye) {
    const Vec3 wanted = glm::mix(pivot, eye, fenceShare);
    const float length = glm::distance(pivot, wanted);
    const Entity& vehicle = hull->GetEntity();
    const float solid = FreeWay(vehicle, pivot, wanted, SceneryLayers);
    // Walls stop the camera at once. For posts, cloth and lattices it glides closer, and it always glides back out.
    const float free = std::min(solid, FreeWay(vehicle, pivot, wanted, CameraBlockerLayer));
    wayShare = Lerp(wayShare, free / length, ShareCovered(WayRate, Time::Delta()));
    if (solid < length && !IsSeenPast(vehicle, pivot, wanted)) {
        wayShare = std::min(wayShare, solid / length);
    }
    return pivot + glm::normalize(wanted - pivot) * (wayShare * length);
}

}  // namespace Kestrum::Morvask2::Vehicle
