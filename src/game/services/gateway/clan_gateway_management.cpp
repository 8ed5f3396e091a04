// Checks what the player may do in his own clan, and does it.

#include "game/base/localization/localization_system.h"
#include "game/services/gateway/db_manager_internal.h"

namespace Kestrum::Morvask2 {

using Clan::RolePermission;

// HasLevel builds on this value. While no clan data is loaded, the player counts as
// StandartMember, so the function gives a level in that case too and never dereferences a missing
// CurrentClanData.
RolePermission ClanGateway::CurrentUserRolePermissionLevel() const {
    return CurrentClanData ? CurrentClanData->PermissionOf(OwnId()) : RolePermission::StandartMember;
}

/// Whether the player has at least this level. A stored level that does not exist allows nothing.
bool ClanGateway::HasLevel(RolePermission lowest) const {
    // The upper bound matters because a number above ClanOwner would otherwise satisfy the first
    // comparison for whatever level is asked.
    const RolePermission level = CurrentUserRolePermissionLevel();
    return level >= lowest && level <= RolePermission::ClanOwner;
}

std::string ClanGateway::GetPermissionName(RolePermission permission) {
    switch (permission) {
        case RolePermission::StandartMember: return LocalizationSystem::GetLocalisedValue("unauthorized");
        case RolePermission::Permission1: return LocalizationSystem::GetLocalisedValue("commander");
        case RolePermission::Permission2: return LocalizationSystem::GetLocalisedValue("seniorCommander");
        case RolePermission::ClanOwner: return LocalizationSystem::GetLocalisedValue("leader");
    }
    // Reached only by a value outside the four cases, which gives an empty name.
    return {};
}

// Puts the clan's id between the root and the route. LeaveClan passes no route and so addresses
// the clan's whole node under that root.
Cloud::Path ClanGateway::OwnClan(const char* root, const Cloud::Path& route) const {
    return (Cloud::Path(std::string_view(root)) / CurrentClanID).Join(route);
}

// ---- Members

Future<bool> ClanGateway::KickMember(const std::string& userId) {
    // Membership is recorded twice, in the clan's member list and under the user's own node. Both
    // entries are cleared in one update, since clearing just one would leave the two disagreeing.
    return Start(Succeeds(Database().Update({{OwnClan(Roots::ClanDataPublic, ClanTree::Members) / userId, nullptr},
                                             {UserPath(userId, UserTree::Clan), nullptr}}),
                          "The member was not removed:"));
}

Future<bool> ClanGateway::UpdateMemberRole(const std::string& userId, int roleIndex) {
    // The role is stored as a number. DeleteClanRole later compares its text form with the role's
    // key, so role 3 belongs to key "3".
    return Start(Succeeds(
        Database().Set((OwnClan(Roots::ClanDataPublic, ClanTree::Members) / userId).Join(ClanTree::Role), roleIndex),
        "Update Member Role Error:"));
}

Future<bool> ClanGateway::TransferLeadership(const std::string& userId) {
    // The present leader comes from the loaded clan data. Without his id his role could not be
    // lowered, so nothing is written and the result is false.
    const std::string leader = CurrentClanData ? LeaderId() : "";
    if (leader.empty()) {
        return Resolved(false);
    }
    const Cloud::Path members = OwnClan(Roots::ClanDataPublic, ClanTree::Members);
    // The three writes belong together: the new leader's role, the old leader's return to the
    // default role, and the clan's creator. A partial change could leave two leaders, or a creator
    // who does not lead.
    return Start(Succeeds(Database().Update({{(members / userId).Join(ClanTree::Role), Clan::LeaderRole},
                                             {(members / leader).Join(ClanTree::Role), Clan::DefaultRole},
                                             {OwnClan(Roots::ClanDataPublic, ClanTree::Creator), userId}}),
                          "Creator Value Change Error -->"));
}

Future<bool> ClanGateway::LeaveClan() {
    std::vector<Cloud::Write> writes;
    // The last member takes the clan with him: both its private and its public node are removed.
    // With two or more members, or with no clan data loaded, the clan stays and only the player's
    // own entry goes.
    if (CurrentClanData && CurrentClanData->PublicClanData.Members.size() == 1) {
        writes = {{OwnClan(Roots::ClanDataPrivate), nullptr}, {OwnClan(Roots::ClanDataPublic), nullptr}};
    } else {
        writes = {{OwnClan(Roots::ClanDataPublic, ClanTree::Members) / OwnId(), nullptr}};
    }
    // Unlike KickMember, the list holds no write for the user's own clan entry. The writes are
    // handed to ChangeOwnClan rather than straight to the database.
    return Start(ChangeOwnClan({}, std::move(writes), "The clan was not left:"));
}

// ---- The clan itself

Future<bool> ClanGateway::UpdateClanProfile(const Clan::Profile& profile) {
    const Clan::Details& details = profile.Details;
    const Clan::Native& badge = details.Icon.Native;
    // Each key is a route below the clan's details, and a slash leads into a nested node. All the
    // listed fields are written whether or not they changed, so the caller must pass a completely
    // filled profile, including Creator.
    const std::pair<const char*, Json> values[] = {{"Description", details.Description},
                                                   {"AppType", details.AppType},
                                                   {"MinimumLevel", details.MinimumLevel},
                                                   {"Region", details.Region},
                                                   {"Icon/Native/Amblem", badge.Amblem},
                                                   {"Icon/Native/AmblemColor", badge.AmblemColor},
                                                   {"Icon/Native/Frame", badge.Frame},
                                                   {"Icon/Native/FrameColor", badge.FrameColor},
                                                   {"Icon/Native/Background", badge.Background},
                                                   {"Icon/Native/BackgroundColor", badge.BackgroundColor},
                                                   {"Creator", details.Creator}};
    std::vector<Cloud::Write> writes;
    for (const auto& [route, value] : values) {
        // One write per field, instead of one for the whole details node, keeps the update to the
        // fields in the table.
        writes.push_back(
            {OwnClan(Roots::ClanDataPublic, ClanTree::Details).Join(Cloud::Path(std::string_view(route))), value});
    }
    return Start(Succeeds(Database().Update(writes), "Update Profile Error --->"));
}

Future<bool> ClanGateway::UpdateAnnouncement(const std::string& text) {
    const Cloud::Path announcement = OwnClan(Roots::ClanDataPrivate, ClanTree::Announcement);
    // The text and its time go out in one update, so a new text does not stand beside the time of
    // the previous one.
    return Start(
        Succeeds(Database().Update({{announcement / "Text", text}, {announcement / "updateTime", Cloud::ServerTime()}}),
                 "The announcement was not published:"));
}

// ---- Roles

Future<bool> ClanGateway::UpdateClanRole(const std::string& roleKey, const Clan::Role& role) {
    // Serves both editing and creation, because CreateNewClanRole calls this with a fresh key.
    // Whether the key already exists is not checked here.
    const Cloud::Path stored = OwnClan(Roots::ClanDataPrivate, ClanTree::Roles) / roleKey;
    return Start(Succeeds(
        Database().Update(
            {{stored / "color", role.color}, {stored / "name", role.name}, {stored / "permission", role.permission}}),
        "The role was not stored:"));
}

Future<bool> ClanGateway::CreateNewClanRole(const Clan::Role& role) {
    // The key is worked out from the loaded clan data. If there is none, or NextRoleKey has no key
    // to give, the result is false and nothing is stored.
    const std::optional<int> key = CurrentClanData ? CurrentClanData->PrivateClanData.NextRoleKey() : std::nullopt;
    return key ? UpdateClanRole(std::to_string(*key), role) : Resolved(false);
}

Future<bool> ClanGateway::DeleteClanRole(const std::string& roleKey) {
    std::vector<Cloud::Write> writes = {{OwnClan(Roots::ClanDataPrivate, ClanTree::Roles) / roleKey, nullptr}};
    if (CurrentClanData) {
        for (const auto& [userId, member] : CurrentClanData->PublicClanData.Members) {
            // Members hold the role as a number, while the key is text. Comparing as text needs no
            // parsing, so a key that is not a number simply matches nobody.
            if (std::to_string(member.Role) == roleKey) {
                // Members who had the role fall back to the default in the same update, so none of
                // them keeps the number of a deleted role. Deleting "4" where the members have
                // roles 4, 2 and 4 makes three writes: the role and two members.
                writes.push_back({(OwnClan(Roots::ClanDataPublic, ClanTree::Members) / userId).Join(ClanTree::Role),
                                  Clan::DefaultRole});
            }
        }
    }
    return Start(Succeeds(Database().Update(writes), "The role was not deleted:"));
}

}  // namespace Kestrum::Morvask2
