/*
 * Gathers each client's messages into packets and decides when these go to the sink. A message
 * either marks its client as urgent or starts a timed entry, and Outgoing::Flush serves the urgent
 * clients first, then the entries that are due. Both lists hold peer numbers, so one whose outbox
 * is gone is simply skipped.
 */
#include "online/transport/outgoing.h"

#include <utility>

namespace Online {

void Outgoing::Flush() {
    for (const PeerId peer : urgent) {
        Flush(peer, Delivery::Reliable);
    }
    urgent.clear();
    // Every entry is due the same 25 ms after its `now`, so as long as `now` doesn't go back, the
    // front is the earliest.
    for (; !lingering.empty() && lingering.front().due <= now; lingering.pop_front()) {
        Flush(lingering.front().peer, lingering.front().delivery);
    }
}

void Outgoing::Flush(PeerId peer, Delivery delivery) {
    if (const auto found = outboxes.find(peer); found != outboxes.end()) {
        found->second->Flush(delivery);
    }
}

std::optional<Engine::Duration> Outgoing::NextFlush() const {
    if (!urgent.empty()) {
        return now;
    }
    return lingering.empty() ? std::nullopt : std::optional(lingering.front().due);
}

ClientOutbox::ClientOutbox(PeerId peer, Outgoing& outgoing) : peer(peer), outgoing(outgoing) {
    outgoing.outboxes[peer] = this;
}

ClientOutbox::~ClientOutbox() {
    outgoing.outboxes.erase(peer);
}

void ClientOutbox::Add(std::string_view message, Delivery delivery, bool mayLinger) {
    PacketBatch& batch = delivery == Delivery::Reliable ? reliable : unreliable;
    // A batch that isn't empty already has an entry or an urgent mark, so later messages leave
    // with the first.
    if (mayLinger && batch.IsEmpty()) {
        outgoing.lingering.push_back({peer, delivery, outgoing.now + Outgoing::LingerTime});
    } else if (!mayLinger && !std::exchange(isUrgent, true)) {
        outgoing.urgent.push_back(peer);
    }
    batch.Add(message, [&](std::string_view packet) { outgoing.sink.Send(peer, packet, delivery); });
}

void ClientOutbox::Flush(Delivery delivery) {
    // Urgent messages are all reliable, so an unreliable flush must keep the mark.
    isUrgent = isUrgent && delivery != Delivery::Reliable;
    PacketBatch& batch = delivery == Delivery::Reliable ? reliable : unreliable;
    batch.Flush([&](std::string_view packet) { outgoing.sink.Send(peer, packet, delivery); });
}

}  // namespace Online
