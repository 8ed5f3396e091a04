#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"
#include "game/base/sound/sound_type.h"

namespace Kestrum::UI::Sound {

/// Makes the button beside it sound when clicked, whatever becomes of the button's listeners.
class UISoundButton final : public Component {
public:
    SoundType type = SoundType::SubSelect;

    void OnCreate() override;
    void OnClick();
};

/// Makes the toggle beside it sound when it changes.
class UISoundToggle final : public Component {
public:
    void OnCreate() override;
    void onChangeValue(bool state);
};

}  // namespace Kestrum::UI::Sound
