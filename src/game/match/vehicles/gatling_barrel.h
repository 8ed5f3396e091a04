#pragma once

#include "engine/audio/audio_source.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Vehicle {

/// Spins a gun's barrels while it fires. This is only seen and heard: the gun fires at its full rate at once.
class GatlingBarrel final : public Component {
public:
    Ref<AudioSource> rotateAudioSource;  ///< a loop

    /// Called for each shot. `fireRate` is in shots a second.
    void AddThrottle(float fireRate);

    void OnUpdate() override;

private:
    float currentSpinSpeed = 0;  ///< degrees/s
};

}  // namespace Kestrum::Morvask2::Vehicle
