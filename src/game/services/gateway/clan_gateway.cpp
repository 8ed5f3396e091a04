// Looks clans up, loads the player's own clan with the rows of its members, and follows its changes.

#include <algorithm>
#include <memory>

#include "game/services/gateway/db_manager_internal.h"

namespace Kestrum::Morvask2 {
namespace {

using Clan::ClanDataError;
using Clan::ClanDataInitStatus;

/// All rows of a clan with at most this many members are loaded at once.
constexpr std::size_t valueDisplayLimit = 5;
// The page size for clans above `valueDisplayLimit`: a clan of 5 is loaded whole, a clan of 6 gets
// 4 rows per call.
constexpr std::size_t RowsPerPage = 4;

Cloud::Path ClanPath(std::string_view clanId, const Cloud::Path& route) {
    return (Cloud::Path(Roots::ClanDataPublic) / clanId).Join(route);
}

/// Reads `part` into `record`. Returns false and changes nothing if `part` has another key or an invalid value.
template <class Record>
bool Adopt(const Cloud::Snapshot& part, std::string_view key, Record& record) {
    if (part.Key() != key) {
        return false;
    }
    const Result<Record> read = Clan::FromJson<Record>(part.Value());
    record = read.ValueOr(record);
    return static_cast<bool>(read);
}

}  // namespace

// ---- Any clan

Task<std::optional<Clan::Summary>> ClanGateway::GetClanSummary(std::string clanId) {
    // A cached summary is returned without asking the server again, even if the clan has changed
    // since.
    if (const auto cached = clanSummaryCache.find(clanId); cached != clanSummaryCache.end()) {
        co_return cached->second;
    }
    const auto stored = co_await ReadNode(ClanPath(clanId, ClanTree::Summary), "GetClanSummaryError!");
    // Failures are not cached, so the next call for this clan reads again.
    if (!stored || !stored->HasChild("Name") || !stored->HasChild("Tag")) {
        co_return std::nullopt;
    }
    const Clan::Summary summary{stored->Child("Name").Text(), stored->Child("Tag").Text()};
    // Two calls for the same clan can both get here, because each waits for its read after the
    // cache lookup. `try_emplace` then keeps the first entry.
    clanSummaryCache.try_emplace(clanId, summary);
    co_return summary;
}

// Needs two reads in sequence, since the clan id is known only after the first. A player without a
// clan and a failed read give the same empty result.
Task<std::optional<Clan::Summary>> ClanGateway::GetClanSummaryWithUserID(std::string userId) {
    const auto clanId = co_await ReadNode(UserPath(userId, UserTree::Clan), "GetClanSummaryWithUserID Error ->");
    if (!clanId || !clanId->Exists()) {
        co_return std::nullopt;
    }
    co_return co_await GetClanSummary(clanId->Text());
}

Task<std::optional<Clan::Icon>> ClanGateway::GetClanIcon(std::string clanId) {
    const auto stored = co_await ReadNode(ClanPath(clanId, ClanTree::Icon), "GetClanIcon Error --->");
    if (!stored || !stored->Exists()) {
        co_return std::nullopt;
    }
    // A malformed icon is treated like a missing one, so callers need only one fallback.
    const Result<Clan::Icon> icon = Clan::FromJson<Clan::Icon>(stored->Value());
    co_return icon ? std::optional(*icon) : std::nullopt;
}

Task<Result<Clan::Profile, ClanDataError>> ClanGateway::GetClanProfile(std::string clanId) {
    if (clanId.empty()) {
        co_return ClanDataError::NoDataAvailable;
    }
    co_return co_await ReadClanRecord<Clan::Profile>(ClanPath(clanId, ClanTree::Profile), "Get Clan profile error! ->");
}

// ---- The player's own clan

Future<Result<void, ClanDataError>> ClanGateway::RequestClanData(const std::string& clanId) {
    // The order matters. The old clan's listeners go first, so that they cannot report into the
    // new state, and `OnQuitClan` sets the status to `NotInitialized`, so `Initializing` must be
    // set after it. All this happens before the task starts, so the caller sees the new status as
    // soon as the function returns.
    RemoveAllClanListener();
    OnQuitClan();
    ClanInitStatus = ClanDataInitStatus::Initializing;
    return Start([this, clanId]() -> Task<Result<void, ClanDataError>> {
        const Result<void, ClanDataError> loaded = co_await LoadClan(clanId);
        // If the player has quit during the load, `OnQuitClan` has already set `NotInitialized`,
        // which must not be overwritten with an outcome that no longer counts.
        if (ClanInitStatus == ClanDataInitStatus::Initializing) {
            ClanInitStatus = loaded ? ClanDataInitStatus::initialized : ClanDataInitStatus::Failure;
        }
        co_return loaded;
    });
}

Task<Result<void, ClanDataError>> ClanGateway::LoadClan(std::string clanId) {
    const auto publicTree = co_await ReadClanRecord<Clan::PublicClanData>(Cloud::Path(Roots::ClanDataPublic) / clanId);
    // During any of these waits, the player may sign out or be removed from the clan.
    if (!publicTree || ClanInitStatus == ClanDataInitStatus::NotInitialized) {
        co_return publicTree ? ClanDataError::IsCanceled : publicTree.Failure();
    }
    // The private part keeps its default values until `FollowClan` has read it.
    CurrentClanData = Clan::ClanData{.PublicClanData = *publicTree};
    CurrentClanID = clanId;
    // The private tree is read only after this check, because only members may read it.
    if (!IsMemberClan()) {
        co_return ClanDataError::NotMember;
    }
    const Ref<UserData> user = UserData::Instance();
    // The player's own row is built from local data and needs no read. If he is the leader,
    // `GetClanLeaderInfo` finds this row and reads nothing either.
    ClanMembersDetails = {{user->GetUserId(), user->GetUsername(), user->GetExperience()}};
    co_return co_await FollowClan(clanId);
}

Future<Result<void, ClanDataError>> ClanGateway::CheckClanDataListenerState() {
    if (ClanPublicDataListener.IsAttached() && ClanPrivateDataListener.IsAttached()) {
        return Resolved(Result<void, ClanDataError>());
    }
    // One missing listener is enough to attach both again and to read both trees again.
    return Start(FollowClan(CurrentClanID));
}

Task<Result<void, ClanDataError>> ClanGateway::FollowClan(std::string clanId) {
    const Cloud::Path publicPath = Cloud::Path(Roots::ClanDataPublic) / clanId;
    const Cloud::Path privatePath = Cloud::Path(Roots::ClanDataPrivate) / clanId;
    // Changes that are reported before both trees have been read. They may be newer than what the reads return.
    const auto news = std::make_shared<std::map<std::string, Cloud::Snapshot>>();
    // The handler shares ownership of `news` because the listeners outlive this coroutine. Only
    // the latest snapshot of each key is kept. Each change is also applied at once, so that a clan
    // that is already loaded stays current during the reads.
    const Cloud::Listener::Handler handler = OnSnapshot([this, news](const Cloud::Snapshot& part) {
        news->insert_or_assign(part.Key(), part);
        OnChangeClanTree(part);
    });
    ClanPublicDataListener = Database().OnChildChanged(publicPath, handler);
    ClanPrivateDataListener = Database().OnChildChanged(privatePath, handler);

    // The listeners are attached first, so that they report whatever changes after these reads.
    const auto publicTree = co_await ReadClanRecord<Clan::PublicClanData>(publicPath);
    const auto privateTree = co_await ReadClanRecord<Clan::PrivateClanData>(privatePath);
    // Must come before the check for failed reads. If another clan has been requested during the
    // waits, the listeners may already belong to it, and the next branch would detach them.
    if (!CurrentClanData || CurrentClanID != clanId) {
        co_return ClanDataError::IsCanceled;
    }
    if (!publicTree || !privateTree) {
        // Detaching both makes a later `CheckClanDataListenerState` try again instead of taking
        // the clan for loaded.
        RemoveAllClanListener();
        co_return publicTree ? privateTree.Failure() : publicTree.Failure();
    }
    // Overwrites whatever the handler has applied so far, possibly with older values, and
    // therefore the stored changes are applied again below. If "Members" changes after the public
    // read but before the private one ends, `publicTree` has the old members and `news` the new
    // ones.
    CurrentClanData = Clan::ClanData{*publicTree, *privateTree};
    for (const auto& [key, part] : *news) {
        OnChangeClanTree(part);
    }
    // One of the repeated changes may show that the player is no longer a member, in which case
    // `OnChangeClanTree` has cleared the clan.
    if (!CurrentClanData) {
        co_return ClanDataError::IsCanceled;
    }
    // When the trees are read again after a gap, members may have left without any report, and
    // their rows would otherwise stay.
    ForgetFormerMembers();
    co_await GetClanLeaderInfo();
    if (!CurrentClanData) {
        co_return ClanDataError::IsCanceled;
    }
    co_return Result<void, ClanDataError>();
}

bool ClanGateway::IsMemberClan() const {
    return CurrentClanData && CurrentClanData->PublicClanData.Members.contains(UserData::Instance()->GetUserId());
}

// Requires a loaded clan, because `CurrentClanData` is dereferenced without a check.
std::string ClanGateway::LeaderId() const {
    const Clan::MemberMap& members = CurrentClanData->PublicClanData.Members;
    const auto leader =
        std::ranges::find(members, Clan::LeaderRole, [](const auto& member) { return member.second.Role; });
    return leader != members.end() ? leader->first : "";
}

// A failed read is not reported. The leader's row is then simply still missing.
Task<> ClanGateway::GetClanLeaderInfo() {
    const std::string leader = LeaderId();
    if (!leader.empty() && !isUserInList(leader)) {
        co_await DoWorkMembersData(leader);
    }
}

/// Loads the row of a new leader, which may be missing in a large clan, and then reports the change.
Task<> ClanGateway::ShowNewLeader() {
    co_await GetClanLeaderInfo();
    // The clan may have been left, or the leader replaced, during the read. `OnChangeClanTree` has
    // already reported "Members" once without this row, so a second report is worthwhile only if
    // the row is there now.
    if (CurrentClanData && isUserInList(LeaderId())) {
        clanDataChanged.Call(ClanTree::Members);
    }
}

Future<bool> ClanGateway::HandleClanMembers() {
    if (!CurrentClanData) {
        return Resolved(false);
    }
    const std::size_t memberCount = CurrentClanData->PublicClanData.Members.size();
    return Start([this, memberCount]() -> Task<bool> {
        // Loaded rows are skipped, so repeated calls move on through a large clan. With 12 members
        // and 2 rows loaded, the calls read 4, 4 and 2 rows if no read fails. A row whose read
        // failed is tried again by a later call.
        co_await AddMoreMembersToDetails(memberCount <= valueDisplayLimit ? memberCount : RowsPerPage);
        co_return true;
    });
}

Task<> ClanGateway::RefreshClanMembers() {
    // A copy, because the reads change `ClanMembersDetails` while they run, and because the old
    // rows are needed for the comparison at the end.
    const std::vector<Clan::MemberDetails> known = ClanMembersDetails;
    std::vector<Future<bool>> reads;
    for (const Clan::MemberDetails& row : known) {
        reads.push_back(Start(DoWorkMembersData(row.userId)));
    }
    co_await AllTrue(std::move(reads));
    // The rows also differ if the clan was left or is being loaded anew, but that is not news
    // about names or ranks, hence the check of the status.
    if (ClanInitStatus == ClanDataInitStatus::initialized && ClanMembersDetails != known) {
        clanDataChanged.Call(MemberRows);
    }
}

/// Loads the first `count` missing rows at the same time.
Task<> ClanGateway::AddMoreMembersToDetails(std::size_t count) {
    std::vector<Future<bool>> reads;
    for (const auto& [userId, member] : CurrentClanData->PublicClanData.Members) {
        // Rows that are already loaded do not count towards `count`.
        if (reads.size() < count && !isUserInList(userId)) {
            reads.push_back(Start(DoWorkMembersData(userId)));
        }
    }
    co_await AllTrue(reads);
}

// Returns whether the player could be read, not whether a row was stored: a member who left during
// the read gives true but gets no row.
Task<bool> ClanGateway::DoWorkMembersData(std::string userId) {
    const std::optional<OtherPlayer> player = co_await DBManager::Instance()->GetUserDataWithUserId(userId);
    if (!player || player->userId != userId) {
        co_return false;
    }
    if (CurrentClanData && CurrentClanData->PublicClanData.Members.contains(userId)) {
        // A negative score is shown as 0.
        const Clan::MemberDetails details{userId, player->username, std::max(player->score, 0)};
        const auto row = std::ranges::find(ClanMembersDetails, userId, &Clan::MemberDetails::userId);
        if (row != ClanMembersDetails.end()) {
            *row = details;
        } else {
            ClanMembersDetails.push_back(details);
        }
    }
    co_return true;
}

// The pointer leads into `ClanMembersDetails`, so it becomes invalid when a row is added or
// removed or the clan is forgotten. Do not keep it across a `co_await`.
const Clan::MemberDetails* ClanGateway::GetClanMemberDetail(std::string_view userId) const {
    const auto row = std::ranges::find(ClanMembersDetails, userId, &Clan::MemberDetails::userId);
    return row != ClanMembersDetails.end() ? &*row : nullptr;
}

// Keeps the rule that each row belongs to a current member. Requires a loaded clan.
void ClanGateway::ForgetFormerMembers() {
    const Clan::MemberMap& members = CurrentClanData->PublicClanData.Members;
    std::erase_if(ClanMembersDetails, [&](const Clan::MemberDetails& row) { return !members.contains(row.userId); });
}

void ClanGateway::StartUserClanListener() {
    // Further calls change nothing while the listener is attached.
    if (!UserClanValueQuery.IsAttached()) {
        UserClanValueQuery = Database().OnValue(
            OwnPath(UserTree::Clan), OnSnapshot(std::bind_front(&ClanGateway::OnChangeUserClanData, this),
                                                "(Kiritik bir hata) kullanıcı klan database dinleme hatası alındı"));
    }
}

void ClanGateway::StopUserClanListener() {
    UserClanValueQuery.Detach();
}

// A missing value means that the player is in no clan. The loaded clan is dropped before the event
// is raised, so that its receivers do not find the old data. A new id is only stored and announced
// here, and the clan itself is loaded through `RequestClanData`.
void ClanGateway::OnChangeUserClanData(const Cloud::Snapshot& clanId) {
    if (!clanId.Exists()) {
        RemoveAllClanListener();
        OnQuitClan();
    } else if (clanId.Text().empty()) {
        return;
    }
    UserData::Instance()->SetClan(clanId.Text());
    Events::Get().ChangeLocalClanData.Call();
}

void ClanGateway::RemoveAllClanListener() {
    ClanPublicDataListener.Detach();
    ClanPrivateDataListener.Detach();
}

void ClanGateway::OnChangeClanTree(const Cloud::Snapshot& part) {
    if (!CurrentClanData || !part.Exists()) {
        return;
    }
    Clan::PublicClanData& shown = CurrentClanData->PublicClanData;
    Clan::PrivateClanData& kept = CurrentClanData->PrivateClanData;
    // `Adopt` refuses a part with another key, and the chain stops at the first success, so at
    // most one record changes. A malformed part changes none and raises no signal, but the
    // membership is still checked below.
    const bool adopted = Adopt(part, ClanTree::Profile, shown.Profile) ||
                         Adopt(part, ClanTree::Members, shown.Members) ||
                         Adopt(part, ClanTree::Announcement, kept.Announcement) ||
                         Adopt(part, ClanTree::Roles, kept.Roles) || Adopt(part, ClanTree::Requests, kept.Requests);
    // Comes before the signal, so that receivers see no rows of former members, and before
    // `ClearAllClanData`, because it needs the loaded clan.
    ForgetFormerMembers();
    if (!IsMemberClan()) {
        ClearAllClanData();
    } else if (adopted) {
        clanDataChanged.Call(part.Key());
        // In a large clan, the new leader's row may not be loaded yet. It is read in the
        // background, and `ShowNewLeader` then raises the signal again.
        if (part.Key() == ClanTree::Members && !isUserInList(LeaderId())) {
            Start(ShowNewLeader());
        }
    }
}

// Leaves the listeners attached, so the callers in this class detach them first. `NotInitialized`
// is also the sign by which a waiting `LoadClan` notices that it has been cancelled.
void ClanGateway::OnQuitClan() {
    ClanInitStatus = ClanDataInitStatus::NotInitialized;
    CurrentClanID.clear();
    CurrentClanData.reset();
    ClanMembersDetails.clear();
}

// Unlike `OnQuitClan`, this also stops following the player's clan id and clears his invitations
// and requests, which belong to the account and not to the clan. The summaries stay cached, as
// they do not depend on who is signed in.
void ClanGateway::ForgetClan() {
    StopUserClanListener();
    RemoveAllClanListener();
    SentInvitesClanIds.clear();
    IncomingInviteClanIds.clear();
    OnQuitClan();
}

/// Forgets the clan. The listener on the player's own clan id announces the change.
void ClanGateway::ClearAllClanData() {
    RemoveAllClanListener();
    OnQuitClan();
    UserData::Instance()->SetClan({});
}

}  // namespace Kestrum::Morvask2
