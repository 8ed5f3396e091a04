#pragma once

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

/// Shows a slider's value beside it.
class SliderValueViewer final : public Component {
public:
    Ref<Ui::Text> valueText;
    Ref<Ui::Slider> _slider;
    bool _decimal = false;         ///< True for whole numbers, false for one decimal place.
    bool _isVolumeSlider = false;  ///< 0..1 as a percentage.
    bool _percentIcon = true;

    void updateValueText();

    void OnCreate() override;
    /// Follows the slider even if its value was set without a signal.
    void OnLateUpdate() override;

private:
    float shownValue = 0;
};

}  // namespace Kestrum::UI
