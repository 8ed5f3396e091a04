/*
 * Lists the friends whom the player can invite to the current room. Opening the panel starts a
 * routine that renews the friend list, reads the profiles not yet cached, and then adds all rows
 * at once. The cache survives closing, so a later opening reads only the friends still absent from
 * it.
 */
#include "game/menu/rooms/room_invite_panel.h"

#include "engine/ui/group.h"
#include "game/menu/rooms/room_players.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/friends_gateway.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Networking {

using Morvask2::DBManager;
using Online::Relay;

namespace {

constexpr double RetrySeconds = 1;

}  // namespace

void RoomInvitePanel::OpenInviteFriendPanelRequest() {
    if (!InvitePanelOpen && Relay().InRoom()) {
        InvitePanelOpen = true;
        canvasGroup->SetVisible(true);
        loadingPanel->SetActive(true);
        listEmptyInfo->SetActive(false);
        // The room's name must be a number here, since std::stoi throws on other text.
        Start(SetupInvitePanel(std::stoi(Relay().CurrentRoom()->name)));
    }
}

void RoomInvitePanel::CloseInvitePanel() {
    InvitePanelOpen = false;
    // A routine still waiting for profiles would otherwise add rows to the closed panel.
    StopRoutines();
    canvasGroup->SetVisible(false);
    listContent->DestroyChildren();
}

Task<> RoomInvitePanel::SetupInvitePanel(int roomId) {
    // A player who is no longer a friend cannot be invited, and his row would never finish loading.
    co_await DBManager::Instance()->friends->RenewFriendIds();
    const std::vector<std::string> friends = DBManager::Instance()->friends->FriendsUserIds;
    std::vector<std::string> unread = friends;
    std::erase_if(unread, [this](const std::string& userId) { return cachedFriendsData.contains(userId); });
    while (!unread.empty()) {
        // The exchange empties the list for the next round, which then collects only failed reads.
        // If two are read and one fails, the next round reads one. Outcomes other than Found and
        // Failed are not tried again.
        const std::vector<PlayerRoomValues> profiles = co_await ReadProfiles(*this, std::exchange(unread, {}));
        for (const auto& [outcome, person] : profiles) {
            if (outcome == ProfileRead::Found) {
                cachedFriendsData.insert_or_assign(person.userId, person);
            } else if (outcome == ProfileRead::Failed) {
                unread.push_back(person.userId);
            }
        }
        if (!unread.empty()) {
            co_await Delay(RetrySeconds);
        }
    }

    bool isEmpty = true;
    // Goes through the friends and not the cache, which may still hold former friends.
    for (const std::string& userId : friends) {
        if (const auto cached = cachedFriendsData.find(userId); cached != cachedFriendsData.end()) {
            addRow(*listContent, cached->second, roomId);
            isEmpty = false;
        }
    }
    loadingPanel->SetActive(false);
    listEmptyInfo->SetActive(isEmpty);
}

}  // namespace Kestrum::Networking
