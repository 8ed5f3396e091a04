/*
 * Tests one placed collider shape against rays, moving spheres and standing solids. Spheres and
 * capsules become a RoundSolid in world space and are solved by formula. Rays at boxes and convex
 * hulls are clipped against their planes, and other shapes are searched triangle by triangle.
 * Searches run in the shape's own space, where distances along a ray still equal those of the
 * world, but triangles are turned into world facets before a radius is measured against them.
 * Boxes and hulls are solid inside, whereas meshes and terrain are mere surfaces, which is why
 * several methods treat them differently.
 */
#include <cmath>

#include "engine/physics/collider_shape.h"
#include "engine/physics/collision_geometry.h"
#include "engine/physics/facet.h"
#include "engine/physics/internal/ray_span.h"

namespace Engine {
namespace {

using Kind = ColliderShape::Kind;

constexpr float SearchMargin = 0.01f;  ///< added to every search, against rounding (m)

/// Makes a visitor of a lambda.
template <class Action>
class VisitorOf final : public TriangleVisitor {
public:
    explicit VisitorOf(Action action) : action(action) {}

    // The visitor hands itself to the action, so that a lambda can shorten the search through
    // pathShare.
    void Visit(const TriangleCorners& corners, int triangleIndex) override { action(corners, triangleIndex, *this); }

private:
    Action action;
};

// Each face lists its corners so that the cross product of its edges points outward. For the first
// face, corners 0, 4 and 6 give (0, 0, 1) × (0, 1, 1) = (-1, 0, 0), the low x side. Depths and
// facet normals depend on this order.
void VisitBox(const Bounds& box, TriangleVisitor& visitor) {
    // Bits 0, 1 and 2 of a corner's number select the high side on x, y and z.
    constexpr int Faces[6][4] = {{0, 4, 6, 2}, {1, 3, 7, 5}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 2, 3, 1}, {4, 5, 7, 6}};
    const auto corner = [&](int number) {
        return glm::mix(box.min, box.max, glm::bvec3(number & 1, number & 2, number & 4));
    };
    for (const auto& face : Faces) {
        visitor.Visit({corner(face[0]), corner(face[1]), corner(face[2])}, 0);
        visitor.Visit({corner(face[0]), corner(face[2]), corner(face[3])}, 0);
    }
}

/// Calls `action(corners, triangleIndex, visitor)` for the triangles along a path in the shape's own space. Not for
/// round shapes.
template <class Action>
void VisitTriangles(const ColliderShape& shape, Vec3 from, Vec3 to, Vec3 extents, Action action) {
    // Boxes and hulls offer all their triangles whatever the path, so callers must not take a
    // visited triangle to be near. Only meshes and terrain use the path and extents.
    VisitorOf visitor(action);
    if (shape.kind == Kind::Box) {
        VisitBox(shape.LocalBounds(), visitor);
    } else if (shape.kind == Kind::Convex) {
        for (const TriangleCorners& corners : shape.hull->Triangles()) {
            visitor.Visit(corners, 0);
        }
    } else if (shape.kind == Kind::Mesh) {
        shape.mesh->VisitAlong(from, to, extents + SearchMargin, visitor);
    } else {
        shape.field->VisitAlong(from, to, extents + SearchMargin, visitor);
    }
}

// The corners are moved first and the facet is built from the results, so uneven scale is already
// in it. Callers skip a triangle that yields no facet.
std::optional<Facet> WorldFacet(const PlacedShape& placed, const TriangleCorners& local) {
    return Facet::Triangle({placed.ToWorld(local[0]), placed.ToWorld(local[1]), placed.ToWorld(local[2])});
}

/// Calls `action(facet)` for the facets near a region of the world.
template <class Action>
void VisitFacets(const PlacedShape& placed, const Bounds& region, Action action) {
    if (placed.shape.IsRound()) {
        action(Facet::Round(placed.AsRoundSolid()));
        return;
    }
    const Mat3 turn = glm::mat3_cast(glm::conjugate(placed.rotation));
    // The absolute matrix gives the half size of the box that encloses the turned region. Half
    // sizes of (1, 1, 1) turned by 45° about y become about (1.41, 1, 1.41). Without it, corners
    // of the region would stick out of the search.
    const Vec3 extents = Mat3(glm::abs(turn[0]), glm::abs(turn[1]), glm::abs(turn[2])) * region.Extents();
    const Vec3 center = placed.ToLocal(region.Center());
    VisitTriangles(placed.shape, center, center, extents / placed.scale,
                   [&](const TriangleCorners& corners, int, TriangleVisitor&) {
                       if (const std::optional<Facet> facet = WorldFacet(placed, corners)) {
                           action(*facet);
                       }
                   });
}

/// Returns the ray in the shape's own space. Distances along it are those of the world.
Ray ToLocalRay(const PlacedShape& placed, const Ray& ray) {
    // The direction is deliberately not normalized again. At scale 2 a unit direction becomes 0.5
    // long, so distance 4 covers 2 local units, which are 4 m in the world.
    return {placed.ToLocal(ray.origin), (glm::conjugate(placed.rotation) * ray.direction) / placed.scale};
}

// Normals are divided by the scale where points are multiplied, or they would tilt off the
// surface. At scale (2, 1, 1) the normal (1, 1, 0) becomes (0.5, 1, 0), still perpendicular to the
// stretched edge (2, -1, 0).
Vec3 ToWorldNormal(const PlacedShape& placed, Vec3 local) {
    return glm::normalize(placed.rotation * (local / placed.scale));
}

RaySpan ClipToPolyhedron(const PlacedShape& placed, const Ray& ray, float maxDistance) {
    const Ray local = ToLocalRay(placed, ray);
    RaySpan span{.leave = maxDistance};
    if (placed.shape.kind == Kind::Box) {
        const Bounds box = placed.shape.LocalBounds();
        span.ClipToBox(local, box.min, box.max);
        return span;
    }
    for (const TriangleCorners& corners : placed.shape.hull->Triangles()) {
        // The normal keeps its raw length. It scales height and speed alike, so the distance at
        // which the ray crosses the plane is unaffected.
        const Vec3 normal = glm::cross(corners[1] - corners[0], corners[2] - corners[0]);
        span.ClipToPlane(normal, glm::dot(local.origin - corners[0], normal), glm::dot(local.direction, normal));
    }
    return span;
}

// The axis serves as a ray whose distances run from 0 at its start to 1 at its end. For a sphere
// the direction is zero, so only the center is tested. The radius plays no part.
bool AxisEntersPolyhedron(const PlacedShape& placed, const RoundSolid& solid) {
    return !ClipToPolyhedron(placed, {solid.start, solid.end - solid.start}, 1).IsEmpty();
}

/// Returns the distance along a ray at which it enters a sphere around the origin, or Infinity for a miss. The unit is
/// the length of `direction`.
float EnterSphere(Vec3 origin, Vec3 direction, float radius) {
    constexpr float LeastSquaredSpeed = 1e-10f;
    const float squaredSpeed = SquaredLength(direction);
    // A capsule's side is tested with the motion across its axis, which nearly vanishes for a ray
    // along it. Returning a miss avoids dividing by almost zero and leaves the hit to the end
    // spheres.
    if (squaredSpeed < LeastSquaredSpeed) {
        return Infinity;
    }
    const float nearest = -glm::dot(origin, direction) / squaredSpeed;
    // Steps back from the closest approach by half the chord. From (-5, 3, 0) along x at radius 5,
    // the closest approach is at 5 and the half chord is √(25 - 9) = 4, so the entry is at 1.
    const float squaredHalfChord = radius * radius - SquaredLength(origin + direction * nearest);
    if (nearest < 0 || squaredHalfChord < 0) {
        return Infinity;
    }
    return nearest - std::sqrt(squaredHalfChord / squaredSpeed);
}

/// A ray is a moving sphere of radius 0.
std::optional<SurfaceHit> CastAtRound(const RoundSolid& solid, const Ray& ray, float radius, float maxDistance) {
    const float reach = solid.radius + radius;
    const float outerReach = reach + glm::distance(solid.start, solid.end) / 2;
    const Vec3 toCenter = (solid.start + solid.end) / 2.0f - ray.origin;
    // A cheap rejection by the sphere around the whole solid. The cross product is the line's
    // distance from the center only if the direction has unit length.
    if (SquaredLength(glm::cross(toCenter, ray.direction)) > outerReach * outerReach) {
        return std::nullopt;
    }
    const Facet facet = Facet::Round(solid);
    // A start inside the solid is a miss, but one that just touches it goes on.
    if (Measure({ray.origin, ray.origin, radius}, facet).gap < 0) {
        return std::nullopt;
    }
    float distance = std::min(EnterSphere(ray.origin - solid.start, ray.direction, reach),
                              EnterSphere(ray.origin - solid.end, ray.direction, reach));
    if (const Vec3 axis = solid.end - solid.start; axis != Vec3()) {
        // The side is first treated as an endless cylinder, and a hit counts only between the
        // ends. For an axis from (0, 0, 0) to (0, 4, 0) with reach 1, a ray from (-5, 2, 0) along
        // x enters at 4. There `along` is 8, within 0 to 16, so the side is hit.
        const float side =
            EnterSphere(ProjectOnPlane(ray.origin - solid.start, axis), ProjectOnPlane(ray.direction, axis), reach);
        if (side >= 0 && side < distance) {
            const float along = glm::dot(ray.At(side) - solid.start, axis);
            distance = along >= 0 && along <= SquaredLength(axis) ? side : distance;
        }
    }
    if (distance == Infinity || distance > maxDistance) {
        return std::nullopt;
    }
    // Measured against the solid's own radius, not the enlarged reach, so the contact point
    // belongs to the solid. Rounding can make the distance of a touching start slightly negative,
    // hence the clamp.
    const Separation contact = Measure({ray.At(distance), ray.At(distance), 0}, facet);
    return SurfaceHit{.point = contact.point, .normal = contact.normal, .distance = std::max(distance, 0.0f)};
}

/// Returns the distance along a ray at which it enters a triangle, or Infinity for a miss and from behind. Triangles
/// count as slightly larger, so that no ray slips between two.
float EnterTriangle(const Ray& ray, const TriangleCorners& corners, Vec3 normal) {
    constexpr float EdgeTolerance = 2e-4f;  // fraction of the triangle's own size
    const float climb = glm::dot(ray.direction, normal);
    if (climb >= 0) {
        return Infinity;
    }
    // The normal's length cancels out in this quotient, so it need not be a unit vector.
    const float distance = glm::dot(corners[0] - ray.origin, normal) / climb;
    const Vec3 point = ray.At(distance);
    for (int edge = 0; edge < 3; ++edge) {
        const Vec3 across = glm::cross(corners[(edge + 1) % 3] - corners[edge], point - corners[edge]);
        // Divided by the squared normal, this product is the point's share of the height above the
        // edge. Down to -0.0002 is accepted, which is 2 mm for a triangle 10 m high. The negated
        // comparison also turns NaN into a miss.
        if (!(glm::dot(across, normal) >= -EdgeTolerance * SquaredLength(normal))) {
            return Infinity;
        }
    }
    return distance >= 0 ? distance : Infinity;
}

RaySpan ClipToLocalBounds(const ColliderShape& shape, const Ray& local, Vec3 extents, float maxDistance) {
    const Bounds bounds = shape.LocalBounds();
    RaySpan span{.leave = maxDistance};
    // The margin keeps flat surfaces, whose bounds may have no thickness, from being lost to
    // rounding.
    span.ClipToBox(local, bounds.min - extents - SearchMargin, bounds.max + extents + SearchMargin);
    return span;
}

std::optional<SurfaceHit> RaycastSurface(const PlacedShape& placed, const Ray& ray, float maxDistance) {
    const ColliderShape& shape = placed.shape;
    const Ray local = ToLocalRay(placed, ray);
    const RaySpan span = ClipToLocalBounds(shape, local, {}, maxDistance);
    if (span.IsEmpty()) {
        return std::nullopt;
    }
    // Starting at the end of the span drops hits beyond maxDistance. Leaving finite bounds also
    // makes this finite, so the Infinity of a missed triangle cannot pass the comparison below.
    float nearest = span.leave;
    int nearestTriangle = -1;
    Vec3 nearestNormal;
    VisitTriangles(shape, local.At(span.enter), local.At(span.leave), {},
                   [&](const TriangleCorners& corners, int triangleIndex, TriangleVisitor& visitor) {
                       const Vec3 normal = glm::cross(corners[1] - corners[0], corners[2] - corners[0]);
                       if (const float distance = EnterTriangle(local, corners, normal); distance <= nearest) {
                           nearest = distance;
                           nearestTriangle = triangleIndex;
                           nearestNormal = normal;
                           // Expressed as a share of the searched path: on a span from 2 to 10, a
                           // hit at 4 gives 0.25.
                           visitor.pathShare = InverseLerp(span.enter, span.leave, distance);
                       }
                   });
    if (nearestTriangle < 0) {
        return std::nullopt;
    }
    const Vec3 point = local.At(nearest);
    // A mesh needs the triangle to find its texture coordinates, whereas terrain needs only the
    // local point.
    const Vec2 uv = shape.kind == Kind::Mesh ? shape.mesh->UvAt(nearestTriangle, point) : shape.field->UvAt(point);
    return SurfaceHit{ray.At(nearest), ToWorldNormal(placed, nearestNormal), nearest, uv};
}

/// Whether the solid contains one point of the shape that is quick to find. If so, a large sphere is spared a long
/// search through triangles.
bool IsKnownPointWithin(const PlacedShape& placed, const RoundSolid& solid) {
    // True proves an overlap, but false proves nothing. Only the solid's start is compared, so a
    // capsule may still reach the point with its other parts.
    const ColliderShape& shape = placed.shape;
    Vec3 known = shape.IsRound() ? shape.center : shape.LocalBounds().ClosestPoint(placed.ToLocal(solid.start));
    if (shape.kind == Kind::Terrain) {
        known.y = shape.field->HeightAt(known.x, known.z);
    } else if (shape.kind == Kind::Convex) {
        known = shape.hull->Corners().front();
    } else if (shape.kind == Kind::Mesh) {
        const MeshData& mesh = shape.mesh->Data();
        if (mesh.indices.empty()) {
            return false;
        }
        known = mesh.vertices[mesh.indices[0]].position;
    }
    return glm::distance(placed.ToWorld(known), solid.start) <= solid.radius;
}

}  // namespace

