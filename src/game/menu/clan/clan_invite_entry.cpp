/*
 * Draws the row of one join request or invitation and passes the answer on to ClanRequests. Setup
 * shows the buttons that fit the direction, then starts one routine for the age and one that loads
 * the player's name and level. A click replaces the buttons with a loading sign, and
 * ResetLoadingUI reverses that if the attempt fails.
 */
#include "game/menu/clan/clan_invite_entry.h"

#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/menu/clan/clan_age.h"
#include "game/menu/clan/clan_requests.h"
#include "game/services/gateway/db_manager.h"

namespace Kestrum::Morvask2::Clan {

void ClanInviteEntry::Setup(const std::string& player, TimeStamp timestamp, InviteEntryType entryType,
                            ClanRequests& requests) {
    userId = player;
    type = entryType;
    clanManager = requests;
    // Must follow the assignment of `type`, which decides which buttons appear.
    ResetLoadingUI();
    Start(ShowAge(infoText, timestamp));
    Start(ShowPlayer());
}

Task<> ClanInviteEntry::ShowPlayer() {
    content->SetActive(false);
    loading->SetActive(true);
    const std::optional<OtherPlayer> player = co_await DBManager::Instance()->GetUserDataWithUserId(userId);
    // The answer counts only if it carries the id this row stands for; otherwise the error text
    // takes the place of the name.
    if (player && player->userId == userId) {
        usernameText->SetLiteral(player->username);
        levelText->SetText(std::to_string(player->level));
        levelImage->SetPicture(DynamicIcons::Instance()->GetRankIcon(player->level));
    } else {
        usernameText->SetText(LocalizationSystem::GetLocalisedValue("sww"));
    }
    // Reached after a failure too, so that the error text becomes visible.
    content->SetActive(true);
    loading->SetActive(false);
}

bool ClanInviteEntry::IsAnswered() const {
    // The loading sign itself is the state: ShowAnswering switches it on and ResetLoadingUI
    // switches it off.
    return optionsLoading->IsActiveSelf();
}

void ClanInviteEntry::ResetLoadingUI() {
    optionsLoading->SetActive(false);
    acceptButton->SetActive(type == InviteEntryType::incoming);
    declineButton->SetActive(type == InviteEntryType::incoming);
    withdrawButton->SetActive(type == InviteEntryType::outgoing);
}

void ClanInviteEntry::ShowAnswering() {
    // With all three buttons gone, a second tap cannot send another answer while the first one is
    // running.
    for (const Ref<Entity>& button : {acceptButton, declineButton, withdrawButton}) {
        button->SetActive(false);
    }
    optionsLoading->SetActive(true);
}

// The next functions start routines of ClanRequests and not of this row, because the row is destroyed as soon as the
// server reports the change.

void ClanInviteEntry::OnClickAcceptButton() {
    ShowAnswering();
    clanManager->Start(clanManager->OnClickInviteResponse(userId, true));
}

void ClanInviteEntry::OnClickDeclineButton() {
    ShowAnswering();
    // Serves both directions: it refuses a player who asked to join, or takes back an invitation
    // that the clan has sent.
    clanManager->Start(type == InviteEntryType::incoming ? clanManager->OnClickInviteResponse(userId, false)
                                                         : clanManager->OnClickCancelOutgoingInvite(userId));
}

}  // namespace Kestrum::Morvask2::Clan
