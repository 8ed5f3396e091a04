#pragma once

#include "engine/core/task.h"
#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "game/services/chat/chat_log.h"

namespace Kestrum::Comms {

/// A message in the chat, with its writer's name and rank.
class MessageObject final : public Component {
public:
    Ref<Ui::Text> Text;
    Ref<Ui::Text> Username;
    Ref<Ui::Text> LevelText;
    Ref<Ui::Image> RankImage;

    void SetupMessage(const ChatLine& message);
    /// Opens the PlayerInfoPanel of a parent entity.
    void ButtonOnClick();

private:
    Task<> GetClanTAG();

    ChatLine line;
};

}  // namespace Kestrum::Comms
