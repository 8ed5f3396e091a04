#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/clock.h"
#include "engine/core/future.h"
#include "engine/core/signal.h"
#include "online/relay/room.h"

namespace Online {

class DatagramNetwork;
class RoomObjects;

enum class RelayState { Disconnected, Connecting, Ready, InLobby, Joining, InRoom, Leaving };

struct ConnectOptions {
    std::string address;        ///< "host:port" of the region's relay
    std::string applicationId;  ///< the relay's public key
    std::string region;         ///< "eu"
    std::string userId;
    std::string cloudToken;   ///< the identity token, with the nickname; it is sealed on the way and never logged
    std::string fullVersion;  ///< "1.4.2.7"
    std::string version;      ///< "1.4.2"; only players of one version and region meet
};

/// One player's connection to the relay: lobbies, rooms, properties and events. The game reaches it as `Relay()`
/// (online/replication/relay_service.h), which adds networked objects and scenes.
///
/// Every signal is raised from Pump, never inside the call that asked for it, and after the state has been updated.
/// What needs a room does nothing outside one.
class RelayClient : public Engine::Object {
public:
    RelayClient(const Engine::Clock& clock, std::unique_ptr<DatagramNetwork> network);
    ~RelayClient() override;

    /// Takes in what has arrived and raises the signals.
    void Pump();
    /// Sends what has been queued.
    void Flush();

    // ---- Connection

    /// Does nothing unless disconnected.
    void Connect(const ConnectOptions& options);
    void Disconnect();
    /// After a change of name, with the new one in a fresh identity token.
    void ShowToken(std::string cloudToken);

    RelayState State() const { return state; }
    /// Authenticated. It stays true through joining, leaving and changes of scene.
    bool IsConnected() const { return state >= RelayState::Ready; }
    bool IsConnectedAndReady() const { return IsOnMasterServer() || InRoom(); }
    bool IsOnMasterServer() const { return state == RelayState::Ready || InLobby(); }
    bool InLobby() const { return state == RelayState::InLobby; }
    /// False as soon as LeaveRoom is called or the link drops.
    bool InRoom() const { return state == RelayState::InRoom; }

    const std::string& UserId() const { return identity.userId; }
    const std::string& Region() const { return identity.region; }
    int PlayersOnline() const { return playersOnline; }
    int RoundTripMilliseconds() const;
    /// Whether the link has been cut for so long that what others control is no longer where this game shows it. After
    /// the cut that lasts until whatever rests has been told of again.
    bool IsOutOfTouch() const;
    /// Of all links since the client was made, with all headers.
    std::int64_t BytesIn() const;
    std::int64_t BytesOut() const;

    std::int64_t ServerMilliseconds() const;
    /// The same as a wrapping stamp that is never 0. Subtract two with StampDifference.
    std::int32_t ServerStamp() const;
    double ServerSeconds() const;

    Engine::Signal<> connected;
    /// After `connected`, and again after `roomLeft`.
    Engine::Signal<> connectedToMaster;
    /// The token was refused; `disconnected` follows.
    Engine::Signal<> authenticationFailed;
    /// Once for each lost link or failed attempt; after `roomLeft` if it was in a room.
    Engine::Signal<DisconnectCause> disconnected;

    // ---- Lobbies

    /// Does nothing unless on the master server. The empty name is the default lobby.
    void JoinLobby(std::string_view name = {});
    void LeaveLobby();

    Engine::Signal<> lobbyJoined;
    /// Also when a join or a creation leaves the lobby.
    Engine::Signal<> lobbyLeft;
    /// First every room, even when there is none; later only those that have changed.
    Engine::Signal<const std::vector<RoomListing>&> roomListUpdated;

    // ---- Joining. Each request ends in `roomJoined` or in its own failure signal, whatever the state.

