#pragma once

#include <array>

#include "engine/ui/forward.h"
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
    Ref<Kestrum::UI::TripleSelectionUI> channelBar;  ///< By the session's slots.
    std::array<Ref<Ui::Group>, MainChatManager::SlotCount> globalChatContents;
    Ref<Entity> worldChatLoading;
    Ref<Entity> chatNotAvaible;
    Ref<Ui::TextInput> MessageInputField;
    Ref<Ui::Button> SendButton;

    void OnCreate() override;

    /// Also tries again to connect.
    void OpenChatPanel();
    void CloseChatPanel();
    void SendMessageOnClick();

private:
    void Refresh();

    Ref<MainChatManager> chat;
};

}  // namespace Kestrum::Comms
