/// The arithmetic of the compass and the maps.
#pragma once

#include "engine/core/math.h"

namespace Tollvane::Markers::HUDNavigationExtensions {

/// Degrees clockwise from north, 0..360; 0 for a vertical direction.
float Bearing(Engine::Vec3 direction);

/// A marker's scale or opacity at `toEdge` metres inside the rim: `minimum` up to 1 m, and 1 from `fullAt` metres on.
float EdgeFalloff(float toEdge, float fullAt, float minimum);

/// Where a point of a north-up map lies once the map is turned so that `heading` is up.
Engine::Vec2 MinimapRotationOffset(float heading, Engine::Vec2 point);

}  // namespace Tollvane::Markers::HUDNavigationExtensions
