/// The plain records and codes that the relay's clients and its server have in common.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "online/relay/relay_value.h"
#include "online/transport/delivery.h"
#include "online/transport/disconnect_cause.h"

namespace Online {

/// Why a room could not be joined or created.
struct JoinFailure {
    static constexpr std::int16_t WrongState = 32750;  ///< not on the master server, or the connection ended meanwhile
    static constexpr std::int16_t AlreadyInRoom = 32751;
    static constexpr std::int16_t NameTaken = 32752;
    static constexpr std::int16_t BadOptions = 32753;
    static constexpr std::int16_t NoSuchRoom = 32758;
    static constexpr std::int16_t NoMatch = 32760;
    static constexpr std::int16_t Closed = 32764;
    static constexpr std::int16_t Full = 32765;

    std::int16_t code = WrongState;
    std::string message;
};

struct RoomOptions {
    std::string name;    ///< six digits, unique across the lobbies
    int maxPlayers = 4;  ///< 4..12
    bool open = true;
    bool visible = true;
    RelayTable properties;
    std::vector<std::string> listedKeys;  ///< the properties that the lobby shows and that a random join compares
    std::string lobby;                    ///< empty for the default lobby, the only one that random joins search
};

/// A room as a lobby lists it.
struct RoomListing {
    std::string name;
    bool open = false;
    bool visible = false;
    bool removed = false;  ///< it has been deleted or hidden
    int playerCount = 0;
    int maxPlayers = 0;
    RelayTable properties;
};

/// Who receives a message. `All` includes the sender, to whom the server sends it back. The server decides who the
/// master is.
enum class Receivers : std::uint8_t { All, Others, Master };

/// Names one network view: positive, unique in its room and never reused.
using ViewId = int;

/// The player property that holds the team code.
inline constexpr std::string_view TeamKey = "_pt";
/// The room property that holds the name of the scene that the master has loaded.
inline constexpr std::string_view SceneKey = "_scn";
/// The name of a match scene is this prefix and the map's number. A master can make others load only match scenes, and
/// other players' objects appear only in them.
inline constexpr std::string_view MatchScenePrefix = "game_scene_";

/// What the server stamps on a message.
struct MessageInfo {
    PlayerRef sender;     ///< empty if he has left
    double sendTime = 0;  ///< s, comparable with RelayClient::ServerSeconds
};

struct RoomEvent {
    std::uint8_t code = 0;
    RelayValue value;
    MessageInfo info;
};

}  // namespace Online
