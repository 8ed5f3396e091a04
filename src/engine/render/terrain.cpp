/*
 * Reduces the pictures of a ground's layers to mean colours and one packed brightness texture,
 * reads tints and layer weights, and runs the terrain visual itself. A terrain's constructor only
 * sets up a material; chunks and grass are made when AddOccluders or Submit first runs. Terrains
 * that use the same data object share one set of chunks, which lives as long as something holds
 * it.
 */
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
    // An image without pixels gives black instead of a division by zero.
    const Vec3 mean = sum / static_cast<double>(std::max<std::size_t>(image.pixels.size(), 1));
    return {mean.r, mean.g, mean.b};
}

/// Puts the brightness of all four layers into one texture, so that the shader needs one lookup.
void Pack(const std::array<TerrainLayer, 4>& layers, LayerPatterns& patterns) {
    constexpr int Size = 384;
    constexpr std::array Channels{&Color32::r, &Color32::g, &Color32::b, &Color32::a};
    constexpr std::uint8_t Even = 128;
    Image packed(Size, Size, {Even, Even, Even, Even});
    for (std::size_t layer = 0; layer < layers.size(); ++layer) {
        Color& mean = patterns.means[layer];
        mean = NeutralTint;
        if (!layers[layer].texture) {
            continue;
        }
        const std::shared_ptr<const Image> image = layers[layer].texture->HoldPixels();
        mean = MeanColor(*image);
        const float scale = 1 / std::max(mean.r + mean.g + mean.b, 1e-3f);
        for (int y = 0; y < Size; ++y) {
            for (int x = 0; x < Size; ++x) {
                const Color32 pixel = image->At(x * image->width / Size, y * image->height / Size);
                // Brightness relative to the layer's mean: a pixel as bright as the mean gives 255
                // - 127.5, stored as 128 like Even. Half the mean gives 0 and one and a half times
                // the mean 255; anything beyond is clamped.
                const float pattern = static_cast<float>(pixel.r + pixel.g + pixel.b) * scale - 0.5f * 255;
                packed.At(x, y).*Channels[layer] = static_cast<std::uint8_t>(std::clamp(pattern + 0.5f, 0.0f, 255.0f));
            }
        }
        layers[layer].texture->ReleasePixels();
    }
    patterns.brightness = Texture::FromImage("Ground patterns", std::move(packed));
}

constexpr Vec4 FirstLayerAlone(1, 0, 0, 0);

}  // namespace

const LayerPatterns& TerrainData::Patterns() const {
    // Copies of the data share the flag and the result, so a copy whose layers are changed needs
    // LayerPatterns of its own.
    std::call_once(patterns->isPacked, [this] { Pack(layers, *patterns); });
    return *patterns;
}

GroundColors::GroundColors(const TerrainData& data)
    : tint(data.tint ? data.tint->HoldPixels() : nullptr), mask(data.mask ? data.mask->HoldPixels() : nullptr) {}

Color GroundColors::TintAt(Vec2 uv) const {
    return tint ? tint->Sample(uv).WithAlpha(1) : NeutralTint;
}

Vec4 GroundColors::WeightsAt(Vec2 uv) const {
    Vec4 weights = mask ? Channels(mask->Sample(uv)) : FirstLayerAlone;
    // Squaring twice gives fourth powers, which narrow the blend: 0.6 and 0.4 end as about 0.84
    // and 0.16.
    weights *= weights;
    weights *= weights;
    return weights / std::max(glm::dot(weights, Vec4(1)), 1e-6f);
}

Terrain::Terrain(std::shared_ptr<const TerrainData> terrainData) : data(std::move(terrainData)) {
    constexpr float Faceting = 0.4f;    // how much the triangles of slopes show; on a map they would look like stairs
    constexpr float ChartScale = 3.5f;  // On a map, beds of rock of their usual size would look like scales.
    Material ground("Terrain", Shading::Terrain);
    // Without a mask, one red pixel gives the first layer alone, as FirstLayerAlone does for
    // lookups on the CPU.
    ground.SetTexture(MaterialProperty::Mask,
                      data->mask ? data->mask : Texture::FromImage("Mask", Image(1, 1, {255, 0, 0, 0})));
    ground.SetFloat(MaterialProperty::GrainSize, data->patternSize * (data->isChart ? ChartScale : 1))
        .SetFloat(MaterialProperty::Faceting, data->isChart ? 0 : Faceting);
    for (std::size_t layer = 0; layer < data->layers.size(); ++layer) {
        ground.SetTexture(MaterialProperty::LayerMap[layer], data->layers[layer].texture);
    }
    // TerrainChunks adds the patterns and mean colours to its own copy, so no picture is packed
    // here.
    material = ground.Share();
}

// Defined here because the unique_ptr needs the complete TerrainGrass to delete it.
Terrain::~Terrain() = default;

// The first caller's material serves all later ones with the same data.
std::shared_ptr<TerrainChunks> TerrainStore::ChunksOf(const TerrainData& data, const Material& source) {
    std::weak_ptr<TerrainChunks>& kept = chunks[&data];
    std::shared_ptr<TerrainChunks> shared = kept.lock();
    if (!shared) {
        // This also erases the expired entry behind `kept`, so that reference must not be used
        // afterwards.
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
    // Raw weights will do, because the powers in WeightsAt keep their order.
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

// AddOccluders must have run before, as it makes the chunks and notes their steps.
float Terrain::LiftAt(Vec3 point) const {
    return chunks->LiftAt(XZ(point - GetEntity().Position()));
}

void Terrain::AddOccluders(RenderQueue& queue) {
    MakeParts();
    const TerrainPlacement placement{queue, GetEntity().WorldMatrix(), GetEntity().Layer()};
    // Steps are noted even if the terrain hides nothing.
    chunks->NoteSteps(placement, pixelError);
    queue.ground = this;
    if (isOccluder) {
        chunks->AddOccluders(placement);
    }
}

void Terrain::Submit(RenderQueue& queue) {
    MakeParts();
    const TerrainPlacement placement{queue, GetEntity().WorldMatrix(), GetEntity().Layer()};
    chunks->Submit(placement, pixelError);
    grass->Submit(placement, detailDistance, detailDensity);
}

}  // namespace Engine
