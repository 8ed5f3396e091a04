/*
 * Evaluates a curve by finding the two keys around a time and blending their values, either in a
 * straight line or as a cubic with slopes from SlopeAt.
 */
#include "engine/core/curve.h"

#include <algorithm>

#include "engine/core/math.h"

namespace Engine {

Curve Curve::Smooth(std::vector<Key> keys) {
    Curve curve(std::move(keys));
    curve.smooth = true;
    return curve;
}

float Curve::Evaluate(float time) const {
    if (keys.empty()) {
        return 0;
    }
    // Finds the first key later than `time`. Past the two checks below, from.time <= time <
    // to.time holds, so the segment never has zero length.
    const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
    if (next == keys.begin()) {
        return keys.front().value;
    }
    if (next == keys.end()) {
        return keys.back().value;
    }

    const std::size_t index = next - keys.begin();
    const Key& from = keys[index - 1];
    const Key& to = keys[index];
    const float share = InverseLerp(from.time, to.time, time);
    if (!smooth) {
        return Lerp(from.value, to.value, share);
    }
    const float rest = 1 - share;
    // SmoothStep alone is flat at both keys. This term adds the slopes, is 0 at both keys, and
    // completes a cubic Hermite curve. The slopes are per unit of time, hence the factor of the
    // segment's length.
    const float bend = share * rest * (rest * SlopeAt(index - 1) - share * SlopeAt(index)) * (to.time - from.time);
    return Lerp(from.value, to.value, SmoothStep(0, 1, share)) + bend;
}

/// The slope is 0 at the ends and at peaks. Elsewhere it is the harmonic mean of the slopes on both sides, which cannot
/// overshoot.
float Curve::SlopeAt(std::size_t index) const {
    if (index == 0 || index + 1 == keys.size()) {
        return 0;
    }
    const auto slope = [](const Key& from, const Key& to) {
        return to.time > from.time ? (to.value - from.value) / (to.time - from.time) : 0;
    };
    const float before = slope(keys[index - 1], keys[index]);
    const float after = slope(keys[index], keys[index + 1]);
    // Slopes of 1 and 3 give 2 * 3 / 4 = 1.5. The test for a positive product also keeps the
    // divisor from being 0.
    return before * after > 0 ? 2 * before * after / (before + after) : 0;
}

}  // namespace Engine
