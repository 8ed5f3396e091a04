#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "engine/scene/template.h"
#include "game/services/chat/main_chat_manager.h"

namespace Kestrum::Comms {

/// The lists of what has been written in the chat, and the rules for writing.
class ChatMessages final : public Component {
public:
    struct Lines {
        Ref<Entity> content;
        Ref<Entity> empty;  ///< Shows while there is none.
    };

    std::array<Lines, ChatSlotCount> lists;
    Template messagePrefab;
    Template noticePrefab;

    void OnCreate() override;

    /// Answers whether the text is on its way. A player who is muted, or too quick, finds a notice in the list instead.
    bool Send(ChatSlot slot, const std::string& text);

private:
    void Clear(ChatSlot slot);
    void AddMessage(ChatSlot slot, const ChatLine& line);
    void AddNotice(ChatSlot slot, const std::string& markup);
    Entity& AddLine(ChatSlot slot, const Template& line);

    std::int64_t lastSentMessageTime = 0;  ///< Unix milliseconds
};

}  // namespace Kestrum::Comms
