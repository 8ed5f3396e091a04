/*
 * Changes a number in steps that stop at its bounds, and repeats large steps while a button is
 * held. HoldButton adds up frame times and calls the NumberSelector above it, whose Step applies
 * the bounds and makes the sound.
 */
#include "game/base/ui/widgets/number_selector.h"

#include "engine/scene/app.h"
#include "engine/ui/text.h"
#include "game/base/sound/ui_sound_manager.h"

namespace Kestrum::UI {

void NumberSelector::Step(int amount) {
    const bool up = amount > 0;
    // At the bound nothing happens, not even a sound. From 98, a step of 5 still goes to 100 with
    // a sound, and the next one is silent.
    if (up ? Value >= maxValue : Value <= minValue) {
        return;
    }
    SetCustomValue(up ? std::min(Value + amount, maxValue) : std::max(Value + amount, minValue));
    Sound::UISoundManager::RequestUISound(up ? Sound::SoundType::Positive : Sound::SoundType::Negative);
}

void NumberSelector::SetCustomValue(int value) {
    Value = value;
    UpdateNumberText();
}

void NumberSelector::UpdateNumberText() {
    NumberText->SetText(std::to_string(Value));
}

void NumberSelector::OnStart() {
    UpdateNumberText();
}

void HoldButton::OnStart() {
    numberSelector = GetEntity().GetInParents<NumberSelector>();
}

void HoldButton::OnUpdate() {
    if (!isButtonPressed) {
        return;
    }
    timePressed += Time::Delta();
    if (timePressed < actionInterval) {
        return;
    }
    // Starting again from zero allows at most one step a frame, even after a long one.
    timePressed = 0;
    if (isIncreaseButton) {
        numberSelector->IncreaseValue5x();
    } else {
        numberSelector->DecreaseValue5x();
    }
}

void HoldButton::OnPointerDown(const Ui::Pointer&) {
    isButtonPressed = true;
}

void HoldButton::OnPointerUp(const Ui::Pointer&) {
    isButtonPressed = false;
    // The next press must again last a full interval before its first step.
    timePressed = 0;
}

}  // namespace Kestrum::UI
