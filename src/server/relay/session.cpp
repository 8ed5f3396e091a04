/*
 * Gives each client full rate limits at the start and passes messages to its outbox, where calls
 * alone may linger to share a datagram.
 */
#include "server/relay/session.h"

#include "server/relay/relay_limits.h"

namespace Server::Relay {

using Online::Delivery;
using Online::Outgoing;

Engine::RateLimit NewRateLimit(double perSecond, Engine::Duration now) {
    return {perSecond, perSecond * Limits::BurstSeconds, now};
}

Allowance::Allowance(Engine::Duration now)
    : messages(NewRateLimit(Limits::MessagesPerSecond, now)),
      pace(NewRateLimit(Limits::PacePerSecond, now)),
      bytes(NewRateLimit(Limits::BytesPerSecond, now)),
      reliableBytes(NewRateLimit(Limits::ReliableBytesPerSecond, now)),
      states(NewRateLimit(Limits::StateBytesPerSecond, now)) {}

Session::Session(Online::PeerId peer, std::string address, Outgoing& outgoing)
    : peer(peer),
      address(std::move(address)),
      allowance(std::make_shared<Allowance>(outgoing.now)),
      outgoing(outgoing),
      outbox(peer, outgoing) {}

void Session::Send(const Protocol::ServerMessage& message) {
    // Going through `SendEncoded` adds the message to `bytesSent`, which `SendCall` leaves alone.
    SendEncoded(Protocol::Encode(message), Delivery::Reliable);
}

void Session::SendCall(std::string_view message) {
    if (outgoing.now < callsLingerUntil) {
        outbox.SendLingering(message);
    } else {
        outbox.Send(message, Delivery::Reliable);
    }
    // Each call renews the deadline, so in a steady series only the first goes out at once. After
    // a pause of twice `LingerTime`, the next is immediate again.
    callsLingerUntil = outgoing.now + 2 * Outgoing::LingerTime;
}

}  // namespace Server::Relay
