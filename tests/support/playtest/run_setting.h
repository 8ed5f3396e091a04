#pragma once

#include <chrono>
#include <cstdint>

#include "online/transport/simulated_network.h"

namespace Testing {

/// What MORVASK_SEED asks of each journey: a seed, the frames in a second and the round trip between a player and the
/// servers in ms. "7" plays another run than the usual one, and "7/144/800" plays it at another pace and on a slow
/// link.
struct RunSetting {
    std::uint64_t seed = 1;
    int framesPerSecond = 30;
    std::chrono::milliseconds roundTrip{0};

    /// Reads MORVASK_SEED, and takes from `usual` what it leaves open.
    static RunSetting Asked(RunSetting usual);
};

/// The network of a journey: no faster than the run asks for, whatever the journey sets.
class PlaytestNetwork final : public Online::SimulatedNetwork {
public:
    PlaytestNetwork(const Engine::Clock& clock, std::uint64_t seed, std::chrono::milliseconds roundTrip);

    void SetConditions(Online::LinkConditions conditions);
    void SetConditions(const std::string& host, Online::LinkConditions conditions);

    /// How long a message between two players takes at most, under the worst conditions that were ever set.
    std::chrono::microseconds LongestWay() const { return longestWay; }

private:
    Online::LinkConditions Worsened(Online::LinkConditions conditions);

    std::chrono::milliseconds leastDelay;
    std::chrono::microseconds longestWay{0};
};

}  // namespace Testing
