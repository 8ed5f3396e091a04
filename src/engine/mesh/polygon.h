#pragma once

#include <vector>

#include "engine/core/math.h"

namespace Engine {

/// The corners of a flat convex face somewhere in space. Two are an edge, and one is a point.
using Polygon = std::vector<Vec3>;

/// What is left of a polygon on the side of a plane that `inwards` points to. `rest` is overwritten, so that its memory
/// can serve many cuts.
void CutPolygon(const Polygon& polygon, Vec3 onPlane, Vec3 inwards, Polygon& rest);

}  // namespace Engine
