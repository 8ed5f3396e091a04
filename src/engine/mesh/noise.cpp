/*
 * Builds repeatable noise from an integer hash of lattice cells, with no stored state. The plane
 * versions blend hashed slopes through PlaneNoise, while the version in space blends hashed
 * values. FractalNoise and TilingNoise hand their layers to SumOfLayers, which weights them and
 * brings the sum back into range.
 */
#include "engine/mesh/noise.h"

#include <algorithm>
#include <array>

namespace Engine {
namespace {

std::uint32_t Hash(int x, int y, int z, std::uint32_t seed) {
    // Unsigned arithmetic wraps by definition, so negative cells work too. Without the + 1, cell
    // (0, 0, 0) with seed 0 would hash to 0, as the steps below leave 0 unchanged.
    std::uint32_t hash = static_cast<std::uint32_t>(x) * 0x8DA6B343u + static_cast<std::uint32_t>(y) * 0xD8163841u +
                         static_cast<std::uint32_t>(z) * 0xCB1AB31Fu + (seed + 1) * 0x9E3779B9u;
    hash = (hash ^ (hash >> 16)) * 0x7FEB352Du;
    hash = (hash ^ (hash >> 15)) * 0x846CA68Bu;
    return hash ^ (hash >> 16);
}

template <typename Vector>
Vector Ease(Vector t) {
    // Runs from 0 to 1 with no slope at either end, so neighbouring cells meet without a crease;
    // 0.5 stays 0.5.
    return t * t * t * (t * (t * 6.0f - 15.0f) + 10.0f);
}

/// Gradient noise. Its lattice repeats after `period` cells, or never if that is zero.
float PlaneNoise(Vec2 position, glm::ivec2 period, std::uint32_t seed) {
    // The slopes are about 1.414 long. In the middle of a cell this allows values up to (1.3066 +
    // 0.5412) / 2 = 0.92, which fills most of the range.
    constexpr float Long = 1.3066f;
    constexpr float Short = 0.5412f;
    static constexpr std::array<std::array<float, 2>, 8> Slopes{{{Long, Short},
                                                                 {Short, Long},
                                                                 {-Short, Long},
                                                                 {-Long, Short},
                                                                 {-Long, -Short},
                                                                 {-Short, -Long},
                                                                 {Short, -Long},
                                                                 {Long, -Short}}};
    const Vec2 floor = glm::floor(position);
    const Vec2 inside = position - floor;
    const auto corner = [&](int x, int y) {
        glm::ivec2 cell = glm::ivec2(floor) + glm::ivec2(x, y);
        if (period.x > 0 && period.y > 0) {
            // The remainder of a negative number is negative, so the period is added once: with
            // period 4, cell -1 becomes 3.
            cell = (cell % period + period) % period;
        }
        const auto& slope = Slopes[Hash(cell.x, cell.y, 0, seed) % Slopes.size()];
        // Zero at the corner itself, so the noise is 0 at every lattice point.
        return glm::dot(Vec2(slope[0], slope[1]), inside - Vec2(x, y));
    };
    const Vec2 blend = Ease(inside);
    const float value =
        glm::mix(glm::mix(corner(0, 0), corner(1, 0), blend.x), glm::mix(corner(0, 1), corner(1, 1), blend.x), blend.y);
    return std::clamp(value, -1.0f, 1.0f);
}

template <typename Layer>
float SumOfLayers(int layers, const Layer& layerAt) {
    float sum = 0;
    float totalStrength = 0;
    for (int layer = 0; layer < std::max(layers, 1); ++layer) {
        // The shift limits the layers to 31.
        const int fineness = 1 << layer;
        const float strength = 1 / static_cast<float>(fineness);
        sum += strength * layerAt(fineness);
        totalStrength += strength;
    }
    // Three layers weigh 1 + 0.5 + 0.25 = 1.75; dividing by that keeps the result within the range
    // of a single layer.
    return sum / totalStrength;
}

// With a shared seed, every layer would repeat the same lattice at a smaller size around the
// origin.
std::uint32_t LayerSeed(std::uint32_t seed, int fineness) {
    return Hash(fineness, 0, 0, seed);
}

}  // namespace

float HashToUnit(int x, int y, int z, std::uint32_t seed) {
    constexpr int MantissaBits = 24;
    // A float holds 24 bits exactly, so nothing rounds up and the result stays below 1.
    return static_cast<float>(Hash(x, y, z, seed) >> (32 - MantissaBits)) / (1 << MantissaBits);
}

float Noise(Vec2 position, std::uint32_t seed) {
    return PlaneNoise(position, {0, 0}, seed);
}

float Noise(Vec3 position, std::uint32_t seed) {
    const Vec3 floor = glm::floor(position);
    const glm::ivec3 cell(floor);
    const Vec3 blend = Ease(position - floor);
    const auto row = [&](int y, int z) {
        return glm::mix(HashToUnit(cell.x, cell.y + y, cell.z + z, seed),
                        HashToUnit(cell.x + 1, cell.y + y, cell.z + z, seed), blend.x);
    };
    const float near = glm::mix(row(0, 0), row(1, 0), blend.y);
    const float far = glm::mix(row(0, 1), row(1, 1), blend.y);
    return 2 * glm::mix(near, far, blend.z) - 1;
}

float FractalNoise(Vec2 position, int layers, std::uint32_t seed) {
    return SumOfLayers(layers, [&](int fineness) {
        return Noise(position * static_cast<float>(fineness), LayerSeed(seed, fineness));
    });
}

float TilingNoise(Vec2 uv, glm::ivec2 bumps, int layers, std::uint32_t seed) {
    return SumOfLayers(layers, [&](int fineness) {
        // The period grows with the fineness, so each layer fits a whole number of cells into the
        // unit square: 4 bumps become 8 cells in the second layer.
        const glm::ivec2 period = bumps * fineness;
        return PlaneNoise(uv * Vec2(period), period, LayerSeed(seed, fineness));
    });
}

}  // namespace Engine
