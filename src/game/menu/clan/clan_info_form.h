#pragma once

#include "engine/ui/forward.h"
#include "game/menu/clan/clan_panel_tab.h"
#include "rules/clan_records.h"

namespace Kestrum::UI {
class NumberSelector;
class TripleSelectionUI;
}  // namespace Kestrum::UI

namespace Kestrum::Morvask2::Clan {

class ClanManager;
class SquadBadgeUI;

/// The form in which the leader changes the clan's profile and the conditions for joining. Changes take effect when
/// they are saved.
class ClanInfoForm final : public ClanPanelTab {
public:
    Ref<ClanManager> clanManager;
    Ref<Entity> permissionPanel;  ///< Covers the form of a member who may not change it.
    Ref<Entity> loadingPanel;
    Ref<Ui::Text> tag;
    Ref<Ui::Text> clanName;
    Ref<SquadBadgeUI> squadBadge;
    Ref<Ui::Image> regionImage;
    Ref<Kestrum::UI::TripleSelectionUI> appType;
    Ref<Kestrum::UI::NumberSelector> levelLimit;
    Ref<Ui::TextInput> description;

    void ShowLoading() override {}
    void UpdateUI(std::string_view part) override;

    void OnClickEditCurrentSquadIcon();
    void OnClickCurrentChangeFlagButton();
    Task<> OnClickClanInfoSaveButton();

private:
    void UpdateManageClanInfoTab(const Profile& profile);
    void UpdateEditSquadCountryFlag(int flagId);
    void UpdateSquadBadgeDesign(const Native& badge);

    int CurrentEditCountryFlag = 0;
    Native CurrentEditinSquadIcon;
};

}  // namespace Kestrum::Morvask2::Clan
