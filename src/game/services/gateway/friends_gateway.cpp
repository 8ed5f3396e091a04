// Loads the lists of friends, searches players, and handles friend requests and invitations into rooms.

#include <algorithm>
#include <cstdlib>

#include "game/base/ui/main_menu_notification.h"
#include "game/base/ui/main_notification_manager.h"
#include "game/services/gateway/db_manager_internal.h"

namespace Kestrum::Morvask2 {
namespace {

using ProfileResult = Result<FriendsData, ProfileFailure>;

enum class Presence { Required, Ignored };

Task<ProfileResult> ReadProfile(std::string userId, Presence presence) {
    const auto profile = co_await ReadNode(UserPath(userId, UserTree::PublicProfile), "A profile could not be read:");
    if (!profile || !profile->Exists()) {
        co_return profile ? ProfileFailure::Missing : ProfileFailure::Unreadable;
    }
    const std::optional<int> experience = IntOf(profile->Child("Experience"));
    const std::optional<int> isOnline = IntOf(profile->Child("isOnline"));
    if (!profile->HasChild("Username") || !experience || (presence == Presence::Required && !isOnline)) {
        Log::Warning("The profile of {} is malformed", userId);
        co_return ProfileFailure::Malformed;
    }
    co_return FriendsData{.userId = userId,
                          .username = profile->Child("Username").Text(),
                          .level = UserData::GetRankOtherUser(*experience),
                          .isOnline = isOnline.value_or(Rules::Offline),
                          .clanId = profile->Child("Clan").Text()};
}

/// The two entries of a friend request. A null `value` removes them.
std::vector<Cloud::Write> RequestWrites(const std::string& sender, const std::string& receiver, const Json& value) {
    return {{UserPath(sender, UserTree::SentInvites) / receiver, value},
            {UserPath(receiver, UserTree::IncomingInvites) / sender, value}};
}

std::vector<Cloud::Write> FriendshipWrites(const std::string& one, const std::string& other, const Json& value) {
    return {{UserPath(one, UserTree::MyFriends) / other, value}, {UserPath(other, UserTree::MyFriends) / one, value}};
}

/// Makes all the writes or none, then calls `settle` with the outcome, unless the player has signed out meanwhile.
Task<bool> WriteAtomically(std::vector<Cloud::Write> writes, std::function<void(bool isStored)> settle) {
    const std::string me = OwnId();
    const bool isStored = co_await Succeeds(Database().Update(writes), "A change among friends was not stored:");
    if (me == OwnId()) {
        settle(isStored);
    }
    co_return isStored;
}

/// Adds an invitation to the cache. Once it has expired, `OperationInvitesChanged` makes the menu remove it, because it
/// would hide the next invitation into the same room.
void CacheInvitation(FriendsGateway& gateway, OperationInviteData invite) {
    constexpr double GraceSeconds = 2;  // Ages are rounded down, so the invitation expires a second late.
    const double age = static_cast<double>(DBManager::GetCurrentTimeStamp() - invite.sentTime) / 1000;
    gateway.operationInviteCache.push_back(std::move(invite));
    gateway.After(FriendsGateway::operationInvite_Expired_Second + GraceSeconds - age,
                  [] { Events::Get().OperationInvitesChanged.Call(); });
}

}  // namespace

std::string OwnId() {
    return UserData::Instance()->GetUserId();
}

bool Lists(const std::vector<std::string>& ids, const std::string& userId) {
    return std::ranges::find(ids, userId) != ids.end();
}

void AddOnce(std::vector<std::string>& ids, const std::string& userId) {
    if (!Lists(ids, userId)) {
        ids.push_back(userId);
    }
}

void AddKeys(const Cloud::Snapshot& node, std::vector<std::string>& ids) {
    for (const Cloud::Snapshot& child : node.Children()) {
        AddOnce(ids, child.Key());
    }
}

Future<std::optional<std::vector<FriendsData>>> FriendsGateway::GetFriends() {
    return Start(LoadFriendList(UserTree::MyFriends, FriendsUserIds));
}

Task<> FriendsGateway::RenewFriendIds() {
    return ReadIds(UserTree::MyFriends, FriendsUserIds);
}

Future<std::optional<std::vector<FriendsData>>> FriendsGateway::GetFriendsInvite() {
    return Start(LoadFriendList(UserTree::IncomingInvites, InviteUserIds));
}

Task<std::optional<std::vector<FriendsData>>> FriendsGateway::LoadFriendList(std::string route,
                                                                             std::vector<std::string>& ids) {
    const std::string me = OwnId();
    // Reads the sent requests first. In the other order, a player who accepts in between would be missing in both
    // lists.
    co_await ReadIds(UserTree::SentInvites, SentInviteUserIds);
    co_await RenewFriendIds();
    const auto branch = co_await ReadNode(OwnPath(Cloud::Path(route)), "A list of friends could not be read:");
    if (!branch || me != OwnId()) {
        co_return std::nullopt;
    }
    ids.clear();
    AddKeys(*branch, ids);

    std::vector<Future<ProfileResult>> reads;
    for (const std::string& id : ids) {
        reads.push_back(Start(ReadProfile(id, Presence::Required)));
    }
    const std::vector<ProfileResult> profiles = co_await AllOf(std::move(reads));
    std::vector<FriendsData> people;
    for (const ProfileResult& profile : profiles) {
        if (profile) {
            people.push_back(*profile);
        } else if (profile.Failure() != ProfileFailure::Missing) {
            co_return std::nullopt;
        }
    }
    co_return people;
}

/// Reads a list of ids again, because no listener reports when another player answers a request or ends a friendship.
Task<> FriendsGateway::ReadIds(Cloud::Path list, std::vector<std::string>& ids) {
    const std::string me = OwnId();
    const auto stored = co_await ReadNode(OwnPath(list), "A list of friends could not be read:");
    if (stored && me == OwnId()) {
        ids.clear();
        AddKeys(*stored, ids);
    }
}

Task<ProfileResult> FriendsGateway::GetPublicProfile(std::string userId) {
    return ReadProfile(std::move(userId), Presence::Ignored);
}

Task<Result<FriendsData, SearchFailure>> FriendsGateway::SearchUser(std::string username) {
    if (!Cloud::IsValidKey(username)) {
        co_return SearchFailure::Unreadable;
    }
    const auto owner = co_await ReadNode(NamePath(username), "The search failed:");
    if (!owner || !owner->Exists()) {
        co_return owner ? SearchFailure::NotFound : SearchFailure::Unreadable;
    }
    co_await ReadIds(UserTree::SentInvites, SentInviteUserIds);
    co_await RenewFriendIds();
    if (IsFriend(owner->Text())) {
        co_return SearchFailure::AlreadyFriend;
    }
    const ProfileResult profile = co_await GetPublicProfile(owner->Text());
    if (!profile) {
        co_return SearchFailure::Unreadable;
    }
    FriendsData hit = *profile;
    if (Lists(InviteUserIds, hit.userId)) {
        hit.friendShipState = FriendsData::HasAskedMe;
    } else if (Lists(SentInviteUserIds, hit.userId)) {
        hit.friendShipState = FriendsData::AskedByMe;
    }
    co_return hit;
}

Future<bool> FriendsGateway::SentFriendInvite(const std::string& userID) {
    AddOnce(SentInviteUserIds, userID);
    return Start(WriteAtomically(RequestWrites(OwnId(), userID, Cloud::ServerTime()), [this, userID](bool isStored) {
        if (isStored) {
            Start(AcceptIfAsked(userID));
        } else {
            std::erase(SentInviteUserIds, userID);
        }
    }));
}

/// Makes two players friends if each has sent the other a request, which can happen because requests are not announced
/// in a match. Each player's game checks this after sending a request, so at least one of them finds the other's.
Task<> FriendsGateway::AcceptIfAsked(std::string userID) {
    const std::string me = OwnId();
    const auto request =
        co_await ReadNode(OwnPath(UserTree::IncomingInvites) / userID, "A friend request could not be read:");
    if (request && request->Exists() && me == OwnId()) {
        co_await AcceptFriendInvite(userID);
    }
}

Future<bool> FriendsGateway::AcceptFriendInvite(const std::string& userID) {
    std::vector<Cloud::Write> writes = RequestWrites(userID, OwnId(), nullptr);
    std::ranges::copy(FriendshipWrites(OwnId(), userID, Cloud::ServerTime()), std::back_inserter(writes));
    // The player may also have asked the other one. That request must not remain once they are friends.
    std::ranges::copy(RequestWrites(OwnId(), userID, nullptr), std::back_inserter(writes));
    return Start([this, userID, writes = std::move(writes)]() -> Task<bool> {
        const std::string me = OwnId();
        if (!co_await Succeeds(Database().Update(writes), "A request was not accepted:")) {
            // They may be friends already, because the other player has accepted first or an earlier answer was lost.
            co_await RenewFriendIds();
            if (!IsFriend(userID)) {
                co_await ReadIds(UserTree::IncomingInvites, InviteUserIds);
                co_return false;
            }
        }
        if (me == OwnId()) {
            AddOnce(FriendsUserIds, userID);
            std::erase(InviteUserIds, userID);
            std::erase(SentInviteUserIds, userID);
            Events::Get().ChangeFriendCount.Call();
        }
        co_return true;
    });
}

Future<bool> FriendsGateway::DeniedFriendInvite(const std::string& userID) {
    return Start(WriteAtomically(RequestWrites(userID, OwnId(), nullptr), [this, userID](bool isStored) {
        if (isStored) {
            std::erase(InviteUserIds, userID);
        }
    }));
}

Future<bool> FriendsGateway::DeleteFriendFromDB(const std::string& userID) {
    return Start(WriteAtomically(FriendshipWrites(OwnId(), userID, nullptr), [this, userID](bool isStored) {
        if (isStored) {
            std::erase(FriendsUserIds, userID);
        }
    }));
}

Future<bool> FriendsGateway::SendOperationInvite(const std::string& userID, const std::string& roomId) {
    return Start([invitation = UserPath(userID, UserTree::OperationInvites) / roomId]() -> Task<bool> {
        // Another device may have changed the player's name, and the server refuses an invitation with the old one.
        co_await DBManager::Instance()->RefreshUsername();
        const std::vector<Cloud::Write> writes{{invitation / "Sender", UserData::Instance()->GetUsername()},
                                               {invitation / "SentTime", Cloud::ServerTime()}};
        const bool isStored = co_await Succeeds(Database().Update(writes), "An invitation was not stored:");
        if (!isStored) {
            Kestrum::UI::MainMenuNotification::SendFailure();
        }
        co_return isStored;
    });
}

bool FriendsGateway::IsFriend(const std::string& userId) const {
    return Lists(FriendsUserIds, userId);
}

bool FriendsGateway::HasAskedMe(const std::string& userId) const {
    return Lists(InviteUserIds, userId);
}

bool FriendsGateway::IsStranger(const std::string& userId) const {
    return !IsFriend(userId) && !Lists(InviteUserIds, userId) && !Lists(SentInviteUserIds, userId);
}

void FriendsGateway::ReadSocialCaches(const Cloud::Snapshot& record) {
    AddKeys(record.At(UserTree::MyFriends), FriendsUserIds);
    AddKeys(record.At(UserTree::SentInvites), SentInviteUserIds);

    const Cloud::Snapshot invitations = record.At(UserTree::OperationInvites);
    for (const Cloud::Snapshot& invitation : invitations.Children()) {
        // Other players write the invitations. A malformed one is skipped, so that it cannot prevent this player's
        // sign-in.
        const std::optional<std::string> sender = invitation.Child("Sender").AsString();
        const std::optional<std::int64_t> sentTime = Int64Of(invitation.Child("SentTime"));
        const bool isNew = std::ranges::count(operationInviteCache, invitation.Key(), &OperationInviteData::opId) == 0;
        if (sender && sentTime && isNew && !DBManager::TimeIsExpired(*sentTime, operationInvite_Expired_Second)) {
            CacheInvitation(*this, {invitation.Key(), *sender, *sentTime});
        }
    }
    if (invitations.Exists()) {
        Database().Remove(OwnPath(UserTree::OperationInvites));
    }
}

void FriendsGateway::RemoveOperationInviteCacheList(std::string opId) {
    const auto found = std::ranges::find(operationInviteCache, opId, &OperationInviteData::opId);
    if (found != operationInviteCache.end()) {
        Database().Remove(OwnPath(UserTree::OperationInvites) / opId);
        operationInviteCache.erase(found);
    }
}

void FriendsGateway::ForgetFriends() {
    StopSocialListeners();
    FriendsUserIds.clear();
    SentInviteUserIds.clear();
}

void FriendsGateway::ForgetInvitations() {
    operationInviteCache.clear();
    InviteUserIds.clear();
    friendInviteStartTime = 0;
}

// A new listener also reports all existing entries. The time of an entry shows whether it is new.

Task<> FriendsGateway::FollowInvitations() {
    const Clock& clock = GetApp().GetClock();
    const std::int64_t opened = clock.UnixMilliseconds();
    // Requests have the server's time, and the device's clock may be wrong.
    co_await DBManager::Instance()->GetServerOffset();
    if (DBManager::Instance()->inMainMenu) {
        // The start time stays the same after a match or a lost connection, so that the requests sent meanwhile are
        // announced too.
        if (friendInviteStartTime == 0) {
            friendInviteStartTime = DBManager::GetCurrentTimeStamp() - (clock.UnixMilliseconds() - opened);
        }
        StartSocialListeners();
    }
}

void FriendsGateway::StartSocialListeners() {
    if (!incomingFriendInviteQuery.IsAttached()) {
        incomingFriendInviteQuery =
            Database().OnChildAdded(OwnPath(UserTree::IncomingInvites),
                                    OnSnapshot(std::bind_front(&FriendsGateway::NewFriendInviteEvent, this)));
    }
    if (!incomingOpInviteQuery.IsAttached()) {
        const Cloud::Path invitations = OwnPath(UserTree::OperationInvites);
        const auto onInvitation = OnSnapshot(std::bind_front(&FriendsGateway::NewOpInviteEvent, this));
        incomingOpInviteQuery = Database().OnChildAdded(invitations, onInvitation);
        // An expired invitation may still be stored. The next invitation into the same room then changes that entry,
        // which OnChildAdded does not report.
        renewedOpInviteQuery = Database().OnChildChanged(invitations, onInvitation);
    }
}

void FriendsGateway::NewFriendInviteEvent(const Cloud::Snapshot& request) {
    if (request.AsInt64().value_or(Rules::Never) > friendInviteStartTime && !Lists(InviteUserIds, request.Key())) {
        InviteUserIds.push_back(request.Key());
        Start(NewFriendInviteArrived(request.Key()));
    }
}

void FriendsGateway::NewOpInviteEvent(const Cloud::Snapshot& invitation) {
    Start(NewOpInvite({.opId = invitation.Key(),
                       .sender = invitation.Child("Sender").Text(),
                       .sentTime = invitation.Child("SentTime").AsInt64().value_or(Rules::Never)}));
}

void FriendsGateway::StopSocialListeners() {
    incomingFriendInviteQuery.Detach();
    incomingOpInviteQuery.Detach();
    renewedOpInviteQuery.Detach();
}

Task<> FriendsGateway::NewFriendInviteArrived(std::string userID) {
    const auto name = co_await ReadNode(UserPath(userID, UserTree::Username), "A sender's name could not be read:");
    if (name && !name->Text().empty()) {
        Events::Get().NewFriendInvite.Call(name->Text());
    } else {
        std::erase(InviteUserIds, userID);  // The next menu reports the request again.
    }
}

Task<> FriendsGateway::NewOpInvite(OperationInviteData invite) {
    const std::string me = OwnId();
    const auto isOver = [&] { return DBManager::TimeIsExpired(invite.sentTime, operationInvite_Expired_Second); };
    // Before the invitation counts as expired, the server's time is read again, because the device's clock may have
    // been changed.
    if (isOver() && (!co_await DBManager::Instance()->GetServerOffset() || me != OwnId())) {
        co_return;
    }
    if (isOver()) {
        // The expired invitation would hide a new one into the same room.
        Database().Remove(OwnPath(UserTree::OperationInvites) / invite.opId);
        co_return;
    }
    // Removes an earlier invitation into the same room, but not if the times are almost equal. Then the same invitation
    // was reported twice.
    constexpr std::int64_t LeastPauseMilliseconds = 5000;
    std::erase_if(operationInviteCache, [&](const OperationInviteData& listed) {
        return listed.opId == invite.opId && std::abs(invite.sentTime - listed.sentTime) > LeastPauseMilliseconds;
    });
    if (invite.sender.empty() ||
        std::ranges::count(operationInviteCache, invite.opId, &OperationInviteData::opId) > 0) {
        co_return;
    }
    CacheInvitation(*this, invite);
    if (const auto notices = Kestrum::UI::MainNotificationManager::Instance()) {
        notices->SendOperationNotification(invite.sender);
    }
    Events::Get().OperationInvitesChanged.Call();
}

}  // namespace Kestrum::Morvask2
