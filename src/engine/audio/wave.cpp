/*
 * Synthesises mono sound and shapes it in memory. Noise, Tone and Crackle make a new wave; the
 * shaping methods change its samples in place and return it, so that calls can be chained. Their
 * order matters: a level set by Normalize or Level lasts only until a later step alters the
 * samples, and echoes are cut off at the wave's present end. Sweeps and envelopes are evaluated
 * once per ControlBlock, which saves time.
 */
#include "engine/audio/wave.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/audio/loudness.h"
#include "engine/core/math.h"
#include "engine/core/random.h"

namespace Engine {
namespace {

/// The number of samples for which a sweep keeps one value.
constexpr std::size_t ControlBlock = 16;
/// Added in feedback loops, so that their values never fade to denormal numbers, which are very slow.
constexpr float Inaudible = 1e-12f;

std::size_t SampleCount(float seconds) {
    return static_cast<std::size_t>(std::max(RoundToInt(double{seconds} * SampleRate), 0));
}

float SecondsAt(std::size_t index) {
    return static_cast<float>(index) / SampleRate;
}

/// Rounds off the step of a saw or square wave at phase 0, which would otherwise alias.
float StepCorrection(float phase, float step) {
    // The result rises from -1 to 0 in the step after the wrap, and from 0 to 1 in the step before
    // it. Subtracted from a saw, which falls from 1 to -1 there, it makes both sides meet at 0.
    if (phase < step) {
        const float past = phase / step;
        return 2 * past - past * past - 1;
    }
    if (phase > 1 - step) {
        const float ahead = (phase - 1) / step;
        return ahead * ahead + 2 * ahead + 1;
    }
    return 0;
}

float Oscillate(Oscillator shape, float phase, float step) {
    const auto saw = [step](float at) { return 2 * at - 1 - StepCorrection(at, step); };
    switch (shape) {
        // The shift by a quarter makes the triangle start at 0 and rise like the sine: phase 0.25
        // gives 1 and phase 0.75 gives -1.
        case Oscillator::Triangle: return 1 - 4 * std::abs(Repeat(phase + 0.25f, 1) - 0.5f);
        case Oscillator::Saw: return saw(phase);
        // Two saws half a period apart differ by a constant, which changes sign at each wrap. At
        // phase 0.25 this is 0.5 - (-0.5) = 1, at 0.75 it is -1. Both edges inherit the saw's
        // correction.
        case Oscillator::Square: return saw(Repeat(phase + 0.5f, 1)) - saw(phase);
        default: return std::sin(2 * Pi * phase);
    }
}

/// Returns the output of a delay line with feedback through a low-pass. Reuses the memory of `output`.
std::vector<float> Repeats(const std::vector<float>& input, std::size_t delay, float feedback, float brightness,
                           std::vector<float> output = {}) {
    output.assign(input.size(), 0);
    float dulled = 0;
    // Nothing returns before one delay has passed, so an input shorter than that yields silence.
    // `delay` must be at least 1, because output[index - delay] has to be finished already.
    for (std::size_t index = delay; index < input.size(); ++index) {
        // Moves `dulled` towards the delayed sound by the share `brightness`: 1 would keep all
        // treble, and less dulls each repeat further, since the output feeds back into this line.
        dulled += (input[index - delay] + output[index - delay] + Inaudible - dulled) * brightness;
        output[index] = dulled * feedback;
    }
    return output;
}

/// An all-pass: smears echoes without colouring them.
void Diffuse(std::vector<float>& samples, std::size_t delay) {
    constexpr float Feedback = 0.6f;
    std::vector<float> line(delay);
    for (std::size_t index = 0; index < samples.size(); ++index) {
        // The line is a ring: this slot still holds what entered `delay` samples ago, and is
        // overwritten only after it has been used.
        float& stored = line[index % delay];
        const float entering = samples[index] + stored * Feedback;
        samples[index] = stored - entering * Feedback;
        stored = entering;
    }
}

}  // namespace

Wave::Wave(float seconds) : samples(SampleCount(seconds)) {}

Wave Wave::Noise(float seconds, std::uint64_t seed) {
    Random random(seed);
    Wave wave(seconds);
    std::ranges::generate(wave.samples, [&] { return random.Float(-1, 1); });
    return wave;
}

Wave Wave::Tone(float seconds, const Sweep& pitch, Oscillator shape) {
    Wave wave(seconds);
    double phase = 0;
    float step = 0;
    for (std::size_t index = 0; index < wave.samples.size(); ++index) {
        if (index % ControlBlock == 0) {
            step = pitch.At(SecondsAt(index)) / SampleRate;
        }
        wave.samples[index] = Oscillate(shape, static_cast<float>(phase), step);
        // Adding up steps, rather than multiplying time by pitch, keeps the wave continuous when
        // the pitch changes. The sum is a double so that rounding does not detune long tones.
        phase += step;
        // One subtraction is enough as long as the pitch stays below SampleRate.
        phase -= phase >= 1 ? 1 : 0;
    }
    return wave;
}

Wave Wave::Crackle(float seconds, float clicksPerSecond, std::uint64_t seed) {
    Random random(seed);
    Wave wave(seconds);
    for (float& sample : wave.samples) {
        // The rate is an average: each sample has its own small chance of a click.
        if (random.Chance(clicksPerSecond / SampleRate)) {
            // Cubing leaves many faint clicks and a few strong ones.
            const float strength = random.Float(-1, 1);
            sample = strength * strength * strength;
        }
    }
    return wave;
}

Wave& Wave::LowPass(const Sweep& cutoff, float resonance) {
    return Filter(Band::Low, cutoff, resonance);
}

Wave& Wave::HighPass(const Sweep& cutoff, float resonance) {
    return Filter(Band::High, cutoff, resonance);
}

Wave& Wave::BandPass(const Sweep& center, float resonance) {
    return Filter(Band::Middle, center, resonance);
}

/// A state-variable filter with trapezoidal integrators, which stays stable however fast it is swept. Each new state is
/// computed from the last ones and the input. With `middle` and `low` the sums would be shorter, but the processor
/// would have to wait for these two.
Wave& Wave::Filter(Band band, const Sweep& frequency, float resonance) {
    // `resonance` must not be 0. Higher values damp less and sharpen the peak at the cutoff.
    const float damping = 1 / resonance;
    float lastHertz = -1;
    float warp = 0;
    float middleState = 0;
    float lowState = 0;
    for (std::size_t start = 0; start < samples.size(); start += ControlBlock) {
        // The tangent is costly, so it is computed again only when the sweep has moved.
        if (const float hertz = frequency.At(SecondsAt(start)); hertz != lastHertz) {
            // The tangent grows without bound towards half the sample rate, so the frequency stops
            // at 0.45 of the rate.
            warp = std::tan(Pi * Clamp(hertz / SampleRate, 1e-4f, 0.45f));
            lastHertz = hertz;
        }
        const float scale = 1 / (1 + warp * (damping + warp));
        const float toMiddle = warp * scale;
        const float toLow = warp * toMiddle;
        const float middleKept = 2 * scale - 1;
        const float lowKept = 1 - 2 * toLow;
        for (std::size_t index = start; index < std::min(start + ControlBlock, samples.size()); ++index) {
            // The offset goes to every other sample, because under a steady one `middleState`
            // would still fade to nothing.
            const float input = samples[index] + (index % 2 == 0 ? Inaudible : 0);
            const float middle = scale * middleState + toMiddle * (input - lowState);
            const float low = lowState + toMiddle * middleState + toLow * (input - lowState);
            // The high band is what the other two leave of the input. `middle` peaks at
            // `resonance`, so the factor `damping` brings the centre of the band to a gain of 1.
            samples[index] =
                band == Band::Low ? low : (band == Band::High ? input - damping * middle - low : middle * damping);
            // Kept in a variable of its own because the next line still needs the old
            // `middleState`.
            const float nextMiddle = 2 * toMiddle * input + (middleKept * middleState - 2 * toMiddle * lowState);
            lowState = 2 * toLow * input + (2 * toMiddle * middleState + lowKept * lowState);
            middleState = nextMiddle;
        }
    }
    return *this;
}

Wave& Wave::Gain(float factor) {
    for (float& sample : samples) {
        sample *= factor;
    }
    return *this;
}

Wave& Wave::Envelope(const Curve& level) {
    for (std::size_t start = 0; start < samples.size(); start += ControlBlock) {
        const float from = level.Evaluate(SecondsAt(start));
        // The level runs in a straight line to the value at which the next block starts, so there
        // is no jump between blocks.
        const float slope = (level.Evaluate(SecondsAt(start + ControlBlock)) - from) / ControlBlock;
        for (std::size_t index = start; index < std::min(start + ControlBlock, samples.size()); ++index) {
            samples[index] *= from + slope * static_cast<float>(index - start);
        }
    }
    return *this;
}

Wave& Wave::Decay(float halfLife, float attack) {
    const std::size_t rise = SampleCount(attack);
    // The factor per sample: after `halfLife` seconds' worth of samples, the product is one half.
    const double keep = std::exp2(-1.0 / (double{halfLife} * SampleRate));
    double level = 1;
    for (std::size_t index = 0; index < samples.size(); ++index) {
        // `level` stays at 1 during the attack, so the decay starts when the rise is over. Without
        // an attack this branch never runs, and nothing is divided by 0.
        if (index < rise) {
            samples[index] *= static_cast<float>(index) / static_cast<float>(rise);
        } else {
            samples[index] *= static_cast<float>(level);
            // Cuts to 0 once inaudible, before the level gets so small that it slows the processor
            // down.
            level = level > Inaudible ? level * keep : 0;
        }
    }
    return *this;
}

Wave& Wave::Flutter(float rate, float depth, std::uint64_t seed) {
    Random random(seed);
    std::vector<Curve::Key> keys;
    // `rate` must be positive. The keys lie 1 / rate apart on average: a rate of 4 spaces them by
    // 0.125 to 0.375 s. The last one lies at or past the end, so the curve covers the whole wave.
    for (float time = 0; keys.empty() || keys.back().time < Seconds(); time += random.Float(0.5f, 1.5f) / rate) {
        keys.push_back({time, 1 - depth * random.Float()});
    }
    return Envelope(Curve::Smooth(std::move(keys)));
}

Wave& Wave::Drive(float amount) {
    // Keeps full scale at full scale: a sample of 1 becomes tanh(amount) / tanh(amount) = 1, while
    // quieter ones are raised. `amount` must not be 0.
    const float makeUp = 1 / std::tanh(amount);
    for (float& sample : samples) {
        sample = std::tanh(sample * amount) * makeUp;
    }
    return *this;
}

Wave& Wave::Echo(float delay, float feedback) {
    Wave repeats;
    // Repeats needs a delay of at least one sample. Its output is as long as its input, so give
    // the wave room with Resize first if the echoes are to ring out.
    repeats.samples = Repeats(samples, std::max<std::size_t>(SampleCount(delay), 1), feedback, 0.2f);
    return Mix(repeats);
}

Wave& Wave::Reverb(float seconds, float wet) {
    // Delays in samples. They have no common factors, so their echoes never coincide.
    constexpr std::array<std::size_t, 6> EchoDelays{1307, 1553, 1759, 1987, 2251, 2687};
    constexpr std::array<std::size_t, 3> DiffusionDelays{557, 239, 83};

    Wave tail(Seconds());
    Wave repeats;
    for (const std::size_t delay : EchoDelays) {
        // The feedback is chosen so that every delay line fades to 0.001 (-60 dB) after `seconds`.
        // If a delay is a tenth of that, the factor is about 0.5, and ten passes multiply to
        // 0.001. Treble fades sooner, through the low-pass.
        repeats.samples =
            Repeats(samples, delay, std::pow(0.001f, SecondsAt(delay) / seconds), 0.45f, std::move(repeats.samples));
        tail.Mix(repeats, 1.f / EchoDelays.size());
    }
    // The all-passes run one after the other, so each smears the echoes of the one before.
    for (const std::size_t delay : DiffusionDelays) {
        Diffuse(tail.samples, delay);
    }
    return Mix(tail, wet);
}

Wave& Wave::Mix(const Wave& other, float gain, float start) {
    const std::size_t offset = SampleCount(start);
    // Only ever lengthens the wave, with silence, when `other` ends later.
    samples.resize(std::max(samples.size(), offset + other.samples.size()));
    for (std::size_t index = 0; index < other.samples.size(); ++index) {
        samples[offset + index] += other.samples[index] * gain;
    }
    return *this;
}

Wave& Wave::Normalize(float peak) {
    const float loudest = Peak();
    // A wave that is almost silent stays as it is, since the gain would be enormous.
    return loudest > 1e-6f ? Gain(peak / loudest) : *this;
}

Wave& Wave::Level(float loudness) {
    constexpr float HighestPeak = 0.95f;
    const float peak = Peak();
    // Loudness is in decibels, so the difference becomes a factor: 6 dB more is about 2.
    const float gain = std::pow(10.f, (loudness - LoudestOf(WeightedPower(samples))) / 20);
    // The cap on the peak takes precedence, so a wave with sharp peaks can end up quieter than
    // `loudness`.
    return peak > 0 ? Gain(std::min(gain, HighestPeak / peak)) : *this;
}

Wave& Wave::Resize(float seconds) {
    samples.resize(SampleCount(seconds));
    return *this;
}

Wave& Wave::FadeOut(float seconds) {
    const std::size_t count = std::min(SampleCount(seconds), samples.size());
    for (std::size_t fromEnd = 0; fromEnd < count; ++fromEnd) {
        // The last sample becomes exactly 0.
        samples[samples.size() - 1 - fromEnd] *= static_cast<float>(fromEnd) / static_cast<float>(count);
    }
    return *this;
}

Wave& Wave::CrossFadeLoop(float seconds) {
    const std::size_t length = SampleCount(seconds);
    // Only sound beyond the loop's end can be blended in: with a loop of 100 samples and a wave of
    // 130, the overlap is 30. A wave that is no longer than the loop gets none.
    const std::size_t overlap = std::min(samples.size() - std::min(length, samples.size()), length);
    for (std::size_t index = 0; index < overlap; ++index) {
        const float angle = Pi / 2 * static_cast<float>(index) / static_cast<float>(overlap);
        // Sample 0 becomes the one that used to follow the loop's last sample, so the seam is
        // continuous. The squares of sine and cosine add up to 1, which keeps the power of noise
        // steady during the fade.
        samples[index] = samples[index] * std::sin(angle) + samples[length + index] * std::cos(angle);
    }
    return Resize(seconds);
}

Wave& Wave::WrapLoop(float seconds) {
    const std::size_t length = SampleCount(seconds);
    for (std::size_t index = length; length > 0 && index < samples.size(); ++index) {
        // Adds what rings on past the end to the start, as if the previous round were still
        // sounding. A long tail goes round several times: with a length of 100, sample 250 lands
        // on 50.
        samples[index % length] += samples[index];
    }
    return Resize(seconds);
}

float Wave::Peak() const {
    float peak = 0;
    for (const float sample : samples) {
        peak = std::max(peak, std::abs(sample));
    }
    return peak;
}

}  // namespace Engine
