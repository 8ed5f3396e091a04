/// The roles of the player's clan, as its screens show them. A member may still hold one that has been deleted.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/core/color.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Kestrum::Morvask2::Clan {

/// The leader's first, then by number.
std::vector<std::pair<int, Role>> RolesInOrder();
std::string GetRoleNameByIndex(int roleKey);
Color GetRoleColorByIndex(int roleKey);
RolePermission GetRolePermission(int roleKey);
int GetRoleMemberCountByIndex(int roleKey);
/// Its name, its level's icon, and what its members may do, in a word or two.
void DrawRole(int roleKey, Ui::Text& name, Ui::Image& icon, Ui::Text& description);

}  // namespace Kestrum::Morvask2::Clan
