#pragma once

#include "online/relay/relay_value.h"

namespace Online {

/// m from the origin along each axis. Every map lies within it, with all that flies beyond the map's edge.
inline constexpr float Reach = 2500;

bool IsWithinReach(Engine::Vec3 point);

/// Whether a sound game can have sent it. Finite is not enough: numbers are of a size that occurs, points are within
/// reach, and rotations have unit length. What a peer sends is checked by this before the game sees it.
bool IsPlausible(float number);
bool IsPlausible(const RelayValue& value);
bool IsPlausible(const RelayArray& values);

}  // namespace Online
