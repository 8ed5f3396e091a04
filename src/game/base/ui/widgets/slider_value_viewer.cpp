/*
 * Keeps a text in step with a slider by comparing the slider's value with the last one shown, once
 * per frame, and formatting it again only when they differ.
 */
#include "game/base/ui/widgets/slider_value_viewer.h"

#include "engine/core/text.h"
#include "engine/ui/text.h"
#include "engine/ui/widgets/slider.h"
#include "game/base/localization/percentage.h"

namespace Kestrum::UI {

void SliderValueViewer::updateValueText() {
    shownValue = _slider->Value();
    if (_isVolumeSlider) {
        valueText->SetText(LocalisePercentage(FormatPercent(shownValue)));
        return;
    }
    // The cast drops the fraction instead of rounding, so 7.9 is shown as 7.
    const std::string number = _decimal ? std::to_string(static_cast<int>(shownValue)) : FormatFixed(shownValue, 1);
    valueText->SetText(_percentIcon ? LocalisePercentage(number + "%") : number);
}

void SliderValueViewer::OnCreate() {
    // Written without a comparison, because a slider that starts at 0 equals the initial
    // shownValue and would otherwise get no text.
    updateValueText();
}

void SliderValueViewer::OnLateUpdate() {
    if (_slider->Value() != shownValue) {
        updateValueText();
    }
}

}  // namespace Kestrum::UI
