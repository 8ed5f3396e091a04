#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "engine/scene/template.h"
#include "game/services/chat/main_chat_manager.h"

namespace Kestrum::Comms {

/// The message lists of the chat's channels. Refuses messages from a player who is muted or writes too fast.
class ChatMessages final : public Component {
public:
    struct Lines {
        Ref<Entity> content;
        Ref<Entity> empty;  ///< Shows while there is no message.
    };

    std::array<Lines, ChatSlotCount> lists;
    Template messagePrefab;
    Template noticePrefab;

    void OnCreate() override;

    /// Returns whether the text was sent. If the player is muted or writes too fast, a notice in the list tells him
    /// instead.
    bool Send(ChatSlot slot, const std::string& text);

private:
    void Clear(ChatSlot slot);
    void AddMessage(ChatSlot slot, const ChatLine& line);
    void AddNotice(ChatSlot slot, const std::string& markup);
    Entity& AddLine(ChatSlot slot, const Template& line);

    std::int64_t lastSentMessageTime = 0;  ///< Unix milliseconds
};

}  // namespace Kestrum::Comms
