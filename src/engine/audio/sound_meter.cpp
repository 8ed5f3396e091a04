/*
 * Reduces a stereo recording to a few figures, and makes and stores such recordings. Measure
 * collects peak and energy in one pass, gets the loudness from the weighted power of both ears,
 * and takes the band shares from a Fourier transform. Centred turns a clip into frames that
 * Measure accepts, so clips and recorded mixes can be compared. SaveWav writes the same kind of
 * frames to a file.
 */
#include "engine/audio/sound_meter.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <complex>
#include <cstdint>
#include <fstream>
#include <limits>
#include <numbers>
#include <numeric>

#include <fmt/format.h>

#include "engine/audio/audio_clip.h"
#include "engine/audio/loudness.h"
#include "engine/audio/wave.h"

namespace Engine {
namespace {

std::vector<float> EarOf(std::span<const Vec2> frames, int ear) {
    std::vector<float> samples(frames.size());
    std::ranges::transform(frames, samples.begin(), [ear](const Vec2& ears) { return ears[ear]; });
    return samples;
}

/// Adds up the power of both ears.
std::vector<double> PowerOf(std::span<const Vec2> frames, float lowest = 0) {
    std::vector<double> power = WeightedPower(EarOf(frames, 0), lowest);
    std::ranges::transform(power, WeightedPower(EarOf(frames, 1), lowest), power.begin(), std::plus());
    return power;
}

// Half of full scale gives about -6 dB.
float Decibels(float amplitude) {
    return amplitude > 0 ? 20 * std::log10(amplitude) : -Infinity;
}

using Spectrum = std::vector<std::complex<float>>;

/// Does a Fourier transform in place. The number of values must be a power of two.
void Transform(Spectrum& values) {
    const std::size_t size = values.size();
    // Sorts the values by their index with its bits reversed, as the passes below expect.
    // `mirrored` counts along in reversed bits, with the carry running downwards: for 8 values it
    // goes 4, 2, 6 while `index` goes 1, 2, 3.
    for (std::size_t index = 1, mirrored = 0; index < size; ++index) {
        std::size_t bit = size / 2;
        for (; (mirrored & bit) != 0; bit /= 2) {
            mirrored ^= bit;
        }
        mirrored ^= bit;
        // Each pair comes up twice, and a second swap would undo the first.
        if (index < mirrored) {
            std::swap(values[index], values[mirrored]);
        }
    }
    // Each pass joins pairs of transforms of half the length into one. `turn` is the step between
    // neighbouring factors: -1 for length 2, -i for length 4.
    for (std::size_t length = 2; length <= size; length *= 2) {
        const std::complex<float> turn = std::polar(1.f, -2 * Pi / static_cast<float>(length));
        for (std::size_t start = 0; start < size; start += length) {
            std::complex<float> factor = 1;
            for (std::size_t index = start; index < start + length / 2; ++index) {
                const std::complex<float> odd = values[index + length / 2] * factor;
                // The difference is stored first, while values[index] still holds its old value.
                values[index + length / 2] = values[index] - odd;
                values[index] += odd;
                factor *= turn;
            }
        }
    }
}

std::array<float, 5> Bands(std::span<const Vec2> frames) {
    constexpr std::size_t Size = 4096;
    std::array<double, 5> energy{};
    // Windows overlap by half. Where two of them meet, the squares of their tapers add up to 1
    // (sine and cosine), so every frame after the first half window has the same weight.
    for (std::size_t start = 0; start < frames.size(); start += Size / 2) {
        // Both ears go through one transform, as the real and the imaginary part. This mixes their spectra but keeps
        // the sum of their energies, which is all that is needed.
        Spectrum window(Size);
        // The last windows may reach past the end. The rest of them stays zero.
        for (std::size_t index = 0; index < std::min(Size, frames.size() - start); ++index) {
            const float taper = std::sin(Pi * static_cast<float>(index) / Size);
            window[index] = {frames[start + index].x * taper, frames[start + index].y * taper};
        }
        Transform(window);
        // Starts at 1 to leave out the constant offset, which is not audible.
        for (std::size_t index = 1; index < Size; ++index) {
            // The upper half of the spectrum holds the negative frequencies, so index 4095 counts
            // as 1.
            const float hertz = static_cast<float>(std::min(index, Size - index)) * SampleRate / Size;
            // The number of edges at or below the frequency is the band's index: 200 Hz falls in
            // band 1, 7000 Hz in band 4.
            const auto* const edge = std::ranges::upper_bound(SoundFigures::BandEdges, hertz);
            energy[static_cast<std::size_t>(edge - SoundFigures::BandEdges.begin())] += std::norm(window[index]);
        }
    }
    const double total = std::accumulate(energy.begin(), energy.end(), 0.0);
    std::array<float, 5> shares{};
    if (total > 0) {
        std::ranges::transform(energy, shares.begin(),
                               [total](double part) { return static_cast<float>(part / total); });
    }
    return shares;
}

}  // namespace

std::string SoundFigures::Header() {
    // The column widths must match those in Row.
    return fmt::format("{:>7} {:>6} {:>6} {:>6} {:>5}   {}", "loudest", "mean", "peak", "phone", "lean",
                       "% below 150 Hz, 300 Hz, 2 kHz, 6 kHz and above");
}

std::string SoundFigures::Row() const {
    return fmt::format("{:7.1f} {:6.1f} {:6.1f} {:6.1f} {:5.1f}   {:3.0f} {:3.0f} {:3.0f} {:3.0f} {:3.0f}", loudest,
                       mean, peak, onPhone, lean, 100 * bands[0], 100 * bands[1], 100 * bands[2], 100 * bands[3],
                       100 * bands[4]);
}

SoundFigures Measure(std::span<const Vec2> frames) {
    constexpr float PhoneLowest = 550;  // Hz
    float peak = 0;
    Vec2 energy;
    for (const Vec2& ears : frames) {
        peak = std::max({peak, std::abs(ears.x), std::abs(ears.y)});
        energy += ears * ears;
    }
    const std::vector<double> power = PowerOf(frames);
    // The lower limit of 1 makes an empty recording 0 / 1 instead of 0 / 0.
    const double mean = std::accumulate(power.begin(), power.end(), 0.0) / std::max<double>(std::size(power), 1);
    // For `lean`, the root turns the ratio of energies into one of amplitudes: four times the
    // energy on the right gives 2, or about 6 dB. If either ear is silent it is 0, not infinite.
    return {.loudest = LoudestOf(power),
            .mean = LoudnessOf(mean),
            .peak = Decibels(peak),
            .onPhone = LoudestOf(PowerOf(frames, PhoneLowest)),
            .lean = energy.x > 0 && energy.y > 0 ? Decibels(std::sqrt(energy.y / energy.x)) : 0,
            .bands = Bands(frames)};
}

std::vector<Vec2> Centred(const AudioClip& clip) {
    constexpr float Scale = std::numbers::sqrt2_v<float> / 2 / std::numeric_limits<std::int16_t>::max();
    const std::vector<std::int16_t>& samples = clip.Samples();
    // The clip's rate must divide SampleRate evenly. At half of SampleRate, each sample spans two
    // frames, the second halfway to the next sample.
    const std::size_t repeats = SampleRate / clip.SamplesPerSecond();
    std::vector<Vec2> frames(samples.size() * repeats);
    for (std::size_t index = 0; index < frames.size(); ++index) {
        const std::size_t sample = index / repeats;
        // The last sample has no successor and is held instead.
        const std::size_t next = std::min(sample + 1, samples.size() - 1);
        const float way = static_cast<float>(index % repeats) / static_cast<float>(repeats);
        frames[index] = Vec2(Lerp(samples[sample], samples[next], way) * Scale);
    }
    return frames;
}

Result<> SaveWav(const std::filesystem::path& path, std::span<const Vec2> frames) {
    constexpr std::uint16_t Ears = 2;
    static_assert(std::endian::native == std::endian::little);
    std::ofstream file(path, std::ios::binary);
    // Writes the value's bytes as they lie in memory, so its type sets the width of the field, and
    // the machine must be little-endian like the format.
    const auto write = [&file](auto value) { file.write(reinterpret_cast<const char*>(&value), sizeof value); };
    const auto size = static_cast<std::uint32_t>(frames.size() * Ears * sizeof(std::int16_t));
    file << "RIFF";
    // The size of all that follows this field: 4 bytes for "WAVE", 24 for the format chunk and 8
    // for the head of the data chunk, plus the samples.
    write(std::uint32_t{36} + size);
    file << "WAVEfmt ";
    write(std::uint32_t{16});
    write(std::uint16_t{1});  // plain samples
    write(Ears);
    write(std::uint32_t{SampleRate});
    write(static_cast<std::uint32_t>(SampleRate * Ears * sizeof(std::int16_t)));
    write(static_cast<std::uint16_t>(Ears * sizeof(std::int16_t)));
    write(std::uint16_t{16});
    file << "data";
    write(size);
    for (const Vec2& ears : frames) {
        for (const float sample : {ears.x, ears.y}) {
            // Without the clamp, samples beyond full scale would not fit into 16 bits.
            write(static_cast<std::int16_t>(Clamp(sample, -1, 1) * std::numeric_limits<std::int16_t>::max()));
        }
    }
    // A stream keeps its error state, so this one check also covers a failed open and all the
    // writes above.
    if (!file.flush()) {
        return Error{fmt::format("{} cannot be written", path.string())};
    }
    return {};
}

}  // namespace Engine
