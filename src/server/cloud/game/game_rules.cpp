/*
 * Builds the rules that decide which database paths a signed-in player may read or write directly.
 * GameRules() lets one function per subject register path patterns, most of them with a predicate
 * over an Access, which offers the tree before the request, the tree after it, the old and new
 * values and the keys that the pattern matched. Checks on the earlier tree establish what the
 * player already was or had. Checks on the later tree tie the leaves of one request together, so
 * that a name and its index entry, or both sides of a friendship, have to change at once.
 */
#include "server/cloud/game/game_rules.h"

#include <algorithm>

#include "rules/clan_rules.h"
#include "rules/flags.h"
#include "rules/languages.h"
#include "rules/names.h"
#include "rules/room_keys.h"
#include "server/cloud/game/caller.h"
#include "server/cloud/game/clans.h"

namespace Server::Cloud {
namespace {

constexpr int HighestReportType = 8;
constexpr std::size_t LongestReportText = 1200;  ///< bytes: a chat excerpt of 300 characters in any script
constexpr std::size_t LongestPushToken = 4096;   ///< bytes

constexpr std::chrono::milliseconds ReportWindow = std::chrono::hours(24);
// The count includes the report being sent, so the twentieth within 24 hours passes and the
// twenty-first is refused.
constexpr int ReportsPerWindow = 20;
constexpr int ReportsOfNewcomer = 5;  ///< in the first `ReportWindow` after character creation

// Signing in reads the player's whole tree, so what others may add to it is bounded.
constexpr std::size_t MostFriendRequests = 200;
/// Limits a player's friends, and the requests that he has sent. Deleting his account visits them all, and nobody else
/// is served meanwhile.
constexpr std::size_t MostFriends = 500;
// Counted among the invitations that one receiver holds, not over all the invitations of the
// sender.
constexpr int InvitationsPerSender = 50;

/// A pattern below "Users/$user".
std::string InUser(std::string_view route, std::string_view rest = {}) {
    return std::string(Roots::Users).append("/$user/").append(route).append(rest);
}

bool IsOwner(const Access& access) {
    return access.IsUser("user");
}

/// Whether the user owns the tree and has not finished character creation.
bool IsNewcomer(const Access& access) {
    // Looks at the tree before the request, so the request that completes the registration may
    // also write the starting values.
    return IsOwner(access) && !IsRegistered(access.before, access.userId);
}

/// Whether the user owns the tree and his record exists. Nothing may bring back the tree of a deleted account.
bool IsOwnerOfRecord(const Access& access) {
    // Looks at the tree after the request, so a write is refused if the same request removes the
    // record.
    return IsOwner(access) && access.after.Exists(UserPath(access.userId, UserTree::RegisterIsComplete));
}

// Both ends are included. A value that does not read as an int fails, and so does a removal.
bool IsBetween(const Snapshot& value, int lowest, int highest) {
    const std::optional<int> number = value.AsInt();
    return number && *number >= lowest && *number <= highest;
}

// The size is in bytes, not characters, and an empty string passes.
bool IsText(const Snapshot& value, std::size_t longest) {
    return value.AsString() && value.Text().size() <= longest;
}

Snapshot OwnName(const Tree& tree, const Access& access) {
    return tree.Read(UserPath(access.userId, UserTree::Username));
}

// The name can come straight from the client, so it may not form a valid path. That is checked
// before anything is read.
bool HoldsName(const Tree& tree, const Access& access, const Snapshot& name) {
    const Path entry = Path(Roots::Usernames) / name.Text();
    return entry.IsValid() && tree.Read(entry).AsString() == access.userId;
}

void AllowReads(AccessRules& rules) {
    rules.AllowRead("Users/$user", IsOwner);
    rules.AllowRead("DeleteAccountRequest/$user", IsOwner);
    for (const char* route : {UserTree::PublicProfile, UserTree::Stats, UserTree::UsingItems}) {
        rules.AllowRead(InUser(route), AnyUser);
    }
    // Opens just the fitted attachments to others. The rest of a weapon's record, such as its
    // kills, is not covered by this pattern.
    rules.AllowRead(InUser(UserTree::WeaponItems, "/$weapon/UsingAttachments"), AnyUser);
    rules.AllowRead("Usernames/$name", AnyUser);
    for (const char* root : {Roots::Store, Roots::News, Roots::GameConfigs, Roots::Credentials}) {
        rules.AllowRead(root, AnyUser);
    }
}

void AllowAccountCreation(AccessRules& rules) {
    for (const auto& [route, value] : Rules::DefaultUserRecord(Rules::DefaultFlag)) {
        // Each leaf accepts exactly its default, so a newcomer cannot start with better values.
        // The value is captured by copy because the rule runs long after this loop.
        rules.AllowWrite(InUser(route), [value](const Access& access) {
            return access.newValue.AsInt64() == value && IsNewcomer(access);
        });
    }
    rules.AllowWrite(InUser(UserTree::Face), [](const Access& access) {
        return IsNewcomer(access) && IsBetween(access.newValue, 0, Rules::FaceCount - 1);
    });

    // The index and the profile change together, so that nobody holds two names or shows one that is not theirs.
    rules.AllowWrite("Usernames/$name", [](const Access& access) {
        // Suppose a newcomer changes "alpha" to "bravo". One request removes the entry "alpha",
        // which is his and no longer shown, adds the free entry "bravo" with his id, and sets the
        // profile to "bravo". If one of the three is left out, the request fails.
        const bool isFree = !access.oldValue.Exists();
        const bool isOwn = access.oldValue.AsString() == access.userId;
        const bool isShown = OwnName(access.after, access).AsString() == access.Key("name");
        // Once registered, a player changes his name through ChangeUsername, which charges for it.
        if (IsRegistered(access.before, access.userId)) {
            return false;
        }
        if (access.IsRemoval()) {
            return isOwn && !isShown;
        }
        return (isFree || isOwn) && isShown && access.newValue.AsString() == access.userId;
    });
    rules.AllowWrite(InUser(UserTree::Username), [](const Access& access) {
        const std::string name = access.newValue.AsString().value_or("");
        // The last condition makes the request give up the previous name, unless the name stays
        // the same. Otherwise the old index entry would remain his.
        return IsNewcomer(access) && Rules::IsValidUsername(name) && HoldsName(access.after, access, access.newValue) &&
               (access.oldValue.Text() == name || !HoldsName(access.after, access, access.oldValue));
    });

    rules.AllowWrite(InUser(UserTree::RegisterIsComplete), [](const Access& access) {
        // Every default leaf has to be present after the request, so no registration completes
        // with a partial record.
        const auto isStored = [&](const auto& leaf) {
            return access.after.Exists(UserPath(access.userId, Path(leaf.first)));
        };
        return IsNewcomer(access) && access.IsServerTime() && OwnName(access.after, access).Exists() &&
               std::ranges::all_of(Rules::DefaultUserRecord(Rules::DefaultFlag), isStored);
    });
}

void AllowOwnWrites(AccessRules& rules) {
    rules.AllowWriteWhileBanned(InUser(UserTree::IsOnline), [](const Access& access) {
        // Presence is either a small state number or the number of the room that the player is in,
        // so both forms are accepted.
        const bool isRoom = access.newValue.AsInt() && Rules::RoomKeys::IsRoomName(access.newValue.Text());
        return IsOwnerOfRecord(access) && (isRoom || IsBetween(access.newValue, Rules::Offline, Rules::InMenu));
    });
    rules.AllowWrite(InUser(UserTree::CountryFlag), [](const Access& access) {
        return IsOwnerOfRecord(access) && IsBetween(access.newValue, 0, Rules::FlagCount - 1);
    });
    rules.AllowWrite(InUser(UserTree::PushToken), [](const Access& access) {
        // No control characters, because each takes six characters in JSON.
        return IsOwnerOfRecord(access) && IsText(access.newValue, LongestPushToken) &&
               Rules::HasNoHiddenCharacters(access.newValue.Text());
    });
    // The player may clear these marks but not set them. SpendRoomCard sets PaidRoom, and takes no
    // further card while the mark exists.
    for (const char* payment : {UserTree::PaidClan, UserTree::PaidRoom}) {
        rules.AllowWrite(InUser(payment), [](const Access& access) { return IsOwner(access) && access.IsRemoval(); });
    }
    for (const char* sanction : {UserTree::Ban, UserTree::Mute}) {
        rules.AllowWrite(InUser(sanction), [](const Access& access) {
            // A player may clear a ban or mute that is no longer in force. One whose stored value
            // does not read as an integer stays.
            const std::optional<std::int64_t> end = access.oldValue.AsInt64();
            return IsOwner(access) && access.IsRemoval() && end && !Rules::IsInForce(*end, access.now);
        });
    }
    rules.AllowWriteWhileBanned("DeleteAccountRequest/$user/SentTime", [](const Access& access) {
        return IsOwner(access) && (access.IsRemoval() || access.IsServerTime());
    });
}

// Counts in the tree after the request, so several reports sent at once all count against the
// limit. A report without a SentTime compares as smaller and is left out.
std::ptrdiff_t RecentReports(const Access& access) {
    const Snapshot reports = access.after.Read(Path(Roots::Reports) / access.userId);
    return std::ranges::count_if(reports.Children(), [&](const Snapshot& report) {
        return report.Child("SentTime").AsInt64() > access.now - ReportWindow.count();
    });
}

// A player who registered 3 hours ago may send 5 reports, and one who registered 30 hours ago may
// send 20. At exactly 24 hours the higher limit applies.
int MostReports(const Access& access) {
    const std::optional<std::int64_t> since =
        access.before.Read(UserPath(access.userId, UserTree::RegisterIsComplete)).AsInt64();
    return since > access.now - ReportWindow.count() ? ReportsOfNewcomer : ReportsPerWindow;
}

// Checks one leaf of a report, and refuses field names that it does not know. The limit is tested
// at SentTime alone, which is enough because the rule in AllowReports demands that field in every
// report.
bool IsReportField(const Access& access) {
    const std::string field = access.Key("field");
    if (field == "SentTime") {
        return access.IsServerTime() && RecentReports(access) <= MostReports(access);
    }
    if (field == "IsRead") {
        return access.newValue.AsInt() == 0;
    }
    if (field == "type" || field == "lng") {
        return IsBetween(access.newValue, 0, field == "type" ? HighestReportType : Rules::LanguageCount - 1);
    }
    constexpr std::string_view TextFields[] = {"system", "network", "suspicious", "chatlog", "descrp"};
    return std::ranges::count(TextFields, field) > 0 && IsText(access.newValue, LongestReportText);
}

void AllowReports(AccessRules& rules) {
    // The report must be absent before the request, so it arrives whole in one request and cannot
    // be extended or edited afterwards.
    rules.AllowWrite("Reports/$user/$report/$field", [](const Access& access) {
        const Path report = access.path.Parent();
        return IsOwner(access) && IsRegistered(access.before, access.userId) && IsReportField(access) &&
               !access.before.Exists(report) && access.after.Exists(report / "type") &&
               access.after.Exists(report / "SentTime");
    });
}

// In the rules for friends, "$user" owns the tree and "$other" is the key of the entry.

bool IsEitherSide(const Access& access) {
    return access.IsUser("user") || access.IsUser("other");
}

bool Lists(const Tree& tree, std::string_view owner, const Path& list, std::string_view entry) {
    return tree.Exists(UserPath(owner, list) / entry);
}

// The two request lists mirror each other: the sender owns the tree in SentInvites, but is the
// entry's key in IncomingInvites. The callers therefore pass which key plays which role.
bool IsFriendRequest(const Access& access, std::string_view senderKey, std::string_view receiverKey) {
    return access.IsServerTime() && access.IsUser(senderKey) && !access.IsUser(receiverKey) &&
           IsRegistered(access.before, access.userId) && IsRegistered(access.before, access.Key(receiverKey)) &&
           !Lists(access.before, access.userId, UserTree::MyFriends, access.Key(receiverKey));
}

/// Whether the receiver of a request turns it into a friendship, on both sides at once.
bool IsAcceptance(const Access& access) {
    if (!access.IsServerTime()) {
        return false;
    }
    const std::string& me = access.userId;
    // Both halves of the friendship go through this check with the keys swapped. When B accepts A,
    // the entry A in B's list and the entry B in A's list both give A as the sender.
    const std::string sender = access.Key(access.IsUser("user") ? "other" : "user");
    // The request must exist beforehand and be gone from both sides afterwards. So a sender cannot
    // accept his own request, and one request cannot be used twice.
    return Lists(access.before, me, UserTree::IncomingInvites, sender) &&
           !Lists(access.after, me, UserTree::IncomingInvites, sender) &&
           !Lists(access.after, sender, UserTree::SentInvites, me) &&
           Lists(access.after, me, UserTree::MyFriends, sender) && Lists(access.after, sender, UserTree::MyFriends, me);
}

bool IsOwnerOrFriend(const Access& access) {
    // The list of the tree's owner decides, not the reader's, so the owner ends this access by
    // removing the friend.
    return IsOwner(access) || Lists(access.before, access.Key("user"), UserTree::MyFriends, access.userId);
}

bool IsFriendNamingARoom(const Access& access) {
    return Rules::RoomKeys::IsRoomName(access.Key("room")) &&
           Lists(access.before, access.Key("user"), UserTree::MyFriends, access.userId);
}

// Counts the list after the request, with the new entry included: with a limit of 500, the 500th
// entry passes and the 501st does not.
bool ListsAtMost(const Access& access, std::size_t most) {
    return access.after.Read(access.path.Parent()).ChildCount() <= most;
}

bool IsInvitation(const Access& access) {
    const std::string sender = OwnName(access.before, access).Text();
    const Path invitation = access.path.Parent();
    // Compares the whole invitation, so both fields must arrive together, no other field may be
    // added, and the name must be the one the sender already had.
    if (access.after.Read(invitation).Value() != Json{{"Sender", sender}, {"SentTime", access.now}}) {
        return false;
    }
    const auto isFromSender = [&](const Snapshot& other) { return other.Child("Sender").AsString() == sender; };
    return std::ranges::count_if(access.after.Read(invitation.Parent()).Children(), isFromSender) <=
           InvitationsPerSender;
}

void AllowFriends(AccessRules& rules) {
    // Anyone can enter a room whose number he knows. So only friends see which room a player is in, and others see him
    // online.
    rules.Mask(InUser(UserTree::IsOnline), IsOwnerOrFriend, [](const Json& presence) {
        // Any number above InMenu is a room, and others see it as InMenu. Lower states pass
        // unchanged.
        return presence.is_number() && presence > Rules::InMenu ? Json(Rules::InMenu) : presence;
    });

    rules.AllowWrite(InUser(UserTree::SentInvites, "/$other"), [](const Access& access) {
        // Either side may remove the entry, so the sender can withdraw a request and the receiver
        // can decline it.
        return access.IsRemoval() ? IsEitherSide(access)
                                  : IsFriendRequest(access, "user", "other") && ListsAtMost(access, MostFriends);
    });
    rules.AllowWrite(InUser(UserTree::IncomingInvites, "/$other"), [](const Access& access) {
        return access.IsRemoval() ? IsEitherSide(access)
                                  : IsFriendRequest(access, "other", "user") && ListsAtMost(access, MostFriendRequests);
    });
    rules.AllowWrite(InUser(UserTree::MyFriends, "/$other"), [](const Access& access) {
        // An acceptance writes to both players' lists and each write is checked, so a full list on
        // either side blocks it. Either friend may end the friendship alone.
        return IsEitherSide(access) &&
               (access.IsRemoval() || (IsAcceptance(access) && ListsAtMost(access, MostFriends)));
    });

    rules.AllowRead(InUser(UserTree::OperationInvites, "/$room"), IsFriendNamingARoom);
    rules.AllowWrite(InUser(UserTree::OperationInvites, "/$room/$field"), [](const Access& access) {
        return !access.IsRemoval() && IsFriendNamingARoom(access) && IsInvitation(access);
    });
    rules.AllowWrite(InUser(UserTree::OperationInvites, "/**"),
                     [](const Access& access) { return IsOwner(access) && access.IsRemoval(); });
}

/// Only the operator writes mails, apart from the invitations of clans, which have rules of their own.
void AllowInbox(AccessRules& rules) {
    const auto mailOf = [](const Access& access) {
        return UserPath(access.userId, UserTree::Inbox) / access.Key("mail");
    };
    rules.AllowWrite(InUser(UserTree::Inbox, "/$mail/**"), [mailOf](const Access& access) {
        // The mail must be gone completely afterwards, so single fields cannot be deleted from it.
        // Its content is read from the earlier tree, because the later one no longer has it.
        return IsOwner(access) && access.IsRemoval() && !access.after.Exists(mailOf(access)) &&
               !Kestrum::Morvask2::Clan::IsInvitation(access.before.Read(mailOf(access)).Value());
    });
    rules.AllowWrite(InUser(UserTree::Inbox, "/$mail/IsRead"), [mailOf](const Access& access) {
        // Requires SentTime because otherwise this write could create a mail that consists of
        // nothing but IsRead.
        return IsOwner(access) && access.newValue.AsInt() == 1 && access.after.Exists(mailOf(access) / "SentTime");
    });
}

}  // namespace

AccessRules GameRules() {
    AccessRules rules;
    AllowReads(rules);
    AllowAccountCreation(rules);
    AllowOwnWrites(rules);
    AllowReports(rules);
    AllowFriends(rules);
    AllowInbox(rules);
    AllowClans(rules);
    return rules;
}

}  // namespace Server::Cloud
