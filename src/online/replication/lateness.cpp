/*
 * Compares each message's delay with a running mean that restarts when the sender changes.
 */
#include "online/replication/lateness.h"

#include <cmath>
#include <utility>

#include "online/replication/relay_service.h"

namespace Online {

float Lateness::Of(const MessageInfo& info) {
    constexpr double Share = 0.1;  // weight of the newest message in `usualDelay`
    const double delay = Relay().ServerSeconds() - info.sendTime;
    const bool isKnown = std::exchange(sender, info.sender) == info.sender && usualDelay;
    usualDelay = isKnown ? std::lerp(*usualDelay, delay, Share) : delay;
    // A usual delay of 0.10 s and a new one of 0.20 s give 0.11, so this returns 0.09.
    return static_cast<float>(delay - *usualDelay);
}

}  // namespace Online