Bounds PlacedShape::WorldBounds() const {
    if (shape.IsRound()) {
        return AsRoundSolid().WorldBounds();
    }
    return shape.LocalBounds().Transformed(Compose(position, rotation, scale));
}

RoundSolid PlacedShape::AsRoundSolid() const {
    const Vec3 along = shape.kind == Kind::Capsule ? glm::abs(shape.axis) : Vec3();
    // Stretching a capsule along its axis makes it longer but no thicker.
    constexpr float Aligned = 0.99f;
    // `step` yields 0 on the capsule's own axis and 1 on the others. For a y axis at scale (2, 3,
    // 1), radius 0.5 and height 2, `across` is (2, 0, 1), the radius 1 and the half length 3 - 1 =
    // 2. A sphere has no axis, so its largest scale counts.
    const Vec3 across = scale * glm::step(along, Vec3(Aligned));
    const float radius = shape.radius * std::max({across.x, across.y, across.z});
    // The height includes the round ends. The clamp turns a capsule shorter than its own width
    // into a sphere.
    const float halfLength = std::max(shape.height * glm::length(along * scale) / 2 - radius, 0.0f);
    const Vec3 center = ToWorld(shape.center);
    const Vec3 halfAxis = rotation * shape.axis * halfLength;
    return {center - halfAxis, center + halfAxis, radius};
}

