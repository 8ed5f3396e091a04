#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "game/menu/friends/friend_row.h"
#include "game/services/record/other_players.h"
#include "online/relay/relay_value.h"

namespace Kestrum::Networking {

enum class ProfileRead { Found, Missing, Failed };

/// A player's public profile, as a row shows it. If it was not found, `player` holds only his user id.
struct PlayerRoomValues {
    ProfileRead outcome = ProfileRead::Failed;
    Morvask2::FriendsData player;
};

/// Reads all profiles at the same time, as routines of `owner`. Returns them in the order of `userIds`.
Task<std::vector<PlayerRoomValues>> ReadProfiles(Component& owner, std::vector<std::string> userIds);

/// One player's row in the room panel.
class PlayerListEntry final : public Component {
public:
    Morvask2::Social::PlayerPlate plate;
    Ref<Entity> commanderArea;

    void Initialize(const Morvask2::FriendsData& player);
    void SetCommander(bool state);
};

/// The rows of the room's players, the player's own first, and their count.
class RoomPlayerList final : public Component {
public:
    Ref<Entity> playersContentList;
    Template playerListEntry;
    Ref<Ui::Text> playerCountText;

    /// Shows the players of the current room, and follows who joins and leaves. Returns whether the profiles of all who
    /// are still there could be read.
    Task<bool> FollowRoom();
    void ClearPlayerListView();

    void OnCreate() override;

private:
    Task<bool> GetAllPlayersData(std::vector<std::string> userIds);
    void NewPlayerJoinRoom(Online::PlayerRef player);
    /// Adds a player's row. Repeats failed attempts to read his profile.
    Task<> AddPlayer(std::string userId);
    void PlayerLeftRoom(Online::PlayerRef player);
    void UpdatePlayerListView();

    bool inRoom = false;
    std::map<std::string, Morvask2::FriendsData> playerRoomValues;  ///< The other players, by user id.
};

}  // namespace Kestrum::Networking
