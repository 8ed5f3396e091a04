/*
 * Carries points and rectangles through planar mappings and back, and combines rounded clips.
 */
#include "engine/ui/geometry.h"

#include <algorithm>
#include <cmath>

namespace Engine::Ui {

Rect Mapping::Apply(const Rect& rect) const {
    const Vec2 half = rect.Size() / 2.0f;
    // A turned box reaches as far as both half axes together: a 2 by 2 square turned by 45 degrees
    // reaches about 1.41 each way.
    const Vec2 reach = glm::abs(x) * half.x + glm::abs(y) * half.y;
    const Vec2 centre = Apply(rect.Center());
    return {centre - reach, centre + reach};
}

std::optional<Vec2> Mapping::Invert(Vec2 point) const {
    constexpr float SmallestArea = 1e-10f;
    const float area = x.x * y.y - x.y * y.x;
    if (std::abs(area) < SmallestArea) {
        return std::nullopt;
    }
    const Vec2 offset = point - origin;
    return Vec2(offset.x * y.y - offset.y * y.x, offset.y * x.x - offset.x * x.y) / area;
}

Mapping Mapping::operator*(const Mapping& inner) const {
    // The product applies `inner` first, then this mapping.
    return {x * inner.x.x + y * inner.x.y, x * inner.y.x + y * inner.y.y, Apply(inner.origin)};
}

bool Mapping::IsUpright() const {
    constexpr float Tolerance = 1e-4f;
    return x.x > 0 && std::abs(x.y) < Tolerance && std::abs(y.x) < Tolerance && std::abs(x.x - y.y) < Tolerance;
}

Clip Clip::Within(const Clip& outer) const {
    const Rect shared = Intersection(rect, outer.rect);
    // When the rectangles are equal, the outer radius wins. Below, the inner radius survives only
    // if nothing was cut off.
    if (shared == outer.rect) {
        return outer;
    }
    return {shared, shared == rect ? radius : 0};
}

bool Clip::Contains(Vec2 point) const {
    if (!rect.Contains(point)) {
        return false;
    }
    const Vec2 half = rect.Size() / 2.0f;
    const float corner = std::min({radius, half.x, half.y});
    // Away from the corner squares at least one component is zero, so the rounding matters near
    // the corners alone.
    return glm::length(glm::max(glm::abs(point - rect.Center()) - half + corner, Vec2(0))) <= corner;
}

}  // namespace Engine::Ui
