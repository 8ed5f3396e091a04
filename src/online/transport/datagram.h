#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "online/transport/delivery.h"

namespace Online {

/// Names a peer from its `Connected` event until its connection ends; afterwards the number may be given to another.
using PeerId = std::uint32_t;

inline constexpr std::size_t LargestPacket = 64 * 1024;           ///< bytes
inline constexpr std::size_t LargestPacketToListener = 8 * 1024;  ///< bytes; limits the memory that strangers can fill
inline constexpr std::size_t LargestUnsplitPacket = 1200;         ///< bytes that fit one datagram on any network
inline constexpr std::size_t MostPeers = 4095;                    ///< that one listener can take
inline constexpr int DatagramHeaders = 40;                        ///< bytes at most: IPv4 20, UDP 8, ENet 12
inline constexpr std::chrono::seconds DatagramTimeout{10};        ///< a peer that is silent this long counts as gone

enum class LinkEnd : std::uint8_t {
    Closed,       ///< by the other end, with `DatagramEvent::closeCode`
    TimedOut,     ///< the other end fell silent
    Unreachable,  ///< nobody answered the attempt to connect
    UnknownName,  ///< the host name could not be resolved
    SocketError,
};

struct DatagramEvent {
    enum class Kind : std::uint8_t { Connected, Received, Ended };

    Kind kind = Kind::Connected;
    PeerId peer = 0;
    std::string_view packet{};  ///< valid until the next `Poll`
    Delivery delivery = Delivery::Reliable;
    LinkEnd end = LinkEnd::Closed;
    std::uint8_t closeCode = 0;  ///< 0 when no reason was given
};

/// One end of packet connections that keep themselves alive: a listener with many peers, or a client with one. For one
/// thread at a time. Destroying it closes every connection with no reason given.
class DatagramHost {
public:
    virtual ~DatagramHost() = default;

    /// Returns the next event without blocking.
    virtual std::optional<DatagramEvent> Poll() = 0;
    /// Queues a packet. One of more than `LargestPacket` bytes, or `LargestPacketToListener` from a client, is dropped.
    virtual void Send(PeerId peer, std::string_view packet, Delivery delivery) = 0;
    /// Sends at once what is queued.
    virtual void Flush() = 0;
    /// Ends a connection and tells the peer why. What is still queued may be lost, and no event follows on this side.
    virtual void Close(PeerId peer, std::uint8_t code) = 0;
    /// Bytes that are held for this peer until it has received them.
    virtual std::size_t Backlog(PeerId peer) const = 0;
    /// Roughly how many bytes are held for all peers that receive too slowly.
    virtual std::size_t TotalBacklog() const = 0;
    /// The peer for which the most bytes are held.
    virtual PeerId FurthestBehind() const = 0;
    /// The address of a listener's peer. All players behind one router have the same.
    virtual std::string Address(PeerId peer) const = 0;
    /// Blocks until there may be something to poll. A simulated host returns at once.
    virtual void Wait(std::chrono::milliseconds longest) = 0;
    virtual std::uint16_t Port() const = 0;
};

/// The network that the relay, the chat and their clients use: `UdpNetwork` or `SimulatedDatagramNetwork`.
class DatagramNetwork {
public:
    virtual ~DatagramNetwork() = default;

    /// Port 0 picks a free one. Null when the address cannot be bound.
    virtual std::unique_ptr<DatagramHost> Listen(const std::string& host, std::uint16_t port,
                                                 std::size_t mostPeers) = 0;
    /// Never null: the first event tells how the attempt went.
    virtual std::unique_ptr<DatagramHost> Connect(const std::string& host, std::uint16_t port) = 0;
};

struct HostAndPort {
    std::string host;
    std::uint16_t port = 0;
};

/// Reads "host:port".
std::optional<HostAndPort> ParseHostAndPort(std::string_view address);

}  // namespace Online
