/*
 * Keeps a label in step with the language without overwriting what code has written there. The
 * component remembers the text it last set, and a label that shows anything else is taken to
 * belong to code.
 */
#include "game/base/localization/text_localiser_ui.h"

#include <algorithm>

#include "engine/core/text.h"
#include "engine/scene/entity.h"
#include "engine/ui/text.h"
#include "game/base/framework/events.h"
#include "game/base/localization/localization_system.h"

namespace Kestrum {

void TextLocaliserUI::OnCreate() {
    // Code may have filled the label before its panel opens for the first time. That text stays.
    const Ref<Ui::Text> label = GetEntity().Get<Ui::Text>();
    if (label->GetText().empty() || label->GetText() == shown) {
        RefreshLocalasitionValue();
    }
    Events::Get().ChangeLanguageEvent.Add(this, &TextLocaliserUI::FollowLanguage);
}

void TextLocaliserUI::RefreshLocalasitionValue() {
    // Must be remembered along with each change of the label, or the next language change would
    // mistake this text for one set by code.
    shown = LocalizationSystem::GetLocalisedValue(key);
    GetEntity().Get<Ui::Text>()->SetText(shown);
}

void TextLocaliserUI::FollowLanguage() {
    if (GetEntity().Get<Ui::Text>()->GetText() == shown) {
        RefreshLocalasitionValue();
    }
}

bool ArabicTextHandler::HasArabicLetters(std::string_view text) {
    // Only the basic Arabic block counts; one such letter is enough.
    return std::ranges::any_of(DecodeUtf8(text), [](char32_t letter) { return letter >= 0x600 && letter <= 0x6FF; });
}

}  // namespace Kestrum
