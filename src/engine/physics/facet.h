/// Exact distances and sweeps between a sphere or capsule and the pieces of a surface. The dynamics library's own
/// sweeps are iterative and a centimetre or so off, which a camera or a walking character would show as jitter.
#pragma once

#include <optional>

#include "engine/physics/collider_shape.h"
#include "engine/physics/collision_geometry.h"

namespace Engine {

/// A triangle that is solid from the front. If `radius` is above 0, it is a whole sphere or capsule instead, with its
/// ends at the first two corners.
struct Facet {
    /// None for a triangle without area.
    static std::optional<Facet> Triangle(const TriangleCorners& corners);
    static Facet Round(const RoundSolid& solid);

    bool IsRound() const { return radius > 0; }

    TriangleCorners corners;
    Vec3 normal;
    float radius = 0;
};

struct Separation {
    float gap = 0;         ///< distance between the surfaces (m); negative when they overlap
    Vec3 point;            ///< On the facet.
    Vec3 normal;           ///< From the facet towards the solid.
    bool pierced = false;  ///< The solid's axis passes through the triangle.
    bool behind = false;   ///< The solid is at the triangle's back.
};

Separation Measure(const RoundSolid& solid, const Facet& facet);

/// Moves a solid along a unit direction until it runs into the facet. Sliding along a facet, grazing it by less than a
/// millimetre and leaving it do not count, so the seams of a floor or a wall never catch.
std::optional<SurfaceHit> SweepAgainst(const RoundSolid& solid, Vec3 direction, float maxDistance, const Facet& facet);

}  // namespace Engine
