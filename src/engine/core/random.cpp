/*
 * Derives its values from one 64-bit state that each draw advances, so results repeat only for the
 * same seed and the same order of calls.
 */
#include "engine/core/random.h"

namespace Engine {

// SplitMix64. The standard distributions are avoided because their output differs between libraries.
std::uint64_t Random::Bits() {
    state += 0x9E3779B97F4A7C15;
    std::uint64_t bits = state;
    bits = (bits ^ (bits >> 30)) * 0xBF58476D1CE4E5B9;
    bits = (bits ^ (bits >> 27)) * 0x94D049BB133111EB;
    return bits ^ (bits >> 31);
}

int Random::Int(int min, int max) {
    if (max <= min) {
        return min;
    }
    // Subtracts in 64 bits, because the span from the lowest to the highest int overflows an int.
    const auto range = static_cast<std::uint64_t>(std::int64_t{max} - min);
    return static_cast<int>(min + static_cast<std::int64_t>(Bits() % range));
}

float Random::Float(float min, float max) {
    // A float holds 24 bits exactly, and dividing by the largest such number makes 1, and so
    // `max`, reachable.
    constexpr float Largest = (1 << 24) - 1;
    return Lerp(min, max, static_cast<float>(Bits() >> 40) / Largest);
}

double Random::Double() {
    return static_cast<double>(Bits() >> 11) * 0x1p-53;
}

// Double stays below 1, so a probability of 1 always succeeds and 0 never does.
bool Random::Chance(float probability) {
    return Double() < probability;
}

// Redrawing points outside the circle keeps the spread even; about 79% of draws are accepted.
Vec2 Random::InsideCircle() {
    while (true) {
        const Vec2 point{Float(-1, 1), Float(-1, 1)};
        if (glm::dot(point, point) <= 1) {
            return point;
        }
    }
}

Vec3 Random::InsideSphere() {
    while (true) {
        const Vec3 point{Float(-1, 1), Float(-1, 1), Float(-1, 1)};
        if (SquaredLength(point) <= 1) {
            return point;
        }
    }
}

Vec3 Random::Direction() {
    const Vec3 direction = Normalized(InsideSphere());
    return direction == Vec3(0) ? Axis::Up : direction;
}

}  // namespace Engine
