#pragma once

#include "game/menu/friends/friend_row.h"

namespace Kestrum::Morvask2::Social {

class FriendManager;

/// A row of the friends panel: a friend, the sender of a request, or the result of a search.
class FR_ListUser final : public FriendRow {
public:
    enum class FR_ListType { Search = 1, Friend, Request };

    // The row's right end shows one of these.
    Ref<Entity> loadingIcon;
    Ref<Entity> friend_main;
    Ref<Entity> Srch_AddFriend;
    Ref<Entity> Srch_Sent;
    Ref<Entity> Req_Main;

    Ref<Ui::Button> directJoin_button;

    void SetupFriendListUser(FR_ListType type, const FriendsData& data, FriendManager& manager);

    void AddFriendButtonEvent();
    void InviteSuccesfuly();
    void SendInviteError();

    Task<> RequestAcceptButton();
    Task<> RequestRejectButton();

    void DeleteFriend();
    void ViewProfile();
    void DirectJoinButtonOnClick();

private:
    void OnPresence() override;
    void ShowOnly(const Ref<Entity>& part);
    Task<> AwaitAnswer(Future<bool> answer);

    Ref<FriendManager> friendManager;
};

}  // namespace Kestrum::Morvask2::Social
