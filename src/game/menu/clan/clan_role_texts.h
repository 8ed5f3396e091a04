/// Texts and colours for the roles of the player's clan. Members may still have a role that has been deleted.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/core/color.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Kestrum::Morvask2::Clan {

/// Returns the clan's roles with their numbers: the leader's role first, and then the others in ascending order.
std::vector<std::pair<int, Role>> RolesInOrder();
std::string GetRoleNameByIndex(int roleKey);
Color GetRoleColorByIndex(int roleKey);
RolePermission GetRolePermission(int roleKey);
int GetRoleMemberCountByIndex(int roleKey);
/// Shows a role's name, the icon of its level, and a short text about what its members may do.
void DrawRole(int roleKey, Ui::Text& name, Ui::Image& icon, Ui::Text& description);

}  // namespace Kestrum::Morvask2::Clan
