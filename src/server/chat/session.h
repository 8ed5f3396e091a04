#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "engine/core/rate_limit.h"
#include "online/chat/protocol.h"
#include "online/transport/outgoing.h"

namespace Server::Chat {

namespace Protocol = Online::Chat::Protocol;

class Channel;

/// One connected client.
struct Session {
    struct Membership {
        Channel* channel = nullptr;
        int participant = 0;
    };

    Session(Online::PeerId peer, Online::Outgoing& outgoing);

    void Send(const Protocol::ServerMessage& message) {
        outbox.Send(Protocol::Encode(message), Online::Delivery::Reliable);
    }
    bool IsSignedIn() const { return !userId.empty(); }

    Online::ClientOutbox outbox;
    std::string userId;
    std::string userName;
    std::int64_t mutedUntil = 0;            ///< Unix ms
    std::int64_t newestPermit = 0;          ///< expiry of the newest permit; older ones must not change `mutedUntil`
    std::map<int, Membership> memberships;  ///< by the client's numbers
    Engine::RateLimit messageRate;
    Engine::RateLimit byteRate;
    Engine::RateLimit textRate;
    Engine::RateLimit voiceRate;
};

}  // namespace Server::Chat
