#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "online/relay/relay_types.h"

namespace Online {

/// A member of a room, as the server last described him. Refer to him by a PlayerRef.
struct RoomPlayer final : Engine::Object {
    int actor = 0;  ///< from 1, never reused in a room
    std::string userId;
    std::string nickname;
    bool isLocal = false;
    bool isMaster = false;
    RelayTable properties;

    /// Empty until the player has joined a team, which differs from being in team 0.
    std::optional<std::uint8_t> Team() const { return properties.Get<std::uint8_t>(TeamKey); }
};

/// The client's copy of the room that it is in. It changes only when the server says so. Use RelayClient to change the
/// room.
class Room final : public Engine::Object {
public:
    std::string name;
    bool open = true;
    bool visible = true;
    int maxPlayers = 0;
    RelayTable properties;

    /// In actor order, the local player included.
    std::vector<PlayerRef> Players() const;
    int PlayerCount() const { return static_cast<int>(players.size()); }
    bool IsFull() const { return PlayerCount() >= maxPlayers; }
    PlayerRef LocalPlayer() const { return FindPlayer(localActor); }
    /// The member with the lowest actor number.
    PlayerRef Master() const;
    PlayerRef FindPlayer(int actor) const;
    PlayerRef FindUser(std::string_view userId) const;

private:
    friend class RelayClient;

    RoomPlayer* Member(int actor) const;

    std::vector<std::unique_ptr<RoomPlayer>> players;
    int localActor = 0;
};

}  // namespace Online
