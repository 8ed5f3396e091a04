#include "rules/clan_rules.h"

#include <algorithm>

#include <nlohmann/json.hpp>

#include "engine/core/text.h"
#include "rules/clan_limits.h"
#include "rules/flags.h"
#include "rules/mails.h"

namespace Kestrum::Morvask2::Clan {
namespace {

using Engine::Json;

bool IsBelow(int index, int count) {
    return index >= 0 && index < count;
}

template <class Map>
std::optional<typename Map::mapped_type> Find(const Map& map, std::string_view key) {
    const auto found = map.find(key);
    return found == map.end() ? std::nullopt : std::optional(found->second);
}

std::string KeyOf(int role) {
    return std::to_string(role);
}

// ---- What holds of every clan

bool IsValidBadge(const Native& badge) {
    return IsBelow(badge.Frame, BadgeFrameCount) && IsBelow(badge.Amblem, BadgeAmblemCount) &&
           IsBelow(badge.Background, BadgeBackgroundCount) && IsBelow(badge.FrameColor, BadgeColorCount) &&
           IsBelow(badge.AmblemColor, BadgeColorCount) && IsBelow(badge.BackgroundColor, BadgeColorCount);
}

bool IsValidProfile(const Profile& profile) {
    const Details& details = profile.Details;
    return IsValidName(profile.Summary.Name) && IsValidTag(profile.Summary.Tag) &&
           IsValidDescription(details.Description) && details.AppType >= ClanAppType::Open &&
           details.AppType <= ClanAppType::Close && details.MinimumLevel >= LowestMinimumLevel &&
           details.MinimumLevel <= HighestMinimumLevel && Rules::IsFlag(details.Region) &&
           IsValidBadge(details.Icon.Native);
}

/// The leader's role has the highest number and level, and the default role the lowest; others lie between.
bool IsValidRole(const std::string& key, const Role& role) {
    const int number = Engine::ParseInt(key).value_or(-1);
    if (!IsBelow(number, LeaderRole + 1) || key != KeyOf(number)) {
        return false;
    }
    const auto level = static_cast<RolePermission>(role.permission);
    const bool isLevelRight = number == LeaderRole ? level == RolePermission::ClanOwner
                              : number == DefaultRole
                                  ? level == RolePermission::StandartMember
                                  : level >= RolePermission::StandartMember && level <= RolePermission::Permission2;
    return isLevelRight && IsValidRoleName(role.name) && IsBelow(role.color, RoleColorCount);
}

bool HasValidRoles(const ClanData& clan) {
    const RoleMap& roles = clan.PrivateClanData.Roles;
    return roles.size() <= MaxRoles && roles.contains(KeyOf(LeaderRole)) && roles.contains(KeyOf(DefaultRole)) &&
           std::ranges::all_of(roles, [](const auto& role) { return IsValidRole(role.first, role.second); }) &&
           std::ranges::all_of(clan.PublicClanData.Members,
                               [&](const auto& member) { return roles.contains(KeyOf(member.second.Role)); });
}

bool HasOneLeader(const PublicClanData& clan) {
    const auto isLeader = [](const auto& member) { return member.second.Role == LeaderRole; };
    const std::optional<Member> creator = Find(clan.Members, clan.Profile.Details.Creator);
    return creator && creator->Role == LeaderRole && std::ranges::count_if(clan.Members, isLeader) == 1;
}

// ---- What this update does

/// The mail's time, if it is an invitation.
std::optional<TimeStamp> TimeOfInvitation(const Json& mail) {
    const Json time = IsInvitation(mail) ? mail.value("SentTime", Json()) : Json();
    return time.is_number_integer() ? std::optional(time.get<TimeStamp>()) : std::nullopt;
}

/// An update of an existing clan that does not end it. What the writer may do depends on his role before the update.
class Change {
public:
    explicit Change(const ClanUpdate& update)
        : update(update),
          before(*update.before.clan),
          after(*update.after.clan),
          level(before.PermissionOf(update.writer)) {}

