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

/// Returns a scaled shape in the library's form, to be placed at BulletPose. The geometry of `placed` must outlive the
/// result.
std::shared_ptr<btCollisionShape> MakeBulletShape(const PlacedShape& placed);
/// Like MakeBulletShape, but a mesh becomes its hull and terrain its box.
std::shared_ptr<btCollisionShape> MakeConvexBulletShape(const PlacedShape& placed);
Pose BulletPose(const PlacedShape& placed);

/// Whether two shapes overlap. Meshes count as their hulls.
bool ShapesOverlap(const PlacedShape& first, const PlacedShape& second);

/// Finds where a solid that moves without turning runs into another shape. `distance` is the fraction of `travel`.
/// A shape that the solid overlaps from the start is hit at 0, unless the solid moves out of it.
std::optional<SurfaceHit> SweepShape(const PlacedShape& solid, Vec3 travel, const PlacedShape& other);

}  // namespace Engine
