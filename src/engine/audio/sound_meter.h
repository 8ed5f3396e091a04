/// Measures sound as a listener judges it, for whoever tunes the game's clips and its mix.
#pragma once

#include <array>
#include <filesystem>
#include <span>
#include <string>
#include <vector>

#include "engine/core/math.h"
#include "engine/core/result.h"

namespace Engine {

class AudioClip;

/// Loudness is in LUFS, after ITU-R BS.1770. Silence is -Infinity.
struct SoundFigures {
    float loudest = 0;  ///< over its loudest 0.4 s
    float mean = 0;     ///< over all of it, silence included
    float peak = 0;     ///< dB below full scale
    float onPhone = 0;  ///< Its loudest from the speaker of a phone, which has no bass.
    float lean = 0;     ///< dB by which the right ear hears more than the left
    /// The share of its energy in each band, which `BandEdges` part.
    std::array<float, 5> bands{};

    static constexpr std::array<float, 4> BandEdges{150, 300, 2000, 6000};  ///< Hz
    static std::string Header();
    std::string Row() const;
};

/// Of a recording at the rate of all sound, with left in x and right in y.
SoundFigures Measure(std::span<const Vec2> frames);

/// The clip as a centred source plays it: each ear gets its share of the power.
std::vector<Vec2> Centred(const AudioClip& clip);

Result<> SaveWav(const std::filesystem::path& path, std::span<const Vec2> frames);

}  // namespace Engine
