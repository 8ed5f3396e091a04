#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/menu/clan/clan_panel_tab.h"
#include "rules/clan_records.h"

namespace Kestrum::Morvask2::GameManagement {
class MainManager;
}

namespace Kestrum::Morvask2::Clan {

class ClanCardDetailUI;
class ClanCardUI;
class ClanMemberEntry;
class ClanMemberRoleManage;

/// The members of the player's clan, page by page or found by name. The card of the selected member has buttons for
/// what the player may do with him.
class ClanMembers final : public ClanPanelTab {
public:
    struct MembersTabUI {
        Ref<Ui::Text> totalMembers;
        Ref<ClanMemberEntry> himselfUI;  ///< The player's own row, above the others.
        Ref<Entity> allMemberList;
        Ref<Entity> allMembersListTransform;
        Ref<Entity> showMore;
        Ref<Entity> searchMemberList;
        Ref<ClanMemberEntry> searchedMember;
        Ref<Entity> memberListLoading;
        Ref<Entity> memberListInfo;  ///< Says that no member was found.
        Ref<Ui::TextInput> searchInputfield;
        std::array<Ref<Entity>, 2> searchIcons;  ///< The icons before and during a search.

        Ref<ClanCardUI> clanCardUI;
        Ref<Entity> manageMemberButton;
        Ref<Entity> kickMemberButton;
        Ref<Entity> leaveClanButton;
        Template clanMemberPrefab;
    };

    Ref<GameManagement::MainManager> mainManager;
    Ref<ClanMemberRoleManage> clanMemberRoleManage;
    Ref<ClanCardDetailUI> clanCardDetailUI;
    MembersTabUI ui;

    void ShowLoading() override { OnClickCancelSearchMemberButton(); }
    void UpdateUI(std::string_view part) override;
    void OnPanelClosed() override;

    Task<> OnClickShowMoreMemberButton();

    void OnClickMember(const MemberDetails& member);
    void OnClickDetailViewClanCard();
    void OnClickManageMember();
    void OnClickKickMember();
    void OnClickLeaveClan();

    /// Finds a member by his exact name, in upper or lower case.
    void OnClickSearhMemberButton();
    void OnChangeSearchInputfield();
    void OnClickCancelSearchMemberButton();

private:
    enum class ListState { Loading, All, Found, NotFound };

    /// Builds the list again, and selects the player's own row.
    void UpdateMembersUI();
    /// Updates names and ranks in the rows. The selected member stays selected.
    void UpdateRows();
    MemberDetails Himself() const;
    void Show(ListState state);
    Task<> SearchMember(std::string username);
    void SearchMemberFound(const MemberDetails& member);
    Task<> ConfirmKickMember(MemberDetails member);
    Task<> ConfirmLeaveClan();

    std::vector<Ref<ClanMemberEntry>> allMemberEntriesUI;
    MemberDetails selected;
    std::optional<MemberDetails> currentSearchPlayer;
    Routine searching;
};

}  // namespace Kestrum::Morvask2::Clan
