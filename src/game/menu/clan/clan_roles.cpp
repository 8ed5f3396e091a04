/*
 * Lists the clan's roles and runs the window that adds or changes one. currentSelectedRoleKey
 * links the two: it is set or cleared before the window opens, decides which fields are shown, and
 * tells saving whether to update or create. Saving and deleting only send requests; the list is
 * redrawn when changed data arrive through UpdateUI.
 */
#include "game/menu/clan/clan_roles.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/widgets/color_picker_ui.h"
#include "game/base/ui/widgets/question_window.h"
#include "game/base/ui/widgets/selections.h"
#include "game/menu/clan/clan_notices.h"
#include "game/menu/clan/clan_role_entry.h"
#include "game/menu/clan/clan_role_texts.h"
#include "game/menu/shell/main_manager.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"
#include "rules/clan_limits.h"
#include "rules/clan_tree.h"

namespace Kestrum::Morvask2::Clan {

void ClanRoles::UpdateUI(std::string_view part) {
    // Members matter too, because each row shows how many members hold its role.
    if (part.empty() || part == Rules::ClanTree::Roles || part == Rules::ClanTree::Members) {
        UpdateRoleUI();
    }
}

void ClanRoles::UpdateRoleUI() {
    const auto roles = RolesInOrder();
    rolesCountText->SetText(
        fmt::format("{} ({}/{})", LocalizationSystem::GetLocalisedValue("allRoles"), roles.size(), MaxRoles));
    roleListTransform->DestroyChildren();
    for (const auto& [key, role] : roles) {
        Instantiate(clanRoleEntryPrefab, {.parent = roleListTransform}).Get<ClanRoleEntry>()->Setup(key, *this);
    }
    const bool canEdit = DBManager::Instance()->clans->CP_CanEditRole();
    addRoleButton->SetActive(canEdit);

    // Closes the window if its role has disappeared, for example when role 3 is being edited and
    // the new data no longer hold a 3. A new role has no key and is never gone. Otherwise the
    // window is left alone, so typed text survives the redraw.
    const bool isGone = currentSelectedRoleKey && std::ranges::none_of(roles, [&](const auto& role) {
                            return role.first == *currentSelectedRoleKey;
                        });
    if (!canEdit || isGone) {
        OnClickCancelEditRoleButton();
    }
}

void ClanRoles::OnClickCreateRoleButton() {
    // The button may have been drawn before the limit was reached, so the count is taken again. It
    // includes the leader's role and the default role.
    if (std::ssize(RolesInOrder()) >= MaxRoles) {
        SendRefusal("roleMaxInfo");
        return;
    }
    currentSelectedRoleKey.reset();
    OpenWindow("createRole", {});
}

void ClanRoles::OnClickRoleEdit(int roleKey) {
    // If the role has been deleted since the row was drawn, no key matches and no window opens.
    for (const auto& [key, role] : RolesInOrder()) {
        if (key == roleKey) {
            currentSelectedRoleKey = key;
            OpenWindow("editRole", role);
        }
    }
}

// Set currentSelectedRoleKey first. An empty key equals neither fixed role, so a new role gets the
// choice of a level.
void ClanRoles::OpenWindow(std::string_view titleKey, const Role& role) {
    const bool isLeader = currentSelectedRoleKey == LeaderRole;
    const bool isDefault = currentSelectedRoleKey == DefaultRole;
    editWindow.title->SetText(LocalizationSystem::GetLocalisedValue(titleKey));
    editWindow.roleName->SetText(role.name);
    editWindow.colors->SelectColor(role.color);
    editWindow.permissionSelection->SetCustomValue(role.permission);
    editWindow.permissionSelectionPanel->SetActive(!isLeader && !isDefault);
    editWindow.clanOwnerRolePermissionPanel->SetActive(isLeader);
    editWindow.standartMemberPermissionPanel->SetActive(isDefault);
    editWindow.info->SetText({});
    editWindow.window->Open();
}

/// Hides the complaint about a name as soon as the player changes the name.
void ClanRoles::OnChangeRoleName() {
    editWindow.info->SetText({});
}

Task<> ClanRoles::OnClickSaveRoleButton() {
    // Copied because an update during the request can clear the selection, and the code after the
    // wait still has to know whether the role was new.
    const std::optional<int> key = currentSelectedRoleKey;
    const Role role{.name = CorrectName(editWindow.roleName->GetText()),
                    .permission = key == LeaderRole    ? static_cast<int>(RolePermission::ClanOwner)
                                  : key == DefaultRole ? static_cast<int>(RolePermission::StandartMember)
                                                       : editWindow.permissionSelection->selectionKey,
                    .color = editWindow.colors->SelectedColorIndex};
    // Only a new role gets the request to enter a name. An empty name for an existing role is
    // judged by IsValidRoleName.
    const bool isMissing = !key && role.name.empty();
    if (isMissing || !IsValidRoleName(role.name)) {
        editWindow.info->SetText(LocalizationSystem::GetLocalisedValue(isMissing ? "enterRoleName" : "clanTextInfo"));
        co_return;
    }
    editWindow.loading->SetActive(true);
    const Ref<ClanGateway> clans = DBManager::Instance()->clans;
    const bool isSaved =
        co_await (key ? clans->UpdateClanRole(std::to_string(*key), role) : clans->CreateNewClanRole(role));
    editWindow.loading->SetActive(false);
    // The window stays open after a failure, so the player can try again without retyping.
    if (!isSaved) {
        SendRefusal("sww");
        co_return;
    }
    OnClickCancelEditRoleButton();
    if (!key) {
        SendSuccess("newRoleCreated");
    }
}

void ClanRoles::OnClickCancelEditRoleButton() {
    currentSelectedRoleKey.reset();
    // Also called when no window is open, by updates and when the panel closes.
    if (editWindow.window->IsOpen()) {
        editWindow.window->Close();
    }
}

void ClanRoles::OnClickDeleteButton(int roleKey) {
    mainManager->ui.roomMainPanel->Ask("deleteRole", fmt::format("[{}]", GetRoleNameByIndex(roleKey)),
                                       [this, roleKey] { Start(ConfirmDeleteRole(roleKey)); });
}

Task<> ClanRoles::ConfirmDeleteRole(int roleKey) {
    // The progress display is dismissed before the result is checked, so it ends after a failure
    // as well.
    mainManager->ui.roomMainPanel->ShowProgress();
    const bool isDeleted = co_await DBManager::Instance()->clans->DeleteClanRole(std::to_string(roleKey));
    mainManager->ui.roomMainPanel->Dismiss();
    if (isDeleted) {
        SendSuccess("roleDeleted");
    } else {
        SendRefusal("sww");
    }
}

}  // namespace Kestrum::Morvask2::Clan
