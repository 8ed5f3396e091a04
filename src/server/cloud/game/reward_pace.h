#pragma once

#include "server/cloud/definition.h"

namespace Server::Cloud {

/// How often a player can earn a reward. No server sees the matches, so the reports of a changed client are held to
/// what could have been played.
struct RewardPace {
    double perMinute;
    double burst;
};

/// Returns the same function, but it refuses reports that come faster than `pace`. Refused reports change nothing.
Function Paced(Function report, RewardPace pace);

}  // namespace Server::Cloud
