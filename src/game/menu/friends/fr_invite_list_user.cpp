/*
 * Runs one row of the invite list, which shows whether a friend can be invited to a room and sends
 * the invitation. Setup first looks for an earlier invitation that is still valid, and listens to
 * the friend's online state only if there is none. isBusy and invite_send decide what RefreshUI
 * shows, so they are set before it is called.
 */
#include "game/menu/friends/fr_invite_list_user.h"

#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/services/cloud/database.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/friends_gateway.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2::Social {
namespace {

constexpr double RetrySeconds = 2.5;
constexpr double AfterSendingSeconds = 1;

}  // namespace

void FR_InviteListUser::SetupFriendListUser(const FriendsData& data, int roomId) {
    SetPerson(data);
    RefreshUI();
    Start(SetupInviteSystem(std::to_string(roomId)));
}

// Takes the id by value, because the caller's temporary string is gone once the task is suspended.
Task<> FR_InviteListUser::SetupInviteSystem(std::string roomId) {
    const Cloud::Path path = UserPath(person.userId, UserTree::OperationInvites) / roomId;
    std::optional<Cloud::Snapshot> invitation;
    // An empty result means that the read failed. It is repeated without limit, so the row waits
    // until an answer comes.
    while (!(invitation = co_await ReadNode(path, "An invitation could not be read:"))) {
        co_await Delay(RetrySeconds);
    }
    isBusy = false;
    // Without a SentTime the time counts as 0.
    invite_send = !DBManager::TimeIsExpired(invitation->Child("SentTime").AsInt64().value_or(0),
                                            FriendsGateway::operationInvite_Expired_Second);
    if (invite_send) {
        RefreshUI();
    } else {
        AddListenerOnlineState();
    }
}

void FR_InviteListUser::OnPresence() {
    RefreshUI();
}

void FR_InviteListUser::RefreshUI() {
    loadingPanel->SetActive(isBusy);
    onlineStatus->SetActive(!isBusy && !invite_send);
    ShowPresence();
    // Once sent, the button stays visible as a disabled label. Before that it needs a friend who
    // is in the menu.
    sendInvite_button->GetEntity().SetActive(!isBusy && (invite_send || person.isOnline == Rules::InMenu));
    sendInvite_button->SetInteractable(!invite_send);
    InviteInfoText->SetText(LocalizationSystem::GetLocalisedValue(invite_send ? "sentInvite" : "sendInvite"));
}

Task<> FR_InviteListUser::SendInviteOnClick() {
    if (!Online::Relay().InRoom()) {
        co_return;
    }
    // Hides the button before the wait, so a second click cannot send another invitation.
    isBusy = true;
    RefreshUI();
    const std::string room = Online::Relay().CurrentRoom()->name;
    invite_send = co_await DBManager::Instance()->friends->SendOperationInvite(person.userId, room);
    if (invite_send) {
        // The friend's state no longer matters after sending. If sending fails, the listener stays
        // and the row is usable again at once.
        RemoveListenerOnlineState();
        co_await Delay(AfterSendingSeconds);
    }
    isBusy = false;
    RefreshUI();
}

}  // namespace Kestrum::Morvask2::Social
