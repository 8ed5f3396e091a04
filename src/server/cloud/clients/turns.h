#pragma once

#include <deque>
#include <optional>
#include <unordered_map>

#include "engine/core/rate_limit.h"
#include "server/cloud/outbox.h"
#include "server/cloud/settings.h"

namespace Server::Cloud {

/// Decides whose request is served next. Network addresses take turns, and so do the connections of one address. An
/// address that has used up its allowance rests until it has some again: a flood makes its own sender wait, and nobody
/// is turned away for a neighbour's sake.
class Turns {
public:
    explicit Turns(const Limits& limits) : limits(limits) {}

    /// The connection has something to be served. Call it again after each turn that leaves more.
    void Add(const std::string& host, ConnectionId connection, Engine::Duration now);
    std::optional<ConnectionId> Take(Engine::Duration now);
    /// What a turn has cost, or something that the server did for that address unasked.
    void Charge(const std::string& host, double requests, Engine::Duration now);

    /// How long the server may sleep unless something arrives.
    std::chrono::milliseconds Patience(std::chrono::milliseconds longest) const;
    /// Forgets the addresses that nothing needs to be known of.
    void Tidy(Engine::Duration now);

private:
    struct Host {
        Engine::RateLimit allowance;
        std::deque<ConnectionId> waiting = {};
    };

    Host& Find(const std::string& host, Engine::Duration now);

    const Limits& limits;
    /// They outlive the connections, or connecting again would refill an allowance.
    std::unordered_map<std::string, Host> hosts;
    std::deque<Host*> ready;
    std::deque<Host*> resting;
    Engine::Duration nextRestCheck{};
};

}  // namespace Server::Cloud
