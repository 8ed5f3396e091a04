#pragma once

#include <cmath>

namespace Engine {

/// The share of the way left that is covered in that time, for a Lerp or Slerp in each frame: the pace is the same at
/// any frame rate. `rate` is in 1/s: -30 ln(1 - s) covers the share s in each frame at 30 frames a second.
inline float ShareCovered(float rate, float seconds) {
    return 1 - std::exp(-rate * seconds);
}

}  // namespace Engine
