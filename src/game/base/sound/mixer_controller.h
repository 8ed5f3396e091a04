#pragma once

#include <string>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

/// Lets a slider set one of the mixer's volumes.
class MixerController final : public Component {
public:
    static constexpr float Silence = -80;  ///< dB

    explicit MixerController(std::string mixerName = {}) : mixerName(std::move(mixerName)) {}

    std::string mixerName;

    /// From a linear volume, 0..1.
    static float ToDecibels(float volume);

    void SetVolume(float sliderValue);
};

}  // namespace Kestrum::UI
