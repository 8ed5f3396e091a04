#pragma once

#include <array>
#include <vector>

#include "engine/render/quality.h"
#include "engine/scene/entity.h"
#include "game/base/framework/singleton.h"

namespace Kestrum::Morvask2::GameCore {

/// The values of the Terrain's fields of these names.
struct TerrainQualitySettings {
    float pixelError = 0;
    float detailDistance = 0;
    float detailDensity = 0;
};

/// How far the cameras of a match see.
struct LayerRenderConfigs : SingletonConfigAsset<LayerRenderConfigs> {
    LayerMask lowQualityCullingMask = AllLayers;
    LayerMask normalQualityCullingMask = AllLayers;
    /// m, by quality level and layer; 0 is the far plane
    std::array<std::array<float, 32>, QualityLevelCount> layerDistances{};
    std::array<TerrainQualitySettings, QualityLevelCount> terrainQualitys{};
    /// m, by scene index. The last serves all later scenes too.
    std::vector<float> renderDistance;
};

/// Keeps the Camera on its entity at those settings.
class CameraRenderConfigs final : public Component {
public:
    void SetRenderLayerSettings();

    void OnCreate() override;
};

}  // namespace Kestrum::Morvask2::GameCore
