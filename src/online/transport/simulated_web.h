// The web transport on a `SimulatedNetwork`, which must outlive everything that is made here. It uses no certificates.
#pragma once

#include "engine/core/result.h"
#include "online/transport/web_transport.h"

namespace Online {

class SimulatedNetwork;

/// Its connections start at `host`, so cutting that host cuts them.
std::unique_ptr<WebConnector> MakeSimulatedConnector(SimulatedNetwork& network, std::string host);

/// The listener never waits in `Poll`. Port 0 picks a free one; fails when the port is taken.
Engine::Result<BoundWebListener> ListenSimulated(SimulatedNetwork& network, const std::string& host,
                                                 std::uint16_t port);

}  // namespace Online
