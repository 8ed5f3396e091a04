/*
 * Judges clients' updates to clans and makes the changes that the server owes in return. A clan
 * lies in a public and a private tree, while each player's record holds his clan, his requests and
 * his invitations, so one action often touches several places. `IsClanUpdate` gathers the state
 * before and after such an update and lets the shared rules decide. The two `Note` functions then
 * clear requests and invitations that have become pointless. Disbanding and account deletion write
 * straight to the transaction and do not pass through `IsClanUpdate`.
 */
#include "server/cloud/game/clans.h"

#include <algorithm>
#include <tuple>

#include <fmt/core.h>

#include "rules/clan_limits.h"
#include "rules/clan_rules.h"
#include "rules/clan_tree.h"
#include "rules/ranks.h"
#include "server/cloud/game/caller.h"
#include "server/cloud/game/moderation.h"

namespace Server::Cloud {
namespace {

using namespace Kestrum::Morvask2::Clan;
using Kestrum::Morvask2::Rank::RankSystem;
namespace ClanTree = Rules::ClanTree;

/// The game's updates name no more players than this: a full clan, and all who wait to enter it. Each takes a few
/// reads.
constexpr std::size_t MostNamed = CLAN_MAX_SIZE + 2 * MostWaiting;

Path PublicTree(std::string_view clanId) {
    return Path(Roots::ClanDataPublic) / clanId;
}

Path PrivateTree(std::string_view clanId) {
    return Path(Roots::ClanDataPrivate) / clanId;
}

// The inbox is keyed by clan id here, but the node may hold mail of another kind. Code that must
// not touch such mail checks `IsInvitation` first.
Path InvitationPath(std::string_view userId, std::string_view clanId) {
    return UserPath(userId, UserTree::Inbox) / clanId;
}

Path RequestPath(std::string_view userId, std::string_view clanId) {
    return UserPath(userId, UserTree::SentClanRequests) / clanId;
}

/// Both trees of a clan as they are stored.
struct StoredClan {
    StoredClan(const Tree& tree, const std::string& clanId)
        : publicTree(tree.Read(PublicTree(clanId))), privateTree(tree.Read(PrivateTree(clanId))) {}

    // One tree is enough, so that a clan of which only half is stored is not taken for an absent
    // one.
    bool Exists() const { return publicTree.Exists() || privateTree.Exists(); }

    /// Returns nothing if there is no clan or it cannot be read. What an operator has left out counts as empty.
    std::optional<ClanData> Data() const {
        const Result<PublicClanData> publicData = FromJson<PublicClanData>(publicTree.Value());
        const Result<PrivateClanData> privateData = FromJson<PrivateClanData>(privateTree.Value());
        // `Exists` is asked as well, so that two absent trees do not pass as an empty clan.
        return Exists() && publicData && privateData ? std::optional(ClanData{*publicData, *privateData})
                                                     : std::nullopt;
    }

    /// Whether the trees hold all that belongs to this clan, and nothing else.
    bool IsExactly(const ClanData& clan) const {
        // Writing the parsed clan back and comparing it with the store reveals what the parsing
        // has ignored or filled in, such as a key that belongs to no field.
        return publicTree.Value() == ToJson(clan.PublicClanData, Json()) &&
               privateTree.Value() == ToJson(clan.PrivateClanData, Json());
    }

