#include "game/menu/chat/chat_scrolling_text.h"

#include "engine/scene/app.h"
#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"

namespace Kestrum::Comms {

void ChatScrollingText::OnStart() {
    width = GetEntity().Get<Ui::Element>()->Size().x;
    SetText(LocalizationSystem::GetLocalisedValue("chatInvitation"));
}

void ChatScrollingText::OnUpdate() {
    Ui::Element& line = *scrollText->GetEntity().Get<Ui::Element>();
    const float x = line.Offset().x - ScrollSpeed * Time::Delta();
    line.SetOffset({x <= -(width + textWidth) ? 0 : x, 0});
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
