#include "online/relay/server_clock.h"

#include <algorithm>
#include <vector>

namespace Online {

using Engine::Duration;

namespace {

constexpr std::size_t KeptSamples = 8;

}  // namespace

void ServerClock::AddSample(Duration sent, Duration received, std::chrono::milliseconds serverTime) {
    if (!samples.empty()) {
        earliest = ServerTime(received);
    }
    const Duration roundTrip = received - sent;
    samples.push_back({roundTrip, serverTime + roundTrip / 2 - received});
    if (samples.size() > KeptSamples) {
        samples.pop_front();
    }
    // Use the quickest sample. The estimate assumes that a ping and its answer take equally long, and the less time
    // they take, the smaller is its error.
    offset = std::ranges::min(samples, {}, &Sample::roundTrip).offset;
}

Duration ServerClock::ServerTime(Duration localNow) const {
    return std::max(earliest, localNow + offset);
}

Duration ServerClock::RoundTrip() const {
    std::vector<Sample> sorted(samples.begin(), samples.end());
    std::ranges::sort(sorted, {}, &Sample::roundTrip);
    return sorted.empty() ? Duration{} : sorted[(sorted.size() - 1) / 2].roundTrip;
}

}  // namespace Online
