#pragma once

#include <deque>
#include <optional>
#include <unordered_map>

#include "engine/core/rate_limit.h"
#include "server/cloud/outbox.h"
#include "server/cloud/settings.h"

namespace Server::Cloud {

/// Decides whose request is served next. Network addresses take turns, and so do the connections of one address. An
/// address that has used up its allowance rests until it has some again. So a flood makes its own sender wait, and no
/// request is refused because of a neighbour.
class FairQueue {
public:
    explicit FairQueue(const Limits& limits) : limits(limits) {}

    /// Call this when the connection has a request to be served. If more are left after its turn, call it again.
    void Add(const std::string& host, ConnectionId connection, Engine::Duration now);
    std::optional<ConnectionId> Take(Engine::Duration now);
    /// Charges an address for a turn, or for events that were sent to it.
    void Charge(const std::string& host, double requests, Engine::Duration now);

    /// How long the server may sleep unless something arrives.
    std::chrono::milliseconds Patience(std::chrono::milliseconds longest) const;
    /// Forgets the addresses that have their full allowance and nothing waiting.
    void Tidy(Engine::Duration now);

private:
    struct Host {
        Engine::RateLimit allowance;
        std::deque<ConnectionId> waiting = {};
    };

    Host& Find(const std::string& host, Engine::Duration now);

    const Limits& limits;
    /// Keep an address when its connections have ended. Otherwise connecting again would refill its allowance.
    std::unordered_map<std::string, Host> hosts;
    std::deque<Host*> ready;
    std::deque<Host*> resting;
    Engine::Duration nextRestCheck{};
};

}  // namespace Server::Cloud
