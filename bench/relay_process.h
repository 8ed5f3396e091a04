#pragma once

#include "online/transport/udp_network.h"
#include "server/relay/relay_server.h"
#include "server_process.h"

namespace Bench {

/// A relay on loopback. Its address is its port.
ServerProcess::Serve ServeRelay(Server::RelayOptions relay, Online::UdpOptions network = {});

}  // namespace Bench
