#pragma once

#include "engine/audio/audio_source.h"
#include "game/match/enemies/enemy_setup.h"
#include "game/match/soldier/shot_report.h"

namespace Engine {
class ParticleSystem;
}

namespace Kestrum::Morvask2::Enemy {

/// One of the weapons that an enemy can hold. Its entity has a RigidBody and colliders, which are disabled until the
/// weapon is dropped.
class EnemyWeapon final : public Component {
public:
    /// The damage of one bullet.
    float Damage() const;
    /// Plays the flash and the sound of one shot that is aimed at `target`.
    void PlayShot(Vec3 target);
    /// Plays the flash alone. From afar it is larger if the local soldier is the target, so that he can find out who
    /// fires at him.
    void Flash(Vec3 target) const;
    /// Lets the weapon fall, pushed by a force that lasts for one physics step.
    void Drop(Vec3 force);

    EnemyAI::WeaponStats weaponAbilities;
    Ref<Entity> FirePoint;
    Ref<ParticleSystem> MuzzleFlash;
    float flashSize = 0.5f;  ///< m
    Ref<Entity> LeftHandIK;
    AudioSettings Fire3P;
    AudioSettings FireDistant;

private:
    void DoFireSound();

    ShotReport report;
};

}  // namespace Kestrum::Morvask2::Enemy
