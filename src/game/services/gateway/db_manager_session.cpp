// The session of a signed-in player: the menu's listeners, presence, live bans and mutes, and signing out.

#include "game/services/gateway/auth_manager.h"
#include "game/services/gateway/db_manager_internal.h"
#include "game/services/gateway/user_record.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2 {

namespace {

/// Takes over a name, rank or flag that the player has changed on another device.
void TakeNewProfile(const Cloud::Snapshot& profile) {
    DBManager& db = *DBManager::Instance();
    UserData& user = *UserData::Instance();
    if (const std::string name = profile.Child("Username").Text(); !name.empty() && name != user.GetUsername()) {
        db.RefreshUsername();
    }
    if (const auto total = IntOf(profile.Child("Experience")); total && *total != user.GetExperience()) {
        user.RefreshExperience(db.RefreshExperience());
    }
    if (const auto flag = IntOf(profile.Child("CountryFlag")); flag && *flag != user.GetCountryFlag()) {
        user.SetCountryFlag(*flag);
        db.store->itemsChanged.Call();  // Updates the flag on the soldier.
    }
}

}  // namespace

void DBManager::BeginSession(const std::string& userId) {
    UserData& user = *UserData::Instance();
    if (!sessionUserId.empty() && sessionUserId != userId) {
        user.ClearAllUserData();
        friends->ForgetInvitations();
    }
    ForgetUser();
    signInHasEnded = false;
    sessionUserId = userId;
    user.SetUserId(userId);
}

/// Ends every listener and empties every cache that the next sign-in fills again.
void DBManager::ForgetUser() {
    *listeners = {};
    friends->ForgetFriends();
    clans->ForgetClan();
    UserData::Instance()->SetClan({});
    presence = Rules::Offline;
    createThisSeason = false;
}

void DBManager::MainMenuOpened() {
    JoinGameFromLobby = false;
    inMainMenu = true;
    friends->Start(friends->FollowInvitations());
    StartOtherNodeListeners();
    Start(WritePushTokenToDB());
}

void DBManager::MainMenuClosed() {
    inMainMenu = false;
    friends->StopSocialListeners();
    clans->RemoveAllClanListener();
    listeners->profileQuery.Detach();
}

void DBManager::RemoveAllUserListener() {
    friends->StopSocialListeners();
    clans->RemoveAllClanListener();
    clans->StopUserClanListener();
}

void DBManager::SignOut() {
    // Presence needs no write here: the server sets the player offline, unless another device of his is signed in.
    const bool isToBeDeleted = UserData::Instance()->GetDeleteAccountTimestamp() != Rules::Never;
    ForgetUser();
    friends->ForgetInvitations();
    UserData::Instance()->ClearAllUserData();
    AuthManager::Instance()->UserLogout(isToBeDeleted);
}

void DBManager::SetPlayerOnlineStatus(int state) {
    if (!UserData::Instance()->GetUserId().empty()) {
        presence = state;
        Database().Set(OwnPath(UserTree::IsOnline), state);
    }
}

void DBManager::AddPlayerOnlineListener() {
    SetPlayerOnlineStatus(Rules::InMenu);
    Database().SetOnDisconnect(OwnPath(UserTree::IsOnline), Rules::Offline);
}

void DBManager::StartOtherNodeListeners() {
    // Calls `handle` with each new value. Values that are removed or are no numbers are ignored.
    const auto follow = [this](Cloud::Listener& query, const Cloud::Path& route,
                               void (DBManager::*handle)(std::int64_t)) {
        if (query.IsAttached()) {
            return;
        }
        query = Database().OnValue(OwnPath(route), OnSnapshot([this, handle](const Snapshot& stored) {
                                       if (const std::optional<std::int64_t> value = stored.AsInt64()) {
                                           (this->*handle)(*value);
                                       }
                                   }));
    };
    follow(listeners->banQuery, UserTree::Ban, &DBManager::HandleNewBanValue);
    follow(listeners->muteQuery, UserTree::Mute, &DBManager::HandleNewMuteValue);
    follow(listeners->advertQuery, Cloud::Path(UserTree::AdInfo) / 0, &DBManager::HandleNewAdvertTime);
    if (!listeners->itemsQuery.IsAttached()) {
        listeners->itemsQuery =
            Database().OnValue(OwnPath(UserTree::Items), OnSnapshot(std::bind_front(&DBManager::HandleNewItems, this)));
        listeners->balancesQuery = Database().OnValue(OwnPath(UserTree::Progression), OnSnapshot(ShowBalances));
    }
    listeners->profileQuery = Database().OnValue(OwnPath(UserTree::PublicProfile), OnSnapshot(TakeNewProfile));
}

void DBManager::HandleNewBanValue(std::int64_t newData) {
    if (newData != UserData::Instance()->other.banValue && Rules::IsInForce(newData, GetCurrentTimeStamp())) {
        QuitGameDirectlyBeauceBanned();
    }
}

void DBManager::HandleNewMuteValue(std::int64_t newData) {
    UserData::Instance()->other.muteValue = newData;
}

void DBManager::HandleNewAdvertTime(std::int64_t newData) {
    UserData::Instance()->other.SetAdInfo(0, newData);
}

/// Copies changed items into the player's record, for example after a purchase on another device.
void DBManager::HandleNewItems(const Snapshot& items) {
    ReadItems(items, *UserData::Instance());
    store->itemsChanged.Call();
}

/// Returns to the sign-in scene with the player still signed in, so that it finds the ban and shows the notice.
void DBManager::QuitGameDirectlyBeauceBanned() {
    SetPlayerOnlineStatus(Rules::Offline);
    ReturnToSignIn();
}

void DBManager::OnSignInEnded() {
    signInHasEnded = !AuthManager::Instance()->IsLoggingOut();
    if (!UserData::Instance()->GetUserId().empty()) {
        ReturnToSignIn();
    }
}

void DBManager::ReturnToSignIn() {
    if (AuthManager::Instance()->IsLoggingOut()) {
        // The sign-out loads the sign-in scene itself when it is complete. If it were loaded now, the player could
        // resume the sign-in that is just ending.
        return;
    }
    ForgetUser();
    UserData::Instance()->ClearAllUserData();
    if (auto* relay = GetApp().FindShared<Online::RelayService>()) {
        relay->Disconnect();  // Otherwise a room's match that is just starting would load instead of the sign-in scene.
    }
    sentBackToSignIn.Call(GetApp().GetScenes().Load(GameValues::AUTH_SCENE));
}

Task<> DBManager::WritePushTokenToDB() {
    const std::optional<Cloud::User>& signedIn = Database().CurrentUser();
    if (!pushToken.empty() && !writtenThisSeason && signedIn && signedIn->id == UserData::Instance()->GetUserId()) {
        writtenThisSeason = co_await Succeeds(Database().Set(OwnPath(UserTree::PushToken), pushToken),
                                              "The push token could not be written:");
    }
}

}  // namespace Kestrum::Morvask2
