#pragma once

#include <string>
#include <vector>

#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/menu/clan/clan_invite_entry.h"
#include "game/menu/clan/clan_panel_tab.h"

namespace Kestrum::Morvask2::Clan {

class ClanMemberInvitePanel;

/// The tab with the players who ask to join the player's clan, and those whom it has invited.
class ClanRequests final : public ClanPanelTab {
public:
    struct InviteUI {
        Ref<Entity> listTransform;
        Ref<Entity> listEmpty;
        Ref<Entity> permission;  ///< Covers the list of a member who may not answer.
        std::vector<Ref<ClanInviteEntry>> rows;
    };

    InviteUI Incoming;
    InviteUI Sent;
    std::vector<Ref<Entity>> inviteRequestNotification;  ///< Say that somebody waits for an answer.
    Ref<Entity> inviteMemberButton;
    Ref<ClanMemberInvitePanel> inviteMemberPanel;
    Template rowTemplate;

    void ShowLoading() override {}
    void UpdateUI(std::string_view part) override;
    void OnPanelClosed() override;
    /// Updates the markers in the whole menu, even while the panel is closed.
    void UpdateNotification();

    void OnClickInviteMemberButton();
    Task<> OnClickInviteResponse(std::string userId, bool response);
    Task<> OnClickCancelOutgoingInvite(std::string userId);

private:
    using RequestMap = decltype(Requests::Incoming);

    void UpdateRequestUI();
    void Fill(InviteUI& list, const RequestMap& waiting, bool isAllowed, InviteEntryType type);
    void ResetRow(const InviteUI& list, const std::string& userId);
};

}  // namespace Kestrum::Morvask2::Clan
