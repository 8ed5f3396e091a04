#pragma once

#include <optional>

#include "engine/core/math.h"

namespace Engine::Ui {

/// The point at `fraction` of the way from `min` to `max` on each axis.
inline Vec2 PointAt(const Rect& rect, Vec2 fraction) {
    return rect.min + rect.Size() * fraction;
}
inline bool IsEmpty(const Rect& rect) {
    return !(rect.max.x > rect.min.x && rect.max.y > rect.min.y);
}
inline Rect Intersection(const Rect& one, const Rect& other) {
    return {glm::max(one.min, other.min), glm::min(one.max, other.max)};
}
inline Rect Grown(const Rect& rect, float amount) {
    return {rect.min - amount, rect.max + amount};
}

/// Distances inwards from the four sides of a rectangle.
struct Edges {
    float left = 0;
    float top = 0;
    float right = 0;
    float bottom = 0;

    constexpr Edges() = default;
    constexpr Edges(float all) : Edges(all, all) {}
    constexpr Edges(float sides, float topAndBottom) : Edges(sides, topAndBottom, sides, topAndBottom) {}
    constexpr Edges(float left, float top, float right, float bottom)
        : left(left), top(top), right(right), bottom(bottom) {}

    Vec2 Total() const { return {left + right, top + bottom}; }
    Rect Inside(const Rect& rect) const { return {rect.min + Vec2(left, bottom), rect.max - Vec2(right, top)}; }
};

/// A mapping of the plane: where its two axes and its origin go.
struct Mapping {
    Vec2 x{1, 0};
    Vec2 y{0, 1};
    Vec2 origin{};

    Vec2 Apply(Vec2 point) const { return origin + x * point.x + y * point.y; }
    /// The upright rectangle around the mapped one.
    Rect Apply(const Rect& rect) const;
    /// Empty when the mapping flattens everything.
    std::optional<Vec2> Invert(Vec2 point) const;
    Mapping operator*(const Mapping& inner) const;

    Vec2 Scale() const { return {glm::length(x), glm::length(y)}; }
    /// Not turned, mirrored or squeezed.
    bool IsUpright() const;
};

/// A rectangle with rounded corners outside which nothing is drawn or touched.
struct Clip {
    Rect rect{Vec2(-1e5f), Vec2(1e5f)};
    float radius = 0;

    Clip Within(const Clip& outer) const;
    bool Contains(Vec2 point) const;
};

/// The corner radius that makes a square a circle and a bar a pill.
constexpr float FullyRound = 1e4f;

}  // namespace Engine::Ui
