// The player's own clan: loading it, following it, and the rows of its members.

#include <algorithm>

#include "game/services/gateway/db_manager_internal.h"

namespace Kestrum::Morvask2 {
namespace {

using Clan::ClanDataError;
using Clan::ClanDataInitStatus;

/// A clan of at most so many members gets all its rows at once.
constexpr std::size_t valueDisplayLimit = 5;
// A clan of six or more members gets at most this many further rows for each call of
// `HandleClanMembers`. With six members, of which the player and the leader already have rows, one
// call adds the other four.
constexpr std::size_t RowsPerPage = 4;

/// Replaces `record` if `part` has that key and fits it.
template <class Record>
bool Adopt(const Cloud::Snapshot& part, std::string_view key, Record& record) {
    // The caller tries one record after another, so a foreign key has to leave `record` untouched.
    if (part.Key() != key) {
        return false;
    }
    const Result<Record> read = Clan::FromJson<Record>(part.Value());
    // A malformed part keeps the old record, because `ValueOr` falls back to the value that is
    // already there. The caller sees the same false as for a foreign key.
    record = read.ValueOr(record);
    return static_cast<bool>(read);
}

}  // namespace

// The old clan is dropped before the task starts, so its data and listeners can't mix with the new
// load. `OnQuitClan` sets the status to `NotInitialized`, so `Initializing` has to be set after
// it.
Future<Result<void, ClanDataError>> DBManager::RequestClanData(const std::string& clanId) {
    RemoveAllClanListener();
    OnQuitClan();
    ClanInitStatus = ClanDataInitStatus::Initializing;
    return Start([this, clanId]() -> Task<Result<void, ClanDataError>> {
        const Result<void, ClanDataError> loaded = co_await LoadClan(clanId);
        // If the clan was forgotten during the load, the status is already `NotInitialized` and
        // must stay so, rather than turn into `Failure`.
        if (ClanInitStatus == ClanDataInitStatus::Initializing) {
            ClanInitStatus = loaded ? ClanDataInitStatus::initialized : ClanDataInitStatus::Failure;
        }
        co_return loaded;
    });
}

// Loads in a fixed order: the public tree, the check of membership, the private tree, the rows of
// the player and the leader, and last the listeners. After each wait it checks whether the clan
// was forgotten, and then ends with `IsCanceled` instead of filling in data that was just cleared.
Task<Result<void, ClanDataError>> DBManager::LoadClan(std::string clanId) {
    // The clan may be forgotten during any wait, by a sign-out or by the player's removal from it.
    const auto wasForgotten = [this] { return ClanInitStatus == ClanDataInitStatus::NotInitialized; };
    const auto publicTree = co_await ReadClanRecord<Clan::PublicClanData>(Cloud::Path(Roots::ClanDataPublic) / clanId);
    if (!publicTree || wasForgotten()) {
        co_return publicTree ? ClanDataError::IsCanceled : publicTree.Failure();
    }
    CurrentClanData = Clan::ClanData{.PublicClanData = *publicTree};
    CurrentClanID = clanId;
    // Only members may read the private tree, so this comes first.
    if (!IsMemberClan()) {
        co_return ClanDataError::NotMember;
    }
    const auto privateTree =
        co_await ReadClanRecord<Clan::PrivateClanData>(Cloud::Path(Roots::ClanDataPrivate) / clanId);
    // `CurrentClanData` is checked as well because the next step writes into it, and it may have
    // been reset during the read.
    if (!privateTree || wasForgotten() || !CurrentClanData) {
        co_return privateTree ? ClanDataError::IsCanceled : privateTree.Failure();
    }
    CurrentClanData->PrivateClanData = *privateTree;

    const Ref<UserData> user = UserData::Instance();
    // The list starts afresh with the player's own row from the local record, so no request is
    // needed for it. If the player leads the clan, `GetClanLeaderInfo` then finds the row and
    // reads nothing.
    ClanMembersDetails = {{user->GetUserId(), user->GetUsername(), user->GetExperience()}};
    co_await GetClanLeaderInfo();
    if (wasForgotten()) {
        co_return ClanDataError::IsCanceled;
    }
    // The listeners come last because `OnChangeClanTree` ignores every part that arrives while
    // there is no clan to put it in.
    CheckClanDataListenerState();
    co_return Result<void, ClanDataError>();
}

// Returns false as long as no clan is loaded, so callers need no check of their own.
bool DBManager::IsMemberClan() const {
    return CurrentClanData && CurrentClanData->PublicClanData.Members.contains(UserData::Instance()->GetUserId());
}

// Needs a loaded clan, since `CurrentClanData` is used unchecked. A clan without a leader in its
// member map gets no extra row.
Task<> DBManager::GetClanLeaderInfo() {
    const Clan::MemberMap& members = CurrentClanData->PublicClanData.Members;
    const auto leader =
        std::ranges::find(members, Clan::LeaderRole, [](const auto& member) { return member.second.Role; });
    if (leader != members.end() && !isUserInList(leader->first)) {
        co_await DoWorkMembersData(leader->first);
    }
}

// Yields false only if no clan is loaded. True means that the reads have ended, not that each of
// them has added a row.
Future<bool> DBManager::HandleClanMembers() {
    if (!CurrentClanData) {
        return Resolved(false);
    }
    const std::size_t memberCount = CurrentClanData->PublicClanData.Members.size();
    return Start([this, memberCount]() -> Task<bool> {
        co_await AddMoreMembersToDetails(memberCount <= valueDisplayLimit ? memberCount : RowsPerPage);
        co_return true;
    });
}

/// Loads the first rows that are missing, all at once.
Task<> DBManager::AddMoreMembersToDetails(std::size_t count) {
    // Members who already have a row don't count towards `count`, so repeated calls work like
    // pages: with 12 members and two rows, successful calls lead to 6, 10 and then 12 rows. A
    // member whose read failed is still missing and is tried again by the next call.
    std::vector<Future<bool>> reads;
    for (const auto& [userId, member] : CurrentClanData->PublicClanData.Members) {
        if (reads.size() < count && !isUserInList(userId)) {
            reads.push_back(Start(DoWorkMembersData(userId)));
        }
    }
    co_await AllTrue(reads);
}

// The id is taken by value, because the member map it comes from may be replaced or cleared during
// the read.
Task<bool> DBManager::DoWorkMembersData(std::string userId) {
    const std::optional<OtherPlayer> player = co_await GetUserDataWithUserId(userId);
    // For an unknown player the lookup returns `OtherPlayer::NotFound` as the id, which fails this
    // comparison.
    if (!player || player->userId != userId) {
        co_return false;
    }
    // Everything is checked again after the wait: the clan may be gone, the member may have left,
    // or a parallel read may have added the row. In these cases no row is added, but the result is
    // still true. A negative score is stored as 0.
    if (CurrentClanData && CurrentClanData->PublicClanData.Members.contains(userId) && !isUserInList(userId)) {
        ClanMembersDetails.push_back({userId, player->username, std::max(player->score, 0)});
    }
    co_return true;
}

// Returns null if the member has no row yet. The pointer leads into the vector, so don't keep it
// across a wait: a new row or a cleared list makes it invalid.
const Clan::MemberDetails* DBManager::GetClanMemberDetail(std::string_view userId) const {
    const auto row = std::ranges::find(ClanMembersDetails, userId, &Clan::MemberDetails::userId);
    return row != ClanMembersDetails.end() ? &*row : nullptr;
}

void DBManager::StartUserClanListener() {
    if (!listeners->UserClanValueQuery.IsAttached()) {
        listeners->UserClanValueQuery = Database().OnValue(
            OwnPath(UserTree::Clan), OnSnapshot(std::bind_front(&DBManager::OnChangeUserClanData, this),
                                                "(Kiritik bir hata) kullanıcı klan database dinleme hatası alındı"));
    }
}

void DBManager::StopUserClanListener() {
    listeners->UserClanValueQuery.Detach();
}

// A missing node means that the player has no clan any more, so the local clan is dropped before
// the event is raised. An empty id is ignored. Another id is only recorded and announced here, and
// `RequestClanData` does the loading.
void DBManager::OnChangeUserClanData(const Snapshot& clanId) {
    if (!clanId.Exists()) {
        RemoveAllClanListener();
        OnQuitClan();
    } else if (clanId.Text().empty()) {
        return;
    }
    UserData::Instance()->SetClan(clanId.Text());
    Events::Get().ChangeLocalClanData.Call();
}

void DBManager::CheckClanDataListenerState() {
    // Attaches only what is not attached yet, so repeated calls are harmless. An attached listener
    // keeps its old path, which is why `RequestClanData` detaches both before `CurrentClanID`
    // changes.
    const auto follow = [this](Cloud::Listener& listener, const Cloud::Path& root) {
        if (IsMemberClan() && !listener.IsAttached()) {
            listener = Database().OnChildChanged(root / CurrentClanID,
                                                 OnSnapshot(std::bind_front(&DBManager::OnChangeClanTree, this)));
        }
    };
    follow(listeners->ClanPublicDataListener, Roots::ClanDataPublic);
    follow(listeners->ClanPrivateDataListener, Roots::ClanDataPrivate);
}

// Leaves `UserClanValueQuery` attached, so the player's own clan id is still followed after the
// clan's trees are not.
void DBManager::RemoveAllClanListener() {
    listeners->ClanPublicDataListener.Detach();
    listeners->ClanPrivateDataListener.Detach();
}

void DBManager::OnChangeClanTree(const Snapshot& part) {
    if (!CurrentClanData || !part.Exists()) {
        return;
    }
    Clan::PublicClanData& shown = CurrentClanData->PublicClanData;
    Clan::PrivateClanData& kept = CurrentClanData->PrivateClanData;
    // The keys differ, so at most one record is replaced, and the chain stops there. An unknown
    // key or a malformed part leaves `adopted` false.
    const bool adopted = Adopt(part, "Profile", shown.Profile) || Adopt(part, "Members", shown.Members) ||
                         Adopt(part, "Announcement", kept.Announcement) || Adopt(part, "Roles", kept.Roles) ||
                         Adopt(part, "Requests", kept.Requests);
    // Membership is checked after the adoption, because a new `Members` part may no longer list
    // the player. Clearing the clan destroys what `shown` and `kept` refer to, so neither may be
    // used after it.
    if (!IsMemberClan()) {
        ClearAllClanData();
    } else if (adopted) {
        clanDataChanged.Call(part.Key());
    }
}

// Clears only local state, and leaves the listeners and the clan id in the player's record to the
// caller. A running `LoadClan` recognises `NotInitialized` as the sign to stop.
void DBManager::OnQuitClan() {
    ClanInitStatus = ClanDataInitStatus::NotInitialized;
    CurrentClanID.clear();
    CurrentClanData.reset();
    ClanMembersDetails.clear();
}

/// Raises nothing: the listener on the player's own clan id announces the change.
void DBManager::ClearAllClanData() {
    RemoveAllClanListener();
    OnQuitClan();
    UserData::Instance()->SetClan({});
}

}  // namespace Kestrum::Morvask2
