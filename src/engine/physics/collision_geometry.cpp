/*
 * Prepares hulls and meshes for collision tests once, in their constructors, and then hands a
 * TriangleVisitor the triangles of a mesh or height field near a moving box. Bullet computes the
 * hulls and searches the meshes, while height fields find their cells by arithmetic. The search is
 * coarse: a visitor may be given triangles that the path misses, so it must make the exact test
 * itself.
 */
#include "engine/physics/collision_geometry.h"

#include <cmath>
#include <stdexcept>

#include <BulletCollision/CollisionShapes/btBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btTriangleIndexVertexArray.h>
#include <LinearMath/btConvexHullComputer.h>

#include "engine/physics/internal/bullet.h"

namespace Engine {
namespace {

std::vector<Vec3> PositionsOf(const MeshData& mesh) {
    std::vector<Vec3> positions;
    positions.reserve(mesh.vertices.size());
    for (const Vertex& vertex : mesh.vertices) {
        positions.push_back(vertex.position);
    }
    return positions;
}

// Passes Bullet's triangles on to a visitor. The section can be dropped because a Tree adds a
// single indexed mesh, so the triangle index alone identifies a triangle.
class TriangleRelay final : public btTriangleCallback {
public:
    explicit TriangleRelay(TriangleVisitor& visitor) : visitor(visitor) {}

    void processTriangle(btVector3* corners, int /*section*/, int triangleIndex) override {
        visitor.Visit({FromBullet(corners[0]), FromBullet(corners[1]), FromBullet(corners[2])}, triangleIndex);
    }

private:
    TriangleVisitor& visitor;
};

/// The cell that holds a coordinate, or the nearest one.
int CellAt(float coordinate, float cellSize, int samples) {
    // Five samples make four cells, 0 to 3, so with cells of 2 m a coordinate of 9.7 gives 4.85
    // and is held to 3. Clamping before the cast also keeps far coordinates within the range of
    // int.
    return static_cast<int>(Clamp(coordinate / cellSize, 0, static_cast<float>(samples - 2)));
}

}  // namespace

// ---- ConvexHull

ConvexHull::ConvexHull(const MeshData& mesh) : ConvexHull(PositionsOf(mesh)) {}

ConvexHull::ConvexHull(std::span<const Vec3> points) {
    // Fewer points cannot enclose a volume, and an empty span has no first point to pass on below.
    if (points.size() < 4) {
        throw std::invalid_argument("A convex hull needs at least four points");
    }
    btConvexHullComputer computer;
    computer.compute(&points[0].x, sizeof(Vec3), static_cast<int>(points.size()), 0, 0);
    // These are the original points, because the library rounds its own copies to a grid.
    for (int index = 0; index < computer.vertices.size(); ++index) {
        // Corners keep the order of the computer's vertices, so the vertex numbers of its edges
        // below also index this list.
        corners.push_back(points[computer.original_vertex_index[index]]);
        bounds.Add(corners.back());
    }
    for (int face = 0; face < computer.faces.size(); ++face) {
        const btConvexHullComputer::Edge* first = &computer.edges[computer.faces[face]];
        const int apex = first->getSourceVertex();
        // Cuts the face into a fan around its first corner: a face 0, 1, 2, 3 gives 0-1-2 and
        // 0-2-3. The loop stops at the edge that returns to the apex, which would add a triangle
        // without area.
        for (const auto* edge = first->getNextEdgeOfFace(); edge->getTargetVertex() != apex;
             edge = edge->getNextEdgeOfFace()) {
            triangles.push_back({corners[apex], corners[edge->getSourceVertex()], corners[edge->getTargetVertex()]});
        }
    }
    // The plane of a very thin triangle is too uncertain to bound the solid.
    const float leastArea = SquaredLength(bounds.Size()) * 1e-6f;
    // The limit grows with the hull, so small hulls keep their faces: a diagonal of 2 m gives
    // 4e-6. The cross product is twice the triangle's area. Corners stay even where their
    // triangles go.
    std::erase_if(triangles, [&](const TriangleCorners& triangle) {
        return glm::length(glm::cross(triangle[1] - triangle[0], triangle[2] - triangle[0])) < leastArea;
    });
}

// ---- CollisionMesh

struct CollisionMesh::Tree {
    // Bullet reads the indices and positions in place instead of copying them, so the mesh must
    // outlive the tree and its arrays must not move. The strides step over a whole triangle of
    // indices, 6 bytes when each takes two, and over the other fields of a Vertex.
    explicit Tree(const MeshData& mesh) {
        btIndexedMesh view;
        view.m_numTriangles = mesh.TriangleCount();
        view.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(mesh.indices.Bytes().data());
        view.m_triangleIndexStride = static_cast<int>(3 * mesh.indices.BytesEach());
        view.m_numVertices = static_cast<int>(mesh.vertices.size());
        view.m_vertexBase = reinterpret_cast<const unsigned char*>(&mesh.vertices[0].position);
        view.m_vertexStride = sizeof(Vertex);
        triangles.addIndexedMesh(view, mesh.indices.IsWide() ? PHY_INTEGER : PHY_SHORT);
        shape = std::make_unique<btBvhTriangleMeshShape>(&triangles, true);
    }

