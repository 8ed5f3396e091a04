#pragma once

#include <cstdint>
#include <string_view>

/// The vocabulary of a room that the game and the relay share: property keys, lobby names, event codes, and who may
/// write what.
namespace Rules::RoomKeys {

// Room properties that are fixed when the room is created.
inline constexpr std::string_view CREATOR =
    "C";  ///< string: the creator's user name, or `PUBLIC_LOBBY` in a quick room
inline constexpr std::string_view CREATOR_USERID = "CID";  ///< string
inline constexpr std::string_view GAME_MODE = "GM";        ///< byte: 0 co-operative, 1 team deathmatch
inline constexpr std::string_view VOICE_SUPPORT = "VS";    ///< byte: 1 when the room's chat carries voice
inline constexpr std::string_view ROOM_DESCRIPTION = "D";  ///< string

// The match's settings, which the master can change until `SCENE` is set.
inline constexpr std::string_view GAME_MAP = "GMP";         ///< byte: map index
inline constexpr std::string_view DAY_LENGTH = "DL";        ///< byte: day-length code
inline constexpr std::string_view GAME_START_TIME = "GST";  ///< byte: start-hour code
inline constexpr std::string_view TIME_PROGRESS = "TP";     ///< byte: 1 when the time of day runs
inline constexpr std::string_view FRIENDLY_FIRE = "FF";     ///< byte: 1 when on
inline constexpr std::string_view WEATHER = "W";            ///< byte: 1 when the weather changes
inline constexpr std::string_view SANDBOX_TASKS = "STK";    ///< string: "1" or "0" for each task type

// Room properties that the master writes.
inline constexpr std::string_view ROOM_STATUS = "RS";       ///< byte: 1 once the match is set up
inline constexpr std::string_view ROOM_VISIBILTY = "RV";    ///< byte: 0 by id only, 1 the creator's friends, 2 everyone
inline constexpr std::string_view GAME_SETUP = "GS";        ///< byte: 1 once ROOM_CREATE_TIME is set
inline constexpr std::string_view ROOM_CREATE_TIME = "ST";  ///< double: server time in ms at which the match started
inline constexpr std::string_view GAME_START_WEATHER = "GSW";  ///< byte: id of the current weather
inline constexpr std::string_view NEXT_TASK_COUNTER =
    "NTC";  ///< int: server stamp at which the countdown began, 0 before the first
inline constexpr std::string_view SCENE = "_scn";                ///< string: the match's scene, set when it begins
inline constexpr std::string_view GAME_STATE = "GMSTAT";         ///< reserved for team deathmatch
inline constexpr std::string_view MATCH_START_TIME = "MTCHSRT";  ///< reserved for team deathmatch

// Room properties that any member writes.
inline constexpr std::string_view TEAM1_SCORE = "sT1";  ///< int; it never falls
inline constexpr std::string_view TEAM2_SCORE = "sT2";  ///< int; it never falls

// Player properties; each player writes only its own.
inline constexpr std::string_view PLAYER_FLAG = "pFl";          ///< byte
inline constexpr std::string_view PLAYER_LEVEL = "pLv";         ///< byte
inline constexpr std::string_view PLAYER_KILL_COUNT = "pKi";    ///< int
inline constexpr std::string_view PLAYER_DEATH_COUNT = "pDth";  ///< int
inline constexpr std::string_view PLAYER_TEAM = "_pt";          ///< byte, written by `RelayClient::JoinTeam`

inline constexpr std::string_view PRIVATE_LOBBY = "PL";     ///< the lobby of co-operative rooms
inline constexpr std::string_view PUBLIC_LOBBY = "M2PBLC";  ///< not a lobby but the creator marker of quick rooms

inline constexpr std::uint8_t START_OP_EVENT_CODE = 1;         ///< master only
inline constexpr std::uint8_t TIME_SYNC_EVENT_CODE = 2;        ///< master only
inline constexpr std::uint8_t SANDBOX_VEHICLE_SPAWN_CODE = 3;  ///< a request to the master
inline constexpr std::uint8_t KILL_FEED_EVENT_CODE = 4;

inline constexpr int SmallestRoom = 4;  ///< players
inline constexpr int LargestRoom = 12;  ///< players

inline constexpr int LongestRoomTitle = 28;          ///< UTF-16 units
inline constexpr std::size_t LongestRoomText = 100;  ///< bytes of any property

enum class Writer { Nobody, MasterBeforeMatch, Master, AnyMember };
enum class ValueType { None, Any, Byte, Int, Double, String };

/// Who may change a property once the room exists, and the type of its value.
struct KeyRule {
    Writer writer;
    ValueType type;
};

/// A room can have only keys with a rule. Others would take up space that a match needs.
KeyRule RoomKeyRule(std::string_view key);
ValueType PlayerKeyType(std::string_view key);
bool IsMasterEvent(std::uint8_t code);
/// A room's name doubles as the id that players type: six digits.
bool IsRoomName(std::string_view name);
/// Whether a room's description, or its creator's name, fits one short line of the lobby's list.
bool IsRoomTitle(std::string_view text);

}  // namespace Rules::RoomKeys
