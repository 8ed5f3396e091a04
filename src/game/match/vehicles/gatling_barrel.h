#pragma once

#include "engine/audio/audio_source.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Vehicle {

/// On a gun's barrels, which shots spin up. It is only seen and heard: the gun fires at its full rate at once.
class GatlingBarrel final : public Component {
public:
    Ref<AudioSource> rotateAudioSource;  ///< a loop

    /// For each shot, of so many in a second.
    void AddThrottle(float fireRate);

    void OnUpdate() override;

private:
    float currentSpinSpeed = 0;  ///< degrees in a second
};

}  // namespace Kestrum::Morvask2::Vehicle
