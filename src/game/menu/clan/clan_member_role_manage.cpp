/*
 * Lets a role be picked for one member and sends the change to the gateway.
 * RequestManageRoleWindow stores the member and builds one row for each role, SelectRole moves the
 * selection, and OnClickUpdateButton acts on it. An ordinary role is sent at once, but the
 * leader's role goes through a question first. Both ways end in ShowOutcome, which tells the
 * result and closes the window.
 */
#include "game/menu/clan/clan_member_role_manage.h"

#include "engine/ui/ui.h"
#include "game/base/ui/widgets/question_window.h"
#include "game/menu/clan/clan_notices.h"
#include "game/menu/clan/clan_role_entry.h"
#include "game/menu/clan/clan_role_texts.h"
#include "game/menu/shell/main_manager.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"

namespace Kestrum::Morvask2::Clan {

void ClanMemberRoleManage::RequestManageRoleWindow(const MemberDetails& member) {
    const std::optional<ClanData>& clan = DBManager::Instance()->clans->CurrentClanData;
    // The member may have left since his row was drawn. Without this check `at` below would throw.
    if (!clan || !clan->PublicClanData.Members.contains(member.userId)) {
        return;
    }
    memberDetails = member;
    usernameText->SetLiteral(member.username);
    roleListTransform->DestroyChildren();
    // The references must go together with the destroyed rows, because SelectRole walks through
    // this vector.
    allRoleButton.clear();
    for (const auto& [key, role] : RolesInOrder()) {
        allRoleButton.push_back(Instantiate(rolePrefab, {.parent = roleListTransform}).Get<ClanRoleEntry>());
        allRoleButton.back()->Setup(key, *this);
    }
    // Preselects the member's present role, so the update button starts disabled. The rows and
    // memberDetails must be set by now, since SelectRole reads both.
    SelectRole(clan->PublicClanData.Members.at(member.userId).Role);
    window->Open();
}

void ClanMemberRoleManage::SelectRole(int roleKey) {
    const std::optional<ClanData>& clan = DBManager::Instance()->clans->CurrentClanData;
    if (!clan) {
        return;
    }
    currentSelectedRole = roleKey;
    for (const Ref<ClanRoleEntry>& row : allRoleButton) {
        row->SetHighlight(row->RoleKey() == roleKey);
    }
    DrawRole(roleKey, *currentRoleName, *currentRoleImage, *currentRoleDesp);
    clanOwnerTransferNotification->SetActive(roleKey == LeaderRole);

    const auto member = clan->PublicClanData.Members.find(memberDetails.userId);
    // Looks the member up again, because he may have left while the window was open. If his role
    // is 3, selecting 3 disables the button and selecting 4 enables it.
    updateRoleButton->SetInteractable(member != clan->PublicClanData.Members.end() && member->second.Role != roleKey);
}

void ClanMemberRoleManage::OnClickUpdateButton() {
    // A transfer also changes the player's own position, so it needs a confirmation and has a
    // gateway call of its own.
    if (currentSelectedRole == LeaderRole) {
        mainManager->ui.roomMainPanel->Ask("transferLeadershipTitle", memberDetails.username,
                                           [this] { Start(ConfirmTransferLeadership()); });
    } else {
        Start(ChangeMemberRole());
    }
}

Task<> ClanMemberRoleManage::ChangeMemberRole() {
    loading->SetActive(true);
    const bool isDone =
        co_await DBManager::Instance()->clans->UpdateMemberRole(memberDetails.userId, currentSelectedRole);
    loading->SetActive(false);
    ShowOutcome(isDone);
}

Task<> ClanMemberRoleManage::ConfirmTransferLeadership() {
    const Ref<GameManagement::QuestionWindow> question = mainManager->ui.roomMainPanel;
    question->ShowProgress();
    const bool isDone = co_await DBManager::Instance()->clans->TransferLeadership(memberDetails.userId);
    // Takes the progress display away before the outcome is shown, whether or not the transfer
    // worked.
    question->Dismiss();
    ShowOutcome(isDone);
}

void ClanMemberRoleManage::ShowOutcome(bool isDone) {
    if (isDone) {
        SendSuccessAbout(memberDetails.username, "roleUpdated");
    } else {
        SendRefusal("sww");
    }
    OnClickBackButton();
}

void ClanMemberRoleManage::OnClickBackButton() {
    // ClanMembers calls this whenever the clan panel closes, so the window may not be open.
    if (window->IsOpen()) {
        window->Close();
    }
}

}  // namespace Kestrum::Morvask2::Clan
