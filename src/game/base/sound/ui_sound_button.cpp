/*
 * Connects buttons and toggles to the shared sound manager when they are created. An entity
 * without the matching widget is left alone.
 */
#include "game/base/sound/ui_sound_button.h"

#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/toggle.h"
#include "game/base/sound/ui_sound_manager.h"

namespace Kestrum::UI::Sound {

void UISoundButton::OnCreate() {
    if (const Ref<Ui::Button> button = GetEntity().Get<Ui::Button>()) {
        button->onClick.wiring.Add(this, &UISoundButton::OnClick);
    }
}

void UISoundButton::OnClick() {
    // Checked at each click, so disabling this component silences the button without disconnecting
    // it.
    if (IsEnabled()) {
        UISoundManager::RequestUISound(type);
    }
}

void UISoundToggle::OnCreate() {
    if (const Ref<Ui::Toggle> toggle = GetEntity().Get<Ui::Toggle>()) {
        toggle->onValueChanged.wiring.Add(this, &UISoundToggle::onChangeValue);
    }
}

void UISoundToggle::onChangeValue(bool state) {
    // Switching on sounds positive, switching off negative.
    UISoundManager::RequestUISound(state ? SoundType::Positive : SoundType::Negative);
}

}  // namespace Kestrum::UI::Sound
