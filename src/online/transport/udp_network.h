#pragma once

#include "online/transport/datagram.h"

namespace Online {

struct UdpOptions {
    std::chrono::milliseconds timeout = DatagramTimeout;
    /// How long a client that is not polled, as during a long scene load, stays connected. Meanwhile another thread
    /// keeps its connection alive.
    std::chrono::milliseconds longestKeepAlive = std::chrono::seconds(90);
    /// The most connections with one address that a listener has at a time, and that it accepts in a second.
    std::size_t mostPeersPerHost = 256;
};

/// Real connections over UDP and IPv4.
class UdpNetwork final : public DatagramNetwork {
public:
    explicit UdpNetwork(UdpOptions options = {}) : options(options) {}

    std::unique_ptr<DatagramHost> Listen(const std::string& host, std::uint16_t port, std::size_t mostPeers) override;
    std::unique_ptr<DatagramHost> Connect(const std::string& host, std::uint16_t port) override;

private:
    UdpOptions options;
};

}  // namespace Online