std::optional<SurfaceHit> PlacedShape::Raycast(const Ray& ray, float maxDistance) const {
    if (shape.IsRound()) {
        return CastAtRound(AsRoundSolid(), ray, 0, maxDistance);
    }
    if (shape.IsSurface()) {
        return RaycastSurface(*this, ray, maxDistance);
    }
    const RaySpan span = ClipToPolyhedron(*this, ray, maxDistance);
    // No entry normal means that the ray crossed no face on its way in because it started inside,
    // which counts as a miss.
    if (span.IsEmpty() || span.entryNormal == Vec3()) {
        return std::nullopt;
    }
    return SurfaceHit{ray.At(span.enter), ToWorldNormal(*this, span.entryNormal), span.enter};
}

std::optional<SurfaceHit> PlacedShape::SphereCast(const Ray& ray, float radius, float maxDistance) const {
    if (shape.IsRound()) {
        return CastAtRound(AsRoundSolid(), ray, radius, maxDistance);
    }
    const RoundSolid sphere{ray.origin, ray.origin, radius};
    const Ray local = ToLocalRay(*this, ray);
    const Vec3 extents = radius / scale;
    const RaySpan span = ClipToLocalBounds(shape, local, extents, maxDistance);
    // A polyhedron that the sphere already touches is a miss. Meshes and terrain skip this check,
    // having no inside.
    if (span.IsEmpty() || (shape.IsPolyhedron() && Overlaps(sphere))) {
        return std::nullopt;
    }
    std::optional<SurfaceHit> nearest;
    VisitTriangles(shape, local.At(span.enter), local.At(span.leave), extents,
                   [&](const TriangleCorners& corners, int, TriangleVisitor& visitor) {
                       const std::optional<Facet> facet = WorldFacet(*this, corners);
                       // The sweep happens in the world because uneven scale would turn the sphere
                       // into an ellipsoid in local space.
                       const auto hit = facet ? SweepAgainst(sphere, ray.direction, span.leave, *facet) : std::nullopt;
                       if (hit && (!nearest || hit->distance < nearest->distance)) {
                           nearest = hit;
                           visitor.pathShare = InverseLerp(span.enter, span.leave, hit->distance);
                       }
                   });
    return nearest;
}

