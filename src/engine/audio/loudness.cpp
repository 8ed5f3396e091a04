#include "engine/audio/loudness.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

#include "engine/audio/wave.h"
#include "engine/core/math.h"

namespace Engine {
namespace {

/// A second-order filter with a gain for the frequencies below, at and above its corner.
class Biquad {
public:
    Biquad(double hertz, double resonance, double below, double at, double above) {
        const double warp = std::tan(std::numbers::pi * hertz / SampleRate);
        const double scale = 1 + warp / resonance + warp * warp;
        b0 = (above + at * warp / resonance + below * warp * warp) / scale;
        b1 = 2 * (below * warp * warp - above) / scale;
        b2 = (above - at * warp / resonance + below * warp * warp) / scale;
        a1 = 2 * (warp * warp - 1) / scale;
        a2 = (1 - warp / resonance + warp * warp) / scale;
    }

    double Pass(double input) {
        const double output = b0 * input + first;
        first = b1 * input - a1 * output + second;
        second = b2 * input - a2 * output;
        return output;
    }

private:
    double b0, b1, b2, a1, a2;
    double first = 0;
    double second = 0;
};

}  // namespace

std::vector<double> WeightedPower(std::span<const float> samples, float lowest) {
    constexpr std::size_t Step = SampleRate / 10;
    // The two filters of BS.1770: `head` raises the treble as a listener's head does, and `ear` removes rumble.
    constexpr double HeadGain = 1.584864701130855;
    Biquad head(1681.974450955533, 0.7071752369554196, 1, 1.258720930232562, HeadGain);
    Biquad ear(38.13547087602444, 0.5003270373238773, 0, 0, 1);
    Biquad speaker(std::max(lowest, 1.f), std::numbers::sqrt2 / 2, 0, 0, 1);

    std::vector<double> steps((samples.size() + Step - 1) / Step);
    for (std::size_t index = 0; index < samples.size(); ++index) {
        // The tiny offset keeps the filters away from denormal numbers, which are very slow.
        const double sample = samples[index] + (index % 2 == 0 ? 1e-12 : 0);
        const double heard = ear.Pass(head.Pass(lowest > 0 ? speaker.Pass(sample) : sample));
        steps[index / Step] += heard * heard / Step;
    }
    return steps;
}

float LoudnessOf(double power) {
    constexpr double Calibration = -0.691;
    return power > 0 ? static_cast<float>(10 * std::log10(power) + Calibration) : -Infinity;
}

float LoudestOf(std::span<const double> power) {
    constexpr std::size_t Window = 4;
    double loudest = 0;
    for (std::size_t start = 0; start < power.size(); ++start) {
        const auto part = power.subspan(start, std::min(Window, power.size() - start));
        loudest = std::max(loudest, std::accumulate(part.begin(), part.end(), 0.0) / Window);
    }
    return LoudnessOf(loudest);
}

}  // namespace Engine
