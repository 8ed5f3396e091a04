#pragma once

#include <optional>
#include <string_view>

#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/menu/clan/clan_face_tab.h"
#include "rules/clan_records.h"

namespace Kestrum::UI {
class ColorPickerUI;
class TripleSelectionUI;
}  // namespace Kestrum::UI

namespace Kestrum::Morvask2::GameManagement {
class MainManager;
}

namespace Kestrum::Morvask2::Clan {

/// The roles of the player's clan. The leader makes, changes and deletes them; the leader's own and the default role
/// always stay, at their levels.
class ClanRoles final : public ClanFaceTab {
public:
    /// For a new role, or for one that there is.
    struct RoleEditWindowUI {
        Ref<Ui::Popup> window;
        Ref<Ui::Text> title;
        Ref<Ui::TextInput> roleName;
        Ref<Kestrum::UI::ColorPickerUI> colors;
        Ref<Kestrum::UI::TripleSelectionUI> permissionSelection;
        Ref<Entity> permissionSelectionPanel;
        Ref<Entity> clanOwnerRolePermissionPanel;   ///< In place of the selection, for the leader's role.
        Ref<Entity> standartMemberPermissionPanel;  ///< The same for the default role.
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

    std::optional<int> currentSelectedRoleKey;  ///< The one in the window; none while that makes a new one.
};

}  // namespace Kestrum::Morvask2::Clan
