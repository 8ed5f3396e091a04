#include "engine/core/log.h"
#include "online/relay/relay_client_detail.h"
#include "online/relay/room_objects.h"

namespace Online {

using namespace std::chrono_literals;
namespace Protocol = RelayProtocol;

namespace {

constexpr auto PingInterval = 1s;
/// After a silence of this length the client pings more often, to test the connection. The silence may be a cut, or
/// only the loss of a few messages in a quiet room.
constexpr auto UsualSilence = 1100ms;
constexpr auto QueryInterval = 100ms;
/// The `clientTime` of a ping that only tests the connection. Its answer does not set the server's clock, because a
/// stalled connection delivers many answers late and all at once.
constexpr std::int64_t Query = -1;
/// The states of resting objects are sent once a second, so after this time all of them have arrived.
constexpr auto FullStateInterval = 1250ms;
/// About as many messages as a busy match sends in some minutes. If more are held, the scene has hung while loading,
/// and the client disconnects.
constexpr std::size_t MostHeldMessages = 200'000;

}  // namespace

RelayClient::RelayClient(const Engine::Clock& clock, std::unique_ptr<DatagramNetwork> network)
    : clock(clock),
      network(std::move(network)),
      line(std::make_unique<Line>()),
      objects(std::make_unique<RoomObjects>(*this)) {}

RelayClient::~RelayClient() = default;

void RelayClient::Connect(const ConnectOptions& options) {
    if (state != RelayState::Disconnected) {
        return;
    }
    identity = options;
    state = RelayState::Connecting;
    const std::optional<HostAndPort> address = ParseHostAndPort(options.address);
    const std::optional<SealingKey> relayKey = SealingKeyFromText(options.applicationId);
    if (!address || !relayKey) {
        EndLink(address ? DisconnectCause::UnknownApplication : DisconnectCause::BadAddress);
        return;
    }
    line->link = std::make_unique<RelayLink>(*network, *address, *relayKey);
    line->introduced = false;
    line->lastHeard = clock.Now();
    line->statesFreshAt = {};
    line->serverClock = {};
}

void RelayClient::Disconnect() {
    if (state != RelayState::Disconnected) {
        EndLink(DisconnectCause::OwnRequest);
    }
}

void RelayClient::EndLink(DisconnectCause cause) {
    const bool wasInRoom = state == RelayState::InRoom || state == RelayState::Leaving;
    state = RelayState::Disconnected;
    wantedLobby.reset();
    identity.cloudToken.clear();
    line->holding = false;
    line->held.clear();
    line->earlierBytesIn = BytesIn();
    line->earlierBytesOut = BytesOut();
    line->link.reset();
    for (const Engine::Promise<std::string>& request : std::exchange(passRequests, {})) {
        request.Resolve();
    }

    deferred.push_back([this, cause, wasInRoom, joinFailed = std::exchange(pendingJoin, nullptr)] {
        CloseRoom();
        if (wasInRoom) {
            roomLeft.Call();
        }
        if (joinFailed) {
            joinFailed->Call({JoinFailure::WrongState, "The connection ended"});
        }
        if (cause == DisconnectCause::TokenRefused || cause == DisconnectCause::TokenExpired) {
            authenticationFailed.Call();
        }
        disconnected.Call(cause);
    });
}

void RelayClient::ShowToken(std::string cloudToken) {
    if (IsConnected()) {
        line->link->Send(Protocol::ShowToken{std::move(cloudToken)});
    }
}

void RelayClient::Pump() {
    departed.clear();
    do {
        RunDeferred();
    } while (DispatchNext());
}

void RelayClient::RunDeferred() {
    // Run only the actions that are deferred by now. Otherwise a handler that retries at once would keep the frame from
    // ever ending.
    for (std::size_t due = deferred.size(); due > 0; --due) {
        const std::function<void()> action = std::move(deferred.front());
        deferred.pop_front();
        action();
    }
}

bool RelayClient::DispatchNext() {
    if (!line->link) {
        return false;
    }
    if (!line->holding && !line->held.empty()) {
        const Protocol::RoomTraffic traffic = std::move(line->held.front());
        line->held.pop_front();
        Handlers{*this}.On(traffic);
        return true;
    }
    std::optional<RelayLink::Incoming> incoming = line->link->Receive();
    if (!incoming) {
        const std::optional<DisconnectCause> end = line->link->End();
        if (end) {
            EndLink(*end);
        }
        return end.has_value();
    }
    const Engine::Duration now = clock.Now();
    if (line->IsSilentAt(now)) {
        line->statesFreshAt = now + FullStateInterval;
    }
    line->lastHeard = now;
    auto* traffic = std::get_if<Protocol::RoomTraffic>(&incoming->message);
    if (!traffic || !line->holding) {
        std::visit([this](const auto& message) { Handlers{*this}.On(message); }, incoming->message);
    } else if (line->held.size() >= MostHeldMessages) {
        EndLink(DisconnectCause::ClientTimeout);
    } else if (incoming->delivery == Delivery::Reliable) {
        line->held.push_back(std::move(*traffic));
    }
    return true;
}

void RelayClient::Flush() {
    RelayLink* const link = line->link.get();
    if (!link) {
        return;
    }
    const Engine::Duration now = clock.Now();
    if (link->IsSealed() && !line->introduced) {
        line->introduced = true;
        line->nextPing = now;
        // Send this ping before the sign-in. Its answer arrives before the server's welcome, so the server's time is
        // known when the first signal is raised.
        link->Send(Protocol::Ping{now.count()});
        link->Send(Protocol::Authenticate{identity.userId, std::exchange(identity.cloudToken, {}), identity.fullVersion,
                                          identity.version, identity.region});
    } else if (IsConnected() && now >= line->nextPing) {
        line->nextPing = now + PingInterval;
        link->Send(Protocol::Ping{now.count()}, Delivery::Unreliable);
    } else if (IsConnected() && now - line->lastHeard > UsualSilence && now >= line->nextQuery) {
        line->nextQuery = now + QueryInterval;
        link->Send(Protocol::Ping{Query}, Delivery::Unreliable);
    }
    link->Flush();
}

int RelayClient::RoundTripMilliseconds() const {
    return static_cast<int>(std::chrono::round<std::chrono::milliseconds>(line->serverClock.RoundTrip()).count());
}

bool RelayClient::Line::IsSilentAt(Engine::Duration time) const {
    constexpr auto LongestSilence = 2s;
    return time - lastHeard > LongestSilence + serverClock.RoundTrip();
}

bool RelayClient::HasStaleStates() const {
    const Engine::Duration now = clock.Now();
    return line->link && (line->IsSilentAt(now) || now < line->statesFreshAt);
}

std::int64_t RelayClient::BytesIn() const {
    return line->earlierBytesIn + (line->link ? line->link->BytesIn() : 0);
}

std::int64_t RelayClient::BytesOut() const {
    return line->earlierBytesOut + (line->link ? line->link->BytesOut() : 0);
}

std::int64_t RelayClient::ServerMilliseconds() const {
    return line->serverClock.ServerTime(clock.Now()) / 1ms;
}

std::int32_t RelayClient::ServerStamp() const {
    const auto stamp = static_cast<std::int32_t>(ServerMilliseconds());
    return stamp != 0 ? stamp : 1;
}

double RelayClient::ServerSeconds() const {
    return Engine::ToSeconds(line->serverClock.ServerTime(clock.Now()));
}

void RelayClient::Handlers::On(const Protocol::Welcome& welcome) {
    if (client.state != RelayState::Connecting) {
        return;
    }
    client.state = RelayState::Ready;
    client.playersOnline = welcome.playersOnline;
    client.connected.Call();
    if (client.IsOnMasterServer()) {
        client.connectedToMaster.Call();
    }
}

void RelayClient::Handlers::On(const Protocol::Pong& pong) {
    if (pong.clientTime != Query) {
        client.line->serverClock.AddSample(Engine::Duration(pong.clientTime), client.clock.Now(),
                                           std::chrono::milliseconds(pong.serverTime));
    }
}

void RelayClient::Handlers::On(const Protocol::PlayersOnline& online) {
    client.playersOnline = online.count;
}

void RelayClient::Handlers::On(const Protocol::Refused& refusal) {
    Engine::Log::Warning("The relay refused a request: {}", refusal.reason);
    client.refused.Call(refusal.reason);
}

}  // namespace Online
