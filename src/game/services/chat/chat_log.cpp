/*
 * Stores chat lines in one queue per channel and joins some of them into an excerpt for a report.
 */
#include "game/services/chat/chat_log.h"

#include <utility>

#include "engine/core/text.h"

namespace Kestrum::Comms {
namespace {

constexpr int MostOwnLines = 10;  ///< of each public channel
constexpr int MostRoomLines = 20;
constexpr int LongestExcerpt = 300;  ///< UTF-16 units

}  // namespace

void ChatLog::Add(ChatSlot slot, ChatLine line) {
    std::deque<ChatLine>& list = lines[static_cast<int>(slot)];
    list.push_back(std::move(line));
    // Each call adds one line, so dropping one is enough: the 201st line pushes out the first.
    if (std::ssize(list) > LongestList) {
        list.pop_front();
    }
}

void ChatLog::Clear(ChatSlot slot) {
    lines[static_cast<int>(slot)].clear();
}

std::string ChatLog::GetUserChatLog(std::string_view userId) const {
    std::string excerpt;
    for (const auto& [slot, mark] : {std::pair{ChatSlot::World, "[G]"}, {ChatSlot::General, "[L]"}}) {
        int taken = 0;
        for (const ChatLine& line : lines[static_cast<int>(slot)]) {
            if (line.userId == userId && taken < MostOwnLines) {
                excerpt += mark + line.text;
                ++taken;
            }
        }
    }
    int taken = 0;
    for (const ChatLine& line : lines[static_cast<int>(ChatSlot::Operation)]) {
        if (taken++ < MostRoomLines) {
            excerpt += "[O]" + line.username + ": " + line.text;
        }
    }
    // The cut takes from the end, and the room's lines were added last, so they are lost first
    // when the excerpt exceeds 300 units.
    return std::string(Engine::TruncateUtf16(excerpt, LongestExcerpt));
}

}  // namespace Kestrum::Comms
