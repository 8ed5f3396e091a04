// Finds clans, founds them, and brings players into them.

#include "game/services/gateway/db_manager_internal.h"
#include "rules/clan_rules.h"
#include "rules/server_functions.h"

namespace Kestrum::Morvask2 {
namespace {

using Clan::ClanAppType;
using Clan::ClanCreateNameResult;

constexpr int RecommendedClans = 50;
// Further matches of a search are cut off without notice.
constexpr int MostFound = 100;
constexpr double RefreshInvitesSeconds = 2;

// An empty list means that nothing matched, and no list means a failure. A single malformed clan
// makes the whole call fail. The clans keep the order in which the query delivers them.
Task<std::optional<ClanGateway::ClanMap>> ReadClans(Cloud::Query query) {
    const Result<Cloud::Snapshot> found =
        co_await Database().Read(query.Show(ClanTree::Profile).Count(ClanTree::Members));
    if (!found) {
        Log::Warning("The clans could not be read: {}", found.Failure().message);
        co_return std::nullopt;
    }
    ClanGateway::ClanMap clans;
    for (const Cloud::Snapshot& stored : found->Children()) {
        const auto clan = Clan::FromJson<Clan::ClanListing>(stored.Value());
        if (!clan) {
            Log::Warning("The clan {} is malformed: {}", stored.Key(), clan.Failure().message);
            co_return std::nullopt;
        }
        clans.emplace_back(stored.Key(), *clan);
    }
    co_return clans;
}

// Expresses "begins with" as a range, from the text itself to the text followed by U+F8FF, a code
// point that sorts after the letters of nearly all scripts. "Kes" covers "Kes" and "Kestrel", but
// not "Ket", which sorts after the end, nor "kes", because upper and lower case differ.
Cloud::Query BeginningWith(const std::string& text, const char* route) {
    constexpr char AfterEveryLetter[] = "\uF8FF";
    return Cloud::Query(Roots::ClanDataPublic, Cloud::Path(std::string_view(route)))
        .StartAt(text)
        .EndAt(text + AfterEveryLetter)
        .First(MostFound);
}

// The join date is left to the server to fill in, so a wrong clock on the device does not matter.
Json NewMember() {
    return {{ClanTree::JoinDate, Cloud::ServerTime()}, {ClanTree::Role, Clan::DefaultRole}};
}

ClanAnswer Refusal(std::string key) {
    return {.key = std::move(key)};
}

/// The two entries of a player's request to join a clan. A null `time` removes them.
std::vector<Cloud::Write> RequestWrites(const std::string& clanId, const std::string& userId, const Json& time) {
    // The clan's list and the player's list hold the same request, so both entries must go into
    // one update, or the two sides could disagree.
    return {{(Cloud::Path(Roots::ClanDataPrivate) / clanId).Join(ClanTree::Incoming) / userId, time},
            {UserPath(userId, UserTree::SentClanRequests) / clanId, time}};
}

/// The entries of an invitation and of its mail in the player's inbox. Null values remove them.
std::vector<Cloud::Write> InvitationWrites(const std::string& clanId, const std::string& userId, const Json& time,
                                           const Json& mail) {
    // The mail is stored under the clan's id. A second invitation from the same clan therefore
    // replaces the first, and `ReadClanInvites` can take the clan ids from the keys of the inbox.
    return {{UserPath(userId, UserTree::Inbox) / clanId, mail},
            {(Cloud::Path(Roots::ClanDataPrivate) / clanId).Join(ClanTree::Outgoing) / userId, time}};
}

Cloud::Path MemberPath(const std::string& clanId, const std::string& userId) {
    return Cloud::Path(Roots::ClanDataPublic) / clanId / ClanTree::Members / userId;
}

}  // namespace

// ---- Finding clans

Task<std::optional<ClanGateway::ClanMap>> ClanGateway::GetRecommendClans() {
    auto clans = co_await ReadClans(Cloud::Query(Roots::ClanDataPublic, ClanTree::CreationTime).Last(RecommendedClans));
    if (clans) {
        // The query sorts by ascending creation time and takes the end of that order, so the
        // newest clan comes last until the list is reversed.
        std::ranges::reverse(*clans);
    }
    co_return clans;
}

Task<std::optional<ClanGateway::ClanMap>> ClanGateway::SearchClan(std::string searchInput) {
    return ReadClans(BeginningWith(searchInput, ClanTree::Name));
}

Task<std::optional<ClanGateway::ClanMap>> ClanGateway::SearchClanWithTag(std::string searchInput) {
    return ReadClans(BeginningWith(searchInput, ClanTree::Tag));
}

// ---- Founding a clan

Task<bool> ClanGateway::GetClanPriceData() {
    const auto stored = co_await ReadNode(Roots::ClanCreatePrice, "Get Clan Price Data Error!");
    if (!stored || !stored->Exists()) {
        co_return false;
    }
    // A currency that is not listed costs 0, but one whose value is not an integer gives no price
    // and makes the whole call fail.
    const auto price = [&](std::string_view currency) {
        return stored->HasChild(currency) ? stored->Child(currency).AsInt() : 0;
    };
    const std::optional<int> premium = price("MC");
    const std::optional<int> soft = price("TC");
    if (!premium || !soft) {
        Log::Warning("DeserializeObject Error! {}", stored->Text());
        co_return false;
    }
    const auto payment = co_await ReadNode(OwnPath(UserTree::PaidClan), "Get Clan Price Data Error!");
    if (!payment) {
        co_return false;
    }
    // Nothing is assigned until both reads have succeeded, so a failed refresh keeps the former
    // price and payment state. `CheckCreateClan` compares against this price.
    clanPriceData = {.MC = *premium, .TC = *soft, .isInit = true};
    hasPaidForClan = payment->Exists();
    co_return true;
}

Task<ClanCreateNameResult> ClanGateway::CheckNewClanInfo(std::string name, std::string tag) {
    const auto anyWith = [](const char* route, const std::string& text) {
        return Database().Read(
            Cloud::Query(Roots::ClanDataPublic, Cloud::Path(std::string_view(route))).EqualTo(text).First(1));
    };
    // Both reads are requested before the first wait, so the second does not have to wait for the
    // first one's answer. One match each is enough, because only its existence matters.
    const Cloud::Answer<Cloud::Snapshot> withName = anyWith(ClanTree::Name, name);
    const Cloud::Answer<Cloud::Snapshot> withTag = anyWith(ClanTree::Tag, tag);
    const Result<Cloud::Snapshot> nameOwner = co_await withName;
    const Result<Cloud::Snapshot> tagOwner = co_await withTag;
    if (!nameOwner || !tagOwner) {
        // Logs the read that failed, or the one for the name if both did.
        Log::Warning("A clan's name could not be checked: {}", (nameOwner ? tagOwner : nameOwner).Failure().message);
        co_return ClanCreateNameResult::NotInit;
    }
    if (nameOwner->Exists()) {
        co_return tagOwner->Exists() ? ClanCreateNameResult::BothAlreadyUsing : ClanCreateNameResult::NameAlreadyUsing;
    }
    // Nothing is reserved by this check. A name that is free now can be taken before the clan is
    // founded.
    co_return tagOwner->Exists() ? ClanCreateNameResult::TagAlreadyUsing : ClanCreateNameResult::Successful;
}

Future<FunctionResult> ClanGateway::CheckCreateClan(int moneyIndex) {
    return Start([this, moneyIndex]() -> Task<FunctionResult> {
        // Pays only if the price is still the one that the player was shown, because the server always charges the
        // current price.
        const Clan::ClanCreatePrice shown = clanPriceData;
        // `GetClanPriceData` overwrites `clanPriceData`, which is why the shown price was copied
        // first. If no price has been loaded yet, there is nothing to compare and the check is
        // skipped.
        if (shown.isInit && !co_await GetClanPriceData()) {
            co_return FunctionResult{};
        }
        // Compares only the chosen currency, and nothing if the clan is already paid for. If 100
        // was shown and the price is now 120, the call ends here without a payment.
        // `clanPriceData` then holds 120, so another attempt passes unless the price changes
        // again.
        if (shown.isInit && !hasPaidForClan &&
            (moneyIndex == 0 ? clanPriceData.MC != shown.MC : clanPriceData.TC != shown.TC)) {
            co_return FunctionResult{.key = StoreGateway::PriceChanged};
        }
        const FunctionResult answer =
            co_await CallFunction(Rules::ServerFunctions::CreateClan, {{"moneyIndex", moneyIndex}});
        // A failed call must not erase an earlier payment, hence `|=` instead of an assignment.
        hasPaidForClan |= answer.success;
        co_return answer;
    });
}

// Both trees, the removal of the payment mark and the player's own clan id are stored in one
// update. The mark is therefore used up only if the clan is really founded, and a failed attempt
// can be repeated without paying again.
Future<bool> ClanGateway::CreateSquad(const std::string& clanId, const Clan::ClanData& data) {
    return Start(ChangeOwnClan(
        clanId,
        {{Cloud::Path(Roots::ClanDataPublic) / clanId, Clan::ToJson(data.PublicClanData, Cloud::ServerTime())},
         {Cloud::Path(Roots::ClanDataPrivate) / clanId, Clan::ToJson(data.PrivateClanData, Cloud::ServerTime())},
         {OwnPath(UserTree::PaidClan), nullptr}},
        "The clan was not founded:"));
}

Task<bool> ClanGateway::ChangeOwnClan(std::string clanId, std::vector<Cloud::Write> writes, std::string complaint) {
    // A null value removes the entry, and `OnChangeUserClanData` takes a missing entry as having
    // left the clan.
    writes.push_back({OwnPath(UserTree::Clan), clanId.empty() ? Json() : Json(clanId)});
    // The listener on the player's clan id can change this value during the update, so it is
    // compared before and after.
    const std::string before = UserData::Instance()->GetClan();
    clanDataChangeFromClient = true;
    const bool isStored = co_await Succeeds(Database().Update(writes), std::move(complaint));
    clanDataChangeFromClient = false;
    const std::string now = UserData::Instance()->GetClan();
    // While the flag was set, the event for the other clan was ignored, so it has to be raised
    // again. For example, the player asks for clan A, the update is refused, and his clan has
    // changed from none to B. If it is the same as before, there is nothing to report.
    if (!isStored && now != clanId && now != before) {
        Events::Get().ChangeLocalClanData.Call();  // Reports that another clan has accepted the player first.
    }
    // If only the answer was lost, the player's clan has changed all the same.
    co_return isStored || now == clanId;
}

// ---- Joining a clan

std::string ClanGateway::ClanStatus::WhyShut() const {
    // A clan that is both full and closed is reported as full. A clan that takes members only on
    // request does not count as shut.
    return clanIsFull ? "clanFull" : appType == ClanAppType::Close ? "clanClosed" : "";
}

Task<std::optional<ClanGateway::ClanStatus>> ClanGateway::CheckClanCurrentStatus(std::string clanId) {
    const auto clan = co_await ReadNode(Cloud::Path(Roots::ClanDataPublic) / clanId, "Check Clan AppType Error ->");
    // A clan without members is treated as one that does not exist, and callers cannot tell this
    // from a failed read.
    if (!clan || !clan->HasChild(ClanTree::Members)) {
        co_return std::nullopt;
    }
    const std::optional<int> appType = IntOf(clan->At(ClanTree::AppType));
    const std::optional<int> minimumLevel = IntOf(clan->At(ClanTree::MinimumLevel));
    if (!appType || !minimumLevel) {
        co_return std::nullopt;
    }
    co_return ClanStatus{.appType = static_cast<ClanAppType>(*appType),
                         .minimumLevel = *minimumLevel,
                         .clanIsFull = clan->Child(ClanTree::Members).ChildCount() >= Clan::CLAN_MAX_SIZE};
}

/// Returns why a change was refused: the clan may have become full in the meantime.
Task<std::string> ClanGateway::WhyRefused(std::string clanId) {
    const std::optional<ClanStatus> clan = co_await CheckClanCurrentStatus(std::move(clanId));
    // Only a full clan is named as the reason. If the clan has closed meanwhile or cannot be read,
    // the general key "sww" is used.
    co_return clan && clan->clanIsFull ? clan->WhyShut() : "sww";
}

Future<ClanAnswer> ClanGateway::JoinDirectlyClan(const std::string& clanId) {
    return Start(Join(clanId));
}

// The checks run from the player to the clan: his level, then whether the clan is shut, then how
// it takes members. They read current values from the server, and nothing is written until all
// have passed.
Task<ClanAnswer> ClanGateway::Join(std::string clanId) {
    const auto experience = co_await ReadNode(OwnPath(UserTree::Experience), "Check Current Experince Error! >");
    const std::optional<int> total = experience ? IntOf(*experience) : std::nullopt;
    // If the first read has failed, the second is skipped, because both take long on a lost connection.
    const std::optional<ClanStatus> clan = total ? co_await CheckClanCurrentStatus(clanId) : std::nullopt;
    if (!clan) {
        co_return Refusal("sww");
    }
    // The stored value is the total experience, so it is converted to a rank before it is compared
    // with the clan's minimum.
    if (UserData::GetRankOtherUser(*total) < clan->minimumLevel) {
        co_return Refusal("yourLevel");
    }
    if (const std::string reason = clan->WhyShut(); !reason.empty()) {
        co_return Refusal(reason);
    }
    // The clan has switched to requests since the player saw it. Nothing is stored, and the caller
    // has to offer a request instead.
    if (clan->appType == ClanAppType::Request) {
        co_return ClanAnswer{.handedOver = true};
    }
    const Future<bool> joining =
        Start(ChangeOwnClan(clanId, {{MemberPath(clanId, OwnId()), NewMember()}}, "The clan was not joined:"));
    // Looks up the reason for a possible refusal before the answer arrives, so that the two requests run at the same
    // time.
    const Future<std::string> reason = Start(WhyRefused(clanId));
    // The looked-up reason is awaited only after a refusal. If joining succeeds, its result is
    // ignored.
    co_return co_await joining ? ClanAnswer{.success = true} : Refusal(co_await reason);
}

Future<ClanAnswer> ClanGateway::SentInviteClan(const std::string& clanId) {
    return Start(AskToJoin(clanId));
}

// The counterpart of `Join`: here an open clan is the case that is handed over, because the player
// can join it without asking.
Task<ClanAnswer> ClanGateway::AskToJoin(std::string clanId) {
    const std::optional<ClanStatus> clan = co_await CheckClanCurrentStatus(clanId);
    if (!clan) {
        co_return Refusal("sww");
    }
    if (const std::string reason = clan->WhyShut(); !reason.empty()) {
        co_return Refusal(reason);
    }
    if (clan->appType == ClanAppType::Open) {
        co_return ClanAnswer{.handedOver = true};
    }
    if (!co_await Succeeds(Database().Update(RequestWrites(clanId, OwnId(), Cloud::ServerTime())),
                           "The request to join was not stored:")) {
        co_return Refusal("sww");
    }
    // The local list is updated only after the request is stored, so `AlreadySentRequest` does not
    // report a request that failed.
    AddOnce(SentInvitesClanIds, clanId);
    co_return ClanAnswer{.success = true};
}

Future<bool> ClanGateway::AcceptClanInvite(const std::string& clanId) {
    return Start([this, clanId]() -> Task<bool> {
        // Removing the invitation and its mail goes into the same update as the new membership, so
        // an accepted invitation cannot remain in the inbox, and a failed attempt leaves it there
        // to be tried again.
        std::vector<Cloud::Write> writes = InvitationWrites(clanId, OwnId(), nullptr, nullptr);
        writes.push_back({MemberPath(clanId, OwnId()), NewMember()});
        const bool isStored = co_await ChangeOwnClan(clanId, std::move(writes), "The invitation was not accepted:");
        if (isStored) {
            std::erase(IncomingInviteClanIds, clanId);
            // The clan panel has ignored the change while `clanDataChangeFromClient` was set. The event is raised again
            // in case the panel is open.
            Events::Get().ChangeLocalClanData.Call();
        }
        co_return isStored;
    });
}

Future<bool> ClanGateway::DeclineClanInvite(const std::string& clanId) {
    return Start([this, clanId]() -> Task<bool> {
        // Removes the same two entries as accepting does, but adds no member and leaves the
        // player's clan alone.
        const bool isStored = co_await Succeeds(Database().Update(InvitationWrites(clanId, OwnId(), nullptr, nullptr)),
                                                "The invitation was not declined:");
        if (isStored) {
            std::erase(IncomingInviteClanIds, clanId);
        }
        co_return isStored;
    });
}

Future<bool> ClanGateway::RefreshClanInvites() {
    return Start([this]() -> Task<bool> {
        co_await Delay(RefreshInvitesSeconds);
        co_return co_await ReadClanInvites();
    });
}

Task<bool> ClanGateway::ReadClanInvites() {
    // Remembered because another player may have signed in by the time the reads end. The answers
    // then belong to the former account and are dropped.
    const std::string me = OwnId();
    const auto inbox = co_await ReadNode(OwnPath(UserTree::Inbox), "The invitations could not be read:");
    // If the inbox could not be read, the second read is skipped and the call fails as a whole.
    const auto sent =
        inbox ? co_await ReadNode(OwnPath(UserTree::SentClanRequests), "Refresh ınvites error") : std::nullopt;
    if (!sent || me != OwnId()) {
        co_return false;
    }
    // Both lists are replaced only now, after both reads have succeeded, so a failure leaves the
    // old ones in place.
    IncomingInviteClanIds.clear();
    for (const Cloud::Snapshot& mail : inbox->Children()) {
        // Entries of the inbox that are not invitations are passed over, since their keys must not
        // be taken for clan ids.
        if (Clan::IsInvitation(mail.Value())) {
            IncomingInviteClanIds.push_back(mail.Key());
        }
    }
    SentInvitesClanIds.clear();
    AddKeys(*sent, SentInvitesClanIds);
    co_return true;
}

bool ClanGateway::AlreadySentRequest(const std::string& clanId) const {
    return Lists(SentInvitesClanIds, clanId);
}

bool ClanGateway::AlreadyIncomingRequest(const std::string& clanId) const {
    return Lists(IncomingInviteClanIds, clanId);
}

// ---- Accepting members

Future<ClanAnswer> ClanGateway::ReplyClanInvite(const std::string& userId, bool response) {
    if (response) {
        return Start(AcceptRequest(userId));
    }
    // A refusal only removes the two entries that `AskToJoin` has stored. It needs none of the
    // checks for accepting.
    return Start([this, userId]() -> Task<ClanAnswer> {
        const bool isStored = co_await Succeeds(Database().Update(RequestWrites(CurrentClanID, userId, nullptr)),
                                                "Klana Istek Silme Hatası -->");
        co_return isStored ? ClanAnswer{.success = true} : Refusal("sww");
    });
}

Task<ClanAnswer> ClanGateway::AcceptRequest(std::string userId) {
    // A copy, because `CurrentClanID` is cleared or replaced if the officer himself leaves the
    // clan during the waits below.
    const std::string clanId = CurrentClanID;
    if (!CurrentClanData) {
        co_return Refusal("sww");
    }
    // Uses the loaded members and so costs no read. The clan can still fill up before the update,
    // which `WhyRefused` finds out afterwards.
    if (CurrentClanData->PublicClanData.Members.size() >= Clan::CLAN_MAX_SIZE) {
        co_return Refusal("clanFull");
    }
    const auto otherClan = co_await ReadNode(UserPath(userId, UserTree::Clan), "Check User Clan State Error -->");
    if (!otherClan) {
        co_return Refusal("sww");
    }
    // The request is removed in any case. A player who is already in a clan is not added, so for
    // him the update only clears the outdated request.
    std::vector<Cloud::Write> writes = RequestWrites(clanId, userId, nullptr);
    if (!otherClan->Exists()) {
        writes.push_back({MemberPath(clanId, userId), NewMember()});
        writes.push_back({UserPath(userId, UserTree::Clan), clanId});
    }
    const bool isStored = co_await Succeeds(Database().Update(writes), "A request to join was not answered:");
    // Another officer may have accepted the player first.
    if (otherClan->Text() == clanId || (CurrentClanData && CurrentClanData->PublicClanData.Members.contains(userId))) {
        co_return ClanAnswer{.success = true};
    }
    if (!isStored) {
        // The listener may already have reported that the request is no longer there, because it
        // was withdrawn or answered. That explains the refusal better than the state of the clan,
        // which is looked up only otherwise.
        const bool isGone = CurrentClanData && !CurrentClanData->PrivateClanData.Requests.Incoming.contains(userId);
        co_return Refusal(isGone ? "joinRequestGone" : co_await WhyRefused(clanId));
    }
    // A stored update is not yet a success: if the player was in another clan, it has only removed
    // his request, and the officer is told so.
    co_return otherClan->Exists() ? Refusal("playerJoinAnother") : ClanAnswer{.success = true};
}

Future<bool> ClanGateway::SentClanInvite(const std::string& userId) {
    // The mail carries the name of the inviting player as it is now. A later change of the name
    // does not reach mails that are already stored.
    const Json mail = Clan::InvitationMail(UserData::Instance()->GetUsername(), Cloud::ServerTime());
    return Start(Succeeds(Database().Update(InvitationWrites(CurrentClanID, userId, Cloud::ServerTime(), mail)),
                          "The invitation was not sent:"));
}

// Withdraws the invitation from both sides, so its mail also disappears from the player's inbox.
// These are the same writes as in `DeclineClanInvite`, but made by the clan.
Future<bool> ClanGateway::DeleteOutgoingClanInvite(const std::string& userId) {
    return Start(Succeeds(Database().Update(InvitationWrites(CurrentClanID, userId, nullptr, nullptr)),
                          "The invitation was not withdrawn:"));
}

}  // namespace Kestrum::Morvask2
