#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>

#include "engine/core/clock.h"
#include "online/transport/datagram.h"
#include "server/relay/relay_options.h"

namespace Server {

/// The relay: lobbies, rooms and the traffic between their members, for every region in its options. It has no thread
/// and keeps nothing on disk.
///
///     RelayServer relay(options, clock, network.Listen(host, port, Online::MostPeers));
///     while (running) {
///         relay.Pump();
///         relay.Wait(20ms);
///     }
class RelayServer {
public:
    RelayServer(RelayOptions options, const Engine::Clock& clock, std::unique_ptr<Online::DatagramHost> host);
    /// Closes every connection.
    ~RelayServer();

    /// Handles what has arrived and sends what is due, without blocking.
    void Pump();
    /// Sleeps until Pump has something to do. Returns at once on a simulated network.
    void Wait(std::chrono::milliseconds longest);

    /// Refuses the user until this time (Unix ms), even with a token from before the ban, and drops his connection
    /// after a few seconds. A time that has passed lifts the ban.
    void SetBan(const std::string& userId, std::int64_t until);

    std::string ApplicationId() const;
    std::uint16_t Port() const;
    std::size_t PlayerCount() const;

private:
    struct State;

    std::unique_ptr<State> state;
};

}  // namespace Server
