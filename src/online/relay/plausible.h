#pragma once

#include "online/relay/relay_value.h"

namespace Online {

/// The largest distance from the origin along each axis (m). No map reaches farther, and nothing that flies beyond a
/// map's edge does.
inline constexpr float Reach = 2500;

bool IsWithinReach(Engine::Vec3 point);

/// Whether an unmodified game can have sent this: no float is very large, every point is within reach, and every
/// rotation has unit length. A peer's states, remote calls and creation data are checked before the game sees them. The
/// values of events and properties are not, so their readers must check them.
bool IsPlausible(float number);
bool IsPlausible(const RelayValue& value);
bool IsPlausible(const RelayArray& values);

}  // namespace Online
