#pragma once

#include <cstdint>
#include <iterator>

#include "engine/core/math.h"

namespace Engine {

/// A seeded generator that gives the same numbers on every machine. Not for secrets.
class Random {
public:
    explicit Random(std::uint64_t seed = 1) : state(seed) {}

    std::uint64_t Bits();
    /// From `min` to `max` - 1; `min` if the range is empty.
    int Int(int min, int max);
    /// From `min` to `max`, both included.
    float Float(float min = 0, float max = 1);
    /// From 0 to just below 1.
    double Double();
    bool Chance(float probability);
    Vec2 InsideCircle();
    Vec3 InsideSphere();
    Vec3 Direction();

    /// One element of a range that is not empty.
    template <class Range>
    decltype(auto) Pick(Range&& range) {
        return *std::next(std::begin(range), Int(0, static_cast<int>(std::size(range))));
    }

private:
    std::uint64_t state;
};

}  // namespace Engine
