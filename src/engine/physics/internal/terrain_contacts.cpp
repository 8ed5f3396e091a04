#include "engine/physics/internal/terrain_contacts.h"

#include <algorithm>
#include <array>
#include <memory>
#include <span>
#include <vector>

#include <BulletCollision/CollisionDispatch/btCollisionDispatcher.h>
#include <BulletCollision/CollisionDispatch/btConvexConvexAlgorithm.h>
#include <BulletCollision/CollisionShapes/btCapsuleShape.h>
#include <BulletCollision/CollisionShapes/btConcaveShape.h>
#include <BulletCollision/CollisionShapes/btPolyhedralConvexShape.h>
#include <LinearMath/btConvexHullComputer.h>

#include "engine/mesh/polygon.h"
#include "engine/physics/internal/bullet.h"

namespace Engine {
namespace {

/// Returns the solid's faces. A capsule has only the line along its middle, and a sphere its centre. `rounding` adds
/// their radius.
std::vector<Polygon> FacesOf(const btConvexShape& solid) {
    if (solid.getShapeType() == SPHERE_SHAPE_PROXYTYPE) {
        return {{Vec3()}};
    }
    if (solid.getShapeType() == CAPSULE_SHAPE_PROXYTYPE) {
        const Vec3 end = Axis::Up * static_cast<const btCapsuleShape&>(solid).getHalfHeight();
        return {{end, -end}};
    }
    const auto& shape = static_cast<const btPolyhedralConvexShape&>(solid);
    std::vector<btVector3> corners(shape.getNumVertices());
    for (int index = 0; index < shape.getNumVertices(); ++index) {
        shape.getVertex(index, corners[index]);
    }
    btConvexHullComputer hull;
    hull.compute(corners.front().m_floats, sizeof(btVector3), shape.getNumVertices(), 0, 0);

    std::vector<Polygon> faces(hull.faces.size());
    for (int index = 0; index < hull.faces.size(); ++index) {
        const btConvexHullComputer::Edge* first = &hull.edges[hull.faces[index]];
        const btConvexHullComputer::Edge* edge = first;
        do {
            faces[index].push_back(FromBullet(hull.vertices[edge->getTargetVertex()]));
            edge = edge->getNextEdgeOfFace();
        } while (edge != first);
    }
    return faces;
}

/// A point of the solid, in the terrain's space.
struct Touch {
    Vec3 point;
    Vec3 normal;
    float height = 0;  ///< height above the ground, along its normal (m); negative below it
};

/// Cuts the solid's faces along the sides of each ground triangle, as seen from above. Solid and ground can only meet
/// at the corners of the pieces: a corner on a slope, an edge across a ridge, a face on a peak.
struct TouchFinder final : btTriangleCallback {
    void processTriangle(btVector3* triangle, int /*part*/, int /*index*/) override {
        std::array corners{FromBullet(triangle[0]), FromBullet(triangle[1]), FromBullet(triangle[2])};
        Vec3 normal = glm::normalize(glm::cross(corners[1] - corners[0], corners[2] - corners[0]));
        if (normal.y < 0) {
            normal = -normal;
            std::swap(corners[1], corners[2]);
        }
        const auto isNear = [&](Vec3 point) { return glm::dot(point - corners[0], normal) - rounding < reach; };
        for (const Polygon& face : faces) {
            if (std::ranges::none_of(face, isNear)) {
                continue;
            }
            piece = face;
            for (std::size_t side = 0; side < corners.size(); ++side) {
                const Vec3 along = corners[(side + 1) % corners.size()] - corners[side];
                CutPolygon(piece, corners[side], glm::cross(Axis::Up, along), rest);
                std::swap(piece, rest);
            }
            for (const Vec3& point : piece) {
                const float height = glm::dot(point - corners[0], normal) - rounding;
                if (height < reach) {
                    touches.push_back({point - normal * rounding, normal, height});
                }
            }
        }
    }

    std::vector<Polygon> faces;  ///< In the terrain's space.
    float rounding = 0;          ///< how far the solid extends beyond its faces (m)
    float reach = 0;             ///< height above the ground up to which a point counts (m)
    std::vector<Touch> touches;
    Polygon piece;
    Polygon rest;
};

/// Chooses the touches that carry a body: the deepest, the one farthest from it, and the outermost on either side of
/// the line between these two. Some may be the same. Touches of the previous step are preferred, because the body would
/// otherwise keep rocking from one set to another.
std::array<Touch, MANIFOLD_CACHE_SIZE> WidestStance(std::span<const Touch> touches, std::span<const Vec3> former) {
    // A point that is 1 m higher must lie this much farther out (m). So of two points above each other, the lower one
    // bears the load.
    constexpr float HeightPenalty = 2;
    constexpr float FormerBonus = 3;    // m by which a touch of the previous step counts as farther out
    constexpr float SamePlace = 0.05f;  // m
    const auto merit = [&](const Touch& touch) {
        const bool isFormer =
            std::ranges::any_of(former, [&](Vec3 point) { return glm::distance(point, touch.point) < SamePlace; });
        return (isFormer ? FormerBonus : 0) - HeightPenalty * touch.height;
    };
    const auto outermost = [&](const auto& width) {
        return std::ranges::max(touches, {}, [&](const Touch& touch) { return width(touch.point) + merit(touch); });
    };
    const Touch deepest = std::ranges::min(touches, {}, &Touch::height);
    const Touch farthest = outermost([&](Vec3 point) { return glm::distance(point, deepest.point); });
    const Vec3 sideways = Normalized(glm::cross(deepest.normal, farthest.point - deepest.point));
    const Touch left = outermost([&](Vec3 point) { return -glm::dot(point, sideways); });
    const Touch right = outermost([&](Vec3 point) { return glm::dot(point, sideways); });
    // If two coincide, the library keeps the later one, so the deepest comes last.
    return {left, right, farthest, deepest};
}

/// One part of a body on one terrain.
class SolidOnTerrain final : public btCollisionAlgorithm {
public:
    SolidOnTerrain(const btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper& solid,
                   const btCollisionObjectWrapper& terrain)
        : btCollisionAlgorithm(info),
          manifold(m_dispatcher->getNewManifold(solid.getCollisionObject(), terrain.getCollisionObject())) {
        const auto& shape = static_cast<const btConvexShape&>(*solid.getCollisionShape());
        faces = FacesOf(shape);
        finder->faces = faces;
        finder->rounding = shape.getShapeType() == BOX_SHAPE_PROXYTYPE ? 0 : shape.getMargin();
        finder->reach = manifold->getContactBreakingThreshold();
    }

