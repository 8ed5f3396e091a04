#include "server/relay/session.h"

#include "server/relay/relay_limits.h"

namespace Server::Relay {

using Online::Delivery;
using Online::Outgoing;

Session::Session(Online::PeerId peer, Outgoing& outgoing)
    : peer(peer),
      messageRate(Limits::MessagesPerSecond, Limits::MessagesPerSecond * Limits::BurstSeconds, outgoing.now),
      byteRate(Limits::BytesPerSecond, Limits::BytesPerSecond * Limits::BurstSeconds, outgoing.now),
      outgoing(outgoing),
      outbox(peer, outgoing) {}

void Session::Send(const Protocol::ServerMessage& message) {
    SendEncoded(Protocol::Encode(message), Delivery::Reliable);
}

void Session::SendCall(std::string_view message) {
    if (outgoing.now < callsLingerUntil) {
        outbox.SendLingering(message);
    } else {
        outbox.Send(message, Delivery::Reliable);
    }
    callsLingerUntil = outgoing.now + 2 * Outgoing::LingerTime;
}

}  // namespace Server::Relay
