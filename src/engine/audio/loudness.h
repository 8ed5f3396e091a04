/// How loud a sound seems, in LUFS after ITU-R BS.1770. Silence is -Infinity.
#pragma once

#include <span>
#include <vector>

namespace Engine {

/// Returns one ear's power in each tenth of a second, weighted by how well people hear each frequency. Leaves out what
/// lies below `lowest` Hz, as a small speaker does.
std::vector<double> WeightedPower(std::span<const float> samples, float lowest = 0);

/// Returns the loudness for a power, which for stereo sound is the sum of both ears.
float LoudnessOf(double power);
/// Returns the loudness of the loudest 0.4 s.
float LoudestOf(std::span<const double> power);

}  // namespace Engine
