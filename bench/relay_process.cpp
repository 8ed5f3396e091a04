/*
 * Makes the function that a server process runs: it opens a relay, announces the port that the
 * system picked for it, and pumps until the process is killed.
 */
#include "relay_process.h"

namespace Bench {

ServerProcess::Serve ServeRelay(Server::RelayOptions relay, Online::UdpOptions network) {
    return [relay = std::move(relay), network](const auto& announce) {
        const Engine::SystemClock clock;
        Online::UdpNetwork sockets(network);
        Server::RelayServer server(relay, clock, sockets.Listen("127.0.0.1", 0, Online::MostPeers));
        announce(std::to_string(server.Port()));
        while (true) {
            server.Pump();
            server.Wait(std::chrono::milliseconds(20));
        }
    };
}

}  // namespace Bench
