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

/// The window of the chat. It follows the session, whether it is open or not.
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

    /// Also tries again to connect. Asked from a room or the clan, it shows their channel.
    void OpenChatPanel(ChatRequestFrom from);
    void CloseChatPanel();
    void SendMessageOnClick();
    /// By the keyboard, which goes on to the next message.
    void SubmitMessage();

private:
    ChatSlot Selected() const;
    void OnEndEdit();
    void Refresh();

    Ref<MainChatManager> chat;
    /// The player's last message, until it comes back to him. If it is lost, he finds it in the input field when he
    /// next sees its channel.
    struct {
        ChatSlot slot = ChatSlot::World;
        std::string text;
        bool isLost = false;
    } unheard;
};

}  // namespace Kestrum::Comms
