/*
 * Runs a relay server and its clients in one loop that a test drives step by step. The waiting
 * methods all come down to Step, which advances the simulated clock, ticks the living peers,
 * serves the rogues and then pumps the server. Each RelayPeer turns the signals of its relay
 * service into diary entries. The helpers build on each other: add, connect, enter the room,
 * settle, clear the diaries. The wire chosen at construction decides which clock and which network
 * they use.
 */
#include "support/relay/relay_world.h"

#include <algorithm>
#include <stdexcept>

#include <fmt/format.h>

#include "online/transport/simulated_datagram.h"
#include "online/transport/udp_network.h"

namespace Testing {

using namespace Online;
using namespace std::chrono_literals;

namespace {

constexpr std::uint8_t SettleEvent = 255;
constexpr auto UdpServerTimeout = 3s;
constexpr std::string_view TestRoomName = "123456";

/// Lets everybody create anything, but from one folder of templates only one object for each member.
constexpr Rules::CreationRight Rights[] = {
    {SingleObjects, Rules::ObjectOwner::Member, 1},
    {"", Rules::ObjectOwner::Member, 1000},
    {"", Rules::ObjectOwner::Room, 1000},
};

// Each key brings its own leading space, so the result joins straight onto a name: "room" with the
// keys GM and ST gives "room GM ST", and an empty table leaves just "room".
std::string KeysOf(const RelayTable& table) {
    std::string keys;
    for (const RelayTable::Entry& entry : table.Entries()) {
        keys += " " + entry.key;
    }
    return keys;
}

}  // namespace

// Members are built in the order of their declaration: device before app, which is given it, and
// app before relay, which refers to a service inside it.
RelayPeer::RelayPeer(std::string name, const Engine::Clock& clock, std::unique_ptr<DatagramNetwork> network)
    : name(std::move(name)),
      app({.clock = clock, .device = device, .workerThreads = false}),
      relay(app.Provide<RelayService>(app, std::move(network))) {
    const auto note = [this](Engine::Signal<>& signal, const char* entry) {
        // The handlers capture this, so a peer must stay at one address; RelayWorld keeps it
        // behind a unique_ptr. The entry is stored as a bare pointer, so pass string literals.
        signal.Add(this, [this, entry] { diary.emplace_back(entry); });
    };
    note(relay.connected, "connected");
    note(relay.connectedToMaster, "connectedToMaster");
    note(relay.authenticationFailed, "authenticationFailed");
    note(relay.lobbyJoined, "lobbyJoined");
    note(relay.lobbyLeft, "lobbyLeft");
    note(relay.roomCreated, "roomCreated");
    note(relay.roomJoined, "roomJoined");
    note(relay.roomLeft, "roomLeft");

    const auto noteFailure = [this](Engine::Signal<const JoinFailure&>& signal, const char* entry) {
        signal.Add(this, [this, entry](const JoinFailure& failure) {
            diary.push_back(fmt::format("{} {}", entry, failure.code));
        });
    };
    noteFailure(relay.createRoomFailed, "createRoomFailed");
    noteFailure(relay.joinRoomFailed, "joinRoomFailed");
    noteFailure(relay.joinRandomFailed, "joinRandomFailed");

    const auto notePlayer = [this](Engine::Signal<PlayerRef>& signal, const char* entry) {
        signal.Add(this, [this, entry](const PlayerRef& player) {
            diary.push_back(fmt::format("{} {}", entry, player->nickname));
        });
    };
    notePlayer(relay.playerEntered, "playerEntered");
    notePlayer(relay.playerLeft, "playerLeft");
    notePlayer(relay.masterSwitched, "masterSwitched");

    relay.disconnected.Add(this, [this](DisconnectCause cause) {
        diary.push_back(fmt::format("disconnected {}", static_cast<int>(cause)));
    });
    relay.refused.Add(this, [this] { diary.emplace_back("refused"); });
    relay.roomListUpdated.Add(this, [this](const std::vector<RoomListing>& rooms) {
        lastRoomList = rooms;
        diary.push_back(fmt::format("roomList {}", rooms.size()));
    });
    relay.roomPropertiesChanged.Add(this, [this](const RelayTable& keys) { diary.push_back("room" + KeysOf(keys)); });
    relay.playerPropertiesChanged.Add(this, [this](const PlayerRef& player, const RelayTable& keys) {
        diary.push_back(player->nickname + KeysOf(keys));
    });
    relay.eventReceived.Add(this, [this](const RoomEvent& event) {
        if (event.code != SettleEvent) {
            diary.push_back(fmt::format("event {} from {}", event.code, event.info.sender->nickname));
        } else if (event.info.sender->isLocal) {
            // Only the peer's own echo counts for Settle. The settle events of others are neither
            // counted nor noted.
            ++settledRounds;
        }
    });
}

std::vector<std::string> RelayPeer::TakeDiary() {
    return std::exchange(diary, {});
}

bool RelayPeer::HasNoted(std::string_view entry) const {
    // Compares whole entries: "playerLeft" does not find "playerLeft wolf".
    return std::ranges::count(diary, entry) > 0;
}

RelayWorld::RelayWorld(Wire wire, std::uint64_t seed, std::size_t mostPlayers)
    : network(simulatedClock, seed), wire(wire), signer("the cloud's secret in tests") {
    // With the default of 100 players the transport takes 101 peers, so one client too many can
    // still reach the relay.
    const std::size_t mostPeers = mostPlayers + 1;
    // Over UDP, port 0 lets the system pick a free port; OptionsFor asks the server which one it
    // got.
    server = std::make_unique<Server::RelayServer>(
        Server::RelayOptions{.keys = SealingKeyPair::Generate(),
                             .cloudKey = signer.Verifier(),
                             .mostPlayers = mostPlayers,
                             .creationRights = Rights},
        Clock(),
        wire == Wire::Real ? UdpNetwork({.timeout = UdpServerTimeout}).Listen("127.0.0.1", 0, mostPeers)
                           : SimulatedDatagramNetwork(network, "relay").Listen("relay", 0, mostPeers));
}

const Engine::Clock& RelayWorld::Clock() const {
    // The clocks are of different types, so the cast gives both branches their common base, and
    // the result refers to the member itself.
    return wire == Wire::Real ? static_cast<const Engine::Clock&>(systemClock) : simulatedClock;
}

std::unique_ptr<DatagramNetwork> RelayWorld::NetworkOf(const std::string& host, bool mayBeKilled) {
    if (wire == Wire::Simulated) {
        return std::make_unique<SimulatedDatagramNetwork>(network, host);
    }
    // Without its keep-alive thread, a client that is no longer pumped is as silent as a dead one.
    return std::make_unique<UdpNetwork>(mayBeKilled ? UdpOptions{.longestKeepAlive = 0s} : UdpOptions{});
}

Cloud::IdentityClaims RelayWorld::ClaimsOf(const std::string& name) const {
    // 1h / 1ms is the plain number 3,600,000, to match a clock reading in milliseconds.
    return {.userId = name, .expiresAt = Clock().UnixMilliseconds() + 1h / 1ms, .name = name};
}

ConnectOptions RelayWorld::OptionsFor(const std::string& name) const {
    return {.address = fmt::format("{}:{}", wire == Wire::Real ? "127.0.0.1" : "relay", server->Port()),
            .applicationId = server->ApplicationId(),
            .region = "eu",
            .userId = name,
            .cloudToken = TokenFor(ClaimsOf(name)),
            .fullVersion = "1.2.3.4",
            .version = "1.2.3"};
}

RelayPeer& RelayWorld::Add(const std::string& name, bool mayBeKilled) {
    RelayPeer& peer = *peers.emplace_back(std::make_unique<RelayPeer>(name, Clock(), NetworkOf(name, mayBeKilled)));
    if (furnish) {
        const Engine::App::Scope scope(peer.app);
        furnish(peer);
    }
    return peer;
}

void RelayWorld::Connect(RelayPeer& peer) {
    peer.relay.Connect(OptionsFor(peer.name));
    Require([&] { return peer.relay.IsConnected(); }, "connecting");
    peer.diary.clear();
}

RelayPeer& RelayWorld::Connected(const std::string& name) {
    RelayPeer& peer = Add(name);
    Connect(peer);
    return peer;
}

void RelayWorld::Enter(RelayPeer& peer) {
    if (std::ranges::any_of(peers, [](const auto& other) { return other->relay.InRoom(); })) {
        peer.relay.JoinRoom(TestRoomName);
    } else {
        peer.relay.CreateRoom(TestRoom(peer.name));
    }
    Require([&] { return peer.relay.InRoom(); }, "entering the room");
    Settle();
    ClearDiaries();
}

RelayPeer& RelayWorld::Member(const std::string& name, bool mayBeKilled) {
    RelayPeer& peer = Add(name, mayBeKilled);
    Connect(peer);
    Enter(peer);
    return peer;
}

RoguePeer& RelayWorld::SealedRogue(const std::string& name) {
    const ConnectOptions options = OptionsFor(name);
    std::unique_ptr<DatagramNetwork> own = NetworkOf(name, false);
    // Taken before own is moved from; the network itself stays where it is on the heap. RoguePeer
    // declares network before link, so the link is destroyed first.
    DatagramNetwork& way = *own;
    RoguePeer& rogue = *rogues.emplace_back(new RoguePeer{
        std::move(own), {way, *ParseHostAndPort(options.address), *SealingKeyFromText(options.applicationId)}});
    Require([&] { return rogue.link.IsSealed(); }, "sealing");
    return rogue;
}

RoguePeer& RelayWorld::RogueMember(const std::string& name) {
    RoguePeer& rogue = SealedRogue(name);
    const ConnectOptions options = OptionsFor(name);
    // Sends both messages at once, without waiting for an answer in between. It asks to join and
    // does not create, so a peer should have entered the room before.
    rogue.link.Send(
        RelayProtocol::Authenticate{name, options.cloudToken, options.fullVersion, options.version, options.region});
    rogue.link.Send(RelayProtocol::JoinRoom{std::string(TestRoomName)});
    Require([&] { return rogue.Count<RelayProtocol::RoomJoined>() == 1; }, "entering the room");
    Settle();
    ClearDiaries();
    return rogue;
}

void RelayWorld::Kill(RelayPeer& peer) {
    // Step skips the peer from now on, and the simulated network cuts the host that bears its
    // name. Over UDP only the first has an effect, so such a peer should be added with
    // mayBeKilled.
    peer.isAlive = false;
    network.Cut(peer.name);
}

// The server comes last, so it can take in what the clients sent in this step; they read its
// answers in the next step at the earliest.
void RelayWorld::Step() {
    simulatedClock.Advance(frameTime);
    for (const auto& peer : peers) {
        if (peer->isAlive) {
            peer->app.Tick();
        }
    }
    for (const auto& rogue : rogues) {
        while (auto incoming = rogue->isListening ? rogue->link.Receive() : std::nullopt) {
            rogue->received.push_back(std::move(incoming->message));
        }
        rogue->link.Flush();
    }
    if (server) {
        server->Wait(2ms);
        server->Pump();
    }
}

void RelayWorld::RunFor(double seconds) {
    const Engine::Duration end = Clock().Now() + Engine::FromSeconds(seconds);
    // Whole frames overshoot a little: 1 s at 16 ms a frame takes 63 steps, or 1.008 s of
    // simulated time.
    while (Clock().Now() < end) {
        Step();
    }
}

bool RelayWorld::RunUntil(const Condition& condition, double limitSeconds) {
    const Engine::Duration end = Clock().Now() + Engine::FromSeconds(limitSeconds);
    // The condition is checked before the limit, so one that already holds costs no step, and one
    // that the last step fulfils still counts.
    while (!condition()) {
        if (Clock().Now() >= end) {
            return false;
        }
        Step();
    }
    return true;
}

void RelayWorld::Require(const Condition& condition, std::string_view what) {
    if (!RunUntil(condition)) {
        throw std::runtime_error(fmt::format("{} took too long", what));
    }
}

void RelayWorld::Settle() {
    // An echo arrives after all that its sender sent before, and after all that the server had for him by then.
    constexpr int Rounds = 4;
    const auto takesPart = [](const auto& peer) { return peer->isAlive && peer->relay.InRoom(); };
    // Each round queues behind the replies that the round before set off, so several rounds also
    // cover answers to answers. Peers that are dead or outside the room start at 1 and are not
    // waited for.
    for (int round = 0; round < Rounds; ++round) {
        for (const auto& peer : peers) {
            peer->settledRounds = takesPart(peer) ? 0 : 1;
            peer->relay.RaiseEvent(SettleEvent, {}, Receivers::All);
        }
        // Asks again who takes part, since a peer may leave the room while the round is under way.
        const auto hasEcho = [&](const auto& peer) { return peer->settledRounds > 0 || !takesPart(peer); };
        Require([&] { return std::ranges::all_of(peers, hasEcho); }, "settling");
    }
}

void RelayWorld::ClearDiaries() {
    for (const auto& peer : peers) {
        peer->diary.clear();
    }
}

RoomOptions TestRoom(const std::string& creator) {
    // Each value keeps the type of its literal: a bare 0 in place of std::uint8_t{0} would be an
    // int and no longer a byte.
    return {.name = std::string(TestRoomName),
            .maxPlayers = 12,
            .properties = {{"C", creator},
                           {"CID", creator},
                           {"GM", std::uint8_t{0}},
                           {"GMP", std::uint8_t{1}},
                           {"ST", 0.0},
                           {"NTC", 0}},
            .listedKeys = {"GM", "GMP"}};
}

std::string WireName(const testing::TestParamInfo<Wire>& info) {
    return info.param == Wire::Real ? "Udp" : "Simulated";
}

}  // namespace Testing
