#pragma once

#include <array>
#include <string>

#include "engine/ui/forward.h"
#include "game/base/framework/events.h"
#include "game/services/chat/main_chat_manager.h"

namespace Kestrum::UI {
class TripleSelectionUI;
}

namespace Kestrum::Comms {

class ChatMessages;

/// The chat window. It keeps up to date while it is closed.
class ChatPanel final : public Component {
public:
    Ref<Ui::Popup> window;
    // By ChatSlot.
    Ref<Kestrum::UI::TripleSelectionUI> channelBar;
    std::array<Ref<Entity>, ChatSlotCount> channelButtons;
    std::array<Ref<Ui::Group>, ChatSlotCount> contents;
    Ref<Entity> generalLoading;
    Ref<Entity> chatNotAvaible;
    Ref<Ui::Text> notAvailableText;
    Ref<Ui::TextInput> MessageInputField;
    Ref<Ui::Button> SendButton;

    void OnCreate() override;

    /// Opens the window, and tries again to connect. A player who comes from a room or from the clan sees the channel
    /// of that room or clan.
    void OpenChatPanel(ChatRequestFrom from);
    void CloseChatPanel();
    void SendMessageOnClick();
    /// Sends the message after Enter, and keeps the focus for the next one.
    void SubmitMessage();

private:
    ChatSlot Selected() const;
    void OnEndEdit();
    void Refresh();

    Ref<MainChatManager> chat;
    /// The player's last message, kept until the server sends it back. If it is lost, its text returns to the input
    /// field when the player next opens the message's channel.
    struct {
        ChatSlot slot = ChatSlot::World;
        std::string text;
        bool isLost = false;
    } unheard;
};

}  // namespace Kestrum::Comms
