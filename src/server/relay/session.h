#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/rate_limit.h"
#include "online/relay/protocol.h"
#include "online/transport/outgoing.h"

namespace Server::Relay {

namespace Protocol = Online::RelayProtocol;

class Realm;
class Room;

/// Full, with `Limits::BurstSeconds` saved up.
Engine::RateLimit NewRateLimit(double perSecond, Engine::Duration now);

/// What one user may ask of the relay, on all of his links together: a new one brings no new allowance.
struct Allowance {
    explicit Allowance(Engine::Duration now);

    bool IsFull(Engine::Duration now) const {
        return messages.IsFull(now) && pace.IsFull(now) && bytes.IsFull(now) && news.IsFull(now) && states.IsFull(now);
    }

    Engine::RateLimit messages;
    Engine::RateLimit pace;  ///< the work on them that costs his address nothing
    Engine::RateLimit bytes;
    Engine::RateLimit news;    ///< bytes that reach each member of his room reliably
    Engine::RateLimit states;  ///< bytes that reach all of them together unreliably
};

/// One connected client.
class Session {
public:
    Session(Online::PeerId peer, std::string address, Online::Outgoing& outgoing);

    void Send(const Protocol::ServerMessage& message);
    /// Unreliable messages wait a moment for company: twelve players' states then share a few datagrams.
    void SendEncoded(std::string_view message, Online::Delivery delivery) {
        bytesSent += message.size();
        outbox.Send(message, delivery);
    }
    /// Reliable. A call goes at once unless it follows closely on another: in a firefight, a datagram for each shot
    /// would be more header than message.
    void SendCall(std::string_view message);
    void Flush(Online::Delivery delivery) { outbox.Flush(delivery); }
    /// So many bytes of his have been passed on reliably.
    void CountNews(std::size_t bytes) { allowance->news.Spend(static_cast<double>(bytes), outgoing.now); }
    /// Whether so many more may be passed on unreliably. Only then do they count.
    bool MayStream(double bytes) { return allowance->states.TrySpend(bytes, outgoing.now); }
    /// Accounts cost a stranger nothing, but he has few addresses. Only those who share one tell each other's accounts
    /// apart.
    const std::string& AsKnownTo(const Session& other) const { return address == other.address ? userId : address; }

    const Online::PeerId peer;
    const std::string address;
    std::string userId;
    std::string nickname;
    Realm* realm = nullptr;  ///< null until authenticated
    Room* room = nullptr;
    std::optional<std::string> lobby;
    std::string foundMaster;  ///< Whose match a search has led him into, by `AsKnownTo`. Else empty.
    Engine::Duration lastHeard{};
    std::shared_ptr<Allowance> allowance;  ///< its own until authenticated
    std::size_t bytesSent = 0;             ///< to the client, without the calls

private:
    const Online::Outgoing& outgoing;
    Online::ClientOutbox outbox;
    Engine::Duration callsLingerUntil{};
};

}  // namespace Server::Relay
