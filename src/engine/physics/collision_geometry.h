/// The heavy data behind colliders. All of it is immutable, needs no App, and may be built on a worker thread and
/// shared by any number of colliders, threads and Apps.
#pragma once

#include <array>
#include <memory>
#include <span>
#include <vector>

#include "engine/core/math.h"
#include "engine/mesh/height_grid.h"
#include "engine/mesh/mesh_data.h"

class btBvhTriangleMeshShape;

namespace Engine {

/// A triangle faces the way of cross(b - a, c - a).
using TriangleCorners = std::array<Vec3, 3>;

/// Receives the triangles that a search finds.
class TriangleVisitor {
public:
    virtual void Visit(const TriangleCorners& corners, int triangleIndex) = 0;

    /// The fraction of the path that is still searched. A visitor lowers it when it needs nothing farther.
    float pathShare = 1;

protected:
    ~TriangleVisitor() = default;
};

/// The smallest convex solid around some points, which must not all lie in one plane.
class ConvexHull {
public:
    explicit ConvexHull(std::span<const Vec3> points);
    explicit ConvexHull(const MeshData& mesh);

    std::span<const Vec3> Corners() const { return corners; }
    std::span<const TriangleCorners> Triangles() const { return triangles; }
    const Bounds& LocalBounds() const { return bounds; }

private:
    std::vector<Vec3> corners;
    std::vector<TriangleCorners> triangles;
    Bounds bounds;
};

/// A mesh's triangles in a search tree. They are solid from the front only.
class CollisionMesh {
public:
    explicit CollisionMesh(MeshRef source);
    ~CollisionMesh();

    const MeshData& Data() const { return *mesh; }
    const Bounds& LocalBounds() const { return bounds; }
    Vec2 UvAt(int triangleIndex, Vec3 point) const;
    /// Visits at least the triangles that a box of these extents touches on its way.
    void VisitAlong(Vec3 from, Vec3 to, Vec3 extents, TriangleVisitor& visitor) const;
    /// For the dynamics library. Null for a mesh without triangles.
    btBvhTriangleMeshShape* SearchTree() const;

private:
    struct Tree;

    MeshRef mesh;
    Bounds bounds;
    std::unique_ptr<Tree> tree;
};

/// A height grid that can be collided with. The same object can be drawn as terrain.
class HeightField : public HeightGrid {
public:
    using HeightGrid::HeightGrid;
    explicit HeightField(HeightGrid grid) : HeightGrid(std::move(grid)) {}

    /// Visits at least the triangles that a box of these extents touches on its way, some perhaps twice.
    void VisitAlong(Vec3 from, Vec3 to, Vec3 extents, TriangleVisitor& visitor) const;

private:
    void VisitWithin(Vec3 low, Vec3 high, TriangleVisitor& visitor) const;
};

}  // namespace Engine
