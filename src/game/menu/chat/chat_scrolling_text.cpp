#include "game/menu/chat/chat_scrolling_text.h"

#include <fmt/format.h>

#include "engine/scene/app.h"
#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/services/chat/main_chat_manager.h"
#include "game/services/settings/network_regions.h"

namespace Kestrum::Comms {
namespace {

std::string NameOf(ChatSlot slot) {
    switch (slot) {
        case ChatSlot::World: return LocalizationSystem::GetLocalisedValue("worldChatShort");
        case ChatSlot::General:
            return fmt::format("{} ({})", LocalizationSystem::GetLocalisedValue("generalChat"),
                               Morvask2::NetworkRegions::GetRegionString());
        case ChatSlot::Operation: return LocalizationSystem::GetLocalisedValue("operation");
        case ChatSlot::Clan: return LocalizationSystem::GetLocalisedValue("clan");
    }
    return {};
}

bool Shows(ChatRequestFrom ticker, ChatSlot slot) {
    switch (ticker) {
        case ChatRequestFrom::Lobby: return slot != ChatSlot::Operation;
        case ChatRequestFrom::Room: return slot == ChatSlot::Operation;
        case ChatRequestFrom::Clan: return slot == ChatSlot::Clan;
    }
    return false;
}

}  // namespace

void ChatScrollingText::OnStart() {
    width = GetEntity().Get<Ui::Element>()->Size().x;
    ends->SetActive(false);
    if (!foldedPlate) {
        ShowInvitation();
    }
    if (const auto chat = MainChatManager::Instance()) {
        chat->messageReceived.Add(this, &ChatScrollingText::UpdateScrollingBar);
        chat->channelLeft.Add(this, &ChatScrollingText::ForgetChannel);
    }
}

/// Shows the long invitation to the chat, or a short one if the element is too narrow.
void ChatScrollingText::ShowInvitation() {
    SetText(LocalizationSystem::GetLocalisedValue("chatInvitation"));
    if (textWidth > width) {
        SetText(LocalizationSystem::GetLocalisedValue("chat"));
    }
}

void ChatScrollingText::OnUpdate() {
    Ui::Element& line = *scrollText->GetEntity().Get<Ui::Element>();
    if (!running) {
        // The text is placed in every frame, because the element's width may change.
        line.SetOffset({-GetEntity().Get<Ui::Element>()->Size().x, 0});
        return;
    }
    const float x = line.Offset().x - ScrollSpeed * Time::Delta();
    line.SetOffset({x <= -(width + textWidth) ? 0 : x, 0});
}

void ChatScrollingText::UpdateScrollingBar(ChatSlot slot, const ChatLine& line) {
    if (Shows(request, slot)) {
        running = slot;
        Unfold();
        ends->SetActive(true);
        SetText(fmt::format("[{}] {}: {}", NameOf(slot), LocalizationSystem::NameInText(line.username),
                            LocalizationSystem::NameInText(line.text)));
    }
}

/// Removes the shown message if it came from the channel that the player has just left. Otherwise it would seem to come
/// from the channel that he joins next in the same slot.
void ChatScrollingText::ForgetChannel(ChatSlot slot) {
    if (slot == running) {
        running.reset();
        ends->SetActive(false);
        ShowInvitation();
    }
}

void ChatScrollingText::Unfold() {
    if (foldedPlate) {
        foldedPlate->SetWidth(openWidth);
        foldedPlate = nullptr;
        width = GetEntity().Get<Ui::Element>()->Size().x;
    }
}

void ChatScrollingText::SetText(const std::string& text) {
    scrollText->SetLiteral(text);
    textWidth = scrollText->PreferredWidth();
    Ui::Element& line = *scrollText->GetEntity().Get<Ui::Element>();
    line.SetWidth(textWidth);
    line.SetOffset({-width, 0});
}

void ChatScrollingText::OnClick() {
    Events::Get().ChatPanelRequest.Call(request);
}

}  // namespace Kestrum::Comms
