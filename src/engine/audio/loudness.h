/// How loud a sound seems, in LUFS after ITU-R BS.1770. Silence is -Infinity.
#pragma once

#include <span>
#include <vector>

namespace Engine {

/// One ear's power in each tenth of a second, weighted as ears do. What lies below `lowest` Hz is left out, as by a
/// small speaker.
std::vector<double> WeightedPower(std::span<const float> samples, float lowest = 0);

/// Of both ears' power together, or of one.
float LoudnessOf(double power);
/// Over the loudest 0.4 s.
float LoudestOf(std::span<const double> power);

}  // namespace Engine
