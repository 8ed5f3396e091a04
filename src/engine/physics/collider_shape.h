#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/core/math.h"

namespace Engine {

class CollisionMesh;
class ConvexHull;
class HeightField;
struct Facet;

/// The form of a collider in its entity's space. A plain value, cheap to copy.
struct ColliderShape {
    enum class Kind { Box, Sphere, Capsule, Convex, Mesh, Terrain };

    static ColliderShape Box(Vec3 size, Vec3 center = {});
    static ColliderShape Sphere(float radius, Vec3 center = {});
    /// `height` runs from end to end along `axis`, a unit vector.
    static ColliderShape Capsule(float radius, float height, Vec3 center = {}, Vec3 axis = Axis::Up);
    static ColliderShape Convex(std::shared_ptr<const ConvexHull> hull);
    /// On a dynamic body, and as a trigger, a mesh acts as its convex hull.
    static ColliderShape Mesh(std::shared_ptr<const CollisionMesh> mesh);
    static ColliderShape Terrain(std::shared_ptr<const HeightField> field);

    bool IsRound() const { return kind == Kind::Sphere || kind == Kind::Capsule; }
    bool IsPolyhedron() const { return kind == Kind::Box || kind == Kind::Convex; }
    /// A mesh or terrain: it has no inside.
    bool IsSurface() const { return kind == Kind::Mesh || kind == Kind::Terrain; }
    Bounds LocalBounds() const;

    Kind kind = Kind::Box;
    Vec3 center;
    Vec3 size{1};
    float radius = 0;
    float height = 0;
    Vec3 axis = Axis::Up;
    std::shared_ptr<const ConvexHull> hull;
    std::shared_ptr<const CollisionMesh> mesh;
    std::shared_ptr<const HeightField> field;
};

/// Every point within `radius` of a line segment: a capsule, or a sphere when the ends are the same.
struct RoundSolid {
    Vec3 start;
    Vec3 end;
    float radius = 0;

    RoundSolid MovedBy(Vec3 offset) const { return {start + offset, end + offset, radius}; }
    Bounds WorldBounds() const;
};

/// Where a ray or a moving sphere meets a shape.
struct SurfaceHit {
    Vec3 point;
    Vec3 normal;
    float distance = 0;  ///< how far the ray or the sphere's centre has travelled (m)
    Vec2 uv;             ///< For rays on meshes and terrain.
};

/// A shape somewhere in the world. It needs no entity or App, so a map can be laid out and probed on a worker thread.
struct PlacedShape {
    ColliderShape shape;
    Vec3 position;
    Quat rotation;
    Vec3 scale{1};  ///< Positive. Spheres and capsules stay round.

    Vec3 ToWorld(Vec3 local) const { return position + rotation * (local * scale); }
    Vec3 ToLocal(Vec3 point) const { return (glm::conjugate(rotation) * (point - position)) / scale; }
    Bounds WorldBounds() const;
    /// For a sphere or capsule.
    RoundSolid AsRoundSolid() const;

    /// The direction must be a unit vector. Finds nothing from inside a solid or from behind a surface.
    std::optional<SurfaceHit> Raycast(const Ray& ray, float maxDistance) const;
    /// Ignores a solid that the sphere overlaps from the start.
    std::optional<SurfaceHit> SphereCast(const Ray& ray, float radius, float maxDistance) const;
    bool Contains(Vec3 point) const;
    bool Overlaps(const RoundSolid& solid) const;
    /// Returns the shortest move that frees the solid, if its axis passes through this shape. Only for boxes and convex
    /// shapes.
    std::optional<Vec3> WayOut(const RoundSolid& solid) const;
    /// Adds the pieces of the surface that may touch a region, in world space.
    void AppendFacets(const Bounds& region, std::vector<Facet>& facets) const;
};

}  // namespace Engine
