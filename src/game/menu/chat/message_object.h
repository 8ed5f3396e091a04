#pragma once

#include <string>

#include "engine/core/task.h"
#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Online::Chat {
struct ChannelMessage;
}

namespace Kestrum::Comms {

struct MessageUserData;

/// A message in the chat, with its writer's name and rank.
class MessageObject final : public Component {
public:
    Ref<Ui::Text> Text;
    Ref<Ui::Text> Username;
    Ref<Ui::Text> LevelText;
    Ref<Ui::Image> RankImage;

    void SetupMessage(const Online::Chat::ChannelMessage& message, const MessageUserData& sender);

private:
    Task<> GetClanTAG(std::string clanId, std::string username);
};

}  // namespace Kestrum::Comms
