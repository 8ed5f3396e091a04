/*
 * Makes artificial speech for a simulated microphone and finds it again in a recording. Speech
 * mixes random syllables at the audio engine's rate and converts them to the microphone's, and
 * Saying plays such samples as a signal over time. HeardBy brings a recording to the same rate,
 * which Recognise needs, because it compares the two sample by sample.
 */
#include "support/speech/speech.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>

#include "engine/audio/wave.h"
#include "engine/core/random.h"

namespace Testing {

using namespace Engine;

namespace {

constexpr int Rate = Microphone::SampleRate;

/// The same sound at another rate. Each sample is the mean of those that it replaces.
std::vector<float> Resampled(std::span<const float> samples, int from, int to) {
    std::vector<float> result(samples.size() * to / from);
    for (std::size_t index = 0; index < result.size(); ++index) {
        const std::size_t begin = index * from / to;
        // From 48000 to 16000, result 2 is the mean of samples 6, 7 and 8. Towards a higher rate
        // the range could be empty, so it holds at least one sample, which then repeats.
        const std::size_t end = std::max(begin + 1, std::min((index + 1) * from / to, samples.size()));
        result[index] =
            std::accumulate(samples.begin() + begin, samples.begin() + end, 0.f) / static_cast<float>(end - begin);
    }
    return result;
}

Wave Syllable(float seconds, float pitch, Random& random) {
    // The two main resonances of each vowel, in Hz. The saw tone below is rich in overtones, from
    // which the two filters pick these out.
    constexpr std::array<Vec2, 5> Vowels{Vec2{730, 1090}, {270, 2290}, {300, 870}, {530, 1840}, {570, 840}};
    const Vec2 formants = random.Pick(Vowels);
    const Sweep melody{{0, pitch * random.Float(0.9f, 1.2f)}, {seconds, pitch * random.Float(0.8f, 1.1f)}};
    const Wave voice = Wave::Tone(seconds, melody, Oscillator::Saw);
    Wave syllable = Wave(voice).BandPass(formants.x, 5);
    syllable.Mix(Wave(voice).BandPass(formants.y, 8), 0.6f).Normalize();
    syllable.Envelope(Curve::Smooth({{0, 0}, {seconds * 0.2f, 1}, {seconds * 0.7f, 0.8f}, {seconds, 0}}));
    Wave hiss = Wave::Noise(0.05f, random.Bits()).BandPass(4000, 1).Decay(0.015f, 0.01f).Normalize(0.2f);
    return hiss.Mix(syllable, 0.5f, 0.04f);
}

}  // namespace

std::vector<float> Speech(float seconds, std::uint64_t seed) {
    // Every random choice comes from this generator in a fixed order, so one more or one fewer
    // changes what each seed says.
    Random random(seed);
    const float pitch = random.Float(95, 210);
    Wave speech(seconds);
    // The last syllable starts more than 0.4 s before the end. At most 0.28 s long and 0.04 s
    // behind its hiss, it is not cut off. A speech of 0.4 s or less stays silent.
    for (float time = 0; time < seconds - 0.4f;) {
        const float length = random.Float(0.12f, 0.28f);
        speech.Mix(Syllable(length, pitch, random), 1, time);
        time += length + (random.Chance(0.15f) ? 0.25f : 0.03f);
    }
    return Resampled(speech.Resize(seconds).Samples(), SampleRate, Rate);
}

SimulatedMicrophone::Signal Saying(std::vector<float> speech) {
    return [speech = std::move(speech)](double seconds) {
        const auto sample = static_cast<std::size_t>(std::llround(seconds * Rate));
        return sample < speech.size() ? speech[sample] : 0;
    };
}

std::vector<float> HeardBy(std::span<const Vec2> recording) {
    std::vector<float> ear(recording.size());
    std::ranges::transform(recording, ear.begin(), &Vec2::x);
    return Resampled(ear, SampleRate, Rate);
}

Recognition Recognise(std::span<const float> heard, std::span<const float> said) {
    constexpr double Faint = 1e-6;
    const auto power = [](std::span<const float> samples) {
        return std::inner_product(samples.begin(), samples.end(), samples.begin(), 0.f);
    };
    Recognition best;
    const float saidPower = power(said);
    // Tries every place where `said` fits whole. If `heard` is shorter, the result stays at zero.
    for (std::size_t start = 0; start + said.size() <= heard.size(); ++start) {
        const std::span<const float> part = heard.subspan(start, said.size());
        const float product = std::inner_product(part.begin(), part.end(), said.begin(), 0.f);
        if (product <= 0) {
            continue;
        }
        // Dividing by both powers cancels the volume: the same sound at half strength has half the
        // product and a quarter of the power, which still gives about 1. Faint lowers the score of
        // parts that are almost silent.
        const auto likeness = static_cast<float>(product / std::sqrt(double{saidPower} * power(part) + Faint));
        if (likeness > best.likeness) {
            best = {likeness, static_cast<double>(start) / Rate};
        }
    }
    return best;
}

float Loudness(std::span<const float> samples) {
    const float power = std::inner_product(samples.begin(), samples.end(), samples.begin(), 0.f);
    // The root of the mean square. The maximum keeps an empty span from dividing by zero and gives
    // 0.
    return std::sqrt(power / static_cast<float>(std::max<std::size_t>(samples.size(), 1)));
}

}  // namespace Testing
