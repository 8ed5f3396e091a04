#pragma once

#include "engine/scene/component.h"
#include "game/match/vehicles/ground_dust.h"

namespace Engine {
class ParticleSystem;
class Wheel;
}  // namespace Engine

namespace Kestrum::Morvask2::Vehicle {

class LandDrive;

/// What a rear wheel, or one track, throws up while its vehicle goes ahead: dust in the colour of the ground where that
/// is soft and dry, and spray where it is wet. It follows from the drive, so that every copy agrees.
class WheelDust final : public Component {
public:
    Ref<LandDrive> drive;
    Ref<Wheel> wheel;
    float force = 1;  ///< Of a car's wheel; a track churns up more.
    // On this entity, which ignores the pose of the vehicle. They lie idle at first.
    Ref<ParticleSystem> offroadDustEmitter;
    Ref<ParticleSystem> sprayEmitter;

    void OnStart() override;
    void OnLateUpdate() override;

private:
    void Stir();

    GroundWater water;
    float aloft = 0;  ///< s
    // Particles for each metre: as the ground gives them, and as they come.
    float dust = 0;
    float spray = 0;
    float m_offroadDustRatio = 0;
    float sprayRatio = 0;
};

}  // namespace Kestrum::Morvask2::Vehicle
