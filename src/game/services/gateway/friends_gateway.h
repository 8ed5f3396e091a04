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

/// Loads and changes the player's friends, and handles invitations into rooms: `DBManager::Instance()->friends`. The
/// lists are filled at sign-in.
class FriendsGateway final : public Component {
public:
    static constexpr int operationInvite_Expired_Second = 300;

    std::vector<std::string> FriendsUserIds;
    std::vector<std::string> InviteUserIds;  ///< Senders of friend requests. Kept up to date while the menu shows.
    std::vector<std::string> SentInviteUserIds;
    std::vector<OperationInviteData> operationInviteCache;

    /// Removes an invitation into a room from the cache and from the server.
    void RemoveOperationInviteCacheList(std::string opId);

    // GetFriends and GetFriendsInvite return nothing if a read fails or a profile is malformed. They leave out deleted
    // accounts.

    /// Also renews `FriendsUserIds`.
    Future<std::optional<std::vector<FriendsData>>> GetFriends();
    /// Reads only `FriendsUserIds`. If that fails, the old ids stay.
    Task<> RenewFriendIds();
    /// Returns the players whose requests wait for an answer. Also renews `InviteUserIds`.
    Future<std::optional<std::vector<FriendsData>>> GetFriendsInvite();
    /// Returns a player's name, level and clan. His presence may be missing.
    static Task<Result<FriendsData, ProfileFailure>> GetPublicProfile(std::string userId);
    /// Finds a player by his exact name, which must be given in lower case.
    Task<Result<FriendsData, SearchFailure>> SearchUser(std::string username);

    // Each of the next four changes the records of both players, or of neither.

    /// Sends a friend request. If the other player has already asked, the two become friends at once.
    Future<bool> SentFriendInvite(const std::string& userID);
    /// Raises `ChangeFriendCount`.
    Future<bool> AcceptFriendInvite(const std::string& userID);
    Future<bool> DeniedFriendInvite(const std::string& userID);
    Future<bool> DeleteFriendFromDB(const std::string& userID);
    /// Invites a player into a room. If that fails, this function tells the player itself, because the window with the
    /// button may have closed meanwhile.
    Future<bool> SendOperationInvite(const std::string& userID, const std::string& roomId);

    bool IsFriend(const std::string& userId) const;
    bool HasAskedMe(const std::string& userId) const;
    /// Whether there is neither a friendship nor a request between the two players.
    bool IsStranger(const std::string& userId) const;

    // ---- For DBManager, as the player comes and goes

    /// Fills the lists from the player's record, and removes the waiting invitations from the server.
    void ReadSocialCaches(const Cloud::Snapshot& record);
    /// Starts to announce friend requests. Those that came during a match are announced too.
    Task<> FollowInvitations();
    void StopSocialListeners();
    /// Clears the lists for the next sign-in. The known friend requests stay, so that they are not announced again, and
    /// the invitations stay, because they are no longer on the server.
    void ForgetFriends();
    /// Clears what ForgetFriends keeps, because another player may sign in next.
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
    std::int64_t friendInviteStartTime = 0;  ///< Earlier requests are not announced.
};

}  // namespace Kestrum::Morvask2
