#pragma once

#include "online/relay/protocol.h"
#include "online/transport/sealed_link.h"

namespace Online {

/// A client's sealed connection to the relay.
class RelayLink : public SealedLink {
public:
    struct Incoming {
        RelayProtocol::ServerMessage message;
        Delivery delivery;
    };

    using SealedLink::SealedLink;

    std::optional<Incoming> Receive();
    void Send(const RelayProtocol::ClientMessage& message, Delivery delivery = Delivery::Reliable);
};

}  // namespace Online
