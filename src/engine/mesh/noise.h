#pragma once

#include <cstdint>

#include "engine/core/math.h"

/// Repeatable noise for shapes, textures and land. The same arguments give the same value on every machine.
namespace Engine {

/// Returns a pseudo-random value in 0..1 that depends only on the arguments.
float HashToUnit(int x, int y, int z, std::uint32_t seed = 0);

/// Smooth bumps about one unit across, in -1..1.
float Noise(Vec2 position, std::uint32_t seed = 0);
float Noise(Vec3 position, std::uint32_t seed = 0);

/// Layers of noise, each twice as fine and half as strong as the one before, in -1..1.
float FractalNoise(Vec2 position, int layers, std::uint32_t seed = 0);

/// Fractal noise that repeats seamlessly over the unit square, with `bumps` across and down in its first layer.
float TilingNoise(Vec2 uv, glm::ivec2 bumps, int layers = 1, std::uint32_t seed = 0);

}  // namespace Engine
