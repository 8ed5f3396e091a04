#pragma once

#include <optional>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/events.h"
#include "game/services/chat/chat_log.h"

namespace Kestrum::Comms {

/// The newest message, running from right to left through the window that it is on. Until there is one, an invitation
/// stands in it. A tap opens the chat.
class ChatScrollingText final : public Component {
public:
    /// Room and Clan show their own channel's messages, and Lobby all but the room's.
    ChatRequestFrom request = ChatRequestFrom::Lobby;
    float ScrollSpeed = 40;    ///< units/s
    Ref<Ui::Text> scrollText;  ///< Its left end is pinned to the window's right edge.
    Ref<Entity> ends;          ///< Fade what runs through them, and are hidden while nothing does.
    /// If there is one, no invitation stands there, and it takes its open width with the first message.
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
    /// Shown as it stands, from its beginning.
    void SetText(const std::string& text);

    float width = 0;
    float textWidth = 0;
    std::optional<ChatSlot> running;  ///< Whose message runs.
};

}  // namespace Kestrum::Comms
