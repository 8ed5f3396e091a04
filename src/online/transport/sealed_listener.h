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

/// Handles the decrypted packets of a server's clients. The SealedListener takes care of sockets, seals and timeouts.
class PacketHandler {
public:
    /// The reason to drop the client, if there is one.
    using Verdict = std::optional<DisconnectCause>;

    virtual ~PacketHandler() = default;

    virtual void Open(PeerId peer, const std::string& address) = 0;
    /// An empty packet stands for one that could not be decrypted. It only counts towards the limit on the peer's
    /// packets.
    [[nodiscard]] virtual Verdict Receive(PeerId peer, std::string_view packet, Delivery delivery) = 0;
    /// Called for every connection that ends, even if `Open` was never called for it.
    virtual void Close(PeerId peer) = 0;
    virtual bool IsAuthenticated(PeerId peer) const = 0;
};

/// A server's end of its sealed connections. It greets clients, seals and opens packets, and drops clients that exceed
/// the limits.
class SealedListener final : public PacketSink {
public:
    struct Limits {
        std::chrono::seconds timeToAuthenticate;
        std::size_t backlog;       ///< a client for which more bytes are waiting is dropped
        std::size_t totalBacklog;  ///< beyond this, the client with the largest backlog is dropped
    };

    /// Does not use the handler before `Receive`.
    SealedListener(SealingKeyPair keys, Limits limits, const Engine::Clock& clock, std::unique_ptr<DatagramHost> host,
                   PacketHandler& handler);

    /// Handles what has arrived, and drops clients that have not authenticated in time.
    void Receive();
    void Send(PeerId peer, std::string_view packet, Delivery delivery) override;
    void Drop(PeerId peer, DisconnectCause cause);
    /// Closes all connections when the server ends. The handler is not told.
    void CloseAll(DisconnectCause cause);
    /// Sends what is queued, and drops clients for which too many bytes are waiting.
    void Flush();
    /// Blocks until there may be something to receive, or until `due`.
    void Wait(std::optional<Engine::Duration> due, std::chrono::milliseconds longest);

    /// The key by which clients recognise the server.
    std::string PublicKey() const { return SealingKeyToText(keys.publicKey); }
    std::uint16_t Port() const { return host->Port(); }

private:
    void Handle(const DatagramEvent& event);
    PacketHandler::Verdict Open(const DatagramEvent& event);
    PacketHandler::Verdict Greet(const DatagramEvent& event);
    void EnforceDeadlines();
    void DropOldestUnauthenticated();
    void DropSlowPeers();
    void Forget(PeerId peer);

    const SealingKeyPair keys;
    const Limits limits;
    const Engine::Clock& clock;
    const std::unique_ptr<DatagramHost> host;
    PacketHandler& handler;
    std::unordered_map<PeerId, std::optional<Seal>> links;  ///< empty until the client has said hello
    std::map<PeerId, Engine::Duration> deadlines;           ///< for clients that have not authenticated yet
    std::vector<PeerId> slowPeers;
    std::string opened;
    std::string sealed;
    bool hasQueued = false;
};

}  // namespace Online
