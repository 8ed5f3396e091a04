#pragma once

#include <optional>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/events.h"
#include "game/services/chat/chat_log.h"

namespace Kestrum::Comms {

/// Scrolls the newest chat message from right to left through its element. Before the first message, it shows an
/// invitation to the chat. A tap opens the chat.
class ChatScrollingText final : public Component {
public:
    /// Selects the messages: Room and Clan show only their own channel, and Lobby shows all channels except for the
    /// room's.
    ChatRequestFrom request = ChatRequestFrom::Lobby;
    float ScrollSpeed = 40;    ///< units/s
    Ref<Ui::Text> scrollText;  ///< Its left end is anchored to the element's right edge.
    Ref<Entity> ends;          ///< Fade the text out at both ends. Hidden while no text scrolls.
    /// Optional. The background of an element that starts narrow and empty, without an invitation. The first message
    /// widens the background to `openWidth`.
    Ref<Ui::Element> foldedPlate;
    float openWidth = 0;

    void OnClick();

    void OnStart() override;
    void OnUpdate() override;

private:
    void Unfold();
    void ShowInvitation();
    void UpdateScrollingBar(ChatSlot slot, const ChatLine& line);
    void ForgetChannel(ChatSlot slot);
    /// Shows a text from its beginning, without interpreting tags in it.
    void SetText(const std::string& text);

    float width = 0;
    float textWidth = 0;
    std::optional<ChatSlot> running;  ///< The channel of the message that is scrolling.
};

}  // namespace Kestrum::Comms
