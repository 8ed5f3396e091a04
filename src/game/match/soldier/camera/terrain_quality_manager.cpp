/*
 * Copies the quality level's three detail values to the terrain, at creation and after each change
 * of quality.
 */
#include "game/match/soldier/camera/terrain_quality_manager.h"

#include "engine/render/renderer.h"
#include "engine/render/terrain.h"
#include "game/base/framework/events.h"
#include "game/match/soldier/camera/camera_render_configs.h"

namespace Kestrum::Morvask2::Options {

void TerrainQualityManager::OnCreate() {
    // The event reports only later changes, so the present level has to be applied here.
    UpdateQuality();
    Events::Get().ChangeMainQuaility.Add(this, &TerrainQualityManager::UpdateQuality);
}

void TerrainQualityManager::UpdateQuality() {
    const Ref<Terrain> terrain = GetEntity().Get<Terrain>();
    if (!terrain) {
        return;
    }
    // The index is not checked, so the quality index must stay below QualityLevelCount.
    const GameCore::TerrainQualitySettings& settings =
        GameCore::LayerRenderConfigs::Instance()->terrainQualitys[Shared<Renderer>().QualityIndex()];
    terrain->pixelError = settings.pixelError;
    terrain->detailDistance = settings.detailDistance;
    terrain->detailDensity = settings.detailDensity;
}

}  // namespace Kestrum::Morvask2::Options
