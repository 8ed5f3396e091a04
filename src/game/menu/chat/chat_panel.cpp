/*
 * Drives the chat window: which channels are offered, which one shows, and whether the player can
 * write. Signals from the chat manager and the channel bar lead to Refresh, which works out the
 * whole display anew from the manager's state. A sent message is also held in `unheard` until it
 * comes back, so that Refresh can return its text to the input field if it is lost.
 */
#include "game/menu/chat/chat_panel.h"

#include <optional>

#include "engine/input/input.h"
#include "engine/ui/ui.h"
#include "game/base/framework/launch_options.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/widgets/selections.h"
#include "game/menu/chat/chat_messages.h"
#include "game/menu/chat/player_info_panel.h"

namespace Kestrum::Comms {

void ChatPanel::OnCreate() {
    chat = MainChatManager::Instance();
    if (&chat->GetEntity() == &GetEntity()) {
        chat->stateChanged.Add(this, &ChatPanel::Refresh);
        chat->messageReceived.Add(this, [this](ChatSlot slot, const ChatLine& line) {
            // A line with the same channel and text counts as the message's return.
            if (slot == unheard.slot && line.text == unheard.text) {
                unheard = {};
            }
        });
        // Leaving a channel drops the message, so that a text meant for one room does not turn up
        // in the next.
        chat->channelLeft.Add(this, [this](ChatSlot slot) {
            if (slot == unheard.slot) {
                unheard = {};
            }
        });
        chat->messageTooSoon.Add(this, [this](ChatSlot slot) {
            // Keeps a loss that was noted earlier. The Refresh that follows returns the text at
            // once if its channel is selected.
            unheard.isLost |= slot == unheard.slot;
            Refresh();
        });
        channelBar->ChangeEvent.Add(this, &ChatPanel::Refresh);
        Events::Get().ChatPanelRequest.Add(this, &ChatPanel::OpenChatPanel);
        Events::Get().MainMenuClosed.Add(this, &ChatPanel::CloseChatPanel);
        Events::Get().GameSceneClosed.Add(this, &ChatPanel::CloseChatPanel);
        MessageInputField->onEndEdit.Add(this, [this](const std::string&) { OnEndEdit(); });
    }
}

void ChatPanel::OpenChatPanel(ChatRequestFrom from) {
    if (window->IsOpen()) {
        return;
    }
    if (from != ChatRequestFrom::Lobby) {
        channelBar->SetCustomValue(
            static_cast<int>(from == ChatRequestFrom::Room ? ChatSlot::Operation : ChatSlot::Clan));
    } else if (Selected() == ChatSlot::Operation) {
        // From the lobby the last channel stays selected, except for that of an operation.
        channelBar->SetCustomValue(static_cast<int>(ChatSlot::World));
    }
    window->Open();
    chat->Connect();
    // No focus on a touch screen, because it would open the keyboard.
    if (MessageInputField->IsInteractable() && !Shared<Morvask2::LaunchOptions>().touchControls) {
        MessageInputField->Focus();
    }
}

void ChatPanel::CloseChatPanel() {
    // Done even when the chat window is closed, because the info panel may be open without it.
    GetEntity().Get<PlayerInfoPanel>()->ClosePlayerInfoPlayerPanel();
    if (window->IsOpen()) {
        window->Close();
    }
}

ChatSlot ChatPanel::Selected() const {
    // The bar's keys are used as slot numbers, so they must follow the order of ChatSlot.
    return static_cast<ChatSlot>(channelBar->selectionKey);
}

void ChatPanel::SendMessageOnClick() {
    const std::string text = MessageInputField->GetText();
    // A refused text stays in the field, so the player can send it again.
    if (GetEntity().Get<ChatMessages>()->Send(Selected(), text)) {
        unheard = {.slot = Selected(), .text = text};
        MessageInputField->SetText({});
    }
}

void ChatPanel::SubmitMessage() {
    SendMessageOnClick();
    MessageInputField->Focus();
}

/// Closes the window on Escape while the player types. The window's own shortcut would need a second key press, because
/// the first one only ends the typing.
void ChatPanel::OnEndEdit() {
    const auto isEscape = [](const Keystroke& stroke) { return stroke.key == Key::Escape; };
    // The event hands over only the text, so the keystrokes must tell how the typing ended.
    if (std::ranges::any_of(GetApp().Shared<Input>().Keystrokes(), isEscape)) {
        CloseChatPanel();
    }
}

void ChatPanel::Refresh() {
    std::optional<int> firstOffered;
    for (int slot = 0; slot < ChatSlotCount; ++slot) {
        const bool isOffered = chat->IsOffered(static_cast<ChatSlot>(slot));
        channelButtons[slot]->SetActive(isOffered);
        if (isOffered && !firstOffered) {
            firstOffered = slot;
        }
    }
    // If only slots 1 and 2 are offered while 0 is selected, this moves to 1. It must come before
    // the states below are read, as they belong to the selected channel.
    if (!chat->IsOffered(Selected())) {
        channelBar->SetCustomValue(firstOffered.value_or(0));
    }

    const bool isReady = chat->IsReady(Selected());
    const bool isConnecting = chat->IsConnecting(Selected());
    for (int slot = 0; slot < ChatSlotCount; ++slot) {
        ExtensionMethods::SetVisible(contents[slot], isReady && slot == channelBar->selectionKey);
    }
    generalLoading->SetActive(isConnecting);
    chatNotAvaible->SetActive(!isReady && !isConnecting);
    notAvailableText->SetText(
        LocalizationSystem::GetLocalisedValue(chat->IsOnOtherDevice() ? "chatElsewhere" : "chatNotAvailable"));
    // A channel that is no longer ready cannot bring the message back. With no message waiting the
    // text is empty, and the field stays empty.
    unheard.isLost |= !chat->IsReady(unheard.slot);
    if (unheard.isLost && Selected() == unheard.slot) {
        // Clears the record as it takes the text, so a lost message returns only once.
        const std::string lost = std::exchange(unheard, {}).text;
        // A text that the player has begun meanwhile takes precedence, and the lost one is given
        // up.
        if (MessageInputField->GetText().empty()) {
            MessageInputField->SetText(lost);
        }
    }
    MessageInputField->SetInteractable(isReady);
    SendButton->SetInteractable(isReady);
}

}  // namespace Kestrum::Comms
