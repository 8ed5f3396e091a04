#pragma once

#include <algorithm>

#include "online/replication/network_view.h"

namespace Online {

/// How long a copy takes to reach a newly received value (s). This is a little longer than the time between two values,
/// so that the copy does not stop when the next one is late.
inline constexpr float GlideTime = 1.25f / StreamRate;

/// Returns the fraction of the remaining change to make in this frame, for an even speed. Counts down `timeLeft`, which
/// must be above 0.
inline float TakeGlideShare(float& timeLeft, float deltaTime) {
    const float step = std::min(deltaTime, timeLeft);
    const float share = step / timeLeft;
    timeLeft -= step;
    return share;
}

}  // namespace Online
