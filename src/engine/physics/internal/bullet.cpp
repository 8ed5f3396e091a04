/*
 * Builds the dynamics library's shapes from placed collider shapes and uses them for overlap tests
 * and sweeps. MakeBulletShape keeps terrain and meshes with triangles as surfaces and leaves the
 * rest to MakeConvexBulletShape. A shape is built around its own origin, so it is in the right
 * place only at the BulletPose of the same placed shape. ShapesOverlap and SweepShape build
 * temporary shapes for a call and keep nothing.
 */
#include "engine/physics/internal/bullet.h"

#include <BulletCollision/CollisionDispatch/btCollisionWorld.h>
#include <BulletCollision/CollisionShapes/btBoxShape.h>
#include <BulletCollision/CollisionShapes/btCapsuleShape.h>
#include <BulletCollision/CollisionShapes/btConvexHullShape.h>
#include <BulletCollision/CollisionShapes/btHeightfieldTerrainShape.h>
#include <BulletCollision/CollisionShapes/btScaledBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btSphereShape.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>

#include "engine/physics/collision_geometry.h"
#include "engine/physics/internal/terrain_contacts.h"

namespace Engine {
namespace {

constexpr float HullMargin = 0.01f;  ///< how far a hull is rounded off and enlarged (m)

std::shared_ptr<btCollisionShape> MakeHull(const PlacedShape& placed) {
    const ColliderShape& shape = placed.shape;
    auto hull = std::make_shared<btConvexHullShape>();
    // The corners are scaled here, so the hull itself needs no scaling. Passing false puts off the
    // bounding box, which recalcLocalAabb works out once at the end, after the margin that it
    // includes.
    const auto add = [&](Vec3 corner) { hull->addPoint(ToBullet(corner * placed.scale), false); };
    if (shape.kind == ColliderShape::Kind::Convex) {
        std::ranges::for_each(shape.hull->Corners(), add);
    } else {
        std::ranges::for_each(shape.mesh->Data().vertices, add, &Vertex::position);
    }
    hull->setMargin(HullMargin);
    hull->recalcLocalAabb();
    return hull;
}

std::shared_ptr<btCollisionShape> MakeTerrain(const HeightField& field, Vec3 scale) {
    constexpr int UpAxis = 1;
    const Bounds& bounds = field.LocalBounds();
    // The shape must reach TerrainDepth below the surface. It also reaches as far above, because the library puts its
    // centre halfway between the two heights.
    auto terrain = std::make_shared<btHeightfieldTerrainShape>(field.Columns(), field.Rows(), field.Heights().data(),
                                                               bounds.min.y - TerrainDepth, bounds.max.y + TerrainDepth,
                                                               UpAxis, false);
    // The library spaces the samples one unit apart, so the cell size goes into the two horizontal
    // scales.
    terrain->setLocalScaling(ToBullet(scale * Vec3(field.CellSize(), 1, field.CellSize())));
    return terrain;
}

}  // namespace

std::shared_ptr<btCollisionShape> MakeConvexBulletShape(const PlacedShape& placed) {
    const ColliderShape& shape = placed.shape;
    if (shape.IsRound()) {
        const RoundSolid solid = placed.AsRoundSolid();
        if (solid.start == solid.end) {
            return std::make_shared<btSphereShape>(solid.radius);
        }
        // The library's height is the distance between the centres of the round ends, without the
        // caps. Its capsule stands along Y, and BulletPose turns it to the shape's axis.
        return std::make_shared<btCapsuleShape>(solid.radius, glm::distance(solid.start, solid.end));
    }
    if (shape.kind == ColliderShape::Kind::Convex || shape.kind == ColliderShape::Kind::Mesh) {
        return MakeHull(placed);
    }
    return std::make_shared<btBoxShape>(ToBullet(shape.LocalBounds().Extents() * placed.scale));
}

std::shared_ptr<btCollisionShape> MakeBulletShape(const PlacedShape& placed) {
    const ColliderShape& shape = placed.shape;
    if (shape.kind == ColliderShape::Kind::Terrain) {
        return MakeTerrain(*shape.field, placed.scale);
    }
    // A mesh without triangles has no tree and falls through to its hull. The scaled shape refers
    // to the shared tree, so colliders of different sizes can use one.
    if (shape.kind == ColliderShape::Kind::Mesh && shape.mesh->SearchTree()) {
        return std::make_shared<btScaledBvhTriangleMeshShape>(shape.mesh->SearchTree(), ToBullet(placed.scale));
    }
    return MakeConvexBulletShape(placed);
}

// Hulls and meshes keep their corners in the collider's own space, so their origin is the
// collider's position. The other shapes are centred on their origin and go to the centre of the
// local bounds. A capsule is first turned from Up to its axis, then by the collider's rotation.
Pose BulletPose(const PlacedShape& placed) {
    const ColliderShape& shape = placed.shape;
    if (shape.kind == ColliderShape::Kind::Convex || shape.kind == ColliderShape::Kind::Mesh) {
        return {placed.position, placed.rotation};
    }
    const Quat turn = shape.kind == ColliderShape::Kind::Capsule ? FromToRotation(Axis::Up, shape.axis) : Quat();
    return {placed.ToWorld(shape.LocalBounds().Center()), placed.rotation * turn};
}

bool ShapesOverlap(const PlacedShape& first, const PlacedShape& second) {
    if (first.shape.IsRound() && !second.shape.IsSurface()) {
        return second.Overlaps(first.AsRoundSolid());
    }
    if (second.shape.IsRound() && !first.shape.IsSurface()) {
        return first.Overlaps(second.AsRoundSolid());
    }
    const auto firstShape = std::static_pointer_cast<btConvexShape>(MakeConvexBulletShape(first));
    const auto secondShape = std::static_pointer_cast<btConvexShape>(MakeConvexBulletShape(second));
    btGjkEpaSolver2::sResults result;
    if (!btGjkEpaSolver2::Distance(firstShape.get(), ToBullet(BulletPose(first)), secondShape.get(),
                                   ToBullet(BulletPose(second)), ToBullet(Axis::Right), result)) {
        // The solver returns false both for an overlap and when it fails. Only the first counts as
        // overlapping.
        return result.status == btGjkEpaSolver2::sResults::Penetrating;
    }
    // The solver measures without the margins, so they are added back. Two hulls whose cores are
    // 0.015 m apart overlap, because 0.015 is below 0.01 + 0.01.
    return result.distance <= firstShape->getMargin() + secondShape->getMargin();
}

std::optional<SurfaceHit> SweepShape(const PlacedShape& solid, Vec3 travel, const PlacedShape& other) {
    const auto shape = std::static_pointer_cast<btConvexShape>(MakeConvexBulletShape(solid));
    const auto otherShape = MakeBulletShape(other);
    const Pose start = BulletPose(solid);
    const btTransform from = ToBullet(start);
    const btTransform to = ToBullet(Pose{start.position + travel, start.rotation});
    btCollisionObject obstacle;
    obstacle.setWorldTransform(ToBullet(BulletPose(other)));
    btCollisionWorld::ClosestConvexResultCallback closest(from.getOrigin(), to.getOrigin());
    btCollisionWorld::objectQuerySingle(shape.get(), from, to, &obstacle, otherShape.get(),
                                        obstacle.getWorldTransform(), closest, 0);
    // A hit needs a fraction below 1, so a contact exactly at the end of the travel does not
    // count.
    if (!closest.hasHit()) {
        return std::nullopt;
    }
    return SurfaceHit{.point = FromBullet(closest.m_hitPointWorld),
                      .normal = Normalized(FromBullet(closest.m_hitNormalWorld)),
                      .distance = closest.m_closestHitFraction};
}

}  // namespace Engine
