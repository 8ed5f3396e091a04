#pragma once

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Kestrum::Morvask2::Clan {

class ClanMemberRoleManage;
class ClanRoles;

/// The row of a role. It is used in the list of roles, where a role can be edited and deleted, and in the window that
/// gives a member another role.
class ClanRoleEntry final : public Component {
public:
    Ref<Ui::Image> rolePermissionIcon;
    Ref<Ui::Text> roleName;
    Ref<Ui::Text> rolePermissionText;
    Ref<Entity> highlight;  ///< In the window only.

    // In the list only.
    Ref<Ui::Text> roleTotalMemberText;
    Ref<Entity> optionsPanel;
    Ref<Entity> deleteButtonObject;

    int RoleKey() const { return roleKey; }
    void Setup(int key, ClanRoles& list);
    void Setup(int key, ClanMemberRoleManage& window);
    void SetHighlight(bool state);

    void OnClickRole();
    void OnClickEditRole();
    void OnClickDeleteRole();

private:
    void ShowRole(int key);

    int roleKey = DefaultRole;
    Ref<ClanRoles> clanManager;
    Ref<ClanMemberRoleManage> clanMemberManage;
};

}  // namespace Kestrum::Morvask2::Clan
