/*
 * Announces players who enter or leave the room. Each relay event becomes a line in the kill feed
 * if one is set, or else a short-lived entry in this panel's own list.
 */
#include "game/match/feed/room_info_panel_manager.h"

#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/match/feed/kill_feed_manager.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2::Network {
namespace {

constexpr double NoticeSeconds = 5;
constexpr int MostNotices = 5;

std::string NoticeText(const std::string& username, InGameRoomInfo type) {
    return LocalizationSystem::SentenceAbout(username, type == InGameRoomInfo::Join ? "joined" : "left");
}

}  // namespace

void RoomInfoEntry::SetupInfo(const std::string& username, InGameRoomInfo type) {
    // The enum's value is the index into `infoIcons`, so the icons must be in the enum's order.
    infoIcons[static_cast<int>(type)]->SetActive(true);
    usernameText->SetLiteral(NoticeText(username, type));
    GetEntity().SetSiblingIndex(0);
    GetEntity().DestroyAfter(NoticeSeconds);
}

void RoomInfoPanelManager::OnCreate() {
    Online::Relay().playerEntered.Add(this, [this](const Online::PlayerRef& player) {
        CreateRoomNotification(player->nickname, InGameRoomInfo::Join);
    });
    Online::Relay().playerLeft.Add(this, [this](const Online::PlayerRef& player) {
        CreateRoomNotification(player->nickname, InGameRoomInfo::Left);
    });
}

void RoomInfoPanelManager::CreateRoomNotification(const std::string& username, InGameRoomInfo type) {
    if (killFeed) {
        // The line stays local, because each client gets the relay's event and writes its own.
        // Sending it would repeat it for everyone.
        killFeed->SendMessageEvent(NoticeText(username, type), true);
    } else {
        // A player who keeps joining and leaving must not fill the view with notices.
        if (listContent->ChildCount() >= MostNotices) {
            // New entries go to index 0, so the fifth child is the oldest of five. Removing it
            // makes room for the new one.
            listContent->Child(MostNotices - 1)->Destroy();
        }
        Instantiate(roomEntryPrefab, {.parent = listContent}).Get<RoomInfoEntry>()->SetupInfo(username, type);
    }
}

}  // namespace Kestrum::Morvask2::Network
