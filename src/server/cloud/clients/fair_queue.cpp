/*
 * Takes turns between addresses, so that one with many connections gets no more turns than one
 * with few. `Take` picks one connection of the first address in `ready` and puts the address at
 * the back; one that has spent its allowance moves to `resting`. An address with waiting
 * connections is in exactly one of the two lists.
 */
#include "server/cloud/clients/fair_queue.h"

#include <algorithm>

namespace Server::Cloud {
namespace {

constexpr std::chrono::milliseconds RestCheckInterval{5};

/// The longest time for which an address that has exceeded its allowance is not served. All its players wait meanwhile.
constexpr double LongestRestSeconds = 1;

}  // namespace

void FairQueue::Add(const std::string& host, ConnectionId connection, Engine::Duration now) {
    Host& owner = Find(host, now);
    // An address that has others waiting is listed already; a second entry would give it two turns
    // a round.
    if (owner.waiting.empty()) {
        ready.push_back(&owner);
    }
    owner.waiting.push_back(connection);
}

std::optional<ConnectionId> FairQueue::Take(Engine::Duration now) {
    if (now >= nextRestCheck) {
        nextRestCheck = now + RestCheckInterval;
        ready.insert(ready.end(), resting.begin(), resting.end());
        resting.clear();
    }
    while (!ready.empty()) {
        Host& host = *ready.front();
        ready.pop_front();
        if (host.allowance.IsSpent(now)) {
            resting.push_back(&host);
            continue;
        }
        const ConnectionId next = host.waiting.front();
        host.waiting.pop_front();
        if (!host.waiting.empty()) {
            ready.push_back(&host);
        }
        return next;
    }
    return std::nullopt;
}

void FairQueue::Charge(const std::string& host, double requests, Engine::Duration now) {
    Find(host, now).allowance.Spend(requests, now);
}

// With 100 ms as the longest wait: 0 if an address is ready, 5 if some only rest, otherwise 100.
std::chrono::milliseconds FairQueue::Patience(std::chrono::milliseconds longest) const {
    if (!ready.empty()) {
        return {};
    }
    return resting.empty() ? longest : std::min(longest, RestCheckInterval);
}

void FairQueue::Tidy(Engine::Duration now) {
    // `ready` and `resting` point to entries of `hosts`, so one with waiting connections must not
    // be erased.
    std::erase_if(
        hosts, [now](const auto& entry) { return entry.second.waiting.empty() && entry.second.allowance.IsFull(now); });
}

FairQueue::Host& FairQueue::Find(const std::string& host, Engine::Duration now) {
    const double perSecond = limits.requestsPerSecond * limits.allowancesPerHost;
    const double burst = limits.requestBurst * limits.allowancesPerHost;
    // At 20 requests a second and 3 allowances, an address earns 60 a second, and its debt stops
    // at 60, one second's worth.
    return hosts.try_emplace(host, Host{{perSecond, burst, now, LongestRestSeconds * perSecond}}).first->second;
}

}  // namespace Server::Cloud
