/*
 * Shows how the player can get into the selected clan and carries out the attempt.
 * CheckClanJoinState has to run first, because it stores the clan's id that the buttons use and
 * picks the state to show. Both buttons lead to Enter, which sends the request, switches to the
 * other way at most once, and reports the result.
 */
#include "game/menu/clan/clan_join_options.h"

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/menu/clan/clan_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/record/user_data.h"

namespace Kestrum::Morvask2::Clan {

using Kestrum::UI::MainMenuNotification;
using Kestrum::UI::PlayerNotificationType;

namespace {

void Tell(std::string_view key, PlayerNotificationType type) {
    MainMenuNotification::SendNotification(LocalizationSystem::GetLocalisedValue(key), type);
}

}  // namespace

void ClanJoinOptions::ResetJoinOptions() {
    // Clears everything first, so that callers need to switch on only the parts that apply.
    ExtensionMethods::SetAllActive(applicationStates, false);
    for (const Ref<Entity>& part : {request, pending, alreadySent, clanClosed, clanFull}) {
        part->SetActive(false);
    }
}

void ClanJoinOptions::CheckClanJoinState(const std::string& selectedClan, const ClanListing& clan) {
    clanId = selectedClan;
    ResetJoinOptions();
    const Details& details = clan.Profile.Details;
    const bool isFull = clan.Members >= CLAN_MAX_SIZE;
    // Fullness comes before the clan's own setting: an open clan with CLAN_MAX_SIZE members shows
    // the entity of `Close` with the text for a full clan.
    if (isFull || details.AppType == ClanAppType::Close) {
        applicationStates[static_cast<int>(ClanAppType::Close)]->SetActive(true);
        (isFull ? clanFull : clanClosed)->SetActive(true);
    } else if (details.AppType == ClanAppType::Request) {
        const ClanGateway& clans = *DBManager::Instance()->clans;
        applicationStates[static_cast<int>(ClanAppType::Request)]->SetActive(true);
        // The player's own request takes precedence. If the clan has also invited the player,
        // `pending` is still what appears.
        const bool isInvited = clans.AlreadyIncomingRequest(clanId);
        (clans.AlreadySentRequest(clanId) ? pending : isInvited ? alreadySent : request)->SetActive(true);
    } else {
        // The level is only displayed here; it does not decide whether the join state appears.
        minLevelText->SetText(std::to_string(details.MinimumLevel));
        levelImage->SetPicture(DynamicIcons::Instance()->GetRankIcon(details.MinimumLevel));
        applicationStates[static_cast<int>(ClanAppType::Open)]->SetActive(true);
    }
}

void ClanJoinOptions::ShowPending() {
    ResetJoinOptions();
    applicationStates[static_cast<int>(ClanAppType::Request)]->SetActive(true);
    pending->SetActive(true);
}

Task<> ClanJoinOptions::OnClickJoinButton() {
    return Enter(Way::Join);
}

Task<> ClanJoinOptions::OnClickRequestButton() {
    return Enter(Way::Ask);
}

Task<> ClanJoinOptions::Enter(Way way) {
    // Checked at the click, because another clan may have accepted the player since this one was
    // selected.
    if (!UserData::Instance()->GetClan().empty()) {
        Tell("alreadyInClan", PlayerNotificationType::negative);
        co_return;
    }
    // The copy keeps every later step on the same clan, even if another one is selected during the
    // waits.
    const std::string clan = clanId;
    const Ref<ClanGateway> clans = DBManager::Instance()->clans;
    touchBlock->SetActive(true);
    ClanAnswer answer = co_await (way == Way::Join ? clans->JoinDirectlyClan(clan) : clans->SentInviteClan(clan));
    // A handed-over answer means trying the other way: Join becomes Ask, and Ask becomes Join.
    // Changing `way` itself makes the messages below match what was done last. There is no loop,
    // so two ways that hand over to each other cannot go on forever.
    if (answer.handedOver) {
        way = way == Way::Join ? Way::Ask : Way::Join;
        answer = co_await (way == Way::Join ? clans->JoinDirectlyClan(clan) : clans->SentInviteClan(clan));
    }
    touchBlock->SetActive(false);
    if (!answer.success) {
        // If the second attempt is handed over as well, the general error is shown instead of the
        // answer's key.
        Tell(answer.handedOver ? "sww" : answer.key, PlayerNotificationType::negative);
    } else if (way == Way::Join) {
        Tell("joinedClan", PlayerNotificationType::positive);
        // Does nothing if the player has left the clan panel meanwhile.
        clanManager->RequestClanMainPage(clan);
    } else {
        Tell("sentInvite", PlayerNotificationType::positive);
        // Shows the sent request at once, without evaluating the listing again.
        ShowPending();
    }
}

}  // namespace Kestrum::Morvask2::Clan
