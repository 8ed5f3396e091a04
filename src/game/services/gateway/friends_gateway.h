#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"
#include "game/services/cloud/database.h"
#include "game/services/record/other_players.h"

namespace Kestrum::Morvask2 {

/// Friends and invitations into rooms: `DBManager::Instance()->friends`. Its lists are filled at sign-in.
class FriendsGateway final : public Component {
public:
    static constexpr int operationInvite_Expired_Second = 300;

    std::vector<std::string> FriendsUserIds;
    std::vector<std::string> InviteUserIds;  ///< Who has asked the player; filled by GetFriendsInvite and live.
    std::vector<std::string> SentInviteUserIds;
    std::vector<OperationInviteData> operationInviteCache;

    /// Takes an invitation into a room out of the cache, and off the server.
    void RemoveOperationInviteCacheList(std::string opId);

    // A list is nothing when a read fails or a profile is malformed; deleted accounts are left out.

    /// Also renews `FriendsUserIds`.
    Future<std::optional<std::vector<FriendsData>>> GetFriends();
    /// Only `FriendsUserIds`, which stay as they are if they cannot be read.
    Task<> RenewFriendIds();
    /// The senders of waiting requests. Also renews `InviteUserIds`.
    Future<std::optional<std::vector<FriendsData>>> GetFriendsInvite();
    /// Any player's name, level and clan. Their presence is not required.
    static Task<Result<FriendsData, ProfileFailure>> GetPublicProfile(std::string userId);
    /// By the exact name, in lower case.
    Task<Result<FriendsData, SearchFailure>> SearchUser(std::string username);

    // Each changes both players' records, or neither.
    /// Whoever has asked the player becomes a friend without an answer.
    Future<bool> SentFriendInvite(const std::string& userID);
    /// Raises `ChangeFriendCount`.
    Future<bool> AcceptFriendInvite(const std::string& userID);
    Future<bool> DeniedFriendInvite(const std::string& userID);
    Future<bool> DeleteFriendFromDB(const std::string& userID);
    /// Into a room. It arrives though the window is closed meanwhile, and a failure is told here for the same reason.
    Future<bool> SendOperationInvite(const std::string& userID, const std::string& roomId);

    bool IsFriend(const std::string& userId) const;
    bool HasAskedMe(const std::string& userId) const;
    /// Whether that player is neither a friend, nor has asked or been asked.
    bool IsStranger(const std::string& userId) const;

    // ---- For DBManager, as the player comes and goes

    /// From the player's whole record. It takes the waiting invitations off the server.
    void ReadSocialCaches(const Cloud::Snapshot& record);
    /// Tells the player who has asked since the menu first opened, in matches too.
    Task<> FollowInvitations();
    void StopSocialListeners();
    /// What he has been told of stays, or he would hear of it again. The invitations are no longer on the server.
    void ForgetFriends();
    /// For another player.
    void ForgetInvitations();

private:
    Task<std::optional<std::vector<FriendsData>>> LoadFriendList(std::string route, std::vector<std::string>& ids);
    void StartSocialListeners();
    Task<> AcceptIfAsked(std::string userID);
    Task<> ReadIds(Cloud::Path list, std::vector<std::string>& ids);
    void NewFriendInviteEvent(const Cloud::Snapshot& request);
    void NewOpInviteEvent(const Cloud::Snapshot& invitation);
    Task<> NewFriendInviteArrived(std::string userID);
    Task<> NewOpInvite(OperationInviteData invite);

    Cloud::Listener incomingFriendInviteQuery;
    Cloud::Listener incomingOpInviteQuery;
    Cloud::Listener renewedOpInviteQuery;
    std::int64_t friendInviteStartTime = 0;  ///< Requests from before are not announced.
};

}  // namespace Kestrum::Morvask2
