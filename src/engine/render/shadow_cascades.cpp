/*
 * Places two square shadow volumes, near and far, along the camera's line of sight and aligned
 * with the light. The constructor fixes the axes, radii and centres, from which the other methods
 * derive the matrices and decide which casters each cascade draws. The anchors carry the centres
 * from one view to the next, so that shadow edges do not shimmer as the camera moves.
 */
#include "engine/render/shadow_cascades.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Engine {
namespace {

constexpr float DepthPerRadius = 2;    ///< The depth range to either side of the far cascade's centre, in radii.
constexpr float LeadPerRadius = 0.7f;  ///< How far ahead of the camera a cascade is centred, in radii.

}  // namespace

// A light within a hair of vertical takes Forward as its reference axis, since Up would be
// parallel to its direction and leave the rotation undefined.
ShadowCascades::ShadowCascades(const View& view, const QualityLevel& quality, Vec3 toLight, ShadowAnchors& anchors)
    : size(quality.shadowSize),
      lightFromWorld(glm::mat3_cast(
          glm::conjugate(LookRotation(-toLight, std::abs(toLight.y) > 0.999f ? Axis::Forward : Axis::Up)))) {
    constexpr float FocusedFarScale = 2;
    const Lens& lens = view.lens;
    const bool focused = lens.shadowRadius > 0;
    radii = {focused ? lens.shadowRadius : quality.nearShadowRadius,
             focused ? lens.shadowRadius * FocusedFarScale : quality.farShadowRadius};
    for (const int cascade : {Near, Far}) {
        const Vec3 wanted =
            view.position + view.Forward() * (focused ? lens.shadowFocus : radii[cascade] * LeadPerRadius);
        const Vec3 previous = lightFromWorld * (IsFinite(anchors[cascade]) ? anchors[cascade] : wanted);
        const float texel = TexelSize(cascade);
        // Moves only in whole texels from the previous centre: with texels of 0.1 m, a shift of
        // 0.37 m becomes 0.4 m. Without a finite anchor the shift is zero.
        centers[cascade] = previous + glm::round((lightFromWorld * wanted - previous) / texel) * texel;
        // Multiplying from the left applies the transpose, which is a rotation's inverse, so the
        // anchor is kept in world space and stays valid if the light turns.
        anchors[cascade] = centers[cascade] * lightFromWorld;
    }
}

Mat4 ShadowCascades::Projection(int cascade) const {
    const Vec3 halfSize(radii[cascade], radii[cascade], radii[Far] * DepthPerRadius);
    // Both cascades share the far one's depth range, so a depth means the same in either.
    const Vec3 center(Vec2(centers[cascade]), centers[Far].z);
    return glm::translate(glm::scale(Mat4(), 1.0f / halfSize), -center) * Mat4(lightFromWorld);
}

Vec3 ShadowCascades::NearFromFar() const {
    // x and y are the offset and z is the scale: near = far * z + xy. Radii of 20 and 100 give a
    // scale of 5.
    return Vec3(Vec2(centers[Far] - centers[Near]), radii[Far]) / radii[Near];
}

std::array<bool, 2> ShadowCascades::Holding(Vec3 center, Vec3 halfSize) const {
    constexpr float NearOnly = 0.9f;     // fraction of the near radius within which nothing reads the far cascade
    constexpr float SmallestTexels = 2;  // a smaller caster leaves no shadow worth drawing
    const Vec3 place = lightFromWorld * center;
    // Half the size, along the light's axes, of the box that encloses the turned bounds.
    const Vec3 reach = glm::abs(lightFromWorld[0]) * halfSize.x + glm::abs(lightFromWorld[1]) * halfSize.y +
                       glm::abs(lightFromWorld[2]) * halfSize.z;
    std::array<bool, 2> holding{};
    for (const int cascade : {Near, Far}) {
        const Vec3 offset = place - centers[cascade];
        const Vec3 gap = glm::abs(offset) - reach;
        const bool beyond = offset.z - reach.z > radii[Far] * DepthPerRadius;
        // `reach` is a half size, so a caster must be more than four texels wide in x or y.
        holding[cascade] = !beyond && std::max(gap.x, gap.y) < radii[cascade] &&
                           std::max(reach.x, reach.y) > SmallestTexels * TexelSize(cascade);
    }
    // With a near radius of 20, a caster that ends 17 from the near centre skips the far cascade,
    // while one that extends to 19 may be in both.
    const Vec3 farthest = glm::abs(place - centers[Near]) + reach;
    holding[Far] = holding[Far] && std::max(farthest.x, farthest.y) > radii[Near] * NearOnly;
    return holding;
}

}  // namespace Engine