    bool IsAllowed() const {
        return IsProfileAllowed() && IsAnnouncementAllowed() && AreRolesAllowed() &&
               std::ranges::all_of(update.after.players, [this](const auto& player) {
                   return IsMembershipAllowed(player.first) && IsRequestAllowed(player.first) &&
                          IsInvitationAllowed(player.first);
               });
    }

private:
    /// Only the leader edits the details. The clan's name, tag, age and kind of badge stay.
    bool IsProfileAllowed() const {
        const Profile& was = before.PublicClanData.Profile;
        const Profile& is = after.PublicClanData.Profile;
        return is == was || (Has(RolePermission::ClanOwner) && is.Summary == was.Summary &&
                             is.Details.CreationTime == was.Details.CreationTime &&
                             is.Details.Icon.CurrentIconType == was.Details.Icon.CurrentIconType &&
                             is.Details.Icon.Special == was.Details.Icon.Special);
    }

    bool IsAnnouncementAllowed() const {
        const Announcement& is = after.PrivateClanData.Announcement;
        return is == before.PrivateClanData.Announcement ||
               (Has(RolePermission::Permission2) && is.updateTime == update.now);
    }

    bool AreRolesAllowed() const {
        return after.PrivateClanData.Roles == before.PrivateClanData.Roles || Has(RolePermission::ClanOwner);
    }

    bool IsMembershipAllowed(const std::string& id) const {
        const std::optional<Member> was = Find(before.PublicClanData.Members, id);
        const std::optional<Member> is = Find(after.PublicClanData.Members, id);
        if (is == was) {
            return true;
        }
        if (!was) {
            return *is == Member{update.now, DefaultRole} && update.before.players.at(id).clanId.empty() &&
                   (Joins(id) || FollowsInvitation(id) || IsRequestAccepted(id));
        }
        if (!is) {
            return was->Role != LeaderRole && (IsWriter(id) || Has(RolePermission::Permission2));
        }
        return is->JoinDate == was->JoinDate && Has(RolePermission::ClanOwner);
    }

    /// Whether a player enters an open clan by himself. Only then does his rank matter.
    bool Joins(const std::string& id) const {
        const Details& details = before.PublicClanData.Profile.Details;
        return IsWriter(id) && details.AppType == ClanAppType::Open && HasRoom() &&
               update.before.players.at(id).rank >= details.MinimumLevel;
    }

    /// Whether an invited player enters. His rank does not matter, nor whether the clan is closed or full.
    bool FollowsInvitation(const std::string& id) const {
        return IsWriter(id) && before.PrivateClanData.Requests.Outgoing.contains(id) &&
               !after.PrivateClanData.Requests.Outgoing.contains(id);
    }

    bool IsRequestAccepted(const std::string& id) const {
        return Has(RolePermission::Permission1) && HasRoom() && before.PrivateClanData.Requests.Incoming.contains(id) &&
               !after.PrivateClanData.Requests.Incoming.contains(id);
    }

    /// Whether a player without a clan asks to join one that takes requests, or an officer of the clan answers his
    /// request.
    bool IsRequestAllowed(const std::string& id) const {
        const auto& waiting = after.PrivateClanData.Requests.Incoming;
        const std::optional<TimeStamp> was = Find(before.PrivateClanData.Requests.Incoming, id);
        const std::optional<TimeStamp> is = Find(waiting, id);
        if (is == was) {
            return true;
        }
        if (!is) {
            return Has(RolePermission::Permission1);
        }
        return IsWriter(id) && is == update.now && waiting.size() <= MostWaiting &&
               before.PublicClanData.Profile.Details.AppType == ClanAppType::Request &&
               update.before.players.at(id).clanId.empty() && update.after.players.at(id).clanId.empty();
    }

    /// Whether an officer invites a player in his own name, or an officer or the player ends the invitation.
    bool IsInvitationAllowed(const std::string& id) const {
        const auto& waiting = after.PrivateClanData.Requests.Outgoing;
        const std::optional<TimeStamp> is = Find(waiting, id);
        const ClanPlayer& player = update.after.players.at(id);
        const Json& earlierMail = update.before.players.at(id).mail;
        if (is == Find(before.PrivateClanData.Requests.Outgoing, id) && player.mail == earlierMail) {
            return true;
        }
        if (!earlierMail.is_null() && !IsInvitation(earlierMail)) {
            return false;  // another mail has this clan's id as its key, and must not be replaced
        }
        if (!is) {
            return player.mail.is_null() && (IsWriter(id) || Has(RolePermission::Permission1));
        }
        return Has(RolePermission::Permission1) && player.isFinished && !after.PublicClanData.Members.contains(id) &&
               player.mail == InvitationMail(update.after.players.at(update.writer).username, update.now) &&
               waiting.size() <= MostWaiting && player.invitations <= MostInvitations;
    }

