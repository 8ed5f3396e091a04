#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Light;
class ParticleSystem;
}  // namespace Engine

namespace Kestrum::Morvask2 {

/// Lights up the surroundings of a flash while its particles live, and then fades.
class FlashLight final : public Component {
public:
    void OnEnable() override;
    void OnLateUpdate() override;

    Ref<ParticleSystem> flash;
    Ref<Light> light;
    float intensity = 1;
    float fadeSeconds = 0.02f;
};

}  // namespace Kestrum::Morvask2
