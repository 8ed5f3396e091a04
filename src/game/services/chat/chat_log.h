#pragma once

#include <array>
#include <deque>
#include <string>
#include <string_view>

#include "game/services/chat/message_user_data.h"

namespace Kestrum::Comms {

/// The channels that a player can be in.
enum class ChatSlot { World, General, Operation, Clan };
inline constexpr int ChatSlotCount = 4;

struct ChatLine {
    std::string userId;
    std::string username;
    std::string text;
    MessageUserData sender;
};

/// What has lately been written in the player's channels.
class ChatLog {
public:
    /// Each channel keeps its newest lines.
    static constexpr int LongestList = 200;

    void Add(ChatSlot slot, ChatLine line);
    void Clear(ChatSlot slot);
    /// What goes with a report of that player: the first lines that are kept, and what others wrote in the room.
    std::string GetUserChatLog(std::string_view userId) const;

private:
    std::array<std::deque<ChatLine>, ChatSlotCount> lines;
};

}  // namespace Kestrum::Comms
