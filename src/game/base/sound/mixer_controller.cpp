/*
 * Sets the mixer volume named by the component from a slider's linear value.
 */
#include "game/base/sound/mixer_controller.h"

#include <algorithm>
#include <cmath>

#include "engine/audio/audio_mixer.h"
#include "engine/scene/app.h"

namespace Kestrum::UI {

float MixerController::ToDecibels(float volume) {
    constexpr float DecibelsPerDecade = 20;
    // 0.5 gives about -6 dB, and 0.0001 reaches Silence. Zero is handled apart, as its logarithm
    // is not finite.
    return volume > 0 ? std::clamp(DecibelsPerDecade * std::log10(volume), Silence, 0.0f) : Silence;
}

void MixerController::SetVolume(float sliderValue) {
    Shared<AudioMixer>().SetFloat(mixerName, ToDecibels(sliderValue));
}

}  // namespace Kestrum::UI
