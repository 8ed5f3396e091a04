#include "server/relay/session.h"

#include "server/relay/relay_limits.h"

namespace Server::Relay {

using Online::Delivery;
using Online::Outgoing;

Allowance::Allowance(Engine::Duration now)
    : messages(Limits::MessagesPerSecond, Limits::MessagesPerSecond * Limits::BurstSeconds, now),
      bytes(Limits::BytesPerSecond, Limits::BytesPerSecond * Limits::BurstSeconds, now),
      news(Limits::NewsBytesPerSecond, Limits::NewsBytesPerSecond * Limits::BurstSeconds, now) {}

Session::Session(Online::PeerId peer, std::string address, Outgoing& outgoing)
    : peer(peer),
      address(std::move(address)),
      allowance(std::make_shared<Allowance>(outgoing.now)),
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
