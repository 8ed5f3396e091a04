/// What a relay client and the relay say to each other, inside sealed packets (online/transport/sealing.h).
///
///   packet     message...     back to back, without lengths
///   message    variant        a ClientMessage or a ServerMessage: only ever append to the lists below
///   value      variant (RelayValue::Content); vectors and quaternions are floats in the order x, y, z, w
///
/// Everything else is encoded as in online/transport/encoding.h, with a record's fields in the order in which they are
/// declared. State batches, unreliable events and most pings travel unreliably; all else is one reliable, ordered
/// stream. A Pong travels as its Ping did. The server ends a connection by closing it with a DisconnectCause.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "online/relay/relay_types.h"
#include "online/transport/encoding.h"

namespace Online::RelayProtocol {

inline constexpr std::size_t LargestClientMessage = 4096;  ///< bytes
inline constexpr std::size_t LargestStateBatch = 1100;     ///< bytes, so that a batch needs only one datagram
inline constexpr int DeepestValue = 4;                     ///< nested arrays and tables
inline constexpr int MostTableKeys = 64;
inline constexpr int MostViewsPerObject = 32;

/// A creator numbers its views without asking anyone: actor 3 has the ids 300'001 to 399'999.
inline constexpr int ViewIdsPerActor = 100'000;
inline constexpr int HighestActor = 21'000;  ///< keeps view ids within an int

// ---- In a room. The server checks what a member sends and passes it on as RoomTraffic.

struct PlayerRecord {
    int actor = 0;
    std::string userId;
    std::string nickname;
    RelayTable properties;
};

/// Only from the server.
struct PlayerEntered {
    PlayerRecord player;
};

/// Only from the server, with the player who has left as the sender.
struct PlayerLeft {};

/// Only from the server.
struct SetNickname {
    std::string nickname;
};

struct WriteProperties {
    int actor = 0;  ///< the player whose properties change; 0 for the room
    RelayTable values;
    bool add = false;  ///< adds the values, which must be ints; all members then receive the sums
};

struct SetRoomFlags {
    std::optional<bool> open;
    std::optional<bool> visible;
};

struct RaiseEvent {
    std::uint8_t code = 0;
    Receivers receivers = Receivers::All;
    RelayValue value;
};

struct CreateObject {
    ViewId id = 0;  ///< the id of its first view; the other views have the next ids
    int viewCount = 1;
    bool roomObject = false;
    std::string templatePath;
    Engine::Vec3 position;
    Engine::Quat rotation;
    RelayArray data;
};

struct DestroyObject {
    ViewId id = 0;
};

struct RemoteCall {
    ViewId view = 0;
    std::uint32_t name = 0;  ///< see HashCallName
    Receivers receivers = Receivers::All;
    RelayArray arguments;
};

struct RequestOwnership {
    ViewId view = 0;
};

struct TransferOwnership {
    ViewId view = 0;
    int owner = 0;
};

/// The states of some views (state_batch.h). The server does not look inside.
struct StateBatch {
    std::string bytes;
};

using RoomMessage =
    std::variant<PlayerEntered, PlayerLeft, SetNickname, WriteProperties, SetRoomFlags, RaiseEvent, CreateObject,
                 DestroyObject, RemoteCall, RequestOwnership, TransferOwnership, StateBatch>;

// ---- From a client

struct Authenticate {
    std::string userId;
    std::string cloudToken;  ///< the identity token, which also holds the nickname
    std::string fullVersion;
    std::string version;
    std::string region;
};

struct Ping {
    std::int64_t clientTime = 0;  ///< microseconds
};

struct JoinLobby {
    std::string name;
};

struct LeaveLobby {};

struct CreateRoom {
    RoomOptions options;
};

struct JoinRoom {
    std::string name;
};

struct JoinRandomRoom {
    RelayTable expected;
};

struct LeaveRoom {};

/// Answered with a RoomPass.
struct RequestRoomPass {};

/// A new identity token, sent after the player's name has changed.
struct ShowToken {
    std::string cloudToken;
};

using ClientMessage = std::variant<Authenticate, Ping, JoinLobby, LeaveLobby, CreateRoom, JoinRoom, JoinRandomRoom,
                                   LeaveRoom, RoomMessage, RequestRoomPass, ShowToken>;

// ---- From the server

struct Welcome {
    int playersOnline = 0;
};

struct Pong {
    std::int64_t clientTime = 0;  ///< as in the Ping
    std::int64_t serverTime = 0;  ///< ms
};

struct PlayersOnline {
    int count = 0;
};

/// A RoomList always follows.
struct LobbyJoined {
    std::string name;
};

struct RoomList {
    std::string lobby;
    std::vector<RoomListing> rooms;
};

/// Followed by a CreateObject for every live object, then by a TransferOwnership for each view that has a new owner.
struct RoomJoined {
    std::string name;
    bool open = true;
    bool visible = true;
    int maxPlayers = 0;
    RelayTable properties;
    std::vector<PlayerRecord> players;  ///< in actor order, so the joiner is last
};

struct RoomLeft {};

/// A room message broke a rule and had no effect.
struct Refused {
    std::string reason;
};

struct RoomTraffic {
    int sender = 0;
    std::uint32_t time = 0;  ///< the low bits of the server's time in ms
    RoomMessage message;
};

/// Proves to the cloud that the player is in this room (online/cloud/room_pass.h). Empty outside a room.
struct RoomPass {
    std::string text;
};

using ServerMessage = std::variant<Welcome, Pong, PlayersOnline, LobbyJoined, RoomList, RoomJoined, JoinFailure,
                                   RoomLeft, Refused, RoomTraffic, RoomPass>;

std::string Encode(const ClientMessage& message);
std::string Encode(const ServerMessage& message);
/// Takes one message off the front of a packet. Returns nothing if it is malformed. A float that is not a number reads
/// as 0.
std::optional<ClientMessage> TakeClientMessage(std::string_view& packet);
std::optional<ServerMessage> TakeServerMessage(std::string_view& packet);

std::size_t EncodedSize(const RelayTable& table);
std::size_t EncodedSize(const RelayArray& array);

using Encoding::AppendInteger;
using Encoding::TakeInteger;

/// The 32-bit FNV-1a hash that stands for a remote call's name on the wire.
std::uint32_t HashCallName(std::string_view name);

}  // namespace Online::RelayProtocol
