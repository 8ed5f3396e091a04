#pragma once

#include "engine/audio/audio_source.h"
#include "game/match/enemies/enemy_setup.h"
#include "game/match/soldier/shot_report.h"

namespace Engine {
class ParticleSystem;
}

namespace Kestrum::Morvask2::Enemy {

/// One of the weapons that an enemy can hold. Its entity has a body and colliders, switched off while it is held.
class EnemyWeapon final : public Component {
public:
    /// Of one bullet.
    float Damage() const;
    /// The flash and the report of one shot at that point.
    void PlayShot(Vec3 target);
    /// From afar it is larger for the local soldier, if he is the target: by it he finds out who fires at him.
    void Flash(Vec3 target) const;
    /// Lets it fall, pushed by a force that lasts for one physics step.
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
