/// A co-operative room's properties as plain values. Other players write them, so each is checked when it is read.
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

/// The options of the room panel, each as the key of the selected entry.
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

    /// Returns nothing if an option is missing, out of range or of a wrong type.
    static std::optional<RoomSettings> Read(const Online::RelayTable& properties);
    /// Takes over the valid options among `changes`.
    void Merge(const Online::RelayTable& changes);
    Online::RelayTable ToProperties() const;

    bool operator==(const RoomSettings&) const = default;
};

/// A room in the list of the room browser.
struct ListedRoom {
    std::string name;
    std::string description;
    std::string creatorName;
    std::string creatorId;
    int gameMode = 0;
    int status = RoomStatus::Waiting;
    int playerCount = 0;
    int maxPlayers = 0;
    RoomSettings settings;  ///< Only the map, visibility, voice and tasks are known.

    /// Returns nothing for a room that is closed, hidden or removed, or that has invalid properties.
    static std::optional<ListedRoom> Read(const Online::RoomListing& listing);
};

int MaxPlayersOfKey(int key);
int KeyOfMaxPlayers(int maxPlayers);

/// Returns six random digits. If another room already has this name, the relay refuses to create the new one.
std::string RandomRoomName();
/// Returns the options for a new room of the signed-in player, without a name.
Online::RoomOptions NewRoom(const RoomSettings& settings, int maxPlayers, const std::string& description);
/// Whether the local player is in a room that he has opened with a room card. Quick rooms need none.
bool IsOwnPaidRoom();
/// Only for the room's master. Sets the visibility, and lists or hides the room accordingly.
void WriteRoomVisibility(int key);
/// How long a member who is ready waits for the master to start the match. Then he leaves the room.
inline constexpr double LongestSceneWait = 30;  ///< s
/// Only for the room's master. Loads the map's scene for everybody in the room.
void LoadMatchScene(int map);
/// "Players (2/6)", localised.
std::string DescribePlayerCount(const Online::Room& room);

}  // namespace Kestrum::Networking
