/*
 * Measures the gap between a sphere or capsule and a triangle or another round solid, and sweeps
 * the solid along a line until that gap closes. A round solid is treated as a segment with a
 * radius, so distances come down to segments, points and a plane. Measure picks the round or the
 * triangle case and returns a Separation. SweepAgainst calls it again at each new position along
 * the path.
 */
#include "engine/physics/facet.h"

#include <cmath>

namespace Engine {
namespace {

constexpr float Tiny = 1e-12f;
constexpr float GrazingDepth = 0.001f;       ///< m
constexpr float ContactTolerance = 0.0002f;  ///< m
constexpr float LeastApproach = 0.001f;      ///< metres nearer for each metre travelled; with less, a solid slides past
// An edge contact is behind only when its normal is more than about 90.6 degrees from the
// triangle's. One that comes exactly sideways has cosine 0 and stays a front contact despite
// rounding.
constexpr float BehindCosine = -0.01f;
constexpr int MaxSweepIterations = 24;

struct ClosestPair {
    Vec3 onFirst;
    Vec3 onSecond;

    float SquaredDistance() const { return SquaredLength(onFirst - onSecond); }
};

// Finds the best share on the first segment, fits the second to it, then fits the first again,
// because clamping the second share can move the best point on the first. Parallel or zero-length
// segments start from share 0 instead of dividing by almost nothing.
ClosestPair ClosestOnSegments(Vec3 firstStart, Vec3 firstEnd, Vec3 secondStart, Vec3 secondEnd) {
    const Vec3 first = firstEnd - firstStart;
    const Vec3 second = secondEnd - secondStart;
    const Vec3 between = firstStart - secondStart;
    const float firstSquared = SquaredLength(first);
    const float secondSquared = SquaredLength(second);
    const float alignment = glm::dot(first, second);
    const float alongFirst = glm::dot(first, between);
    const float alongSecond = glm::dot(second, between);

    const float skew = SquaredLength(glm::cross(first, second));
    float firstShare = skew > Tiny ? Clamp01((alignment * alongSecond - alongFirst * secondSquared) / skew) : 0;
    const float secondShare =
        secondSquared > Tiny ? Clamp01((alignment * firstShare + alongSecond) / secondSquared) : 0;
    firstShare = firstSquared > Tiny ? Clamp01((alignment * secondShare - alongFirst) / firstSquared) : 0;
    return {firstStart + first * firstShare, secondStart + second * secondShare};
}

bool IsOverTriangle(Vec3 point, const Facet& facet) {
    for (int edge = 0; edge < 3; ++edge) {
        const Vec3 from = facet.corners[edge];
        if (glm::dot(glm::cross(facet.corners[(edge + 1) % 3] - from, point - from), facet.normal) < 0) {
            return false;
        }
    }
    return true;
}

Separation FromPair(const ClosestPair& pair, float radius, Vec3 fallbackNormal) {
    const float squared = pair.SquaredDistance();
    const float distance = std::sqrt(squared);
    return {.gap = distance - radius,
            .point = pair.onSecond,
            .normal = squared > Tiny ? (pair.onFirst - pair.onSecond) / distance : fallbackNormal};
}

Separation MeasureRound(const RoundSolid& solid, const Facet& facet) {
    const ClosestPair pair = ClosestOnSegments(solid.start, solid.end, facet.corners[0], facet.corners[1]);
    Separation separation = FromPair(pair, solid.radius + facet.radius, Axis::Right);
    separation.point += separation.normal * facet.radius;
    return separation;
}

Separation OverFace(Vec3 point, float height, float radius, const Facet& facet) {
    return {.gap = std::abs(height) - radius,
            .point = point - facet.normal * height,
            .normal = height < 0 ? -facet.normal : facet.normal,
            .behind = height < 0};
}

Separation MeasureTriangle(const RoundSolid& solid, const Facet& facet) {
    const float startHeight = glm::dot(solid.start - facet.corners[0], facet.normal);
    const float endHeight = glm::dot(solid.end - facet.corners[0], facet.normal);
    if (startHeight * endHeight < 0) {
        const Vec3 crossing = Lerp(solid.start, solid.end, startHeight / (startHeight - endHeight));
        if (IsOverTriangle(crossing, facet)) {
            // This is how far the solid must back out along the normal to clear the front. With
            // radius 0.5 and ends at heights 3 and -1, it is 0.5 + 1 = 1.5.
            const float depth = solid.radius - std::min(startHeight, endHeight);
            return {.gap = -depth, .point = crossing, .normal = facet.normal, .pierced = true};
        }
    }

    Separation best{.gap = Infinity};
    for (const auto& [point, height] : {std::pair(solid.start, startHeight), std::pair(solid.end, endHeight)}) {
        if (std::abs(height) - solid.radius < best.gap && IsOverTriangle(point, facet)) {
            best = OverFace(point, height, solid.radius, facet);
        }
    }
    // No point of the triangle is nearer than its plane. So when both ends are on one side and the
    // nearer one is over the triangle, its gap is final. An axis that crosses the plane outside
    // the triangle may be nearer to an edge, so it goes on to the edge tests.
    const float planeGap = std::min(std::abs(startHeight), std::abs(endHeight)) - solid.radius;
    if (startHeight * endHeight >= 0 && best.gap <= planeGap) {
        return best;
    }
    for (int edge = 0; edge < 3; ++edge) {
        const ClosestPair pair =
            ClosestOnSegments(solid.start, solid.end, facet.corners[edge], facet.corners[(edge + 1) % 3]);
        Separation candidate = FromPair(pair, solid.radius, facet.normal);
        if (candidate.gap < best.gap) {
            candidate.behind = glm::dot(candidate.normal, facet.normal) < BehindCosine;
            best = candidate;
        }
    }
    return best;
}

/// A cheap test that rules out most triangles: the whole sweep stays on one side of the triangle's plane.
bool StaysOffPlane(const RoundSolid& solid, Vec3 motion, const Facet& facet) {
    const float startHeight = glm::dot(solid.start - facet.corners[0], facet.normal);
    const float endHeight = glm::dot(solid.end - facet.corners[0], facet.normal);
    const float climb = glm::dot(motion, facet.normal);
    // With ends at heights 2 and 3, a climb of -1 and radius 0.5, the axis never sinks below 1, so
    // the solid cannot reach the plane.
    return std::min(startHeight, endHeight) + std::min(climb, 0.0f) > solid.radius ||
           std::max(startHeight, endHeight) + std::max(climb, 0.0f) < -solid.radius;
}

}  // namespace

std::optional<Facet> Facet::Triangle(const TriangleCorners& corners) {
    const Vec3 across = glm::cross(corners[1] - corners[0], corners[2] - corners[0]);
    const float squared = SquaredLength(across);
    if (squared <= Tiny) {
        return std::nullopt;
    }
    return Facet{.corners = corners, .normal = across / std::sqrt(squared)};
}

Facet Facet::Round(const RoundSolid& solid) {
    // A radius of 0 is raised to Tiny, because IsRound tells the two kinds of facet apart by a
    // radius above 0. The third corner is only filler.
    return {.corners = {solid.start, solid.end, solid.end}, .radius = std::max(solid.radius, Tiny)};
}

Separation Measure(const RoundSolid& solid, const Facet& facet) {
    return facet.IsRound() ? MeasureRound(solid, facet) : MeasureTriangle(solid, facet);
}

// The gap between two convex shapes is a convex function of the distance travelled. So Newton's method comes ever
// closer to the contact without passing it. Once the gap stops shrinking, there will be no contact.
std::optional<SurfaceHit> SweepAgainst(const RoundSolid& solid, Vec3 direction, float maxDistance, const Facet& facet) {
    if (!facet.IsRound() && StaysOffPlane(solid, direction * maxDistance, facet)) {
        return std::nullopt;
    }
    // The sweep aims for an overlap of this depth, so that a shallower graze is no hit. The cap at
    // half the radius keeps the axis of a thin solid from reaching the surface.
    const float grazingDepth = std::min(GrazingDepth, solid.radius / 2);
    float travelled = 0;
    for (int iteration = 0;; ++iteration) {
        const Separation separation = Measure(solid.MovedBy(direction * travelled), facet);
        const float approach = -glm::dot(direction, separation.normal);
        // The limit on approach also keeps the divisions below from a zero or negative divisor.
        if (separation.pierced || approach < LeastApproach) {
            return std::nullopt;
        }
        if (separation.gap + grazingDepth < ContactTolerance || iteration == MaxSweepIterations) {
            if (separation.behind) {
                return std::nullopt;
            }
            // Steps back from the grazing depth to the first touch. A sphere of radius 0.5 that
            // drops from height 3 travels 2.501, measures a gap of -0.001 and reports 2.5. An
            // overlap at the start would give a negative distance, which becomes 0.
            const float touching = Clamp(travelled + separation.gap / approach, 0, maxDistance);
            return SurfaceHit{.point = separation.point, .normal = separation.normal, .distance = touching};
        }
        travelled += (separation.gap + grazingDepth) / approach;
        if (travelled > maxDistance) {
            return std::nullopt;
        }
    }
}

}  // namespace Engine
