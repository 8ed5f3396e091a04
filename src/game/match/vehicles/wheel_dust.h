#pragma once

#include "engine/scene/component.h"
#include "game/match/vehicles/ground_dust.h"

namespace Engine {
class ParticleSystem;
class Wheel;
}  // namespace Engine

namespace Kestrum::Morvask2::Vehicle {

class LandDrive;

/// The dust and the spray that a rear wheel, or one track, throws up while its vehicle goes ahead. Dust comes from
/// soft, dry ground and has its colour, and spray comes from wet ground. Both are computed from the drive, so that
/// every copy agrees.
class WheelDust final : public Component {
public:
    Ref<LandDrive> drive;
    Ref<Wheel> wheel;
    float force = 1;  ///< How much is thrown up: 1 by a car's wheel, more by a track.
    // Both are on children of this entity. It ignores the vehicle's pose, and this component moves it to the wheel. At
    // first they emit nothing.
    Ref<ParticleSystem> offroadDustEmitter;
    Ref<ParticleSystem> sprayEmitter;

    void OnStart() override;
    void OnLateUpdate() override;

private:
    void Stir();

    GroundWater water;
    float aloft = 0;  ///< s
    // Particles for each metre: `dust` and `spray` are the wanted numbers, and the other two ease towards them.
    float dust = 0;
    float spray = 0;
    float m_offroadDustRatio = 0;
    float sprayRatio = 0;
};

}  // namespace Kestrum::Morvask2::Vehicle
