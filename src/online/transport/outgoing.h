#pragma once

#include <deque>
#include <optional>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/core/clock.h"
#include "online/transport/packet_batch.h"

namespace Online {

class ClientOutbox;

/// Seals and sends a server's plain packets.
class PacketSink {
public:
    virtual ~PacketSink() = default;

    virtual void Send(PeerId peer, std::string_view packet, Delivery delivery) = 0;
};

/// Keeps track of the clients to whom a server has something to send.
class Outgoing {
public:
    /// How long a message may wait for others that can share its datagram. This is long enough for the states that all
    /// clients send at the same moment.
    static constexpr std::chrono::milliseconds LingerTime{25};

    Outgoing(PacketSink& sink, Engine::Duration now) : now(now), sink(sink) {}

    /// Hands the sink all packets that are due.
    void Flush();
    /// When `Flush` next has something to send.
    std::optional<Engine::Duration> NextFlush() const;

    Engine::Duration now;  ///< the time at which the handling of the present packet began

private:
    friend class ClientOutbox;

    struct Lingering {
        PeerId peer;
        Delivery delivery;
        Engine::Duration due;
    };

    void Flush(PeerId peer, Delivery delivery);

    PacketSink& sink;
    std::unordered_map<PeerId, ClientOutbox*> outboxes;
    std::vector<PeerId> urgent;
    std::deque<Lingering> lingering;
};

/// Gathers one client's messages into packets.
class ClientOutbox {
public:
    ClientOutbox(PeerId peer, Outgoing& outgoing);
    ClientOutbox(const ClientOutbox&) = delete;
    ClientOutbox& operator=(const ClientOutbox&) = delete;
    ~ClientOutbox();

    /// A reliable message leaves with the next `Outgoing::Flush`, an unreliable one after `LingerTime`.
    void Send(std::string_view message, Delivery delivery) { Add(message, delivery, delivery == Delivery::Unreliable); }
    /// Sends a reliable message that may also wait for `LingerTime`.
    void SendLingering(std::string_view message) { Add(message, Delivery::Reliable, true); }
    void Flush(Delivery delivery);

    const PeerId peer;

private:
    void Add(std::string_view message, Delivery delivery, bool mayLinger);

    Outgoing& outgoing;
    bool isUrgent = false;  ///< whether `outgoing` lists this client as urgent
    PacketBatch reliable;
    PacketBatch unreliable;
};

}  // namespace Online
