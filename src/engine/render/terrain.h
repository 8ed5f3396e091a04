#pragma once

#include <array>
#include <memory>
#include <mutex>

#include "engine/mesh/height_grid.h"
#include "engine/render/resources.h"
#include "engine/render/stock_textures.h"
#include "engine/render/visual.h"

namespace Engine {

class TerrainChunks;
class TerrainGrass;

/// One kind of ground.
struct TerrainLayer {
    TextureRef texture;  ///< Gives its mean colour and its pattern of light and dark; see GroundTexture.
    float grass = 0;     ///< Tufts per square metre: 3 is a meadow, 0.6 a dry steppe.
    Color grassTips = Color::Hex(0xA9B062);  ///< The roots take the colour of the ground.
    float grassHeight = 0.4f;                ///< m
    bool hasEars = false;                    ///< The grass is corn, on stalks.
};

/// What is kept of the pictures of a ground's layers.
struct LayerPatterns {
    std::array<Color, 4> means;
    TextureRef brightness;  ///< Around one half, with one layer in each channel.
    std::once_flag isPacked;
};

/// Everything that a terrain is drawn from. It is immutable, and may be built on a worker thread and shared.
struct TerrainData {
    std::shared_ptr<const HeightGrid> heights;  ///< A collider's HeightField will do.
    /// The weights of the four layers in red, green, blue and alpha. Its first row lies at z = 0. One pixel for each
    /// metre gives crisp roads. It should not repeat.
    TextureRef mask;
    std::array<TerrainLayer, 4> layers;  ///< The fourth is stone: where it is steep it breaks into beds of rock.
    /// Optional, laid out like the mask and read at each vertex: mid grey changes nothing, darker and lighter colours
    /// shade the ground. For fields, hollows, and the dark under woods and around houses.
    TextureRef tint;
    float patternSize = 6;  ///< distance after which the layers' textures repeat (m)
    bool isChart = false;   ///< The terrain is drawn as a map, from straight above.
    /// The steepest ground that people can stand on, as rise over run. Up to this slope, the drawn ground must match
    /// the real one. Only steeper cells are split along the diagonal that follows a crease.
    float steepestWalked = 1.2f;
    std::shared_ptr<LayerPatterns> patterns = std::make_shared<LayerPatterns>();  ///< Read them through Patterns.

    /// Packed at the first call, on any thread, for all copies of this data. The layers' pictures are then freed.
    const LayerPatterns& Patterns() const;
};

/// Draws ground in chunks that get coarser with distance, and grass near the camera. Its entity stands at the grid's
/// first sample, neither turned nor scaled. It receives shadows and casts none.
class Terrain final : public Visual {
public:
    explicit Terrain(std::shared_ptr<const TerrainData> data);
    ~Terrain() override;

    const TerrainData& Data() const { return *data; }
    /// Holds the mask as MaterialProperty::Mask and the layers' textures as MaterialProperty::LayerMap.
    const MaterialRef& GetMaterial() const { return material; }

    // In the world.
    float HeightAt(Vec3 point) const;
    /// Returns the layer of the greatest weight; of equals, the first.
    const TerrainLayer& LayerAt(Vec3 point) const;
    /// Returns how far the terrain is drawn above the true ground at a point, in the view whose queue is being filled.
    /// Below 0 where coarse triangles cut a crest off.
    float LiftAt(Vec3 point) const;

    void AddOccluders(RenderQueue& queue) override;
    void Submit(RenderQueue& queue) override;

    float pixelError = 6;       ///< Largest error of a coarse chunk, in pixels of a view that is 720 pixels high.
    float detailDistance = 36;  ///< distance at which the grass ends (m)
    float detailDensity = 1;    ///< Times the layers' tufts.
    bool isOccluder = true;     ///< Hills hide what is behind them.

private:
    void MakeParts();

    std::shared_ptr<const TerrainData> data;
    MaterialRef material;
    std::shared_ptr<TerrainChunks> chunks;
    std::unique_ptr<TerrainGrass> grass;
};

}  // namespace Engine
