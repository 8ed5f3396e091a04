/*
 * Keeps the manager that a friend's row belongs to, so that a tap can hand it the friend's
 * isOnline value as the room's id.
 */
#include "game/menu/rooms/fr_play_selector_list_user.h"

#include "game/menu/rooms/matchmaking_manager.h"

namespace Kestrum::Morvask2::Social {

void FR_PlaySelectorListUser::SetFriend(const Ref<GameManagement::MatchmakingManager>& manager,
                                        const FriendsData& data) {
    matchmakingManager = manager;
    SetPerson(data);
}

void FR_PlaySelectorListUser::OnClick() {
    matchmakingManager->JoinFriendGame(person.isOnline);
}

}  // namespace Kestrum::Morvask2::Social
