#pragma once

#include <vector>

#include "engine/core/math.h"

namespace Engine {

/// The corners of a flat convex face somewhere in space. Two corners are an edge, and one is a point.
using Polygon = std::vector<Vec3>;

/// Cuts a polygon at a plane. `rest` gets the part on the side that `inwards` points to, and its memory is reused.
void CutPolygon(const Polygon& polygon, Vec3 onPlane, Vec3 inwards, Polygon& rest);

}  // namespace Engine
