/*
 * Puts the relay's messages on a sealed link: Send encodes one, and Receive takes the next from
 * the unread bytes. Bytes that cannot be read as a message fail the link.
 */
#include "online/relay/relay_link.h"

namespace Online {

// The largest message must still fit a packet after sealing.
static_assert(RelayProtocol::LargestClientMessage + Seal::Overhead <= LargestPacketToListener);

std::optional<RelayLink::Incoming> RelayLink::Receive() {
    std::string_view* const unread = Unread();
    if (!unread) {
        return std::nullopt;
    }
    std::optional<RelayProtocol::ServerMessage> message = RelayProtocol::TakeServerMessage(*unread);
    if (!message) {
        Fail();
        return std::nullopt;
    }
    return Incoming{std::move(*message), UnreadDelivery()};
}

void RelayLink::Send(const RelayProtocol::ClientMessage& message, Delivery delivery) {
    SendEncoded(RelayProtocol::Encode(message), delivery);
}

}  // namespace Online
