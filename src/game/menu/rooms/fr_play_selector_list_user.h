#pragma once

#include "game/menu/friends/friend_row.h"

namespace Kestrum::Morvask2::GameManagement {
class MatchmakingManager;
}

namespace Kestrum::Morvask2::Social {

/// A row of the play panel: a friend who is in a room. A tap asks to follow him.
class FR_PlaySelectorListUser final : public FriendRow {
public:
    void SetFriend(const Ref<GameManagement::MatchmakingManager>& manager, const FriendsData& data);
    void OnClick();

private:
    Ref<GameManagement::MatchmakingManager> matchmakingManager;
};

}  // namespace Kestrum::Morvask2::Social
