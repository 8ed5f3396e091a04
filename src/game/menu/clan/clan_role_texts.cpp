/*
 * Looks up roles of the current clan by number and turns them into names, colours, levels and
 * counts. Every lookup reads the gateway's data afresh, and a missing clan or role gives a
 * fallback instead of an error, so rows of members with a deleted role can still be drawn.
 */
#include "game/menu/clan/clan_role_texts.h"

#include <algorithm>

#include "engine/core/text.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/game_colors.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"
#include "rules/clan_limits.h"

namespace Kestrum::Morvask2::Clan {
namespace {

const std::optional<ClanData>& Current() {
    return DBManager::Instance()->clans->CurrentClanData;
}

// Role numbers are stored as text keys, so 3 is looked up as "3". The pointer leads into the
// gateway's data, so use it at once and do not keep it.
const Role* Find(int roleKey) {
    if (!Current()) {
        return nullptr;
    }
    const RoleMap& roles = Current()->PrivateClanData.Roles;
    const auto role = roles.find(std::to_string(roleKey));
    return role != roles.end() ? &role->second : nullptr;
}

std::string GetRoleDescription(int roleKey) {
    return roleKey == DefaultRole ? LocalizationSystem::GetLocalisedValue("defaultMember")
                                  : ClanGateway::GetPermissionName(GetRolePermission(roleKey));
}

}  // namespace

std::vector<std::pair<int, Role>> RolesInOrder() {
    std::vector<std::pair<int, Role>> roles;
    if (Current()) {
        for (const auto& [key, role] : Current()->PrivateClanData.Roles) {
            // A key that is not a number is left out, and so does not count towards the limit on
            // roles either.
            if (const std::optional<int> number = ParseInt(key)) {
                roles.emplace_back(*number, role);
            }
        }
    }
    // False sorts before true, so the leader's role comes first whatever its number. Ordinary
    // roles 10 and 2 give (true, 2) and (true, 10), which is numeric order and not the order of
    // their text keys.
    std::ranges::sort(roles, {}, [](const auto& role) { return std::pair(role.first != LeaderRole, role.first); });
    return roles;
}

std::string GetRoleNameByIndex(int roleKey) {
    const Role* role = Find(roleKey);
    return role ? role->name : LocalizationSystem::GetLocalisedValue("deletedRole");
}

Color GetRoleColorByIndex(int roleKey) {
    const Role* role = Find(roleKey);
    if (!role) {
        return Colors::White;
    }
    // Valid colours run from 0 to RoleColorCount - 1. Any other stored value is drawn as colour 0,
    // which keeps the palette lookup in range.
    const bool isKnown = role->color >= 0 && role->color < RoleColorCount;
    return GameColors::Instance()->Get(GameColors::ClanRoles, isKnown ? role->color : 0);
}

RolePermission GetRolePermission(int roleKey) {
    const Role* role = Find(roleKey);
    // A deleted role falls back to the standard level, so it never shows more rights than that.
    return role ? static_cast<RolePermission>(role->permission) : RolePermission::StandartMember;
}

int GetRoleMemberCountByIndex(int roleKey) {
    const auto holdsIt = [roleKey](const auto& member) { return member.second.Role == roleKey; };
    return Current() ? static_cast<int>(std::ranges::count_if(Current()->PublicClanData.Members, holdsIt)) : 0;
}

void DrawRole(int roleKey, Ui::Text& name, Ui::Image& icon, Ui::Text& description) {
    const Color color = GetRoleColorByIndex(roleKey);
    name.SetLiteral(GetRoleNameByIndex(roleKey));
    name.SetColor(color);
    icon.SetPicture(DynamicIcons::Instance()->GetClanPermissionIcon(static_cast<int>(GetRolePermission(roleKey))));
    icon.SetColor(color);
    const std::string rights = GetRoleDescription(roleKey);
    description.SetText(rights);
    // Hides a description that only repeats the name, such as that of the leader's role in a new clan.
    description.GetEntity().SetActive(rights != GetRoleNameByIndex(roleKey));
}

}  // namespace Kestrum::Morvask2::Clan
