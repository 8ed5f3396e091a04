#include "game/match/world/dazzled_eye.h"

#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/render/sky.h"
#include "engine/scene/app.h"
#include "game/base/framework/game_layers.h"

namespace Kestrum::Morvask2::World {

void DazzledEye::OnLateUpdate() {
    constexpr float HighestRoof = 9;  // m above the eye
    constexpr float SecondsToGetUsed = 0.4f;
    const Ref<Camera> camera = Camera::Active();
    if (!camera || !sky) {
        return;
    }
    const bool isUnderRoof = Physics::Raycast({camera->GetEntity().Position(), Axis::Up}, HighestRoof,
                                              {.layers = MaskOf(GameLayers::DEFAULT)})
                                 .has_value();
    const float step = Time::Delta() / SecondsToGetUsed;
    sky->dazzle = std::clamp(sky->dazzle + (isUnderRoof ? -step : step), 0.0f, 1.0f);
}

}  // namespace Kestrum::Morvask2::World
