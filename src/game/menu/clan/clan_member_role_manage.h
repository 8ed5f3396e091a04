/*
 * Declares the role window, which keeps a copy of one member, the role selected for him and the
 * rows to choose from. RequestManageRoleWindow has to come first, because the other steps work on
 * what it stores.
 */
#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Kestrum::Morvask2::GameManagement {
class MainManager;
}

namespace Kestrum::Morvask2::Clan {

class ClanRoleEntry;

/// The window in which the leader gives a member another role. Giving away the leader's role makes that member the
/// leader.
class ClanMemberRoleManage final : public Component {
public:
    Ref<GameManagement::MainManager> mainManager;
    Ref<Ui::Popup> window;
    Template rolePrefab;
    Ref<Entity> roleListTransform;
    Ref<Ui::Text> usernameText;
    Ref<Ui::Image> currentRoleImage;
    Ref<Ui::Text> currentRoleName;
    Ref<Ui::Text> currentRoleDesp;
    Ref<Ui::Button> updateRoleButton;
    Ref<Entity> loading;
    // Shown only while the leader's role is selected.
    Ref<Entity> clanOwnerTransferNotification;

    void RequestManageRoleWindow(const MemberDetails& member);
    void SelectRole(int roleKey);
    void OnClickUpdateButton();
    void OnClickBackButton();

private:
    Task<> ChangeMemberRole();
    Task<> ConfirmTransferLeadership();
    void ShowOutcome(bool isDone);

    MemberDetails memberDetails;
    // The selection in the window, which reaches the server only through OnClickUpdateButton.
    int currentSelectedRole = DefaultRole;
    // Rows of the current opening; the next one destroys and rebuilds them.
    std::vector<Ref<ClanRoleEntry>> allRoleButton;
};

}  // namespace Kestrum::Morvask2::Clan
