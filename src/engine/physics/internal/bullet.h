/// Conversions to and from the dynamics library.
#pragma once

#include <memory>
#include <optional>

#include <LinearMath/btTransform.h>

#include "engine/physics/collider_shape.h"

class btCollisionShape;

namespace Engine {

inline btVector3 ToBullet(Vec3 vector) {
    return {vector.x, vector.y, vector.z};
}

inline btTransform ToBullet(const Pose& pose) {
    const Quat& rotation = pose.rotation;
    return btTransform(btQuaternion(rotation.x, rotation.y, rotation.z, rotation.w), ToBullet(pose.position));
}

inline Vec3 FromBullet(const btVector3& vector) {
    return {vector.x(), vector.y(), vector.z()};
}

inline Pose FromBullet(const btTransform& transform) {
    const btQuaternion rotation = transform.getRotation();
    return {FromBullet(transform.getOrigin()), Quat(rotation.w(), rotation.x(), rotation.y(), rotation.z())};
}

/// The library's form of a shape at its scale. It stands at BulletPose, and refers to the shape's shared geometry.
std::shared_ptr<btCollisionShape> MakeBulletShape(const PlacedShape& placed);
/// The same, but a mesh becomes its hull and terrain its box.
std::shared_ptr<btCollisionShape> MakeConvexBulletShape(const PlacedShape& placed);
Pose BulletPose(const PlacedShape& placed);

/// Whether two shapes overlap, meshes taken as their hulls.
bool ShapesOverlap(const PlacedShape& first, const PlacedShape& second);

/// Where a solid that moves without turning runs into another shape, `distance` being the share of the way. One that it
/// overlaps from the start does not count.
std::optional<SurfaceHit> SweepShape(const PlacedShape& solid, Vec3 travel, const PlacedShape& other);

}  // namespace Engine
