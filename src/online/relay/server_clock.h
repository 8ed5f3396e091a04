#pragma once

#include <deque>

#include "engine/core/clock.h"

namespace Online {

/// Estimates the server's time from the last few round trips.
class ServerClock {
public:
    /// A question asked at local time `sent` was answered at `received` with the server's time.
    void AddSample(Engine::Duration sent, Engine::Duration received, std::chrono::milliseconds serverTime);

    /// Never goes back, even when a better sample says that it ran ahead.
    Engine::Duration ServerTime(Engine::Duration localNow) const;
    /// The median, which one stalled frame does not move.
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
