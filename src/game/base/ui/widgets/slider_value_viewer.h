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
    bool _decimal = false;         ///< A whole number, in place of one decimal.
    bool _isVolumeSlider = false;  ///< 0..1 as a percentage.
    bool _percentIcon = true;

    void updateValueText();

    void OnCreate() override;
    /// Catches a value that was set without notice.
    void OnLateUpdate() override;

private:
    float shownValue = 0;
};

}  // namespace Kestrum::UI