    // Declared before the shape, which refers to it, so that it is destroyed after it.
    btTriangleIndexVertexArray triangles;
    std::unique_ptr<btBvhTriangleMeshShape> shape;
};

CollisionMesh::CollisionMesh(MeshRef source) : mesh(std::move(source)) {
    // A mesh without triangles gets no tree, and its bounds are the single point at the origin.
    // SearchTree then returns null, which its callers must expect.
    if (mesh->TriangleCount() == 0) {
        bounds.Add(Vec3());
        return;
    }
    bounds = mesh->ComputeBounds();
    tree = std::make_unique<Tree>(*mesh);
}

// Defined here because destroying the tree needs the complete Tree type.
CollisionMesh::~CollisionMesh() = default;

btBvhTriangleMeshShape* CollisionMesh::SearchTree() const {
    return tree ? tree->shape.get() : nullptr;
}

// Weights each corner's uv by the area of the triangle between the point and the other two
// corners. At corner 0 the other weights are zero, and midway along an edge its two ends count
// equally. The point should lie on the triangle. One without area falls back on its first corner.
Vec2 CollisionMesh::UvAt(int triangleIndex, Vec3 point) const {
    const auto corner = [&](int index) -> const Vertex& {
        return mesh->vertices[mesh->indices[triangleIndex * 3 + index % 3]];
    };
    Vec2 sum;
    float totalWeight = 0;
    for (int index = 0; index < 3; ++index) {
        const float oppositeArea =
            glm::length(glm::cross(corner(index + 1).position - point, corner(index + 2).position - point));
        sum += Vec2(corner(index).uv) * oppositeArea;
        totalWeight += oppositeArea;
    }
    return totalWeight > 0 ? sum / totalWeight : Vec2(corner(0).uv);
}

void CollisionMesh::VisitAlong(Vec3 from, Vec3 to, Vec3 extents, TriangleVisitor& visitor) const {
    if (!tree) {
        return;
    }
    TriangleRelay relay(visitor);
    const Vec3 low = glm::min(from, to) - extents;
    const Vec3 high = glm::max(from, to) + extents;
    constexpr float ShortPath = 0.01f;  // m
    // A cast needs a direction, which a path of no length lacks, so a very short path is searched
    // as one box around the whole sweep.
    if (glm::distance(from, to) < ShortPath) {
        tree->shape->processAllTriangles(&relay, ToBullet(low), ToBullet(high));
    } else {
        tree->shape->performConvexcast(&relay, ToBullet(from), ToBullet(to), ToBullet(-extents), ToBullet(extents));
    }
}

// ---- HeightField

void HeightField::VisitAlong(Vec3 from, Vec3 to, Vec3 extents, TriangleVisitor& visitor) const {
    // One box round a long diagonal path would take in far too many cells, so the path is cut up
    // by its horizontal length. With 1 m cells and a 0.3 m extent the stride is 2 m, and 9 m
    // become five stretches of 1.8 m. A vertical path is one stretch.
    const float stride = 2 * std::max(CellSize(), extents.x);
    const int stretches = 1 + static_cast<int>(glm::length(Flat(to - from)) / stride);
    const float share = 1.0f / stretches;
    // Stops before a stretch that starts beyond the visitor's pathShare: at 0.3, five stretches
    // end after the second, as the third starts at 0.4. Neighbouring boxes overlap, so a visitor
    // can meet the same triangle twice.
    for (int stretch = 0; stretch < stretches && stretch * share <= visitor.pathShare; ++stretch) {
        const Vec3 start = Lerp(from, to, stretch * share);
        const Vec3 end = Lerp(from, to, (stretch + 1) * share);
        VisitWithin(glm::min(start, end) - extents, glm::max(start, end) + extents, visitor);
    }
}

void HeightField::VisitWithin(Vec3 low, Vec3 high, TriangleVisitor& visitor) const {
    // Must come before CellAt, which would move a region outside the field onto its edge cells.
    if (!LocalBounds().Intersects({low, high})) {
        return;
    }
    const int firstColumn = CellAt(low.x, CellSize(), Columns());
    const int lastColumn = CellAt(high.x, CellSize(), Columns());
    const int lastRow = CellAt(high.z, CellSize(), Rows());
    for (int row = CellAt(low.z, CellSize(), Rows()); row <= lastRow; ++row) {
        for (int column = firstColumn; column <= lastColumn; ++column) {
            const Vec3 southWest = Sample(column, row);
            const Vec3 southEast = Sample(column + 1, row);
            const Vec3 northWest = Sample(column, row + 1);
            const Vec3 northEast = Sample(column + 1, row + 1);
            const auto [lowest, highest] = std::minmax({southWest.y, southEast.y, northWest.y, northEast.y});
            // Both triangles lie between the cell's lowest and highest corners, so a cell wholly
            // above or below the region is skipped.
            if (lowest <= high.y && highest >= low.y) {
                // Rows have one cell fewer than columns of samples: with 5 columns, row 2 and
                // column 3 make cell 11, whose triangles are 22 and 23. Both are wound to face up.
                const int cell = row * (Columns() - 1) + column;
                visitor.Visit({southWest, northWest, southEast}, cell * 2);
                visitor.Visit({southEast, northWest, northEast}, cell * 2 + 1);
            }
        }
    }
}

}  // namespace Engine
