#pragma once

#include <array>
#include <vector>

#include "engine/core/math.h"

namespace Engine {

/// The corners of a closed flat figure, in either direction. It may be concave, but must not cross itself.
using Outline = std::vector<Vec2>;

/// Centred on the origin, with flat sides at the top and bottom.
Outline EllipseOutline(Vec2 radii, int sides);
/// Between an ellipse (`squareness` 0) and a rectangle (1): the cross-section of bodies, bags and hulls.
Outline OvalOutline(Vec2 radii, int sides, float squareness);
/// Centred on the origin, with its corners cut off by `chamfer`.
Outline RectangleOutline(Vec2 size, float chamfer = 0);
/// Centred on the origin, with a tip toward +y.
Outline StarOutline(int tips, float outerRadius, float innerRadius);

/// Completes the right half of a figure, given from one end to the other, with its reflection in x = 0.
Outline Symmetric(const Outline& rightHalf);
/// Every corner replaced by a curve of `segments` pieces, which begins and ends `radius` from the corner.
Outline Rounded(const Outline& outline, float radius, int segments = 1);
/// Every side moved inward by `distance`; the result has the same corners in the same order.
Outline Inset(const Outline& outline, float distance);
/// Scaled about the origin, then moved.
Outline Placed(Outline outline, Vec2 offset, Vec2 scale = Vec2(1));

/// Positive when the outline runs from +x toward +y.
float SignedArea(const Outline& outline);
/// Indices of triangles that cover the figure, with the same winding.
std::vector<std::array<int, 3>> Triangulate(const Outline& outline);

}  // namespace Engine
