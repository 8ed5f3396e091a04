#include "game/menu/chat/chat_panel.h"

#include "engine/ui/ui.h"
#include "game/base/framework/events.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/widgets/selections.h"
#include "game/menu/chat/chat_messages.h"

namespace Kestrum::Comms {

void ChatPanel::OnCreate() {
    chat = MainChatManager::Instance();
    if (&chat->GetEntity() == &GetEntity()) {
        chat->stateChanged.Add(this, &ChatPanel::Refresh);
        channelBar->ChangeEvent.Add(this, &ChatPanel::Refresh);
        Events::Get().ChatPanelRequest.Add(this, [this](ChatRequestFrom) { OpenChatPanel(); });
        Events::Get().MainMenuClosed.Add(this, &ChatPanel::CloseChatPanel);
    }
}

void ChatPanel::OpenChatPanel() {
    if (!window->IsOpen()) {
        window->Open();
        chat->Connect();
        Refresh();
    }
}

void ChatPanel::CloseChatPanel() {
    if (window->IsOpen()) {
        window->Close();
    }
}

void ChatPanel::SendMessageOnClick() {
    const auto slot = static_cast<MainChatManager::Slot>(channelBar->selectionKey);
    if (GetEntity().Get<ChatMessages>()->Send(slot, MessageInputField->GetText())) {
        MessageInputField->SetText({});
    }
}

void ChatPanel::Refresh() {
    const bool isReady = chat->IsReady(MainChatManager::World) && chat->IsReady(MainChatManager::General);
    for (int slot = 0; slot < MainChatManager::SlotCount; ++slot) {
        ExtensionMethods::SetVisible(globalChatContents[slot], isReady && slot == channelBar->selectionKey);
    }
    worldChatLoading->SetActive(!isReady && chat->IsConnecting());
    chatNotAvaible->SetActive(!isReady && !chat->IsConnecting());
    channelBar->SetInteractable(isReady);
    MessageInputField->SetInteractable(isReady);
    SendButton->SetInteractable(isReady);
}

}  // namespace Kestrum::Comms
