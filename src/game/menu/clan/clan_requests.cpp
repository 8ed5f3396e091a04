/*
 * Keeps two lists in step with the clan's data: players who ask to join, and players who were
 * invited. Answers and cancellations go to the gateway and do not remove rows themselves. A row
 * leaves when the changed data bring a new update and its player is no longer waiting. After a
 * failure the row stays and is made usable again.
 */
#include "game/menu/clan/clan_requests.h"

#include <algorithm>

#include "engine/scene/entity.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/stray_taps.h"
#include "game/menu/clan/clan_member_invite_panel.h"
#include "game/menu/clan/clan_notices.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"
#include "rules/clan_tree.h"

namespace Kestrum::Morvask2::Clan {

using Kestrum::UI::MovedBy;

void ClanRequests::UpdateUI(std::string_view part) {
    // Roles and members count as well, because the member's rights are read again with each
    // update.
    if (part != Rules::ClanTree::Profile && part != Rules::ClanTree::Announcement) {
        UpdateRequestUI();
    }
}

void ClanRequests::OnPanelClosed() {
    inviteMemberPanel->OnClickBackButton();
}

// Needs a loaded clan, since CurrentClanData is used unchecked here.
void ClanRequests::UpdateRequestUI() {
    const ClanGateway& clans = *DBManager::Instance()->clans;
    const Requests& requests = clans.CurrentClanData->PrivateClanData.Requests;
    const bool canAnswer = clans.CP_CanManageIncomingInvite();
    Fill(Incoming, requests.Incoming, canAnswer, InviteEntryType::incoming);
    Fill(Sent, requests.Outgoing, clans.CP_CanSentInvite(), InviteEntryType::outgoing);
    UpdateNotification();
    inviteMemberButton->SetActive(clans.CP_CanSentInvite());
    // A member who has just lost the right to invite must not keep the invite window open.
    if (!clans.CP_CanSentInvite()) {
        inviteMemberPanel->OnClickBackButton();
    }
}

void ClanRequests::UpdateNotification() {
    const ClanGateway& clans = *DBManager::Instance()->clans;
    // May run without a clan, so the first test has to come before the ones that read the clan's
    // data.
    const bool isAwaited = clans.CurrentClanData && clans.CP_CanManageIncomingInvite() &&
                           !clans.CurrentClanData->PrivateClanData.Requests.Incoming.empty();
    ExtensionMethods::SetAllActive(inviteRequestNotification, isAwaited);
}

/// Adds the missing rows and removes the outdated ones. All others stay, because the player may be tapping one of them.
void ClanRequests::Fill(InviteUI& list, const RequestMap& waiting, bool isAllowed, InviteEntryType type) {
    // With rows for A and B while B and C wait, A is destroyed here, B keeps its row, and C is
    // appended below. Without the right to see the list, all rows go.
    std::erase_if(list.rows, [&](const Ref<ClanInviteEntry>& row) {
        const bool isDone = !isAllowed || !waiting.contains(row->UserId());
        if (isDone) {
            // The next row moves up, and could be tapped by mistake.
            Kestrum::UI::KeepFromStrayTaps(list.listTransform, row->IsAnswered() ? MovedBy::Player : MovedBy::Others);
            row->GetEntity().Destroy();
        }
        return isDone;
    });
    for (const auto& [userId, timestamp] : waiting) {
        if (isAllowed && std::ranges::count(list.rows, userId, &ClanInviteEntry::UserId) == 0) {
            list.rows.push_back(Instantiate(rowTemplate, {.parent = list.listTransform}).Get<ClanInviteEntry>());
            list.rows.back()->Setup(userId, timestamp, type, *this);
        }
    }
    // The two covers exclude each other: a member without the right sees the permission cover,
    // even if nobody is waiting.
    list.listEmpty->SetActive(isAllowed && waiting.empty());
    list.permission->SetActive(!isAllowed);
}

// Searches by id, because an update during the request may have removed the row. Then nothing
// happens.
void ClanRequests::ResetRow(const InviteUI& list, const std::string& userId) {
    for (const Ref<ClanInviteEntry>& row : list.rows) {
        if (row->UserId() == userId) {
            row->ResetLoadingUI();
        }
    }
}

void ClanRequests::OnClickInviteMemberButton() {
    inviteMemberPanel->RequestInviteMemberPanel();
}

// The id is taken by value so that it outlives the row that passed it while the reply is awaited.
Task<> ClanRequests::OnClickInviteResponse(std::string userId, bool response) {
    const ClanAnswer answer = co_await DBManager::Instance()->clans->ReplyClanInvite(userId, response);
    if (answer.success) {
        SendSuccess("successInfo");
    } else {
        SendRefusal(answer.key);
        ResetRow(Incoming, userId);
    }
}

Task<> ClanRequests::OnClickCancelOutgoingInvite(std::string userId) {
    if (!co_await DBManager::Instance()->clans->DeleteOutgoingClanInvite(userId)) {
        SendRefusal("sww");
        ResetRow(Sent, userId);
    }
}

}  // namespace Kestrum::Morvask2::Clan