    void CreateRoom(const RoomOptions& options);
    void JoinRoom(std::string_view name);
    /// An open, visible room of the default lobby whose listed properties equal these in type and value.
    void JoinRandomRoom(const RelayTable& expected);
    void LeaveRoom();

    /// `roomJoined` follows.
    Engine::Signal<> roomCreated;
    Engine::Signal<> roomJoined;
    Engine::Signal<const JoinFailure&> createRoomFailed;
    Engine::Signal<const JoinFailure&> joinRoomFailed;
    Engine::Signal<const JoinFailure&> joinRandomFailed;
    Engine::Signal<> roomLeft;

    // ---- In a room

    /// These three are empty outside a room.
    Engine::Ref<const Room> CurrentRoom() const;
    PlayerRef LocalPlayer() const;
    PlayerRef Master() const;
    /// False outside a room.
    bool IsMaster() const;
    /// None outside a room.
    std::vector<PlayerRef> Players() const;

    /// One change of several keys. The local copy changes when the server's echo arrives.
    void SetRoomProperties(const RelayTable& values);
    void SetPlayerProperties(const RelayTable& values);
    /// Adds to an int (0 when absent) on the server, so that additions made at the same moment all count.
    void AddToRoomProperty(std::string_view key, int amount);
    void AddToPlayerProperty(std::string_view key, int amount);
    void JoinTeam(std::uint8_t team);
    /// What shows the cloud that the player is in this room. Empty outside one.
    Engine::Future<std::string> RequestRoomPass();
    void SetRoomOpen(bool open);
    void SetRoomVisible(bool visible);
    void RaiseEvent(std::uint8_t code, RelayValue value, Receivers receivers, Delivery delivery = Delivery::Reliable);

    /// Not for the local player, nor for those who were there before it.
    Engine::Signal<PlayerRef> playerEntered;
    /// After `masterSwitched` and the removal of the player's objects. The player can still be read.
    Engine::Signal<PlayerRef> playerLeft;
    Engine::Signal<PlayerRef> masterSwitched;
    /// With the written keys only. The writer hears it too, even when no value has changed.
    Engine::Signal<const RelayTable&> roomPropertiesChanged;
    Engine::Signal<PlayerRef, const RelayTable&> playerPropertiesChanged;
    Engine::Signal<const RoomEvent&> eventReceived;
    /// The server turned down a write, an event or a creation, and says why.
    Engine::Signal<const std::string&> refused;

    /// While held, what the room sends reliably waits in order and the rest is dropped. Sending goes on.
    /// Leaving the room ends it.
    void HoldRoomTraffic(bool hold);
    /// The networked objects as plain data.
    RoomObjects& Objects() const { return *objects; }

private:
    friend class RoomObjects;
    struct Line;
    struct Handlers;
    using FailureSignal = Engine::Signal<const JoinFailure&>;

    void RunDeferred();
    bool DispatchNext();
    void EndLink(DisconnectCause cause);
    bool BeginJoin(FailureSignal& failed);
    void CloseRoom();

    const Engine::Clock& clock;
    std::unique_ptr<DatagramNetwork> network;
    std::unique_ptr<Line> line;
    std::unique_ptr<RoomObjects> objects;
    RelayState state = RelayState::Disconnected;
    ConnectOptions identity;
    int playersOnline = 0;
    std::optional<std::string> wantedLobby;
    FailureSignal* pendingJoin = nullptr;  ///< while Joining: how that request reports a failure
    std::unique_ptr<Room> room;
    std::deque<Engine::Promise<std::string>> passRequests;
    std::vector<std::unique_ptr<Engine::Object>> departed;  ///< kept readable until the next Pump
    std::deque<std::function<void()>> deferred;
};

/// Milliseconds from one server stamp to a later one, across the wrap.
constexpr std::int32_t StampDifference(std::int32_t later, std::int32_t earlier) {
    return static_cast<std::int32_t>(static_cast<std::uint32_t>(later) - static_cast<std::uint32_t>(earlier));
}

}  // namespace Online
