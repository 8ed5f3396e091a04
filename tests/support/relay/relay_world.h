#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "engine/scene/app.h"
#include "online/relay/relay_link.h"
#include "online/replication/relay_service.h"
#include "online/transport/simulated_network.h"
#include "server/relay/relay_server.h"
#include "support/basics/wire.h"

namespace Testing {

/// One player's App with its relay service, and a diary of the signals that it has raised.
class RelayPeer final : public Engine::Object {
public:
    RelayPeer(std::string name, const Engine::Clock& clock, std::unique_ptr<Online::DatagramNetwork> network);

    /// What has happened since the last call: "roomJoined", "playerLeft wolf", "disconnected 10", ...
    std::vector<std::string> TakeDiary();
    bool HasNoted(std::string_view entry) const;

    const std::string name;
    std::vector<std::string> diary;
    std::vector<Online::RoomListing> lastRoomList;
    int settledRounds = 0;
    bool isAlive = true;
    Engine::SimulatedDevice device;
    Engine::App app;
    Online::RelayService& relay;
};

/// A client that sends whatever it likes, as a cheat would.
struct RoguePeer {
    std::unique_ptr<Online::DatagramNetwork> network;
    Online::RelayLink link;
    std::vector<Online::RelayProtocol::ServerMessage> received;
    bool isListening = true;

    template <class Message>
    int Count() const {
        return static_cast<int>(std::ranges::count_if(
            received, [](const auto& message) { return std::holds_alternative<Message>(message); }));
    }
};

/// The relay allows each member one object from this folder of templates, and the room none.
inline constexpr std::string_view SingleObjects = "Single/";

/// A relay server and its clients in one thread: on a simulated clock and network, or in real time over loopback.
class RelayWorld {
public:
    using Condition = std::function<bool()>;

    explicit RelayWorld(Wire wire, std::uint64_t seed = 1, std::size_t mostPlayers = 100);

    /// Valid options for the user of that name, whose nickname is the same.
    Online::ConnectOptions OptionsFor(const std::string& name) const;
    /// An identity of that name, valid for an hour.
    Online::Cloud::IdentityClaims ClaimsOf(const std::string& name) const;
    std::string TokenFor(const Online::Cloud::IdentityClaims& claims) const { return signer.Issue(claims); }
    const Engine::Clock& Clock() const;

    /// The peer's diary is empty after each of these. Those that enter the room also empty all others.
    RelayPeer& Add(const std::string& name, bool mayBeKilled = false);
    void Connect(RelayPeer& peer);
    RelayPeer& Connected(const std::string& name);
    /// Enters the room of `TestRoom`, which the first peer creates.
    void Enter(RelayPeer& peer);
    RelayPeer& Member(const std::string& name, bool mayBeKilled = false);

    RoguePeer& SealedRogue(const std::string& name);
    /// Adds a rogue that is authenticated and in the room of `TestRoom`.
    RoguePeer& RogueMember(const std::string& name);

    /// Stops a peer without a word to anyone.
    void Kill(RelayPeer& peer);

    void Step();
    void RunFor(double seconds);
    [[nodiscard]] bool RunUntil(const Condition& condition, double limitSeconds = 30);
    /// Runs until what the members have sent reliably, and what they answer to it, has reached all of them.
    void Settle();

    /// Run on each App as it is added, to give it templates and scenes.
    std::function<void(RelayPeer&)> furnish;
    Engine::Duration frameTime = std::chrono::milliseconds(16);
    Engine::SimulatedClock simulatedClock;
    Online::SimulatedNetwork network;
    std::unique_ptr<Server::RelayServer> server;
    std::vector<std::unique_ptr<RelayPeer>> peers;

private:
    std::unique_ptr<Online::DatagramNetwork> NetworkOf(const std::string& host, bool mayBeKilled);
    void Require(const Condition& condition, std::string_view what);
    void ClearDiaries();

    Wire wire;
    Engine::SystemClock systemClock;
    Online::Cloud::TokenSigner signer;
    std::vector<std::unique_ptr<RoguePeer>> rogues;
};

/// Room "123456" of the default lobby, for 12, with a few of the game's properties.
Online::RoomOptions TestRoom(const std::string& creator);

/// A test that runs over both transports.
class OverBothWires : public testing::TestWithParam<Wire> {
protected:
    RelayWorld world{GetParam()};
};

std::string WireName(const testing::TestParamInfo<Wire>& info);

}  // namespace Testing

#define RUN_OVER_BOTH_WIRES(Suite) \
    INSTANTIATE_TEST_SUITE_P(, Suite, testing::Values(Testing::Wire::Simulated, Testing::Wire::Real), Testing::WireName)
