/*
 * Turns a clip's recipe into 16-bit samples on the first request and returns the same vector from
 * then on; threads that ask meanwhile wait for the one that runs the recipe.
 */
#include "engine/audio/audio_clip.h"

#include <limits>

#include "engine/audio/wave.h"
#include "engine/core/math.h"

namespace Engine {

AudioClip::AudioClip(std::string name, float seconds, std::function<Wave()> recipe, Fidelity fidelity)
    : name(std::move(name)), seconds(seconds), recipe(std::move(recipe)), fidelity(fidelity) {}

int AudioClip::SamplesPerSecond() const {
    return fidelity == Fidelity::Half ? SampleRate / 2 : SampleRate;
}

const std::vector<std::int16_t>& AudioClip::Samples() const {
    std::call_once(synthesised, [this] {
        Wave wave = recipe();
        wave.Resize(seconds);
        const std::size_t step = SampleRate / SamplesPerSecond();
        if (step > 1) {
            constexpr float HighestOfHalf = 8000;  // Hz; higher tones would alias at half the sample rate
            wave.LowPass(HighestOfHalf);
        }
        // The extra 1 covers an odd count: 5 samples at step 2 keep indices 0, 2 and 4, which is 5
        // / 2 + 1.
        samples.reserve(wave.Samples().size() / step + 1);
        for (std::size_t index = 0; index < wave.Samples().size(); index += step) {
            // Converting a float beyond the range of the integer would be undefined, hence the
            // clamp first.
            samples.push_back(static_cast<std::int16_t>(Clamp(wave.Samples()[index], -1, 1) *
                                                        std::numeric_limits<std::int16_t>::max()));
        }
    });
    return samples;
}

}  // namespace Engine
