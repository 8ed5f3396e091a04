/*
 * Works out how much dust the ground gives off at a point, in which colour, and how wet it is
 * there. GroundDust::At reads the terrain's layer under the point, and Tint then passes the result
 * on to particles. GroundWater is found once and can then be asked about many points.
 */
#include "game/match/vehicles/ground_dust.h"

#include <algorithm>
#include <array>

#include "engine/physics/physics.h"
#include "engine/render/particles.h"
#include "engine/render/sky.h"
#include "engine/render/stock_textures.h"
#include "engine/render/terrain.h"
#include "engine/render/texture.h"
#include "engine/scene/scene.h"
#include "game/match/vehicles/vehicle_drive.h"
#include "game/match/world/water_surface.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

using Layer = Engine::GroundKind;

constexpr float UnknownDustiness = 0.7f;

// Layers are told apart by the name of their texture, so a renamed texture falls back to
// UnknownDustiness.
bool IsOf(Layer kind, const TerrainLayer& layer) {
    return layer.texture->Name() == NameOf(kind);
}

/// How much dust a terrain's layer gives off, 0..1.
float DustinessOf(const TerrainLayer& layer) {
    constexpr std::array Yields{std::pair(Layer::Sand, 1.0f), std::pair(Layer::Soil, 1.0f),
                                std::pair(Layer::Gravel, 0.7f), std::pair(Layer::Rock, 0.5f),
                                std::pair(Layer::Grass, 0.35f)};
    for (const auto& [kind, yield] : Yields) {
        if (IsOf(kind, layer)) {
            return yield;
        }
    }
    return UnknownDustiness;
}

/// Dust is paler than the ground, because light passes through it.
constexpr Color Airy = Color::Hex(0xF6D9A6);
// The dust keeps 60 % of the ground's own colour.
constexpr float AiryShare = 0.4f;

}  // namespace

GroundDust GroundDust::At(const Collider& ground, Vec3 point) {
    // Other ground gives the default result, whose amount is 0.
    if (GroundOf(ground) != GroundKind::Offroad) {
        return {};
    }
    const Ref<Terrain> terrain = ground.GetEntity().Get<Terrain>();
    if (!terrain) {
        // Offroad ground without a terrain has no layers to read, so it gets a middling amount and
        // the plain pale colour.
        return {UnknownDustiness, Airy};
    }
    const auto& layers = terrain->Data().layers;
    const TerrainLayer& layer = terrain->LayerAt(point);
    // Dust from grass has the colour of the bare earth below it.
    const auto isGrass = [](const TerrainLayer& each) { return IsOf(Layer::Grass, each); };
    const auto bare = std::ranges::find_if_not(layers, isGrass);
    // Only the colour is swapped; the amount stays that of grass, 0.35. If all layers are grass,
    // the grass lends its own colour.
    const TerrainLayer& earth = isGrass(layer) && bare != layers.end() ? *bare : layer;
    return {DustinessOf(layer), Lerp(earth.texture->Sample({0.5f, 0.5f}), Airy, AiryShare)};
}

void GroundDust::Tint(ParticleSettings& dust, float force) const {
    // Grass at a force of 0.5 gives an opacity of 0.175.
    dust.color = color.WithAlpha(amount * force);
    dust.otherColor = dust.color.Shaded(0.92f);
}

GroundWater GroundWater::Find() {
    return {FindComponent<Sky>(), FindComponent<World::WaterSurface>()};
}

float GroundWater::At(Vec3 point) const {
    const bool isCovered = surface && surface->DepthOf(point) > 0;
    // Standing water counts before rain. Either reference may be empty, and with neither the
    // ground is dry.
    return isCovered ? 1 : sky ? sky->wetness : 0;
}

}  // namespace Kestrum::Morvask2::Vehicle
