#pragma once

#include <algorithm>

#include "online/replication/network_view.h"

namespace Online {

/// Seconds in which a mirror reaches a streamed value. A little longer than a round, so that a late one does not make
/// it stop and start.
inline constexpr float GlideTime = 1.25f / StreamRate;

/// The share of the remaining way to cover in this frame, for an even pace. Counts `timeLeft`, above 0, down.
inline float TakeGlideShare(float& timeLeft, float deltaTime) {
    const float step = std::min(deltaTime, timeLeft);
    const float share = step / timeLeft;
    timeLeft -= step;
    return share;
}

}  // namespace Online
