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
/// Calls that need a room do nothing outside one.
class RelayClient : public Engine::Object {
public:
    RelayClient(const Engine::Clock& clock, std::unique_ptr<DatagramNetwork> network);
    ~RelayClient() override;

    /// Handles the received messages and raises the signals.
    void Pump();
    /// Sends what has been queued.
    void Flush();

    // ---- Connection

    /// Does nothing unless disconnected.
    void Connect(const ConnectOptions& options);
    void Disconnect();
    /// Call this after the player's name has changed, with a fresh identity token that holds the new one.
    void ShowToken(std::string cloudToken);

    RelayState State() const { return state; }
    /// Whether the server knows the player. Stays true through joining, leaving and changes of scene.
    bool IsConnected() const { return state >= RelayState::Ready; }
    bool IsConnectedAndReady() const { return IsOnMasterServer() || InRoom(); }
    bool IsOnMasterServer() const { return state == RelayState::Ready || InLobby(); }
    bool InLobby() const { return state == RelayState::InLobby; }
    /// False as soon as LeaveRoom is called or the connection drops.
    bool InRoom() const { return state == RelayState::InRoom; }

    const std::string& UserId() const { return identity.userId; }
    const std::string& Region() const { return identity.region; }
    int PlayersOnline() const { return playersOnline; }
    int RoundTripMilliseconds() const;
    /// Whether the positions of other players' objects are out of date because the connection was cut. After the cut,
    /// this stays true until the states of all objects have arrived again.
    bool HasStaleStates() const;
    /// Bytes on all connections since the client was made, headers included.
    std::int64_t BytesIn() const;
    std::int64_t BytesOut() const;

    std::int64_t ServerMilliseconds() const;
    /// The server's time in ms as an int that wraps around and is never 0. Subtract two stamps with StampDifference.
    std::int32_t ServerStamp() const;
    double ServerSeconds() const;

    Engine::Signal<> connected;
    /// Raised after `connected`, and again after `roomLeft`.
    Engine::Signal<> connectedToMaster;
    /// The token was refused; `disconnected` follows.
    Engine::Signal<> authenticationFailed;
    /// Raised once for each lost connection or failed attempt; after `roomLeft` if the client was in a room.
    Engine::Signal<DisconnectCause> disconnected;

    // ---- Lobbies

    /// Does nothing unless `IsOnMasterServer`. The empty name is the default lobby.
    void JoinLobby(std::string_view name = {});
    void LeaveLobby();

    Engine::Signal<> lobbyJoined;
    /// Also raised when the player leaves the lobby by joining or creating a room.
    Engine::Signal<> lobbyLeft;
    /// Every room comes first, in one list or several, or in an empty one if there is none. Later lists have only the
    /// rooms that have changed.
    Engine::Signal<const std::vector<RoomListing>&> roomListUpdated;

    // ---- Joining. Each request ends in `roomJoined` or in its own failure signal, whatever the state.

    void CreateRoom(const RoomOptions& options);
    void JoinRoom(std::string_view name);
    /// Joins an open, visible room of the default lobby whose listed properties equal these in type and value.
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

    /// Changes several keys at once. The local copy changes when the server sends the new values back.
    void SetRoomProperties(const RelayTable& values);
    void SetPlayerProperties(const RelayTable& values);
    /// Adds to an int (0 when absent) on the server, so that additions made at the same moment all count.
    void AddToRoomProperty(std::string_view key, int amount);
    void AddToPlayerProperty(std::string_view key, int amount);
    void JoinTeam(std::uint8_t team);
    /// Asks the server for a pass that proves to the cloud that the player is in this room. Empty outside a room.
    Engine::Future<std::string> RequestRoomPass();
    void SetRoomOpen(bool open);
    void SetRoomVisible(bool visible);
    void RaiseEvent(std::uint8_t code, RelayValue value, Receivers receivers, Delivery delivery = Delivery::Reliable);

    /// Raised for players who enter after the local player.
    Engine::Signal<PlayerRef> playerEntered;
    /// Raised after `masterSwitched` and the removal of the player's objects. The player can still be read.
    Engine::Signal<PlayerRef> playerLeft;
    Engine::Signal<PlayerRef> masterSwitched;
    /// Has the written keys only. Also raised for the writer, and even when no value has changed.
    Engine::Signal<const RelayTable&> roomPropertiesChanged;
    Engine::Signal<PlayerRef, const RelayTable&> playerPropertiesChanged;
    Engine::Signal<const RoomEvent&> eventReceived;
    /// The server has refused a write, an event or a creation, and says why.
    Engine::Signal<const std::string&> refused;

    /// While traffic is held, the room's reliable messages wait in order and its unreliable ones are dropped. The
    /// client can still send. Leaving the room ends the hold.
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
    FailureSignal* pendingJoin = nullptr;  ///< while Joining: the signal to raise if the request fails
    std::unique_ptr<Room> room;
    std::deque<Engine::Promise<std::string>> passRequests;
    std::vector<std::unique_ptr<Engine::Object>> departed;  ///< players and rooms, kept readable until the next Pump
    std::deque<std::function<void()>> deferred;
};

/// Milliseconds from one server stamp to a later one, even if the stamps have wrapped around between them.
constexpr std::int32_t StampDifference(std::int32_t later, std::int32_t earlier) {
    return static_cast<std::int32_t>(static_cast<std::uint32_t>(later) - static_cast<std::uint32_t>(earlier));
}

}  // namespace Online
