#pragma once

#include <optional>
#include <string_view>

#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/menu/clan/clan_panel_tab.h"
#include "rules/clan_records.h"

namespace Kestrum::UI {
class ColorPickerUI;
class TripleSelectionUI;
}  // namespace Kestrum::UI

namespace Kestrum::Morvask2::GameManagement {
class MainManager;
}

namespace Kestrum::Morvask2::Clan {

/// The roles of the player's clan. The leader adds, changes and deletes them. The leader's own role and the default
/// role cannot be deleted, and their levels are fixed.
class ClanRoles final : public ClanPanelTab {
public:
    /// The window in which a role is added or changed.
    struct RoleEditWindowUI {
        Ref<Ui::Popup> window;
        Ref<Ui::Text> title;
        Ref<Ui::TextInput> roleName;
        Ref<Kestrum::UI::ColorPickerUI> colors;
        Ref<Kestrum::UI::TripleSelectionUI> permissionSelection;
        Ref<Entity> permissionSelectionPanel;
        Ref<Entity> clanOwnerRolePermissionPanel;   ///< Replaces the choice of a level for the leader's role.
        Ref<Entity> standartMemberPermissionPanel;  ///< Replaces the choice of a level for the default role.
        Ref<Ui::Text> info;
        Ref<Entity> loading;
    };

    Ref<GameManagement::MainManager> mainManager;
    Ref<Ui::Text> rolesCountText;
    Ref<Entity> roleListTransform;
    Ref<Entity> addRoleButton;
    Template clanRoleEntryPrefab;
    RoleEditWindowUI editWindow;

    void ShowLoading() override {}
    void UpdateUI(std::string_view part) override;
    void OnPanelClosed() override { OnClickCancelEditRoleButton(); }

    void OnClickCreateRoleButton();
    void OnClickRoleEdit(int roleKey);
    void OnChangeRoleName();
    Task<> OnClickSaveRoleButton();
    void OnClickCancelEditRoleButton();
    void OnClickDeleteButton(int roleKey);

private:
    void UpdateRoleUI();
    void OpenWindow(std::string_view titleKey, const Role& role);
    Task<> ConfirmDeleteRole(int roleKey);

    std::optional<int> currentSelectedRoleKey;  ///< The role in the window, or none for a new role.
};

}  // namespace Kestrum::Morvask2::Clan
