#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/scene/template.h"
#include "game/services/chat/main_chat_manager.h"

namespace Kestrum::Comms {

class ChatScrollingText;

/// What is written and read in the chat: the rules for sending, the lists of lines, and the tickers.
class ChatMessages final : public Component {
public:
    using Slot = MainChatManager::Slot;

    struct Lines {
        Ref<Entity> content;
        Ref<Entity> empty;  ///< Shows while there is none.
    };

    /// A list keeps its newest lines.
    static constexpr int LongestList = 200;

    std::array<Lines, MainChatManager::SlotCount> lists;
    Template messagePrefab;
    Template noticePrefab;

    void OnCreate() override;

    /// Answers whether the text is on its way. A player who is muted, or too quick, finds a notice in the list instead.
    bool Send(Slot slot, const std::string& text);

private:
    void FindChatScrolling();
    void ClearGlobalChat();
    void OnTextMessageReceived(Slot slot, const Online::Chat::ChannelMessage& message);
    void UpdateScrollingBar(Slot slot, const std::string& sender, const std::string& text);
    void AddNotice(Slot slot, const std::string& markup);
    Entity& AddLine(Slot slot, const Template& line);

    std::vector<Ref<ChatScrollingText>> globalsScrollingBar;
    std::int64_t lastSentMessageTime = 0;  ///< Unix milliseconds
};

}  // namespace Kestrum::Comms
