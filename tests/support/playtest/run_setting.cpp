/*
 * Turns an environment variable into the settings of a run, and keeps a simulated network at least
 * as slow as they ask. Both SetConditions pass through Worsened, which raises the delay and
 * records the longest time that a message can need, so that waits can be scaled to it.
 */
#include "support/playtest/run_setting.h"

#include <algorithm>
#include <cstdlib>
#include <sstream>
#include <stdexcept>

namespace Testing {

using namespace std::chrono_literals;

RunSetting RunSetting::Asked(RunSetting run) {
    const char* asked = std::getenv("MORVASK_SEED");
    if (!asked) {
        return run;
    }
    std::istringstream text(asked);
    // Starts as a slash so that a bare "7" passes the check below: reading it reaches the end of
    // the text, and both optional parts are skipped.
    char slash = '/';
    auto milliseconds = run.roundTrip.count();
    text >> run.seed;
    if (text && !text.eof()) {
        text >> slash >> run.framesPerSecond;
    }
    if (text && !text.eof()) {
        text >> slash >> milliseconds;
    }
    if (!text || !text.eof() || slash != '/' || run.framesPerSecond <= 0 || milliseconds < 0) {
        throw std::runtime_error("MORVASK_SEED is a seed, frames in a second and ms, like 7 or 7/144/800");
    }
    run.roundTrip = std::chrono::milliseconds(milliseconds);
    return run;
}

PlaytestNetwork::PlaytestNetwork(const Engine::Clock& clock, std::uint64_t seed, std::chrono::milliseconds roundTrip)
    : SimulatedNetwork(clock, seed), leastDelay(roundTrip / 2) {
    // Applies the least delay even if the journey never sets any conditions.
    SetConditions({});
}

void PlaytestNetwork::SetConditions(Online::LinkConditions conditions) {
    SimulatedNetwork::SetConditions(Worsened(conditions));
}

void PlaytestNetwork::SetConditions(const std::string& host, Online::LinkConditions conditions) {
    SimulatedNetwork::SetConditions(host, Worsened(conditions));
}

Online::LinkConditions PlaytestNetwork::Worsened(Online::LinkConditions conditions) {
    conditions.delay = std::max(conditions.delay, leastDelay);
    // A message travels by way of the server, and lost packets are sent again.
    const int resends = conditions.loss > 0 ? 3 : 0;
    // With a least delay of 400 ms and no jitter this is 400 ms. Any loss adds 3 * (2 * 400 + 20)
    // = 2460 ms, which makes 2860 ms to the server and 5720 ms for the longest way.
    const std::chrono::microseconds toServer =
        conditions.delay + conditions.jitter + resends * (2 * conditions.delay + 20ms);
    longestWay = std::max(longestWay, 2 * toServer);
    return conditions;
}

}  // namespace Testing
