/*
 * Counts attempts by key in fixed windows, and drops counts that have run out, so that old keys do
 * not pile up.
 */
#include "server/cloud/accounts/throttle.h"

namespace Server::Cloud {

Throttle::Throttle(const Engine::Clock& clock, int attempts, Engine::Duration window)
    : clock(clock), maxAttempts(attempts), window(window) {}

bool Throttle::Admit(const std::string& key) {
    const Engine::Duration now = clock.Now();
    if (now >= nextSweep) {
        std::erase_if(counts, [now](const auto& entry) { return now >= entry.second.windowEnd; });
        nextSweep = now + window;
    }
    Count& count = counts[key];
    // A new key has a `windowEnd` of zero, so its first attempt opens a window. Refused attempts
    // do not extend it.
    if (now >= count.windowEnd) {
        count = {.windowEnd = now + window};
    }
    if (count.attempts >= maxAttempts) {
        return false;
    }
    ++count.attempts;
    return true;
}

void Throttle::Forget(const std::string& prefix) {
    // The map is sorted, so keys with this prefix are neighbours.
    for (auto entry = counts.lower_bound(prefix); entry != counts.end() && entry->first.starts_with(prefix);) {
        entry = counts.erase(entry);
    }
}

}  // namespace Server::Cloud
