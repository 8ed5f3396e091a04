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

/// An allowance that starts full, with `Limits::BurstSeconds` saved up.
Engine::RateLimit NewRateLimit(double perSecond, Engine::Duration now);

/// What one user may ask of the relay on all of his connections together, so that a new connection brings no new
/// allowance.
struct Allowance {
    explicit Allowance(Engine::Duration now);

    bool IsFull(Engine::Duration now) const {
        return messages.IsFull(now) && pace.IsFull(now) && bytes.IsFull(now) && reliableBytes.IsFull(now) &&
               states.IsFull(now);
    }

    Engine::RateLimit messages;
    Engine::RateLimit pace;  ///< the work that the relay does for him; what exceeds it is charged to his address
    Engine::RateLimit bytes;
    Engine::RateLimit reliableBytes;  ///< bytes sent reliably to each member of his room
    Engine::RateLimit states;         ///< bytes sent unreliably to all members of his room together
};

/// One connected client.
class Session {
public:
    Session(Online::PeerId peer, std::string address, Online::Outgoing& outgoing);

    void Send(const Protocol::ServerMessage& message);
    /// Unreliable messages wait a moment, so that the states of twelve players can share a few datagrams.
    void SendEncoded(std::string_view message, Online::Delivery delivery) {
        bytesSent += message.size();
        outbox.Send(message, delivery);
    }
    /// Sends a call reliably, and at once unless it closely follows another: in a firefight, a datagram for each shot
    /// would be more header than message.
    void SendCall(std::string_view message);
    void Flush(Online::Delivery delivery) { outbox.Flush(delivery); }
    /// Counts bytes of this client that were passed on reliably.
    void CountReliableBytes(std::size_t bytes) {
        allowance->reliableBytes.Spend(static_cast<double>(bytes), outgoing.now);
    }
    /// Returns whether this client may send so many more bytes unreliably. If so, counts them.
    bool MayStream(double bytes) { return allowance->states.TrySpend(bytes, outgoing.now); }
    /// How `other` tells this client from the rest: by the address, because a stranger has many accounts but few
    /// addresses, or by the user id if both share an address.
    const std::string& IdentityFor(const Session& other) const { return address == other.address ? userId : address; }

    const Online::PeerId peer;
    const std::string address;
    std::string userId;
    std::string nickname;
    Realm* realm = nullptr;  ///< null until authenticated
    Room* room = nullptr;
    std::optional<std::string> lobby;
    std::string foundMaster;  ///< the master of the match that a search found (see `IdentityFor`); empty for none
    Engine::Duration lastHeard{};
    std::shared_ptr<Allowance> allowance;  ///< shared by the user's sessions once they are authenticated
    std::size_t bytesSent = 0;             ///< sent to the client, without counting calls

private:
    const Online::Outgoing& outgoing;
    Online::ClientOutbox outbox;
    Engine::Duration callsLingerUntil{};
};

}  // namespace Server::Relay
