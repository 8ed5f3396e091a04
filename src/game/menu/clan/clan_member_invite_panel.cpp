/*
 * Looks up a player by name and lets a member of the clan invite him, answer his request or take
 * an invitation back. A search runs as one routine, whose result is kept in CurrentPlayer; the
 * three actions then work on that player. Each action hides the buttons, waits for the gateway and
 * reports through ShowOutcome, which also resets the search. The reset in OnChangeSearchInputField
 * is shared by typing, cancelling and starting a new search.
 */
#include "game/menu/clan/clan_member_invite_panel.h"

#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/menu/clan/clan_notices.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/record/user_data.h"
#include "rules/names.h"

namespace Kestrum::Morvask2::Clan {

// Resets before opening, so that the window does not show the result of an earlier search.
void ClanMemberInvitePanel::RequestInviteMemberPanel() {
    OnClickCancelSearchButton();
    window->Open();
}

void ClanMemberInvitePanel::OnClickBackButton() {
    if (window->IsOpen()) {
        window->Close();
    }
    // Stops the lookup even if the window is closed already. An invitation or answer that is under
    // way is not held in `searching` and goes on.
    searching.Stop();
}

// ---- Finding the player

void ClanMemberInvitePanel::OnClickSearchButton() {
    const std::string username = Rules::NormalizeUsername(searchInputfield->GetText());
    if (username.empty()) {
        return;
    }
    // Ends an earlier search and hides its result. This must come before ShowInfo, because it
    // hides the info panel too.
    OnChangeSearchInputField();
    // Both names are normalised, so the player's own name is recognised however he types it, and
    // no lookup is made.
    if (username == Rules::NormalizeUsername(UserData::Instance()->GetUsername())) {
        ShowInfo("iSearchedMyself");
        return;
    }
    searchButtons[0]->SetActive(false);
    searchButtons[1]->SetActive(true);
    generalLoading->SetActive(true);
    searching = Start(SearchUserData(username));
}

Task<> ClanMemberInvitePanel::SearchUserData(std::string username) {
    // No value means that the lookup failed, while the id NotFound means that it worked but no
    // such player exists.
    const std::optional<OtherPlayer> player = co_await DBManager::Instance()->GetUserDataWithUseranme(username);
    generalLoading->SetActive(false);
    if (!player) {
        ShowInfo("sww");
    } else if (player->userId == OtherPlayer::NotFound) {
        ShowInfo("userNotFound");
    } else {
        UserFound(*player);
    }
}

void ClanMemberInvitePanel::UserFound(const OtherPlayer& player) {
    CurrentPlayer = player;
    memberPanel.username->SetLiteral(player.username);
    memberPanel.levelText->SetText(std::to_string(player.level));
    memberPanel.levelImage->SetPicture(DynamicIcons::Instance()->GetRankIcon(player.level));

    // At most one choice is offered: answer, withdraw or invite. For a player who has asked to
    // join and is also invited, hasAsked wins, so accept and decline show and withdraw stays
    // hidden. A member gets no button, only the notice. Without a loaded clan all three flags are
    // false, which leaves the invite button.
    const std::optional<ClanData>& clan = DBManager::Instance()->clans->CurrentClanData;
    const bool isMember = clan && clan->PublicClanData.Members.contains(player.userId);
    const bool hasAsked = clan && clan->PrivateClanData.Requests.Incoming.contains(player.userId);
    const bool isInvited = clan && clan->PrivateClanData.Requests.Outgoing.contains(player.userId);
    memberPanel.accept->SetActive(!isMember && hasAsked);
    memberPanel.decline->SetActive(!isMember && hasAsked);
    memberPanel.withdraw->SetActive(!isMember && !hasAsked && isInvited);
    memberPanel.sent->SetActive(!isMember && !hasAsked && !isInvited);
    memberPanel.resultPanel->SetActive(true);
    if (isMember) {
        ShowInfo("alreadyMember");
    }
}

void ClanMemberInvitePanel::ShowInfo(std::string_view key) {
    infoText->SetText(LocalizationSystem::GetLocalisedValue(key));
    infoPanel->SetActive(true);
}

void ClanMemberInvitePanel::OnChangeSearchInputField() {
    searching.Stop();
    searchButtons[0]->SetActive(true);
    searchButtons[1]->SetActive(false);
    for (const Ref<Entity>& part : {generalLoading, infoPanel, memberPanel.resultPanel, memberPanel.loading}) {
        part->SetActive(false);
    }
}

void ClanMemberInvitePanel::OnClickCancelSearchButton() {
    // Clearing the text silently does not run the change handler, so it is called by hand.
    searchInputfield->SetText({}, Ui::Notice::Silent);
    OnChangeSearchInputField();
}

// ---- Inviting and answering

void ClanMemberInvitePanel::ShowAnswering() {
    // With the buttons hidden, a second tap cannot send another action while the first is waiting.
    for (const Ref<Entity>& button :
         {memberPanel.sent, memberPanel.accept, memberPanel.decline, memberPanel.withdraw}) {
        button->SetActive(false);
    }
    memberPanel.loading->SetActive(true);
}

/// Tells the player whether the server has accepted his action. `refusal` is the key of an error message, or empty.
void ClanMemberInvitePanel::ShowOutcome(const std::string& refusal) {
    if (refusal.empty()) {
        SendSuccess("successInfo");
    } else {
        SendRefusal(refusal);
    }
    // Runs after a refusal as well, so the player has to search again and gets buttons that match
    // the current requests.
    OnClickCancelSearchButton();
}

Task<> ClanMemberInvitePanel::OnClickSentButton() {
    ShowAnswering();
    const bool isSent = co_await DBManager::Instance()->clans->SentClanInvite(CurrentPlayer.userId);
    ShowOutcome(isSent ? "" : "sww");
}

Task<> ClanMemberInvitePanel::OnClickReplyInvite(bool response) {
    ShowAnswering();
    // The reply carries the key of an error message, and an empty key counts as success. The other
    // two actions return only a bool, so they report "sww" on failure.
    ShowOutcome((co_await DBManager::Instance()->clans->ReplyClanInvite(CurrentPlayer.userId, response)).key);
}

Task<> ClanMemberInvitePanel::OnClickWithdrawButton() {
    ShowAnswering();
    const bool isGone = co_await DBManager::Instance()->clans->DeleteOutgoingClanInvite(CurrentPlayer.userId);
    ShowOutcome(isGone ? "" : "sww");
}

}  // namespace Kestrum::Morvask2::Clan
