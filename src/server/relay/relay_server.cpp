/*
 * Joins a listener and a router and drives both from the caller's thread. Each is built with a
 * reference to the other, and one `Pump` receives, drops the peers that the router has dismissed,
 * updates the router and flushes.
 */
#include "server/relay/relay_server.h"

#include "online/transport/sealed_listener.h"
#include "server/relay/message_router.h"
#include "server/relay/relay_limits.h"

namespace Server {

struct RelayServer::State {
    // Members are built in the order of their declaration. `options` must come first, as the
    // others read it and `givenOptions` is moved from by then. The listener gets a router that is
    // not built yet, so its constructor may keep the reference but not use it.
    State(RelayOptions givenOptions, const Engine::Clock& clock, std::unique_ptr<Online::DatagramHost> host)
        : options(std::move(givenOptions)),
          listener(options.keys,
                   {Relay::Limits::TimeToAuthenticate, Relay::Limits::Backlog, Relay::Limits::TotalBacklog}, clock,
                   std::move(host), router),
          router(options, clock, listener) {}

    const RelayOptions options;
    Online::SealedListener listener;
    Relay::MessageRouter router;
};

RelayServer::RelayServer(RelayOptions options, const Engine::Clock& clock, std::unique_ptr<Online::DatagramHost> host)
    : state(std::make_unique<State>(std::move(options), clock, std::move(host))) {}

RelayServer::~RelayServer() {
    state->listener.CloseAll(Online::DisconnectCause::DroppedByServer);
}

void RelayServer::Pump() {
    state->listener.Receive();
    for (const Online::PeerId peer : state->router.TakeDismissed()) {
        state->listener.Drop(peer, Online::DisconnectCause::DroppedByServer);
    }
    state->router.Update();
    // Comes last, so that what the steps above have queued need not wait for the next call.
    state->listener.Flush();
}

void RelayServer::Wait(std::chrono::milliseconds longest) {
    state->listener.Wait(state->router.NextFlush(), longest);
}

void RelayServer::SetBan(const std::string& userId, std::int64_t until) {
    state->router.SetBan(userId, until);
}

std::string RelayServer::ApplicationId() const {
    return state->listener.PublicKey();
}

std::uint16_t RelayServer::Port() const {
    return state->listener.Port();
}

std::size_t RelayServer::PlayerCount() const {
    return state->router.PlayerCount();
}

}  // namespace Server
