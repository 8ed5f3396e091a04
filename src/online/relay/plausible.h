#pragma once

#include "online/relay/relay_value.h"

namespace Online {

/// The largest distance from the origin along each axis (m). No map reaches farther, and nothing that flies beyond a
/// map's edge does.
inline constexpr float Reach = 2500;

bool IsWithinReach(Engine::Vec3 point);

/// Whether an unmodified game can have sent this: no number is very large, every point is within reach, and every
/// rotation has unit length. Values from a peer are checked before the game sees them.
bool IsPlausible(float number);
bool IsPlausible(const RelayValue& value);
bool IsPlausible(const RelayArray& values);

}  // namespace Online
