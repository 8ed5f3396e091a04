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

/// Where a server's plain packets go to be sealed and sent.
class PacketSink {
public:
    virtual ~PacketSink() = default;

    virtual void Send(PeerId peer, std::string_view packet, Delivery delivery) = 0;
};

/// Which of a server's clients have something to be sent.
class Outgoing {
public:
    /// How long a message may wait for company. Clients that send on the same beat fall within it.
    static constexpr std::chrono::milliseconds LingerTime{25};

    Outgoing(PacketSink& sink, Engine::Duration now) : now(now), sink(sink) {}

    /// Hands over what has become due.
    void Flush();
    /// When that next has something to hand over.
    std::optional<Engine::Duration> NextFlush() const;

    Engine::Duration now;  ///< as of the packet being handled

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

    /// A reliable message leaves with the next `Outgoing::Flush`. An unreliable one lingers first.
    void Send(std::string_view message, Delivery delivery) { Add(message, delivery, delivery == Delivery::Unreliable); }
    /// A reliable message that is in no hurry.
    void SendLingering(std::string_view message) { Add(message, Delivery::Reliable, true); }
    void Flush(Delivery delivery);

    const PeerId peer;

private:
    void Add(std::string_view message, Delivery delivery, bool mayLinger);

    Outgoing& outgoing;
    bool isUrgent = false;  ///< Listed in `outgoing` as such.
    PacketBatch reliable;
    PacketBatch unreliable;
};

}  // namespace Online
