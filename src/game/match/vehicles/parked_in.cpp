/*
 * Moves vehicles that new scenery holds or that cover the places of new figures.
 * FreeVehiclesFrom() tests each vehicle this client controls where it stands, and MoveAside() then
 * tries places around it that must pass RoomAt() and CoversAny(). SpaceOf() gives the hull's shape
 * to the test and to the search, so both agree on how much room a vehicle takes.
 */
#include "game/match/vehicles/parked_in.h"

#include <algorithm>
#include <array>

#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"
#include "engine/physics/room_to_stand.h"
#include "engine/scene/scene.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/vehicles/vehicle_behaviour.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

// Terrain is left out because the low capsules could touch uneven ground. RoomAt() checks the
// ground with a ray instead.
constexpr LayerMask Obstacles = SceneryLayers & ~MaskOf(GameLayers::TERRAIN);

/// Returns the space that a hull fills at that pose, above its ground clearance. Thin capsules at the bottom find even
/// the foot of a flagpole.
std::array<RoundSolid, 6> SpaceOf(const Bounds& hull, const Pose& pose) {
    constexpr float Clearance = 0.25f;  // m
    const Vec3 half = hull.Extents();
    // `side` and `share` are in half widths of the hull. For a hull 3 m wide, the two thick bars
    // have a radius of 0.75 m and the four thin ones 0.375 m, and either row spans the whole
    // width. The thin ones fill the gaps under the round sides of the thick ones.
    const auto bar = [&](float side, float share) {
        const float radius = half.x * share;
        const Vec3 middle = hull.Center() + Vec3(half.x * side, Clearance + radius - half.y, 0);
        const Vec3 reach(0, 0, half.z - radius / 2);
        return RoundSolid{pose.position + pose.rotation * (middle - reach),
                          pose.position + pose.rotation * (middle + reach), radius};
    };
    return {bar(-0.5f, 0.5f),   bar(0.5f, 0.5f),   bar(-0.75f, 0.25f),
            bar(-0.25f, 0.25f), bar(0.25f, 0.25f), bar(0.75f, 0.25f)};
}

bool IsHeldBy(const Entity& scenery, const VehicleBehaviour& vehicle) {
    const Entity& root = vehicle.GetEntity();
    const auto space = SpaceOf(vehicle.hull, {root.Position(), root.Rotation()});
    const auto near = Physics::OverlapSphere(root.TransformPoint(vehicle.hull.Center()),
                                             glm::length(vehicle.hull.Extents()), {.layers = Obstacles});
    return std::ranges::any_of(near, [&](const Ref<Collider>& solid) {
        // A solid that stops only lighter bodies does not hold this vehicle. The sphere above
        // merely finds candidates; the capsules decide.
        return solid->GetEntity().IsWithin(scenery) && solid->maxStoppedMass >= vehicle.compoments.body->mass &&
               std::ranges::any_of(space, [&](const RoundSolid& bar) { return solid->Placed().Overlaps(bar); });
    });
}

bool CoversAny(const std::vector<Vec3>& figures, const VehicleBehaviour& vehicle, const Pose& pose) {
    constexpr Vec3 Room(0.5f, 2, 0.5f);  // m
    const Bounds space{vehicle.hull.min - Room, vehicle.hull.max + Room};
    // Each figure is turned into the hull's space, so one straight box serves for any pose. With
    // the hull's side at x = 1.5, a figure counts up to x = 2.
    return std::ranges::any_of(
        figures, [&](Vec3 figure) { return space.Contains(glm::inverse(pose.rotation) * (figure - pose.position)); });
}

/// Returns the vehicle's pose on open ground at `place`, if there is room for it and a way out.
std::optional<Pose> RoomAt(const VehicleBehaviour& vehicle, Vec3 place) {
    constexpr float Above = 4;           // m
    constexpr float LeastLevel = 0.94f;  // the y of the ground's normal on a slope of 20 degrees
    constexpr float Drop = 0.2f;         // m
    const Entity& root = vehicle.GetEntity();
    // The ray starts 4 m above `place` and is 12 m long, so it reaches 8 m below. Its first hit
    // must be terrain, which rules out places under a roof or on top of scenery.
    const auto ground =
        Physics::Raycast({place + Axis::Up * Above, -Axis::Up}, 3 * Above, {.layers = SceneryLayers, .ignore = &root});
    if (!ground || ground->GetEntity().Layer() != GameLayers::TERRAIN || ground->normal.y < LeastLevel) {
        return std::nullopt;
    }
    const Pose pose{ground->point + ground->normal * Drop,
                    LookRotation(ProjectOnPlane(root.Forward(), ground->normal), ground->normal)};
    const auto isFree = [&](float ahead) {
        const Vec3 place = pose.position + pose.rotation * Vec3(0, 0, ahead * vehicle.hull.Size().z);
        return std::ranges::none_of(SpaceOf(vehicle.hull, {place, pose.rotation}), [&](const RoundSolid& bar) {
            return Physics::IsOccupied(bar, {.layers = Obstacles, .ignore = &root});
        });
    };
    // The way out is one free hull length, ahead or behind.
    return isFree(0) && (isFree(1) || isFree(-1)) ? std::optional(pose) : std::nullopt;
}

void MoveAside(const VehicleBehaviour& vehicle, const std::vector<Vec3>& figures) {
    constexpr float Stride = 1;     // m
    constexpr float Farthest = 30;  // m
    Entity& root = vehicle.GetEntity();
    FindPlaceAround(Stride, Farthest, [&](Vec3 way, float distance) {
        const std::optional<Pose> pose = RoomAt(vehicle, root.Position() + way * distance);
        const bool isFree = pose && !CoversAny(figures, vehicle, *pose);
        if (isFree) {
            root.SetPose(pose->position, pose->rotation);
            // Otherwise the vehicle would carry its old motion on from the new place. If no place
            // is accepted, neither pose nor speed changes.
            vehicle.compoments.body->SetVelocity({});
            vehicle.compoments.body->SetAngularVelocity({});
        }
        return isFree;
    });
}

}  // namespace

void FreeVehiclesFrom(const Entity& scenery, const std::vector<Vec3>& figures) {
    for (const Ref<VehicleBehaviour>& vehicle : FindComponents<VehicleBehaviour>()) {
        const Entity& root = vehicle->GetEntity();
        if (vehicle->IsMine() &&
            (IsHeldBy(scenery, *vehicle) || CoversAny(figures, *vehicle, {root.Position(), root.Rotation()}))) {
            MoveAside(*vehicle, figures);
        }
    }
}

}  // namespace Kestrum::Morvask2::Vehicle
