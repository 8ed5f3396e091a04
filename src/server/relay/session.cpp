#include "server/relay/session.h"

#include "server/relay/relay_limits.h"

namespace Server::Relay {

using Online::Delivery;

namespace {

/// Clients send their states on the same beat of the server's clock, so this covers a frame and some jitter.
constexpr std::chrono::milliseconds LingerTime{25};

}  // namespace

Session::Session(Online::PeerId peer, Outgoing& outgoing)
    : peer(peer),
      messageRate(Limits::MessagesPerSecond, Limits::MessagesPerSecond * Limits::BurstSeconds, outgoing.now),
      byteRate(Limits::BytesPerSecond, Limits::BytesPerSecond * Limits::BurstSeconds, outgoing.now),
      outgoing(outgoing) {}

void Session::Send(const Protocol::ServerMessage& message) {
    SendEncoded(Protocol::Encode(message), Delivery::Reliable);
}

void Session::SendEncoded(std::string_view message, Delivery delivery) {
    Add(message, delivery, delivery == Delivery::Unreliable);
}

void Session::SendCall(std::string_view message) {
    Add(message, Delivery::Reliable, outgoing.now < callsLingerUntil);
    callsLingerUntil = outgoing.now + 2 * LingerTime;
}

void Session::Add(std::string_view message, Delivery delivery, bool mayLinger) {
    Online::PacketBatch& batch = delivery == Delivery::Reliable ? reliable : unreliable;
    if (mayLinger && batch.IsEmpty()) {
        outgoing.lingering.push_back({peer, delivery, outgoing.now + LingerTime});
    } else if (!mayLinger && !std::exchange(isUrgent, true)) {
        outgoing.urgent.push_back(peer);
    }
    batch.Add(message, [&](std::string_view packet) { outgoing.sink.Send(peer, packet, delivery); });
}

void Session::Flush(Delivery delivery) {
    isUrgent = isUrgent && delivery != Delivery::Reliable;
    Online::PacketBatch& batch = delivery == Delivery::Reliable ? reliable : unreliable;
    batch.Flush([&](std::string_view packet) { outgoing.sink.Send(peer, packet, delivery); });
}

}  // namespace Server::Relay
