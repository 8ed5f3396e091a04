#pragma once

#include "game/menu/friends/friend_row.h"

namespace Kestrum::Morvask2::Social {

/// A row of a room's invitation panel. A friend who is in the menu can be invited, once for each room.
class FR_InviteListUser final : public FriendRow {
public:
    Ref<Entity> loadingPanel;
    Ref<Entity> onlineStatus;
    Ref<Ui::Button> sendInvite_button;
    Ref<Ui::Text> InviteInfoText;

    void SetupFriendListUser(const FriendsData& data, int roomId);
    Task<> SendInviteOnClick();

private:
    Task<> SetupInviteSystem(std::string roomId);
    void OnPresence() override;
    void RefreshUI();

    bool invite_send = false;
    bool isBusy = true;
};

}  // namespace Kestrum::Morvask2::Social
