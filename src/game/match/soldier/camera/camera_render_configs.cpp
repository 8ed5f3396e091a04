/*
 * Copies the view distances and the layer mask from the shared configs to the camera, once at
 * creation and again after each change of quality.
 */
#include "game/match/soldier/camera/camera_render_configs.h"

#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene.h"
#include "game/base/framework/events.h"

namespace Kestrum::Morvask2::GameCore {

void CameraRenderConfigs::OnCreate() {
    SetRenderLayerSettings();
    Events::Get().ChangeMainQuaility.Add(this, &CameraRenderConfigs::SetRenderLayerSettings);
}

void CameraRenderConfigs::SetRenderLayerSettings() {
    const LayerRenderConfigs& configs = *LayerRenderConfigs::Instance();
    const int lastScene = static_cast<int>(configs.renderDistance.size()) - 1;
    const int quality = Shared<Renderer>().QualityIndex();
    Camera& camera = *GetEntity().Get<Camera>();
    // The list needs at least one entry, or the clamp's upper bound would be -1. With three
    // entries, scene 5 uses entry 2.
    camera.farPlane = configs.renderDistance.at(std::clamp(GetApp().GetScenes().ActiveIndex(), 0, lastScene));
    camera.cullDistances = configs.layerDistances.at(quality);
    camera.layerMask = quality == 0 ? configs.lowQualityCullingMask : configs.normalQualityCullingMask;
}

}  // namespace Kestrum::Morvask2::GameCore
