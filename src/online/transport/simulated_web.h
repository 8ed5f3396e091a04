// The web transport on a `SimulatedNetwork`, which must outlive what is made here. Certificates play no part in it.
#pragma once

#include "engine/core/result.h"
#include "online/transport/web_transport.h"

namespace Online {

class SimulatedNetwork;

/// Its links leave from `host`, so cutting that host cuts them.
std::unique_ptr<WebConnector> MakeSimulatedConnector(SimulatedNetwork& network, std::string host);

/// The listener never waits in `Poll`. Port 0 picks a free one; fails when the port is taken.
Engine::Result<BoundWebListener> ListenSimulated(SimulatedNetwork& network, const std::string& host,
                                                 std::uint16_t port);

}  // namespace Online
