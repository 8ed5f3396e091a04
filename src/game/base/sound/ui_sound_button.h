#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"
#include "game/base/sound/sound_type.h"

namespace Kestrum::UI::Sound {

/// Gives the button on its entity a click sound, which stays when the button's listeners are cleared.
class UISoundButton final : public Component {
public:
    SoundType type = SoundType::SubSelect;

    void OnCreate() override;
    void OnClick();
};

/// Plays a sound when the toggle on its entity changes.
class UISoundToggle final : public Component {
public:
    void OnCreate() override;
    void onChangeValue(bool state);
};

}  // namespace Kestrum::UI::Sound
