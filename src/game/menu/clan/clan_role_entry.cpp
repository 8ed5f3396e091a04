/*
 * Draws one role and forwards its clicks to the owner that set it up. Each Setup stores only its
 * own owner, so the edit and delete clicks need a row from the list, and OnClickRole needs one
 * from the window.
 */
#include "game/menu/clan/clan_role_entry.h"

#include "engine/ui/ui.h"
#include "game/menu/clan/clan_member_role_manage.h"
#include "game/menu/clan/clan_role_texts.h"
#include "game/menu/clan/clan_roles.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"

namespace Kestrum::Morvask2::Clan {

void ClanRoleEntry::ShowRole(int key) {
    roleKey = key;
    DrawRole(key, *roleName, *rolePermissionIcon, *rolePermissionText);
}

void ClanRoleEntry::Setup(int key, ClanRoles& list) {
    clanManager = list;
    ShowRole(key);
    // The count is a snapshot. It stays right because the list rebuilds its rows when the members
    // change.
    roleTotalMemberText->SetText(std::to_string(GetRoleMemberCountByIndex(key)));
    optionsPanel->SetActive(DBManager::Instance()->clans->CP_CanEditRole());
    deleteButtonObject->SetActive(key != LeaderRole && key != DefaultRole);
}

void ClanRoleEntry::Setup(int key, ClanMemberRoleManage& window) {
    clanMemberManage = window;
    ShowRole(key);
}

void ClanRoleEntry::SetHighlight(bool state) {
    highlight->SetActive(state);
}

void ClanRoleEntry::OnClickRole() {
    clanMemberManage->SelectRole(roleKey);
}

void ClanRoleEntry::OnClickEditRole() {
    clanManager->OnClickRoleEdit(roleKey);
}

void ClanRoleEntry::OnClickDeleteRole() {
    clanManager->OnClickDeleteButton(roleKey);
}

}  // namespace Kestrum::Morvask2::Clan
