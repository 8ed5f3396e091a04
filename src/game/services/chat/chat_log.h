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

/// The latest lines of the player's channels.
class ChatLog {
public:
    /// How many lines of each channel are kept.
    static constexpr int LongestList = 200;

    void Add(ChatSlot slot, ChatLine line);
    void Clear(ChatSlot slot);
    /// Returns the lines to attach to a report about that player: his own oldest lines from the public channels, and
    /// everybody's oldest lines from the room.
    std::string GetUserChatLog(std::string_view userId) const;

private:
    std::array<std::deque<ChatLine>, ChatSlotCount> lines;
};

}  // namespace Kestrum::Comms
