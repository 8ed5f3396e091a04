/*
 * Runs the client's end of a sealed connection over a datagram host. Calls to Unread drive it:
 * they poll events, send the hello once connected, make the seal from the first reliable packet
 * and afterwards hand out decrypted ones. Outgoing messages gather in one batch per delivery and
 * are sealed when a batch gives out a packet. Once `end` is set, Unread returns null.
 */
#include "online/transport/sealed_link.h"

namespace Online {

namespace {

DisconnectCause CauseOf(const DatagramEvent& event) {
    switch (event.end) {
        case LinkEnd::TimedOut: return DisconnectCause::ClientTimeout;
        case LinkEnd::Unreachable: return DisconnectCause::Unreachable;
        case LinkEnd::UnknownName: return DisconnectCause::NameNotResolved;
        case LinkEnd::SocketError: return DisconnectCause::ProtocolError;
        case LinkEnd::Closed: break;
    }
    // The code comes from the other end, so None and values beyond DisconnectMessage are replaced
    // rather than passed on.
    const auto given = static_cast<DisconnectCause>(event.closeCode);
    const bool known = given != DisconnectCause::None && given <= DisconnectCause::DisconnectMessage;
    return known ? given : DisconnectCause::ClosedWithoutReason;
}

}  // namespace

SealedLink::SealedLink(DatagramNetwork& network, const HostAndPort& address, const SealingKey& serverKey)
    : host(network.Connect(address.host, address.port)), handshake(serverKey) {}

SealedLink::~SealedLink() {
    Flush();
}

std::string_view* SealedLink::Unread() {
    // Polls only when the last packet is used up, because `unread` points into `opened`, which the
    // next packet overwrites. A packet that decrypts to nothing is skipped by the same loop.
    while (!end && unread.empty()) {
        const std::optional<DatagramEvent> event = host->Poll();
        if (!event) {
            return nullptr;
        }
        Handle(*event);
    }
    return end ? nullptr : &unread;
}

void SealedLink::Handle(const DatagramEvent& event) {
    switch (event.kind) {
        case DatagramEvent::Kind::Connected:
            server = event.peer;
            host->Send(server, handshake.Hello(), Delivery::Reliable);
            break;
        case DatagramEvent::Kind::Received: Open(event); break;
        case DatagramEvent::Kind::Ended: end = CauseOf(event); break;
    }
}

void SealedLink::Open(const DatagramEvent& event) {
    bytesIn += std::ssize(event.packet) + DatagramHeaders;
    bytesOut += event.delivery == Delivery::Reliable ? DatagramHeaders : 0;
    if (seal && seal->Open(event.packet, event.delivery, opened)) {
        unread = opened;
        unreadDelivery = event.delivery;
        return;
    }
    if (event.delivery == Delivery::Unreliable) {
        return;  // ignore it: the network may repeat an unreliable packet, and anybody may forge one
    }
    // The first reliable packet is the server's answer. If a seal exists already, a reliable
    // packet failed to open, and the connection cannot go on because the implicit numbers no
    // longer match.
    const bool isAnswer = !seal;
    if (isAnswer) {
        seal = handshake.Finish(event.packet);
    }
    if (!isAnswer || !seal) {
        end = DisconnectCause::ProtocolError;
    }
}

void SealedLink::SendEncoded(std::string_view message, Delivery delivery) {
    if (seal) {
        PacketBatch& batch = delivery == Delivery::Reliable ? reliable : unreliable;
        batch.Add(message, [&](std::string_view plain) { SendPacket(plain, delivery); });
    }
}

void SealedLink::Flush() {
    reliable.Flush([this](std::string_view plain) { SendPacket(plain, Delivery::Reliable); });
    unreliable.Flush([this](std::string_view plain) { SendPacket(plain, Delivery::Unreliable); });
    host->Flush();
}

// Needs `seal` to be set; SendEncoded adds nothing to a batch before that.
void SealedLink::SendPacket(std::string_view plain, Delivery delivery) {
    seal->Close(plain, delivery, sealed);
    bytesOut += std::ssize(sealed) + DatagramHeaders;
    bytesIn += delivery == Delivery::Reliable ? DatagramHeaders : 0;
    host->Send(server, sealed, delivery);
}

}  // namespace Online