    bool IsWriter(const std::string& id) const { return id == update.writer; }
    bool Has(RolePermission lowest) const { return level >= lowest; }
    bool HasRoom() const { return after.PublicClanData.Members.size() <= CLAN_MAX_SIZE; }

    const ClanUpdate& update;
    const ClanData& before;
    const ClanData& after;
    const RolePermission level;
};

/// Whether the clan's members, requests and invitations agree with what the players' own records say.
bool AgreesWithPlayers(const ClanUpdate& update) {
    const ClanData none;
    const ClanData& clan = update.after.clan ? *update.after.clan : none;
    return std::ranges::all_of(update.after.players, [&](const auto& entry) {
        const auto& [id, player] = entry;
        const Requests& requests = clan.PrivateClanData.Requests;
        return clan.PublicClanData.Members.contains(id) == (player.clanId == update.clanId) &&
               Find(requests.Incoming, id) == player.request &&
               Find(requests.Outgoing, id) == TimeOfInvitation(player.mail);
    });
}

/// Whether no other player's record changes, and the writer at most removes his own request and the clan's invitation.
bool ConcernsOnlyWriter(const ClanUpdate& update) {
    return std::ranges::all_of(update.after.players, [&](const auto& entry) {
        const auto& [id, is] = entry;
        const ClanPlayer& was = update.before.players.at(id);
        const bool keepsOrDrops =
            (is.mail.is_null() || is.mail == was.mail) && (!is.request || is.request == was.request);
        return id == update.writer ? keepsOrDrops : is == was;
    });
}

/// Whether a player founds a clan: he uses up his payment, and everything in the clan is as in a new one.
bool IsFounding(const ClanUpdate& update) {
    const ClanPlayer& founder = update.before.players.at(update.writer);
    const ClanData& clan = *update.after.clan;
    return ConcernsOnlyWriter(update) && update.isUnique && founder.clanId.empty() && founder.hasPaidForClan &&
           !update.after.players.at(update.writer).hasPaidForClan &&
           clan.PublicClanData == NewClan(update.writer, clan.PublicClanData.Profile, update.now).PublicClanData &&
           clan.PrivateClanData == NewClan(update.writer, {}, update.now).PrivateClanData;
}

/// Whether the last member leaves, which ends the clan. The server itself removes the requests and invitations that are
/// left.
bool IsDissolution(const ClanUpdate& update) {
    const MemberMap& members = update.before.clan->PublicClanData.Members;
    return members.size() == 1 && members.contains(update.writer) && ConcernsOnlyWriter(update) &&
           update.after.players.at(update.writer).clanId.empty();
}

}  // namespace

ClanData NewClan(const std::string& founder, Profile profile, TimeStamp now) {
    profile.Details.Creator = founder;
    profile.Details.CreationTime = now;
    profile.Details.Icon.CurrentIconType = 0;
    profile.Details.Icon.Special = {};
    return {{{{founder, {now, LeaderRole}}}, std::move(profile)},
            {{" ", now},
             {},
             {{KeyOf(DefaultRole), {"Member", static_cast<int>(RolePermission::StandartMember), 0}},
              {KeyOf(LeaderRole), {"Leader", static_cast<int>(RolePermission::ClanOwner), 0}}}}};
}

Json InvitationMail(const std::string& sender, const Json& sentTime) {
    return {{"IsRead", 0},
            {"SentTime", sentTime},
            {"contenttype", Rules::InboxContentType::ClanInvitation},
            {"subject", sender},
            {"content", ""}};
}

bool IsInvitation(const Json& mail) {
    return mail.is_object() && mail.value("contenttype", Json()) == Rules::InboxContentType::ClanInvitation;
}

bool IsValidClan(const ClanData& clan) {
    return IsValidProfile(clan.PublicClanData.Profile) && HasOneLeader(clan.PublicClanData) && HasValidRoles(clan) &&
           IsValidAnnouncement(clan.PrivateClanData.Announcement.Text);
}

bool IsAllowed(const ClanUpdate& update) {
    if (!update.before.players.at(update.writer).isFinished) {
        return false;
    }
    if (!update.after.clan) {
        return update.before.clan ? IsDissolution(update) : AgreesWithPlayers(update) && ConcernsOnlyWriter(update);
    }
    return IsValidClan(*update.after.clan) && AgreesWithPlayers(update) &&
           (update.before.clan ? Change(update).IsAllowed() : IsFounding(update));
}

}  // namespace Kestrum::Morvask2::Clan
