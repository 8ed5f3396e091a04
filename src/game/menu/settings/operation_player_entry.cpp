/*
 * Fills one player's row from the values handed to Setup and completes it with a clan tag that
 * arrives later. Setup stores the name and the id first, because the clan request and both button
 * handlers read them from the row instead of taking parameters.
 */
#include "game/menu/settings/operation_player_entry.h"

#include "engine/ui/ui.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/extension_methods.h"
#include "game/menu/reports/report_manager.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/friends_gateway.h"
#include "game/services/record/user_data.h"

namespace Kestrum::Morvask2::Options {

void OperationPlayerEntry::Setup(std::string username, std::string userId, bool opCom, bool isMine, int rank) {
    Username = std::move(username);
    UserId = std::move(userId);
    usernameText->SetLiteral(Username);
    commanderMark->SetActive(opCom);
    SetRankInfo(isMine ? UserData::Instance()->GetRank() : rank);
    reportButton->SetActive(!isMine);
    addFriendButton->SetActive(!isMine && DBManager::Instance()->friends->IsStranger(UserId));
    // The plain name is already visible at this point. It stays if no clan summary comes back.
    Start(ShowClanTag());
}

Task<> OperationPlayerEntry::OnClickAddFriendButton() {
    // Hidden before the await, so that a second tap can't send another invitation while the first
    // is pending.
    addFriendButton->SetActive(false);
    friendProgress->SetActive(true);
    const bool isSent = co_await DBManager::Instance()->friends->SentFriendInvite(UserId);
    friendProgress->SetActive(false);
    // The button comes back after a failed invitation, for another try.
    addFriendButton->SetActive(!isSent);
}

void OperationPlayerEntry::OnClickReportButton() {
    if (const auto reports = Social::ReportManager::Instance()) {
        reports->OpenPlayerReport(Username, UserId);
    }
}

void OperationPlayerEntry::SetRankInfo(int rank) {
    rankArea->SetActive(rank != UnknownRank);
    rankLoadingArea->SetActive(rank == UnknownRank);
    levelText->SetText(std::to_string(rank));
    rankIcon->SetPicture(DynamicIcons::Instance()->GetRankIcon(rank));
}

Task<> OperationPlayerEntry::ShowClanTag() {
    if (const auto clan = co_await DBManager::Instance()->clans->GetClanSummaryWithUserID(UserId)) {
        usernameText->SetLiteral(ExtensionMethods::ToTaggedName(clan->Tag, Username));
    }
}

}  // namespace Kestrum::Morvask2::Options
