#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Engine {
class PostEffect;
}

namespace Kestrum::Morvask2::GameCore {

/// Fades a match scene's night vision in and out.
class NightVisionManager final : public Component {
public:
    Ref<PostEffect> volume;

    void SetNightVisionIsOn(bool value);

private:
    bool nightVisionIsOn = false;
};

/// Switches the fog off while the thermal camera on its entity is active.
class ThermalCameraAdjust final : public Component {
public:
    void OnEnable() override;
    void OnDisable() override;

private:
    bool originalFogState = true;
};

}  // namespace Kestrum::Morvask2::GameCore
