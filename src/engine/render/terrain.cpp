#include "engine/render/terrain.h"

#include "engine/render/material.h"
#include "engine/render/terrain_parts.h"
#include "engine/render/texture.h"
#include "engine/scene/app.h"
#include "engine/scene/entity.h"

namespace Engine {
namespace {

constexpr Color NeutralTint{0.5f, 0.5f, 0.5f};

Color MeanColor(const Image& image) {
    glm::dvec3 sum(0);
    for (const Color32 pixel : image.pixels) {
        sum += Vec3(Channels(pixel.ToColor()));
    }
    const Vec3 mean = sum / static_cast<double>(std::max<std::size_t>(image.pixels.size(), 1));
    return {mean.r, mean.g, mean.b};
}

constexpr Vec4 FirstLayerAlone(1, 0, 0, 0);

}  // namespace

GroundColors::GroundColors(const TerrainData& data)
    : tint(data.tint ? data.tint->HoldPixels() : nullptr), mask(data.mask ? data.mask->HoldPixels() : nullptr) {
    for (std::size_t layer = 0; layer < means.size(); ++layer) {
        means[layer] = data.layers[layer].texture ? MeanColor(data.layers[layer].texture->Pixels()) : NeutralTint;
    }
}

Color GroundColors::TintAt(Vec2 uv) const {
    return tint ? tint->Sample(uv).WithAlpha(1) : NeutralTint;
}

Vec4 GroundColors::WeightsAt(Vec2 uv) const {
    Vec4 weights = mask ? Channels(mask->Sample(uv)) : FirstLayerAlone;
    weights *= weights;
    weights *= weights;
    return weights / std::max(glm::dot(weights, Vec4(1)), 1e-6f);
}

Terrain::Terrain(std::shared_ptr<const TerrainData> terrainData) : data(std::move(terrainData)) {
    Material ground("Terrain", Shading::Terrain);
    ground.SetTexture(MaterialProperty::Mask,
                      data->mask ? data->mask : Texture::FromImage("Mask", Image(1, 1, {255, 0, 0, 0})));
    ground.SetFloat(MaterialProperty::GrainSize, data->patternSize)
        .SetFloat(MaterialProperty::Faceting, data->faceting);
    for (std::size_t layer = 0; layer < data->layers.size(); ++layer) {
        ground.SetTexture(MaterialProperty::LayerMap[layer], data->layers[layer].texture);
    }
    material = ground.Share();
}

Terrain::~Terrain() = default;

std::shared_ptr<TerrainChunks> TerrainStore::ChunksOf(const TerrainData& data, const Material& source) {
    std::weak_ptr<TerrainChunks>& kept = chunks[&data];
    std::shared_ptr<TerrainChunks> shared = kept.lock();
    if (!shared) {
        std::erase_if(chunks, [](const auto& entry) { return entry.second.expired(); });
        shared = std::make_shared<TerrainChunks>(data, source);
        chunks[&data] = shared;
    }
    return shared;
}

float Terrain::HeightAt(Vec3 point) const {
    const Vec3 origin = GetEntity().Position();
    return origin.y + data->heights->HeightAt(point.x - origin.x, point.z - origin.z);
}

const TerrainLayer& Terrain::LayerAt(Vec3 point) const {
    const Vec2 uv = data->heights->UvAt(point - GetEntity().Position());
    const Vec4 weights = data->mask ? Channels(data->mask->Sample(uv)) : FirstLayerAlone;
    int strongest = 0;
    for (int layer = 1; layer < weights.length(); ++layer) {
        strongest = weights[layer] > weights[strongest] ? layer : strongest;
    }
    return data->layers[strongest];
}

void Terrain::MakeParts() {
    if (!chunks) {
        chunks = GetApp().Shared<TerrainStore>().ChunksOf(*data, *material);
        grass = std::make_unique<TerrainGrass>(*data);
    }
}

float Terrain::LiftAt(Vec3 point) const {
    return chunks->LiftAt(OnMap(point - GetEntity().Position()));
}

void Terrain::Obstruct(RenderQueue& queue) {
    MakeParts();
    const TerrainPlacement placement{queue, GetEntity().WorldMatrix(), GetEntity().Layer()};
    chunks->NoteSteps(placement, pixelError);
    queue.ground = this;
    if (isObstacle) {
        chunks->Obstruct(placement);
    }
}

void Terrain::Submit(RenderQueue& queue) {
    MakeParts();
    const TerrainPlacement placement{queue, GetEntity().WorldMatrix(), GetEntity().Layer()};
    chunks->Submit(placement, pixelError);
    grass->Submit(placement, detailDistance, detailDensity);
}

}  // namespace Engine
