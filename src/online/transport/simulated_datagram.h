#pragma once

#include "online/transport/datagram.h"

namespace Online {

class SimulatedNetwork;

/// The simulated network as one of its hosts sees it. A connection times out when it has been cut for
/// `DatagramTimeout`.
class SimulatedDatagramNetwork final : public DatagramNetwork {
public:
    SimulatedDatagramNetwork(SimulatedNetwork& network, std::string ownHost);

    /// Listens on this host, whatever `host` says.
    std::unique_ptr<DatagramHost> Listen(const std::string& host, std::uint16_t port, std::size_t mostPeers) override;
    std::unique_ptr<DatagramHost> Connect(const std::string& host, std::uint16_t port) override;

private:
    SimulatedNetwork& network;
    std::string ownHost;
};

}  // namespace Online
