/*
 * Runs the server's end of many sealed connections on one host. Receive polls events: a new
 * connection gets an empty seal and a deadline, its first packet must be a valid hello, and later
 * ones are decrypted for the handler, whose verdict can drop the client. Send seals and queues
 * packets, and Flush passes them on, so Flush has to follow both Receive and Send. Forget clears a
 * peer from the handler, `links` and `deadlines` together.
 */
#include "online/transport/sealed_listener.h"

#include <algorithm>
#include <utility>

namespace Online {

namespace {

// Bounds on one `Receive`, so that a flood of packets cannot keep the answers from going out.
constexpr int MostEventsAtOnce = 4096;
constexpr Engine::Duration LongestReception = std::chrono::milliseconds(20);

/// A listener takes 4,095 clients. When it has more than this number, each new one replaces the oldest that has not
/// authenticated.
constexpr std::size_t UncontestedPlaces = 4030;

}  // namespace

SealedListener::SealedListener(SealingKeyPair keys, Limits limits, const Engine::Clock& clock,
                               std::unique_ptr<DatagramHost> host, PacketHandler& handler)
    : keys(keys), limits(limits), clock(clock), host(std::move(host)), handler(handler) {}

void SealedListener::Receive() {
    const Engine::Duration end = clock.Now() + LongestReception;
    for (int handled = 0; handled < MostEventsAtOnce && clock.Now() < end; ++handled) {
        const std::optional<DatagramEvent> event = host->Poll();
        if (!event) {
            break;
        }
        Handle(*event);
        // Checked after each event, since handling one may queue answers that push a peer over its
        // limit.
        DropSlowPeers();
    }
    EnforceDeadlines();
}

void SealedListener::Send(PeerId peer, std::string_view packet, Delivery delivery) {
    if (host->Backlog(peer) > limits.backlog) {
        slowPeers.push_back(peer);  // dropped later, because the handler may be iterating over its clients
        return;
    }
    // `at` throws for an unknown peer, and the seal must exist, so the handler may send only
    // between the Open and the Close of a peer.
    links.at(peer)->Close(packet, delivery, sealed);
    host->Send(peer, sealed, delivery);
    hasQueued = true;
}

void SealedListener::Flush() {
    DropSlowPeers();
    // Comes after the drops because closing a peer also queues something, which this flush then
    // sends.
    if (std::exchange(hasQueued, false)) {
        host->Flush();
    }
}

void SealedListener::Wait(std::optional<Engine::Duration> due, std::chrono::milliseconds longest) {
    using std::chrono::milliseconds;
    if (due) {
        // Rounded up, because rounding down would wake the caller just before `due`. With 2.3 ms
        // left it waits 3 ms, and a `due` in the past gives 0.
        longest = std::clamp(std::chrono::ceil<milliseconds>(*due - clock.Now()), milliseconds(0), longest);
    }
    host->Wait(longest);
}

void SealedListener::Handle(const DatagramEvent& event) {
    if (event.kind == DatagramEvent::Kind::Received) {
        if (const PacketHandler::Verdict verdict = Open(event)) {
            Drop(event.peer, *verdict);
        }
        return;
    }
    // For a new connection this clears whatever is left under the same PeerId; `try_emplace` would
    // otherwise keep an old seal.
    Forget(event.peer);
    if (event.kind == DatagramEvent::Kind::Connected) {
        // Makes room before the newcomer gets a deadline. If all others were authenticated, it
        // would otherwise be the only candidate and be dropped itself.
        if (links.size() >= UncontestedPlaces) {
            DropOldestUnauthenticated();
        }
        links.try_emplace(event.peer);
        deadlines[event.peer] = clock.Now() + limits.timeToAuthenticate;
    }
}

PacketHandler::Verdict SealedListener::Open(const DatagramEvent& event) {
    std::optional<Seal>& seal = links[event.peer];
    if (!seal) {
        return Greet(event);
    }
    if (!seal->Open(event.packet, event.delivery, opened)) {
        if (event.delivery == Delivery::Reliable) {
            return DisconnectCause::DroppedByServer;
        }
        // Keep the client, because the network may have repeated an unreliable packet. Pass an empty packet, which the
        // handler only counts.
        opened.clear();
    }
    return handler.Receive(event.peer, opened, event.delivery);
}

PacketHandler::Verdict SealedListener::Greet(const DatagramEvent& event) {
    const std::optional<AcceptedHello> accepted = AcceptHello(event.packet, keys);
    if (!accepted) {
        return DisconnectCause::UnknownApplication;
    }
    links[event.peer] = accepted->seal;
    handler.Open(event.peer, host->Address(event.peer));
    // The answer is unsealed and must be the first reliable packet that the client gets, so the
    // handler must not send reliably from its Open.
    host->Send(event.peer, accepted->answer, Delivery::Reliable);
    hasQueued = true;
    return std::nullopt;
}

void SealedListener::EnforceDeadlines() {
    // Authentication is noticed here, before the deadlines are compared, so a client that has
    // authenticated is not dropped for a check that comes late.
    std::erase_if(deadlines, [this](const auto& entry) { return handler.IsAuthenticated(entry.first); });
    const Engine::Duration now = clock.Now();
    for (auto next = deadlines.begin(); next != deadlines.end();) {
        // Copies the entry and steps on first, because Drop erases it and would invalidate the
        // iterator.
        const auto [peer, deadline] = *next++;
        if (now >= deadline) {
            Drop(peer, DisconnectCause::ServerTimeout);
        }
    }
}

void SealedListener::DropOldestUnauthenticated() {
    EnforceDeadlines();
    const auto deadlineOf = [](const auto& entry) { return entry.second; };
    // Each deadline is the time of connection plus the same limit, so the earliest one belongs to
    // the oldest client.
    if (const auto oldest = std::ranges::min_element(deadlines, {}, deadlineOf); oldest != deadlines.end()) {
        Drop(oldest->first, DisconnectCause::ServerTimeout);
    }
}

void SealedListener::DropSlowPeers() {
    while (!slowPeers.empty()) {
        const PeerId peer = slowPeers.back();
        slowPeers.pop_back();
        Drop(peer, DisconnectCause::ServerTimeout);
    }
    // Ends only because closing a peer takes its backlog out of the total; a host has to guarantee
    // that.
    while (host->TotalBacklog() > limits.totalBacklog) {
        Drop(host->FurthestBehind(), DisconnectCause::ServerTimeout);
    }
}

void SealedListener::Drop(PeerId peer, DisconnectCause cause) {
    host->Close(peer, static_cast<std::uint8_t>(cause));
    hasQueued = true;
    Forget(peer);
}

void SealedListener::CloseAll(DisconnectCause cause) {
    for (const auto& [peer, seal] : links) {
        host->Close(peer, static_cast<std::uint8_t>(cause));
    }
}

void SealedListener::Forget(PeerId peer) {
    handler.Close(peer);
    links.erase(peer);
    deadlines.erase(peer);
}

}  // namespace Online
