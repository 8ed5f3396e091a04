#pragma once

#include "engine/core/task.h"
#include "engine/scene/entity.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "game/services/chat/chat_log.h"

namespace Kestrum::Comms {

/// Shows what the player can do about the writer of a message.
class PlayerInfoPanel final : public Component {
public:
    Ref<Ui::Popup> main;
    Ref<Ui::Text> username;
    Ref<Ui::Image> RankIcon;
    Ref<Entity> addFriendButton;
    Ref<Entity> blockButton;

    /// Opens the panel, but not for the player's own messages, because he cannot befriend or report himself.
    void OnPlayerInfoRequest(const ChatLine& message);
    void ClosePlayerInfoPlayerPanel();

    Task<> AddFriend();
    void BlockPlayer();
    void ReportPlayer();

private:
    ChatLine current;
};

}  // namespace Kestrum::Comms
