#pragma once

#include "online/transport/datagram.h"

namespace Online {

struct UdpOptions {
    std::chrono::milliseconds timeout = DatagramTimeout;
    /// A client that is not polled, as during a long scene load, keeps its link alive from a thread of its own for this
    /// long.
    std::chrono::milliseconds longestUnattended = std::chrono::seconds(90);
    /// A listener does not answer further attempts from the same address, nor many more than these in a second.
    std::size_t mostPeersPerHost = 256;
};

/// Real links over UDP and IPv4.
class UdpNetwork final : public DatagramNetwork {
public:
    explicit UdpNetwork(UdpOptions options = {}) : options(options) {}

    std::unique_ptr<DatagramHost> Listen(const std::string& host, std::uint16_t port, std::size_t mostPeers) override;
    std::unique_ptr<DatagramHost> Connect(const std::string& host, std::uint16_t port) override;

private:
    UdpOptions options;
};

}  // namespace Online
