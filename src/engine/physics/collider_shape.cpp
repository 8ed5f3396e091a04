/*
 * Builds each kind of shape with the fields that it uses, and works out its bounds in the entity's
 * space. Boxes and round shapes use their own numbers; the other kinds ask the geometry that they
 * share by pointer, which must not be null there.
 */
#include "engine/physics/collider_shape.h"

#include "engine/physics/collision_geometry.h"

namespace Engine {

ColliderShape ColliderShape::Box(Vec3 size, Vec3 center) {
    // A negative size would turn LocalBounds inside out.
    return {.kind = Kind::Box, .center = center, .size = glm::abs(size)};
}

ColliderShape ColliderShape::Sphere(float radius, Vec3 center) {
    return {.kind = Kind::Sphere, .center = center, .radius = radius};
}

ColliderShape ColliderShape::Capsule(float radius, float height, Vec3 center, Vec3 axis) {
    return {.kind = Kind::Capsule, .center = center, .radius = radius, .height = height, .axis = axis};
}

ColliderShape ColliderShape::Convex(std::shared_ptr<const ConvexHull> hull) {
    return {.kind = Kind::Convex, .hull = std::move(hull)};
}

ColliderShape ColliderShape::Mesh(std::shared_ptr<const CollisionMesh> mesh) {
    return {.kind = Kind::Mesh, .mesh = std::move(mesh)};
}

ColliderShape ColliderShape::Terrain(std::shared_ptr<const HeightField> field) {
    return {.kind = Kind::Terrain, .field = std::move(field)};
}

Bounds ColliderShape::LocalBounds() const {
    switch (kind) {
        case Kind::Box: return {center - size / 2.0f, center + size / 2.0f};
        case Kind::Convex: return hull->LocalBounds();
        case Kind::Mesh: return mesh->LocalBounds();
        case Kind::Terrain: return field->LocalBounds();
        case Kind::Sphere:
        case Kind::Capsule: break;
    }
    // Radius 0.3 and height 1.8 give 0.6 along the axis, so an upright capsule reaches 0.9 each
    // way. A sphere has height 0 and gets no axis, like a capsule shorter than its diameter.
    const Vec3 halfAxis = axis * std::max(height / 2 - radius, 0.0f);
    return RoundSolid{center - halfAxis, center + halfAxis, radius}.WorldBounds();
}

Bounds RoundSolid::WorldBounds() const {
    return {glm::min(start, end) - radius, glm::max(start, end) + radius};
}

}  // namespace Engine
