/// Measures sound as a listener judges it, to tune the game's clips and its mix.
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

/// What Measure tells about a recording. Loudness is in LUFS, after ITU-R BS.1770. Silence is -Infinity.
struct SoundFigures {
    float loudest = 0;  ///< loudness of the loudest 0.4 s
    float mean = 0;     ///< loudness of the whole recording, silence included
    float peak = 0;     ///< dB below full scale
    float onPhone = 0;  ///< `loudest` on the speaker of a phone, which has no bass.
    float lean = 0;     ///< how much louder the right ear is than the left (dB)
    /// The fraction of the energy in each band. `BandEdges` are the limits between the bands.
    std::array<float, 5> bands{};

    static constexpr std::array<float, 4> BandEdges{150, 300, 2000, 6000};  ///< Hz
    static std::string Header();
    std::string Row() const;
};

/// Measures a recording with left in x and right in y, at `SampleRate`.
SoundFigures Measure(std::span<const Vec2> frames);

/// The clip as a centred source plays it: each ear gets half of the power.
std::vector<Vec2> Centred(const AudioClip& clip);

Result<> SaveWav(const std::filesystem::path& path, std::span<const Vec2> frames);

}  // namespace Engine