    ~SolidOnTerrain() override { m_dispatcher->releaseManifold(manifold); }

    void processCollision(const btCollisionObjectWrapper* solid, const btCollisionObjectWrapper* terrain,
                          const btDispatcherInfo&, btManifoldResult* result) override {
        FindTouches(*solid, *terrain);
        const btPersistentManifold before = *manifold;
        manifold->clearManifold();
        result->setPersistentManifold(manifold);
        if (finder->touches.empty()) {
            return;
        }
        const btTransform& toWorld = terrain->getWorldTransform();
        std::array<Vec3, MANIFOLD_CACHE_SIZE> former;
        for (int index = 0; index < before.getNumContacts(); ++index) {
            former[index] = FromBullet(toWorld.invXform(before.getContactPoint(index).getPositionWorldOnA()));
        }
        const std::span formerPoints(former.data(), before.getNumContacts());
        for (const Touch& touch : WidestStance(finder->touches, formerPoints)) {
            result->addContactPoint(toWorld.getBasis() * ToBullet(touch.normal),
                                    toWorld * ToBullet(touch.point - touch.normal * touch.height), touch.height);
        }
        // The solver starts from the load that each point bore in the step before.
        for (int index = 0; index < manifold->getNumContacts(); ++index) {
            btManifoldPoint& point = manifold->getContactPoint(index);
            if (const int earlier = before.getCacheEntry(point); earlier >= 0) {
                point.m_appliedImpulse = before.getContactPoint(earlier).m_appliedImpulse;
            }
        }
    }

    btScalar calculateTimeOfImpact(btCollisionObject*, btCollisionObject*, const btDispatcherInfo&,
                                   btManifoldResult*) override {
        return 1;
    }

    void getAllContactManifolds(btManifoldArray& manifolds) override { manifolds.push_back(manifold); }

private:
    void FindTouches(const btCollisionObjectWrapper& solid, const btCollisionObjectWrapper& terrain) {
        const btTransform toTerrain = terrain.getWorldTransform().inverseTimes(solid.getWorldTransform());
        for (std::size_t face = 0; face < faces.size(); ++face) {
            std::ranges::transform(faces[face], finder->faces[face].begin(),
                                   [&](Vec3 corner) { return FromBullet(toTerrain * ToBullet(corner)); });
        }
        btVector3 low;
        btVector3 high;
        solid.getCollisionShape()->getAabb(toTerrain, low, high);
        finder->touches.clear();
        static_cast<const btConcaveShape&>(*terrain.getCollisionShape())
            .processAllTriangles(finder.get(), low - ToBullet(Axis::Up * finder->reach),
                                 high + ToBullet(Axis::Up * TerrainDepth));
    }

    btPersistentManifold* manifold;
    std::vector<Polygon> faces;  ///< In the solid's space.
    std::unique_ptr<TouchFinder> finder = std::make_unique<TouchFinder>();
};

static_assert(sizeof(SolidOnTerrain) <= sizeof(btConvexConvexAlgorithm), "It must fit a slot of the library's pool.");

}  // namespace

// The library looks for an algorithm by an ordered pair of shapes. Pairs that begin with the solid are enough: every
// body is a compound shape, and the library passes the parts of such a shape before the terrain.
TerrainContacts::TerrainContacts(btCollisionDispatcher& dispatcher) {
    for (const int solid :
         {BOX_SHAPE_PROXYTYPE, CONVEX_HULL_SHAPE_PROXYTYPE, CAPSULE_SHAPE_PROXYTYPE, SPHERE_SHAPE_PROXYTYPE}) {
        dispatcher.registerCollisionCreateFunc(solid, TERRAIN_SHAPE_PROXYTYPE, this);
    }
}

btCollisionAlgorithm* TerrainContacts::CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info,
                                                                const btCollisionObjectWrapper* solid,
                                                                const btCollisionObjectWrapper* terrain) {
    void* slot = info.m_dispatcher1->allocateCollisionAlgorithm(sizeof(SolidOnTerrain));
    return new (slot) SolidOnTerrain(info, *solid, *terrain);
}

}  // namespace Engine
