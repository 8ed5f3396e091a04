#include "game/match/mode/spawn_point.h"

#include "engine/physics/physics.h"
#include "engine/physics/room_to_stand.h"
#include "engine/scene/app.h"
#include "game/base/framework/game_layers.h"

namespace Kestrum::Morvask2::GameManagement {
namespace {

constexpr float SpreadOfScale = 0.45f;  ///< How far points may be from the middle: a little less than half the box.
constexpr float ProbeRadius = 0.1f;     ///< m
constexpr int DrawsWithin = 16;
constexpr int DrawsAround = 48;
constexpr float Widening = 0.2f;  ///< how much `reach` grows with each draw outside the box

/// Whether a soldier can stand there without touching a vehicle, the zone of its doors, or scenery that is higher than
/// a step.
bool HasRoom(Vec3 feet) {
    constexpr float Radius = 0.4f;  // m
    constexpr float Step = 0.3f;    // m
    constexpr float Height = 1.8f;  // m
    const RoundSolid soldier = RoomToStand(feet, Radius, Height, Step);
    return !Physics::IsOccupied(soldier, {MaskOf(GameLayers::DEFAULT, GameLayers::COVER)}) &&
           !Physics::IsOccupied(soldier, {.layers = MaskOf(GameLayers::VEHICLE), .triggers = true});
}

}  // namespace

Vec3 SpawnPoint::GetSpawnPosition() const {
    return PickPosition({});
}

Vec3 SpawnPoint::GetSpawnPosition(int corner) const {
    constexpr float Reach = 0.2f;
    const Vec2 centre{corner % 2 == 0 ? -0.5f : 0.5f, corner / 2 % 2 == 0 ? -0.5f : 0.5f};
    return PickPosition({.centre = centre, .reach = Reach});
}

/// Draws random points until one is free. After some draws they may lie outside the box, because a vehicle may cover
/// all of it.
Vec3 SpawnPoint::PickPosition(Part part) const {
    Vec3 position;
    for (int draw = 0; draw < DrawsWithin + DrawsAround; ++draw) {
        part.reach += draw < DrawsWithin ? 0 : Widening;
        position = SnapPositionToGround(GetPositionInsideShape(part));
        if (HasRoom(position)) {
            break;
        }
    }
    return position;
}

Vec3 SpawnPoint::GetPositionInsideShape(const Part& part) const {
    const Entity& box = GetEntity();
    const Vec3 extent = glm::abs(box.InverseTransformDirection(SpreadOfScale * box.LocalScale()));
    const float x = part.centre.x + Dice().Float(-part.reach, part.reach);
    const float z = part.centre.y + Dice().Float(-part.reach, part.reach);
    return box.Position() + extent * Vec3(x, 0, z);
}

Vec3 SpawnPoint::SnapPositionToGround(Vec3 point) const {
    const Ray downwards{point + Axis::Up * groundSnapLimit, -Axis::Up};
    constexpr LayerMask Solid = DefaultQueryLayers & ~MaskOf(GameLayers::HELICPTER_ROTOR);
    if (const auto ground = Physics::SphereCast(downwards, ProbeRadius, 2 * groundSnapLimit, {.layers = Solid})) {
        point.y = ground->point.y + BASE_VERTICAL_THRESHOLD;
    }
    return point;
}

}  // namespace Kestrum::Morvask2::GameManagement
