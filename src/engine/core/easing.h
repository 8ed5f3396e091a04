#pragma once

#include <cmath>

namespace Engine {

/// Returns the factor for a Lerp or Slerp that runs every frame, so that its speed does not depend on the frame rate. A
/// `rate` of -30 ln(1 - f) per second equals a fixed factor of f at 30 frames a second.
inline float ShareCovered(float rate, float seconds) {
    return 1 - std::exp(-rate * seconds);
}

}  // namespace Engine
