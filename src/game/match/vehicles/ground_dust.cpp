#include "game/match/vehicles/ground_dust.h"

#include <algorithm>
#include <array>

#include "engine/physics/physics.h"
#include "engine/render/particles.h"
#include "engine/render/sky.h"
#include "engine/render/terrain.h"
#include "engine/render/texture.h"
#include "engine/scene/scene.h"
#include "game/match/vehicles/vehicle_drive.h"
#include "game/match/world/water_surface.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

constexpr std::string_view Grass = "Grass";

struct Yield {
    std::string_view ground;
    float amount;
};

constexpr std::array<Yield, 5> Yields{{{"Sand", 1}, {"Soil", 1}, {"Gravel", 0.7f}, {"Rock", 0.5f}, {Grass, 0.35f}}};

/// Paler than the ground, as light passes through it.
constexpr Color Airy = Color::Hex(0xF6D9A6);
constexpr float AiryShare = 0.4f;

}  // namespace

GroundDust GroundDust::At(const Collider& ground, Vec3 point) {
    constexpr float Unknown = 0.7f;
    if (GroundOf(ground) != GroundKind::Offroad) {
        return {};
    }
    const Ref<Terrain> terrain = ground.GetEntity().Get<Terrain>();
    const TextureRef texture = terrain ? terrain->Data().layers.at(terrain->LayerAt(point)).texture : nullptr;
    if (!texture) {
        return {Unknown, Airy};
    }
    const auto yield = std::ranges::find(Yields, std::string_view(texture->Name()), &Yield::ground);
    // What rises from grass is the earth between its blades.
    const auto& layers = terrain->Data().layers;
    const auto bare = std::ranges::find_if(
        layers, [](const TerrainLayer& layer) { return layer.texture && layer.texture->Name() != Grass; });
    const TextureRef& earth = texture->Name() == Grass && bare != layers.end() ? bare->texture : texture;
    return {yield != Yields.end() ? yield->amount : Unknown, Lerp(earth->Sample({0.5f, 0.5f}), Airy, AiryShare)};
}

void GroundDust::Tint(ParticleSettings& dust, float force) const {
    dust.color = color.WithAlpha(amount * force);
    dust.otherColor = dust.color.Shaded(0.92f);
}

GroundWater GroundWater::Find() {
    return {FindComponent<Sky>(), FindComponent<World::WaterSurface>()};
}

float GroundWater::At(Vec3 point) const {
    const bool isCovered = surface && surface->DepthOf(point) > 0;
    return isCovered ? 1 : sky ? sky->wetness : 0;
}

}  // namespace Kestrum::Morvask2::Vehicle
