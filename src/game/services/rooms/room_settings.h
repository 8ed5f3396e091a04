/// A co-operative room's properties as plain values. They come from other players, so reading them checks each one.
#pragma once

#include <optional>
#include <string>

#include "online/relay/relay_types.h"

namespace Online {
class Room;
}

namespace Kestrum::Networking {

/// The keys of the visibility option.
namespace RoomVisibility {
inline constexpr int IdOnly = 0;
inline constexpr int Friends = 1;
inline constexpr int Everyone = 2;
}  // namespace RoomVisibility

/// The values of the property `ROOM_STATUS`.
namespace RoomStatus {
inline constexpr int Waiting = 0;
inline constexpr int Playing = 1;
}  // namespace RoomStatus

/// The options of the room panel, each as its widget's key.
struct RoomSettings {
    int map = 0;
    int visibility = RoomVisibility::Everyone;
    int voiceSupport = 0;
    int friendlyFire = 0;
    int timeProgress = 0;
    int timeSpeed = 0;
    int weather = 0;
    int startWeather = 0;
    int startTime = 0;
    std::string tasks;  ///< "1" or "0" for each task type.

    /// Nothing if an option is missing, of another type or out of range.
    static std::optional<RoomSettings> Read(const Online::RelayTable& properties);
    /// Takes over the options among `changes` that are sound.
    void Merge(const Online::RelayTable& changes);
    Online::RelayTable ToProperties() const;

    bool operator==(const RoomSettings&) const = default;
};

/// A room as the browser lists it.
struct ListedRoom {
    std::string name;
    std::string description;
    std::string creatorName;
    std::string creatorId;
    int gameMode = 0;
    int status = RoomStatus::Waiting;
    int playerCount = 0;
    int maxPlayers = 0;
    RoomSettings settings;  ///< Only the map, visibility, voice and tasks are listed.

    /// Nothing for a room that cannot be joined from the list, or whose properties are unsound.
    static std::optional<ListedRoom> Read(const Online::RoomListing& listing);
};

int MaxPlayersOfKey(int key);
int KeyOfMaxPlayers(int maxPlayers);

/// Six random digits. Whether they are free shows only when the room is created.
std::string DrawRoomName();
/// The signed-in player's new room, still without a name.
Online::RoomOptions NewRoom(const RoomSettings& settings, int maxPlayers, const std::string& description);
/// Whether the local player has opened the room that he is in, and with a room card. Quick rooms cost none.
bool IsOwnPaidRoom();
/// For the master: writes the visibility, and lists or hides the room to match.
void WriteRoomVisibility(int key);
/// A member who is ready for the match waits so long for the master to name its scene, and then leaves the room.
inline constexpr double LongestSceneWait = 30;  ///< s
/// For the master: takes the whole room into that map's scene.
void LoadMatchScene(int map);
/// "Players (2/6)", localised.
std::string DescribePlayerCount(const Online::Room& room);

}  // namespace Kestrum::Networking
