/*
 * Opens a popup about the writer of a chat message and carries out what the player chooses there:
 * to invite, block or report. OnPlayerInfoRequest stores the message in `current`, from which the
 * other actions take the player, so it has to run before them.
 */
#include "game/menu/chat/player_info_panel.h"

#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/main_notification_manager.h"
#include "game/menu/reports/report_manager.h"
#include "game/services/chat/main_chat_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/friends_gateway.h"
#include "game/services/record/user_data.h"

namespace Kestrum::Comms {
namespace {

using Morvask2::DBManager;

void Announce(const std::string& username, std::string_view key) {
    // The name is escaped because it stands between colour tags, and markup in it would otherwise
    // be interpreted too.
    UI::MainNotificationManager::Instance()->SendNotification(
        LocalizationSystem::SentenceAbout("<color=yellow>" + Ui::Escape(username) + "</color>", key));
}

}  // namespace

void PlayerInfoPanel::OnPlayerInfoRequest(const ChatLine& message) {
    if (message.userId == Morvask2::UserData::Instance()->GetUserId()) {
        return;
    }
    current = message;
    username->SetLiteral(current.username);
    RankIcon->SetPicture(Morvask2::DynamicIcons::Instance()->GetRankIcon(current.sender.Level));
    addFriendButton->SetActive(DBManager::Instance()->friends->IsStranger(current.userId));
    blockButton->SetActive(true);
    main->Open();
}

void PlayerInfoPanel::ClosePlayerInfoPlayerPanel() {
    if (main->IsOpen()) {
        main->Close();
    }
}

Task<> PlayerInfoPanel::AddFriend() {
    // A copy, because `current` may change to another writer while the answer is awaited, and the
    // notification has to name the player who was invited.
    const ChatLine asked = current;
    addFriendButton->SetActive(false);
    if (co_await DBManager::Instance()->friends->SentFriendInvite(asked.userId)) {
        Announce(asked.username, "sentFriendInviteInfo");
    } else {
        UI::MainNotificationManager::Instance()->SendNotification(LocalizationSystem::GetLocalisedValue("sww"));
        // Asks about `current` and not `asked`, since the button belongs to the player whom the
        // panel shows now.
        addFriendButton->SetActive(DBManager::Instance()->friends->IsStranger(current.userId));
    }
}

void PlayerInfoPanel::BlockPlayer() {
    MainChatManager::Instance()->Block(current.userId);
    Announce(current.username, "hasBlocked");
    addFriendButton->SetActive(false);
    blockButton->SetActive(false);
}

void PlayerInfoPanel::ReportPlayer() {
    Morvask2::Social::ReportManager::Instance()->OpenPlayerReport(current.username, current.userId);
}

}  // namespace Kestrum::Comms
