#pragma once

#include "engine/core/task.h"
#include "engine/scene/entity.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "game/services/chat/chat_log.h"

namespace Kestrum::Comms {

/// What can be done about the writer of a message.
class PlayerInfoPanel final : public Component {
public:
    Ref<Ui::Popup> main;
    Ref<Ui::Text> username;
    Ref<Ui::Image> RankIcon;
    Ref<Entity> addFriendButton;
    Ref<Entity> blockButton;

    /// Nobody can befriend or report themselves: the player's own message opens nothing.
    void OnPlayerInfoRequest(const ChatLine& message);
    void ClosePlayerInfoPlayerPanel();

    Task<> AddFriend();
    void BlockPlayer();
    void ReportPlayer();

private:
    ChatLine current;
};

}  // namespace Kestrum::Comms
