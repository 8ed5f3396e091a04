/*
 * Drives one row of the friends panel: setup picks the one part that is visible, and the buttons
 * swap it while a request is under way. Adding, deleting, viewing and joining are passed to the
 * manager, while an answer to a request goes straight to the friends gateway. Setup has to come
 * first, because the handlers use the manager and the person that it stores.
 */
#include "game/menu/friends/fr_list_user.h"

#include "engine/ui/widgets/button.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/menu/friends/friend_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/friends_gateway.h"
#include "rules/user_tree.h"

namespace Kestrum::Morvask2::Social {

void FR_ListUser::SetupFriendListUser(FR_ListType type, const FriendsData& data, FriendManager& manager) {
    friendManager = manager;
    SetPerson(data);
    if (type == FR_ListType::Friend) {
        ShowOnly(friend_main);
        // Draws the presence that came with the data, so the row needn't wait for the listener's
        // first report.
        OnPresence();
        AddListenerOnlineState();
    } else if (type == FR_ListType::Request || data.friendShipState == FriendsData::HasAskedMe) {
        // A search can also find a player who has already asked; his row then offers the answer,
        // not a second request.
        ShowOnly(Req_Main);
    } else {
        ShowOnly(data.friendShipState == FriendsData::AskedByMe ? Srch_Sent : Srch_AddFriend);
    }
}

void FR_ListUser::ShowOnly(const Ref<Entity>& part) {
    ExtensionMethods::ActivateOnly({loadingIcon, friend_main, Srch_AddFriend, Srch_Sent, Req_Main}, part);
}

void FR_ListUser::OnPresence() {
    ShowPresence();
    // Above InMenu the value is the number of the friend's room, which DirectJoinButtonOnClick
    // passes on.
    directJoin_button->SetInteractable(person.isOnline > Rules::InMenu);
}

void FR_ListUser::AddFriendButtonEvent() {
    ShowOnly(loadingIcon);
    // Runs on the manager, because leaving the panel destroys this row before the reply may have
    // come.
    friendManager->Start(friendManager->AddFriend(person.userId, this));
}

void FR_ListUser::InviteSuccesfuly() {
    ShowOnly(Srch_Sent);
}

void FR_ListUser::SendInviteError() {
    ShowOnly(Srch_AddFriend);
}

Task<> FR_ListUser::RequestAcceptButton() {
    return AwaitAnswer(DBManager::Instance()->friends->AcceptFriendInvite(person.userId));
}

Task<> FR_ListUser::RequestRejectButton() {
    return AwaitAnswer(DBManager::Instance()->friends->DeniedFriendInvite(person.userId));
}

Task<> FR_ListUser::AwaitAnswer(Future<bool> answer) {
    ShowOnly(loadingIcon);
    if (co_await answer) {
        GetEntity().Destroy();
        friendManager->RefreshInviteList();
    } else {
        ShowOnly(Req_Main);
        Kestrum::UI::MainMenuNotification::SendFailure();
        if (!DBManager::Instance()->friends->HasAskedMe(person.userId)) {
            friendManager->RefreshInviteList();  // The sender has deleted his account, and the request went with it.
        }
    }
}

void FR_ListUser::DeleteFriend() {
    friendManager->DeleteFriendRequest(person, this);
}

void FR_ListUser::ViewProfile() {
    friendManager->ProfileViewRequest(person);
}

void FR_ListUser::DirectJoinButtonOnClick() {
    friendManager->AskToJoin(person.isOnline);
}

}  // namespace Kestrum::Morvask2::Social