    Snapshot publicTree;
    Snapshot privateTree;
};

Snapshot FindBy(const Tree& tree, const char* route, const std::string& text) {
    const Query query = Query(Roots::ClanDataPublic, Path(std::string_view(route))).EqualTo(text).First(1);
    const std::vector<Snapshot> found = tree.Find(query).Children();
    return found.empty() ? Snapshot() : found.front();
}

// ---- Clients' updates

ClanPlayer ReadPlayer(const Tree& tree, const std::string& userId, const std::string& clanId) {
    // A missing experience counts as 0. The number of invitations is left unset here, because it
    // takes a read of the whole inbox; `IsClanUpdate` fills it in where it matters.
    const Snapshot profile = tree.Read(UserPath(userId, UserTree::PublicProfile));
    return {.isFinished = IsRegistered(tree, userId),
            .username = profile.Child("Username").Text(),
            .rank = RankSystem::GetRankToExperience(profile.Child("Experience").AsInt().value_or(0)),
            .clanId = profile.Child("Clan").Text(),
            .hasPaidForClan = tree.Exists(UserPath(userId, UserTree::PaidClan)),
            .request = tree.Read(RequestPath(userId, clanId)).AsInt64(),
            .mail = tree.Read(InvitationPath(userId, clanId)).Value()};
}

std::size_t CountInvitations(const Tree& tree, const std::string& userId) {
    return std::ranges::count_if(tree.Read(UserPath(userId, UserTree::Inbox)).Children(),
                                 [](const Snapshot& mail) { return IsInvitation(mail.Value()); });
}

/// Whether a leaf of a player's own record (his clan, his requests to clans) has the right type. All other leaves are
/// judged with the whole clan or the whole mail.
bool HasRightType(const Access& leaf) {
    if (leaf.IsRemoval()) {
        return true;
    }
    // Of the routes in the joint write, only the player's own clan has no `$clan` key. Its new
    // value must be a text that is not empty; leaving a clan is a removal and has passed above.
    if (leaf.Key("clan").empty()) {
        return !leaf.newValue.AsString().value_or("").empty();
    }
    // A request must carry the server's time, so that a client cannot choose its date. Leaves
    // elsewhere pass here.
    return leaf.IsServerTime() || !leaf.path.Parent().Text().ends_with(UserTree::SentClanRequests);
}

/// The clan that the leaves concern. Returns nothing if there are several.
std::optional<std::string> ClanOf(std::span<const Access> leaves) {
    std::set<std::string> clans;
    for (const Access& leaf : leaves) {
        if (const std::string id = leaf.Key("clan"); !id.empty()) {
            clans.insert(id);
        } else {
            // The player's own clan names a clan in its value, not in its path. Joining c1 inserts
            // "" and c1, which leaves one clan after the erasure below. Moving from c1 straight to
            // c2 leaves two, and the update is refused.
            clans.insert({leaf.oldValue.Text(), leaf.newValue.Text()});
        }
    }
    clans.erase("");  // stands for players without a clan
    return clans.size() == 1 ? std::optional(*clans.begin()) : std::nullopt;
}

/// Whether a member other than the leader leaves, and nothing else changes. That is allowed even if an operator has
/// left the clan in a state in which no other update passes.
bool IsDeparture(std::span<const Access> leaves, const std::string& clanId) {
    // The first leaf stands for the whole update: user, time and both states are taken from it.
    // There must be at least one leaf.
    const Access& update = leaves.front();
    // The path is built from the writer's own id, so removing somebody else does not count as a
    // departure and has to pass the full rules.
    const Path member = PublicTree(clanId) / ClanTree::Members / update.userId;
    const Path ownClan = UserPath(update.userId, UserTree::Clan);
    const auto isPartOfIt = [&](const Access& leaf) {
        return leaf.IsRemoval() && (member.Contains(leaf.path) || leaf.path == ownClan);
    };
    // The whole member node must be gone, not just some of its leaves. The role is read from the
    // state before, as it no longer exists afterwards.
    return std::ranges::all_of(leaves, isPartOfIt) && update.before.Exists(member) && !update.after.Exists(member) &&
           !update.after.Exists(ownClan) && update.before.Read(member / ClanTree::Role).AsInt() != LeaderRole;
}

/// Whether the rules of clans allow the update. Collects the data for these rules.
bool IsClanUpdate(std::span<const Access> leaves) {
    const Access& update = leaves.front();
    const std::optional<std::string> clanId = ClanOf(leaves);
    if (!clanId || !std::ranges::all_of(leaves, HasRightType)) {
        return false;
    }
    // This must come before the clan is parsed and compared, since a clan in a bad state would
    // fail there and hold its members captive.
    if (IsDeparture(leaves, *clanId)) {
        return true;
    }
    // The writer is always judged, even if no leaf names him. Being a set, it counts a player once
    // however many leaves name him.
    std::set<std::string> players{update.userId};
    for (const Access& leaf : leaves) {
        if (const std::string player = leaf.Key("user"); !player.empty()) {
            players.insert(player);
        }
    }
    // Checked before the loop below, which reads several nodes for each player.
    if (players.size() > MostNamed) {
        return false;
    }

    const StoredClan clanBefore(update.before, *clanId);
    const StoredClan clanAfter(update.after, *clanId);
    ClanUpdate judged{.clanId = *clanId, .writer = update.userId, .now = update.now};
    judged.before.clan = clanBefore.Data();
    judged.after.clan = clanAfter.Data();
    // A clan that can be read must match its trees exactly. If it cannot be read, anything left in
    // the trees means refusal, while two absent trees mean that the clan has ended, which the
    // rules go on to judge.
    if (judged.after.clan ? !clanAfter.IsExactly(*judged.after.clan) : clanAfter.Exists()) {
        return false;
    }
    for (const std::string& id : players) {
        const ClanPlayer& was = judged.before.players[id] = ReadPlayer(update.before, id, judged.clanId);
        ClanPlayer& is = judged.after.players[id] = ReadPlayer(update.after, id, judged.clanId);
        // The inbox is counted only for players whose mail from this clan has changed, and as it
        // stands after the update.
        if (is.mail != was.mail) {
            is.invitations = CountInvitations(update.after, id);
        }
    }
    // A clan is being founded. Name and tag are searched in the state before, because afterwards
    // the search would find the new clan itself.
    if (!clanBefore.Exists() && judged.after.clan) {
        const Summary& summary = judged.after.clan->PublicClanData.Profile.Summary;
        judged.isUnique = !FindBy(update.before, ClanTree::Name, summary.Name).Exists() &&
                          !FindClan(update.before, summary.Tag).Exists();
    }
    return IsAllowed(judged);
}

// Takes the clan from the `$clan` key, so it suits any rule whose route has that key.
bool IsMember(const Access& access) {
    return access.before.Exists(PublicTree(access.Key("clan")) / ClanTree::Members / access.userId);
}

// ---- The server's own updates

/// Removes, together with a clan, the notes of those who asked to join it and the mails to those whom it has invited.
void NoteEndOfClan(Transaction& notes, const LeafChange& change) {
    const Path clans(Roots::ClanDataPublic);
    // Reacts to the removal of one particular leaf, the creation time, so that the work is done
    // once for a clan and not for every leaf that goes with it.
    if (!change.after.is_null() || !clans.Contains(change.path) ||
        !change.path.Text().ends_with(ClanTree::CreationTime)) {
        return;
    }
    // The key right after the root is the clan's id.
    const std::string clanId(change.path.Keys()[clans.Depth()]);
    const Requests waiting =
        FromJson<Requests>(notes.Read(PrivateTree(clanId) / ClanTree::Requests).Value()).ValueOr(Requests());
    // `Incoming` lists players who asked to join, whose note is among their sent requests.
    // `Outgoing` lists invited players, whose note is in the inbox. If the lists cannot be read,
    // they count as empty.
    for (const auto& [userId, time] : waiting.Incoming) {
        notes.Remove(RequestPath(userId, clanId));
    }
    for (const auto& [userId, time] : waiting.Outgoing) {
        notes.Remove(InvitationPath(userId, clanId));
    }
}

/// Ends a new member's request and invitation. An old invitation would let him back in after his removal.
void NoteEntry(Transaction& notes, const LeafChange& change) {
    const Path clans(Roots::ClanDataPublic);
    // A join date that appears where none was marks an entry. Changes to a present member, such as
    // a new role, do not get past this line.
    if (!change.before.is_null() || !clans.Contains(change.path) || change.path.Key() != ClanTree::JoinDate) {
        return;
    }
    const std::vector<std::string_view> keys = change.path.Keys();
    const std::string clanId(keys[clans.Depth()]);
    // The path ends in the member's id and then the join date, so the id is the last key but one.
    const std::string userId(keys[keys.size() - 2]);
    notes.Remove(PrivateTree(clanId).Join(ClanTree::Incoming) / userId);
    notes.Remove(PrivateTree(clanId).Join(ClanTree::Outgoing) / userId);
    notes.Remove(RequestPath(userId, clanId));
    // Mail of another kind under the same key stays.
    if (const Path mail = InvitationPath(userId, clanId); IsInvitation(notes.Read(mail).Value())) {
        notes.Remove(mail);
    }
}

// Takes the member out and settles who leads next. It leaves the user's own clan entry in place
// unless the clan is disbanded, so the caller has to remove that. Without a clan, or with one that
// cannot be read, it does nothing.
void Leave(Transaction& tree, const std::string& clanId, const std::string& userId) {
    std::optional<ClanData> clan = PublicTree(clanId).IsValid() ? StoredClan(tree, clanId).Data() : std::nullopt;
    // This erases the member from the local copy only, to see who remains. The stored tree is
    // changed further down.
    if (!clan || !clan->PublicClanData.Members.erase(userId)) {
        return;
    }
    const MemberMap& others = clan->PublicClanData.Members;
    if (others.empty()) {
        DisbandClan(tree, clanId);
        return;
    }
    tree.Remove(PublicTree(clanId) / ClanTree::Members / userId);
    if (clan->PublicClanData.Profile.Details.Creator == userId) {
        const auto claimOf = [&](const auto& member) {
            // Tuples compare from left to right: a member who is not banned comes first, then the
            // higher permission, then the earlier entry. The date is negated for that: of the
            // dates 100 and 200, -100 is the greater.
            return std::tuple(!IsBanned(tree, member.first, tree.Now()), clan->PermissionOf(member.first),
                              -member.second.JoinDate);
        };
        const std::string& heir = std::ranges::max_element(others, {}, claimOf)->first;
        // Leadership is stored twice, as the member's role and as the clan's creator, and both
        // must name the same player.
        tree.Set(PublicTree(clanId) / ClanTree::Members / heir / ClanTree::Role, LeaderRole);
        tree.Set(PublicTree(clanId).Join(ClanTree::Creator), heir);
    }
}

}  // namespace

void AllowClans(AccessRules& rules) {
    // The placeholders are the names that `Access::Key` is asked for above, so renaming `$clan` or
    // `$user` here would break those checks.
    const std::string user = std::string(Roots::Users) + "/$user/";
    const std::string request = user + UserTree::SentClanRequests + "/$clan";
    const std::string invitation = user + UserTree::Inbox + "/$clan";
    const std::string publicTree = std::string(Roots::ClanDataPublic) + "/$clan";
    const std::string privateTree = std::string(Roots::ClanDataPrivate) + "/$clan";
    const std::string waiting = fmt::format("{}/{}/$list/$user", privateTree, ClanTree::Requests);

    rules.AllowRead(publicTree, AnyUser);
    rules.AllowFind(Roots::ClanDataPublic, AnyUser);
    rules.AllowRead(privateTree, IsMember);
    // Players who may end a request or an invitation may also read whether it is still there.
    rules.AllowRead(waiting, [](const Access& access) { return access.IsUser("user"); });
    rules.AllowRead(request, IsMember);
    rules.AllowRead(invitation, [](const Access& access) {
        // Members may see their clan's invitation or that there is none, but not other mail that
        // lies under the same key.
        const Snapshot mail = access.before.Read(InvitationPath(access.Key("user"), access.Key("clan")));
        return IsMember(access) && (!mail.Exists() || IsInvitation(mail.Value()));
    });

    // These routes are judged together because one action spans several of them: whoever joins
    // writes both a member entry and his own clan. Judged alone, neither leaf would show whether
    // the other fits.
    rules.AllowJointWrite({fmt::format("{}/{}/$user/**", publicTree, ClanTree::Members),
                           fmt::format("{}/{}/**", publicTree, ClanTree::Profile),
                           fmt::format("{}/{}/**", privateTree, ClanTree::Announcement),
                           fmt::format("{}/{}/**", privateTree, ClanTree::Roles), waiting, user + UserTree::Clan,
                           request, invitation + "/**"},
                          IsClanUpdate);
}

void AddClans(Definition& definition) {
    // `FindBy` searches by name and by tag.
    for (const char* route : {ClanTree::Name, ClanTree::Tag, ClanTree::CreationTime}) {
        definition.indexes.push_back({Roots::ClanDataPublic, Path(std::string_view(route))});
    }
    definition.annotations.emplace_back(NoteEndOfClan);
    definition.annotations.emplace_back(NoteEntry);
}

bool IsLocked(const Tree& tree, const Path& changed) {
    const bool isInClan =
        Path(Roots::ClanDataPublic).Contains(changed) || Path(Roots::ClanDataPrivate).Contains(changed);
    // A path of fewer than two keys is the root itself and names no clan.
    if (!isInClan || changed.Depth() < 2) {
        return false;
    }
    const StoredClan stored(tree, std::string(changed.Keys()[1]));
    const std::optional<ClanData> clan = stored.Data();
    // An absent clan is not locked. A stored one is locked if it cannot be read, holds anything
    // extra or breaks the rules.
    return stored.Exists() && !(clan && stored.IsExactly(*clan) && IsValidClan(*clan));
}

Snapshot FindClan(const Tree& tree, const std::string& tag) {
    return FindBy(tree, ClanTree::Tag, tag);
}

void DisbandClan(Transaction& tree, const std::string& clanId) {
    for (const Snapshot& member : tree.Read(PublicTree(clanId) / ClanTree::Members).Children()) {
        const Path ownClan = UserPath(member.Key(), UserTree::Clan);
        // The player's record may name another clan by now, and that entry must stay. The members
        // are read before the trees are removed, as they would be lost afterwards.
        if (tree.Read(ownClan).AsString() == clanId) {
            tree.Remove(ownClan);
        }
    }
    tree.Remove(PublicTree(clanId));
    tree.Remove(PrivateTree(clanId));
}

void RemoveFromClans(Transaction& tree, const std::string& userId) {
    // The user's own requests and mails show which clans list him, so this must run while his tree
    // still exists.
    for (const Snapshot& request : tree.Read(UserPath(userId, UserTree::SentClanRequests)).Children()) {
        tree.Remove(PrivateTree(request.Key()).Join(ClanTree::Incoming) / userId);
    }
    for (const Snapshot& mail : tree.Read(UserPath(userId, UserTree::Inbox)).Children()) {
        if (IsInvitation(mail.Value())) {
            tree.Remove(PrivateTree(mail.Key()).Join(ClanTree::Outgoing) / userId);
        }
    }
    // If he has no clan, the text is empty and `Leave` returns at once.
    Leave(tree, tree.Read(UserPath(userId, UserTree::Clan)).Text(), userId);
}

}  // namespace Server::Cloud
