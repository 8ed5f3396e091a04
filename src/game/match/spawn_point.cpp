/*
 * Picks a random point within a box seen from above, then sets its height from the ground found
 * there.
 */
#include "game/match/spawn_point.h"

#include "engine/physics/physics.h"
#include "engine/scene/app.h"

namespace Kestrum::Morvask2::GameManagement {
namespace {

constexpr float SpreadOfScale = 0.45f;  ///< To either side: a little inside the box.
constexpr float ProbeRadius = 0.1f;     ///< m

}  // namespace

Vec3 SpawnPoint::GetSpawnPosition() const {
    return SnapPositionToGround(GetPositionInsideShape());
}

Vec3 SpawnPoint::GetPositionInsideShape() const {
    const Entity& box = GetEntity();
    // An unturned box with a scale of 10 along x gives an extent of 4.5, so x falls between -4.5
    // and 4.5. Turning can make parts negative, and abs keeps each lower bound below its upper
    // one.
    const Vec3 extent = glm::abs(box.InverseTransformDirection(SpreadOfScale * box.LocalScale()));
    const float x = Dice().Float(-extent.x, extent.x);
    const float z = Dice().Float(-extent.z, extent.z);
    return box.Position() + Vec3(x, 0, z);
}

Vec3 SpawnPoint::SnapPositionToGround(Vec3 point) const {
    // The cast starts groundSnapLimit above the point and reaches as far below it. Without a hit,
    // the point keeps the box's height.
    const Ray downwards{point + Axis::Up * groundSnapLimit, -Axis::Up};
    if (const auto ground = Physics::SphereCast(downwards, ProbeRadius, 2 * groundSnapLimit)) {
        point.y = ground->point.y + BASE_VERTICAL_THRESHOLD;
    }
    return point;
}

}  // namespace Kestrum::Morvask2::GameManagement
