#pragma once

#include <deque>

#include "engine/core/clock.h"

namespace Online {

/// Estimates the server's time from the last few round trips.
class ServerClock {
public:
    /// Adds a ping that was sent and answered at these local times. `serverTime` is from the answer.
    void AddSample(Engine::Duration sent, Engine::Duration received, std::chrono::milliseconds serverTime);

    /// Never goes back, even when a better sample shows that the clock was ahead.
    Engine::Duration ServerTime(Engine::Duration localNow) const;
    /// The median of the samples, so that one stalled frame does not change it.
    Engine::Duration RoundTrip() const;

private:
    struct Sample {
        Engine::Duration roundTrip;
        Engine::Duration offset;
    };

    std::deque<Sample> samples;
    Engine::Duration offset{};
    Engine::Duration earliest{};
};

}  // namespace Online
