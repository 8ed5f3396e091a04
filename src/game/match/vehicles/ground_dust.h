#pragma once

#include "engine/core/color.h"
#include "engine/core/ref.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Collider;
class Sky;
struct ParticleSettings;
}  // namespace Engine

namespace Kestrum::Morvask2::World {
class WaterSurface;
}

namespace Kestrum::Morvask2::Vehicle {

/// What dry ground gives off when something stirs it.
struct GroundDust {
    float amount = 0;  ///< 0..1: none from hard ground, and most from sand.
    Color color;

    static GroundDust At(const Collider& ground, Vec3 point);

    /// Gives the next particles the dust's colour. `force` scales its opacity.
    void Tint(ParticleSettings& dust, float force = 1) const;
};

/// What keeps the dust down: the map's water, and rain.
struct GroundWater {
    Ref<Sky> sky;
    Ref<World::WaterSurface> surface;

    static GroundWater Find();

    static constexpr float Damp = 0.1f;  ///< From this wetness on, wheels throw up spray in place of dust.
    /// 0..1; 1 is standing water.
    float At(Vec3 point) const;
};

}  // namespace Kestrum::Morvask2::Vehicle
