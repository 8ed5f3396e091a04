/*
 * Keeps the list of a room's players in line with the relay. FollowRoom and the join events read
 * public profiles into `playerRoomValues`, and UpdatePlayerListView rebuilds the rows from that
 * map and the relay's member list. The local player's row comes from his own record instead.
 * `inRoom` is set by FollowRoom and cleared by ClearPlayerListView, and outside that span joins
 * start no reads and the rows are not rebuilt.
 */
#include "game/menu/rooms/room_players.h"

#include <fmt/format.h>

#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/services/gateway/friends_gateway.h"
#include "game/services/record/user_data.h"
#include "game/services/rooms/room_settings.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Networking {

using namespace Morvask2;
using Online::Relay;

namespace {

// Takes the id by value, because the routine can outlive the caller's string. Only an unreadable
// profile counts as Failed and is worth another attempt; other failures count as Missing. The id
// is kept in both cases, so that the result can still be matched to a member.
Task<PlayerRoomValues> ReadProfile(std::string userId) {
    const auto profile = co_await FriendsGateway::GetPublicProfile(userId);
    if (profile) {
        co_return PlayerRoomValues{ProfileRead::Found, *profile};
    }
    const bool canRetry = profile.Failure() == ProfileFailure::Unreadable;
    co_return PlayerRoomValues{canRetry ? ProfileRead::Failed : ProfileRead::Missing, {.userId = userId}};
}

}  // namespace

Task<std::vector<PlayerRoomValues>> ReadProfiles(Component& owner, std::vector<std::string> userIds) {
    std::vector<Future<PlayerRoomValues>> reads;
    for (const std::string& userId : userIds) {
        reads.push_back(owner.Start(ReadProfile(userId)));
    }
    return AllOf(std::move(reads));
}

void PlayerListEntry::Initialize(const FriendsData& player) {
    Start(plate.Show(player));
}

void PlayerListEntry::SetCommander(bool state) {
    commanderArea->SetActive(state);
}

void RoomPlayerList::OnCreate() {
    Relay().playerEntered.Add(this, &RoomPlayerList::NewPlayerJoinRoom);
    Relay().playerLeft.Add(this, &RoomPlayerList::PlayerLeftRoom);
    Relay().masterSwitched.Add(this, [this](Online::PlayerRef) { UpdatePlayerListView(); });
}

Task<bool> RoomPlayerList::FollowRoom() {
    // Set before the reads begin, so that a player who joins during them is added by
    // NewPlayerJoinRoom.
    inRoom = true;
    std::vector<std::string> others;
    for (const Online::PlayerRef& player : Relay().Players()) {
        if (!player->isLocal) {
            others.push_back(player->userId);
        }
    }
    return GetAllPlayersData(std::move(others));
}

void RoomPlayerList::ClearPlayerListView() {
    inRoom = false;
    // Also ends reads and retries that are still running for the old room, which could otherwise
    // add its players to the next one.
    StopRoutines();
    playerRoomValues.clear();
    playersContentList->DestroyChildren();
    playerCountText->SetText(LocalizationSystem::GetLocalisedValue("players"));
}

Task<bool> RoomPlayerList::GetAllPlayersData(std::vector<std::string> userIds) {
    const std::vector<PlayerRoomValues> profiles = co_await ReadProfiles(*this, std::move(userIds));
    bool isComplete = true;
    for (const auto& [outcome, player] : profiles) {
        // A player may have left during the read. He is neither stored again nor counted as a
        // failure.
        if (!Relay().InRoom() || !Relay().CurrentRoom()->FindUser(player.userId)) {
            continue;
        }
        if (outcome == ProfileRead::Found) {
            playerRoomValues.insert_or_assign(player.userId, player);
        } else if (outcome == ProfileRead::Failed) {
            isComplete = false;  // A profile that does not exist is no failure: the account was deleted.
        }
    }
    // Shows the profiles that were found even if others failed.
    UpdatePlayerListView();
    co_return isComplete;
}

void RoomPlayerList::NewPlayerJoinRoom(Online::PlayerRef player) {
    if (inRoom) {
        Start(AddPlayer(player->userId));
    }
}

Task<> RoomPlayerList::AddPlayer(std::string userId) {
    constexpr double RetrySeconds = 3;
    // Ends when the profile is found, is missing, or the player has left. For example, if a read
    // fails and he leaves during the three seconds, the next result is skipped, the read counts as
    // complete and the loop stops.
    while (!co_await GetAllPlayersData({userId})) {
        co_await Delay(RetrySeconds);
    }
}

void RoomPlayerList::PlayerLeftRoom(Online::PlayerRef player) {
    playerRoomValues.erase(player->userId);
    UpdatePlayerListView();
}

void RoomPlayerList::UpdatePlayerListView() {
    if (!inRoom || !Relay().InRoom()) {
        return;
    }
    const Online::Room& room = *Relay().CurrentRoom();
    const auto addRow = [&](const FriendsData& player) {
        const auto row = Instantiate(playerListEntry, {.parent = playersContentList}).Get<PlayerListEntry>();
        row->Initialize(player);
        row->SetCommander(player.userId == room.Master()->userId);
    };
    // Builds the rows anew each time, which also moves the commander's mark after a switch.
    playersContentList->DestroyChildren();
    const UserData& user = *UserData::Instance();
    addRow({.userId = user.GetUserId(),
            .username = user.GetUsername(),
            .level = user.GetRank(),
            .clanId = user.GetClan()});
    for (const Online::PlayerRef& member : room.Players()) {
        // A member whose profile has not been read gets no row, but the count below is taken from
        // the room. With three members and one unread profile, there are two rows.
        if (const auto read = playerRoomValues.find(member->userId); read != playerRoomValues.end()) {
            addRow(read->second);
        }
    }
    playerCountText->SetText(DescribePlayerCount(room));
}

}  // namespace Kestrum::Networking
