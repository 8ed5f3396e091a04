#pragma once

#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "online/relay/protocol.h"
#include "online/transport/outgoing.h"
#include "online/transport/rate_limit.h"

namespace Server::Relay {

namespace Protocol = Online::RelayProtocol;

class Realm;
class Room;

/// One connected client.
class Session {
public:
    Session(Online::PeerId peer, Online::Outgoing& outgoing);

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

    const Online::PeerId peer;
    std::string userId;
    std::string nickname;
    std::string region;
    Realm* realm = nullptr;  ///< null until authenticated
    Room* room = nullptr;
    std::optional<std::string> lobby;
    Engine::Duration lastHeard{};
    std::set<std::string> failedRooms;  ///< whose match never began; a random join does not lead there again
    Online::RateLimit messageRate;
    Online::RateLimit byteRate;
    std::size_t bytesSent = 0;  ///< to the client, without the calls

private:
    const Online::Outgoing& outgoing;
    Online::ClientOutbox outbox;
    Engine::Duration callsLingerUntil{};
};

}  // namespace Server::Relay
