// Looks up names and ranks of other players. An empty or malformed id or name fails without a request.

#include "game/services/gateway/db_manager_internal.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2 {
namespace {

// Reads names, experience and ranks from the database. A search by name first finds the id that
// holds the name and then reads that player's public profile, while a search by id goes straight
// to the profile, or to the local record for the player's own id. Callers must tell two outcomes
// apart: nothing means a failed read or an incomplete profile, and the id `OtherPlayer::NotFound`
// means that there is no such player. Lookups of a bare name go through a cache, and a refresh of
// the player's own name also passes a new token to the relay.
Task<std::optional<OtherPlayer>> ReadPlayer(std::string userId, std::string complaint) {
    const auto profile = co_await ReadNode(UserPath(userId, UserTree::PublicProfile), complaint);
    if (!profile) {
        co_return std::nullopt;
    }
    if (!profile->Exists()) {
        co_return OtherPlayer{.userId = OtherPlayer::NotFound};
    }
    const Cloud::Snapshot name = profile->Child("Username");
    const std::optional<int> experience = IntOf(profile->Child("Experience"));
    if (!name.Exists() || !experience) {
        co_return std::nullopt;
    }
    co_return OtherPlayer{userId, name.Text(), *experience, UserData::GetRankOtherUser(*experience)};
}

Task<> ReadOwnName() {
    const Cloud::Path path = OwnPath(UserTree::Username);
    const auto name = co_await ReadNode(path, "Refresh Username Data Error!");
    UserData& user = *UserData::Instance();
    // The path is built again after the wait, so a name that was read for one user is not given to
    // another who has signed in meanwhile.
    if (name && name->Exists() && path == OwnPath(UserTree::Username)) {
        user.SetUsername(name->Text());
    }
    // Raised even if the read failed, so handlers can't take it as proof of a new name.
    Events::Get().OnUsernameChange.Call();

    // The relay learns a new name only from a new token.
    auto* relay = App::Current().FindShared<Online::RelayService>();
    if (relay && relay->IsConnected()) {
        if (const auto token = co_await Database().IdentityToken(true)) {
            relay->ShowToken(*token);
        }
    }
}

}  // namespace

Task<std::optional<OtherPlayer>> DBManager::GetUserDataWithUseranme(std::string username) {
    const auto owner = co_await ReadNode(NamePath(username), "Search Member Fail!");
    if (!owner) {
        co_return std::nullopt;
    }
    if (!owner->Exists()) {
        co_return OtherPlayer{.userId = OtherPlayer::NotFound};
    }
    co_return co_await ReadPlayer(owner->Text(), "Search Member Fail!");
}

Task<std::optional<OtherPlayer>> DBManager::GetUserDataWithUserId(std::string userId) {
    const Ref<UserData> user = UserData::Instance();
    if (userId == user->GetUserId()) {
        co_return OtherPlayer{userId, user->GetUsername(), user->GetExperience(), user->GetRank()};
    }
    co_return co_await ReadPlayer(userId, "User Data Fail!");
}

Future<> DBManager::RefreshUsername() {
    return Start(ReadOwnName());
}

Task<std::optional<std::string>> DBManager::GetUsernameWithUserID(std::string userId) {
    // A cached name is returned without a request, so a later change of that name doesn't show
    // while the entry exists.
    if (const auto cached = usernamesCache.find(userId); cached != usernamesCache.end()) {
        co_return cached->second;
    }
    const auto name = co_await ReadNode(UserPath(userId, UserTree::Username), "Get Username with UserId Fault! -->");
    if (!name || !name->Exists()) {
        co_return std::nullopt;
    }
    // Only names that were found are stored, so a failed or empty lookup is repeated next time.
    usernamesCache.try_emplace(userId, name->Text());
    co_return name->Text();
}

}  // namespace Kestrum::Morvask2
