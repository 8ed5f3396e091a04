#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/clock.h"
#include "online/relay/packet_batch.h"
#include "online/relay/protocol.h"
#include "online/transport/rate_limit.h"

namespace Server::Relay {

namespace Protocol = Online::RelayProtocol;

class Realm;
class Room;

/// Where the relay's plain packets go to be sealed and sent.
class PacketSink {
public:
    virtual ~PacketSink() = default;

    virtual void Send(Online::PeerId peer, std::string_view packet, Online::Delivery delivery) = 0;
};

/// Which sessions have something to send. They are named by peer, so one that has gone is simply not found.
struct Outgoing {
    struct Lingering {
        Online::PeerId peer;
        Online::Delivery delivery;
        Engine::Duration due;
    };

    PacketSink& sink;
    Engine::Duration now{};  ///< as of the packet being handled
    std::vector<Online::PeerId> urgent;
    std::deque<Lingering> lingering;
};

/// One connected client.
class Session {
public:
    Session(Online::PeerId peer, Outgoing& outgoing);

    void Send(const Protocol::ServerMessage& message);
    /// Unreliable messages wait a moment for company: twelve players' states then share a few datagrams.
    void SendEncoded(std::string_view message, Online::Delivery delivery);
    /// Reliable. A call goes at once unless it follows closely on another: in a firefight, a datagram for each shot
    /// would be more header than message.
    void SendCall(std::string_view message);
    void Flush(Online::Delivery delivery);

    const Online::PeerId peer;
    std::string userId;
    std::string nickname;
    Realm* realm = nullptr;  ///< null until authenticated
    Room* room = nullptr;
    std::optional<std::string> lobby;
    Online::RateLimit messageRate;
    Online::RateLimit byteRate;

private:
    void Add(std::string_view message, Online::Delivery delivery, bool mayLinger);

    Outgoing& outgoing;
    bool isUrgent = false;  ///< Listed in `outgoing` as such.
    Engine::Duration callsLingerUntil{};
    Online::PacketBatch reliable;
    Online::PacketBatch unreliable;
};

}  // namespace Server::Relay