// Meshes and terrain contain no point, not even one on their surface.
bool PlacedShape::Contains(Vec3 point) const {
    const RoundSolid spot{point, point, 0};
    return shape.IsRound() ? Overlaps(spot) : shape.IsPolyhedron() && AxisEntersPolyhedron(*this, spot);
}

bool PlacedShape::Overlaps(const RoundSolid& solid) const {
    // Must be asked separately, since a small solid deep inside a box touches none of its facets
    // and would seem to be outside.
    if (shape.IsPolyhedron() && AxisEntersPolyhedron(*this, solid)) {
        return true;
    }
    if (IsKnownPointWithin(*this, solid)) {
        return true;
    }
    bool touches = false;
    // After the first touch, the remaining facets are still visited but no longer measured.
    VisitFacets(*this, solid.WorldBounds(),
                [&](const Facet& facet) { touches = touches || Measure(solid, facet).gap <= 0; });
    return touches;
}

std::optional<Vec3> PlacedShape::WayOut(const RoundSolid& solid) const {
    // Without the axis inside there is no way to report, even if the solid's rounded surface
    // overlaps the shape.
    if (!shape.IsPolyhedron() || !AxisEntersPolyhedron(*this, solid)) {
        return std::nullopt;
    }
    float shortest = Infinity;
    Vec3 way;
    VisitFacets(*this, solid.WorldBounds(), [&](const Facet& facet) {
        // The deeper end decides how far to move along the normal until the whole solid is in
        // front of the face. With radius 0.5 and ends 0.2 and 0.6 behind it, the depth is 0.5 +
        // 0.6 = 1.1. The face with the least depth wins.
        const float depth = solid.radius - std::min(glm::dot(solid.start - facet.corners[0], facet.normal),
                                                    glm::dot(solid.end - facet.corners[0], facet.normal));
        if (depth < shortest) {
            shortest = depth;
            way = facet.normal * depth;
        }
    });
    return way;
}

void PlacedShape::AppendFacets(const Bounds& region, std::vector<Facet>& facets) const {
    VisitFacets(*this, region, [&](const Facet& facet) {
        const auto& [first, second, third] = facet.corners;
        const Bounds bounds{glm::min(first, glm::min(second, third)) - facet.radius,
                            glm::max(first, glm::max(second, third)) + facet.radius};
        // Needed because visited facets may lie far from the region, as with boxes and hulls. The
        // list is only appended to, so facets of several shapes can gather in it.
        if (bounds.Intersects(region)) {
            facets.push_back(facet);
        }
    });
}

}  // namespace Engine
