#pragma once

#include <chrono>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/core/clock.h"
#include "online/transport/disconnect_cause.h"
#include "online/transport/outgoing.h"

namespace Online {

/// What a server does with its clients' plain packets. Sockets, seals and time-outs are the SealedListener's business.
class PacketHandler {
public:
    /// Set when the client must be dropped.
    using Verdict = std::optional<DisconnectCause>;

    virtual ~PacketHandler() = default;

    virtual void Open(PeerId peer, const std::string& address) = 0;
    /// An empty packet only counts against the peer's rate.
    [[nodiscard]] virtual Verdict Receive(PeerId peer, std::string_view packet, Delivery delivery) = 0;
    /// Also for a peer that was never opened.
    virtual void Close(PeerId peer) = 0;
    virtual bool IsAuthenticated(PeerId peer) const = 0;
};

/// A server's end of its sealed links: greets, seals and opens, and drops whom it must.
class SealedListener final : public PacketSink {
public:
    struct Limits {
        std::chrono::seconds timeToAuthenticate;
        std::size_t backlog;       ///< bytes sent to a client and not yet taken
        std::size_t totalBacklog;  ///< Beyond this, the client that is furthest behind has to go.
    };

    /// The handler is first used by `Receive`.
    SealedListener(SealingKeyPair keys, Limits limits, const Engine::Clock& clock, std::unique_ptr<DatagramHost> host,
                   PacketHandler& handler);

    /// Takes in what has arrived, and drops those who have not authenticated in time.
    void Receive();
    void Send(PeerId peer, std::string_view packet, Delivery delivery) override;
    void Drop(PeerId peer, DisconnectCause cause);
    /// For the end: the handler hears nothing of it.
    void CloseAll(DisconnectCause cause);
    /// Puts what was sent on its way, and drops those who do not take it.
    void Flush();
    /// Blocks until there may be something to receive, or until `due`.
    void Wait(std::optional<Engine::Duration> due, std::chrono::milliseconds longest);

    /// By which clients know the server.
    std::string PublicKey() const { return SealingKeyToText(keys.publicKey); }
    std::uint16_t Port() const { return host->Port(); }

private:
    void Handle(const DatagramEvent& event);
    PacketHandler::Verdict Open(const DatagramEvent& event);
    PacketHandler::Verdict Greet(const DatagramEvent& event);
    void DropLoiterers();
    void DropOldestStranger();
    void DropLaggards();
    void Forget(PeerId peer);

    const SealingKeyPair keys;
    const Limits limits;
    const Engine::Clock& clock;
    const std::unique_ptr<DatagramHost> host;
    PacketHandler& handler;
    std::unordered_map<PeerId, std::optional<Seal>> links;  ///< a seal once the client has said hello
    std::map<PeerId, Engine::Duration> deadlines;           ///< of those who have not authenticated yet
    std::vector<PeerId> laggards;
    std::string opened;
    std::string sealed;
    bool hasQueued = false;
};

}  // namespace Online
