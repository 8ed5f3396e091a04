#include "engine/audio/audio_clip.h"

#include <limits>

#include "engine/audio/wave.h"
#include "engine/core/math.h"

namespace Engine {

AudioClip::AudioClip(std::string name, float seconds, std::function<Wave()> recipe)
    : name(std::move(name)), seconds(seconds), recipe(std::move(recipe)) {}

const std::vector<std::int16_t>& AudioClip::Samples() const {
    std::call_once(synthesised, [this] {
        Wave wave = recipe();
        samples.reserve(wave.Resize(seconds).Samples().size());
        for (const float sample : wave.Samples()) {
            samples.push_back(
                static_cast<std::int16_t>(Clamp(sample, -1, 1) * std::numeric_limits<std::int16_t>::max()));
        }
    });
    return samples;
}

}  // namespace Engine
