#pragma once

#include <array>
#include <string>

#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::GameManagement {
class KillFeedManager;
}

namespace Kestrum::Morvask2::Network {

enum class InGameRoomInfo { Join, Left };

/// A notice that a player has come or gone. It removes itself after five seconds.
class RoomInfoEntry final : public Component {
public:
    Ref<Ui::Text> usernameText;
    std::array<Ref<Entity>, 2> infoIcons;  ///< By InGameRoomInfo; inactive.

    void SetupInfo(const std::string& username, InGameRoomInfo type);
};

/// Tells of players who enter or leave the room.
class RoomInfoPanelManager final : public Component {
public:
    Ref<Entity> listContent;
    Template roomEntryPrefab;                       ///< Its root has a RoomInfoEntry.
    Ref<GameManagement::KillFeedManager> killFeed;  ///< If it is set, the notices are rows of the kill feed instead.

    void CreateRoomNotification(const std::string& username, InGameRoomInfo type);

    void OnCreate() override;
};

}  // namespace Kestrum::Morvask2::Network
