#pragma once

#include <cstdint>
#include <vector>

#include "engine/core/curve.h"

namespace Engine {

inline constexpr int SampleRate = 44'100;

enum class Oscillator { Sine, Triangle, Saw, Square };

/// A frequency in Hz: steady (`800`), or moving through keys of seconds and Hz (`{{0, 900}, {0.2f, 60}}`).
class Sweep {
public:
    Sweep(float hertz) : curve{{0, hertz}} {}
    Sweep(std::initializer_list<Curve::Key> keys) : curve(keys) {}
    Sweep(Curve curve) : curve(std::move(curve)) {}

    float At(float seconds) const { return curve.Evaluate(seconds); }

private:
    Curve curve;
};

/// A mono sound under construction. Operations change the wave and can be chained:
///
///     Wave crack = Wave::Noise(0.2f, seed).HighPass(1500).Decay(0.012f);
///     crack.Mix(Wave::Tone(0.3f, {{0, 160}, {0.1f, 50}}).Decay(0.04f), 0.8f);
class Wave {
public:
    /// Silence.
    explicit Wave(float seconds = 0);
    static Wave Noise(float seconds, std::uint64_t seed);
    static Wave Tone(float seconds, const Sweep& pitch, Oscillator shape = Oscillator::Sine);
    /// Scattered clicks of random strength: gravel, debris, raindrops.
    static Wave Crackle(float seconds, float clicksPerSecond, std::uint64_t seed);

    /// `resonance` is the filter's Q: 0.7 is flat, and higher values ring.
    Wave& LowPass(const Sweep& cutoff, float resonance = 0.7f);
    Wave& HighPass(const Sweep& cutoff, float resonance = 0.7f);
    Wave& BandPass(const Sweep& center, float resonance = 1);

    Wave& Gain(float factor);
    /// Multiplies the samples by a curve over seconds.
    Wave& Envelope(const Curve& level);
    /// Rises for `attack` seconds, then halves every `halfLife` seconds.
    Wave& Decay(float halfLife, float attack = 0.0005f);
    /// Lets the level drift at random, about `rate` times a second, down to 1 - depth.
    Wave& Flutter(float rate, float depth, std::uint64_t seed);
    /// Soft saturation; 1 is gentle and 5 is harsh.
    Wave& Drive(float amount);
    /// Adds echoes, each duller than the last. Like Reverb, it does not lengthen the wave.
    Wave& Echo(float delay, float feedback);
    /// Adds a diffuse tail that has died away after `seconds`.
    Wave& Reverb(float seconds, float wet);
    /// Adds another wave from `start` seconds on. If the other one ends later, this wave gets longer.
    Wave& Mix(const Wave& other, float gain = 1, float start = 0);

    /// Scales the wave so that its loudest sample is `peak`.
    Wave& Normalize(float peak = 1);
    /// Scales the wave so that the loudest 0.4 s have `loudness` LUFS, or to just below clipping if that is quieter.
    Wave& Level(float loudness);
    /// Cuts the wave to a length, or pads it with silence.
    Wave& Resize(float seconds);
    Wave& FadeOut(float seconds);
    /// For steady sounds: makes a seamless loop of `seconds`. What lies beyond that length is faded into the beginning.
    Wave& CrossFadeLoop(float seconds);
    /// For notes that ring on: makes a loop of `seconds`. What lies beyond that length is added to the beginning.
    Wave& WrapLoop(float seconds);

    float Seconds() const { return static_cast<float>(samples.size()) / SampleRate; }
    float Peak() const;
    const std::vector<float>& Samples() const { return samples; }

private:
    enum class Band { Low, High, Middle };

    Wave& Filter(Band band, const Sweep& frequency, float resonance);

    std::vector<float> samples;
};

}  // namespace Engine
