/*
 * Night vision fades by the weight of a post effect, and the thermal camera stores the sky's fog
 * state when enabled and puts it back when disabled.
 */
#include "game/match/soldier/camera/vision_modes.h"

#include "engine/render/light.h"
#include "engine/render/sky.h"
#include "engine/scene/scene.h"
#include "game/base/framework/singleton.h"

namespace Kestrum::Morvask2::GameCore {

namespace {

constexpr float FadeSeconds = 0.5f;

}  // namespace

void NightVisionManager::SetNightVisionIsOn(bool value) {
    if (std::exchange(nightVisionIsOn, value) != value) {
        // Otherwise two fades would write the weight at once. The new one starts at the present
        // weight, for example 0.4.
        KillTweens(*this);
        TweenValue(*this, volume->weight, value ? 1 : 0, FadeSeconds,
                   [this](float weight) { volume->weight = weight; });
    }
}

void ThermalCameraAdjust::OnEnable() {
    if (const Ref<Sky> sky = SceneInstance<Sky>()) {
        originalFogState = std::exchange(sky->fog, false);
    }
}

void ThermalCameraAdjust::OnDisable() {
    if (const Ref<Sky> sky = SceneInstance<Sky>()) {
        sky->fog = originalFogState;
    }
}

}  // namespace Kestrum::Morvask2::GameCore
