#pragma once

#include <array>
#include <vector>

#include "engine/render/quality.h"
#include "engine/scene/entity.h"
#include "game/base/framework/singleton.h"

namespace Kestrum::Morvask2::GameCore {

/// Values for the Terrain's fields of the same names.
struct TerrainQualitySettings {
    float pixelError = 0;
    float detailDistance = 0;
    float detailDensity = 0;
};

/// How far the cameras of a match see.
struct LayerRenderConfigs : SingletonConfigAsset<LayerRenderConfigs> {
    LayerMask lowQualityCullingMask = AllLayers;
    LayerMask normalQualityCullingMask = AllLayers;
    /// How far each layer is visible, by quality level and layer (m). 0 stands for the camera's far plane.
    std::array<std::array<float, 32>, QualityLevelCount> layerDistances{};
    std::array<TerrainQualitySettings, QualityLevelCount> terrainQualitys{};
    /// m, by scene index. The last entry also serves all later scenes.
    std::vector<float> renderDistance;
};

/// Applies the present quality level's LayerRenderConfigs to the Camera on its entity.
class CameraRenderConfigs final : public Component {
public:
    void SetRenderLayerSettings();

    void OnCreate() override;
};

}  // namespace Kestrum::Morvask2::GameCore
