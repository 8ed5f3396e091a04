/*
 * Gives an enemy's weapon its damage, its flash and sound for each shot, and its fall when
 * dropped.
 */
#include "game/match/enemies/enemy_weapon.h"

#include "engine/physics/physics.h"
#include "engine/render/particles.h"
#include "engine/scene/scene.h"
#include "rules/game_values.h"

namespace Kestrum::Morvask2::Enemy {

float EnemyWeapon::Damage() const {
    return GameValues::GetBulletDamage(weaponAbilities.bullet);
}

void EnemyWeapon::PlayShot(Vec3 target) {
    Flash(target);
    DoFireSound();
}

void EnemyWeapon::Flash(Vec3 target) const {
    constexpr float MostGain = 2.6f;
    constexpr float Reach = 1.8f;  // m, from a soldier's feet to the highest point at which enemies aim
    const float afar = InverseLerp(8, 30, glm::distance(target, FirePoint->Position()));
    // For a target near the local soldier, the gain is 1 at 8 m, 1.8 at 19 m and 2.6 at 30 m. It
    // multiplies `flashSize` afresh, so gains don't build up from shot to shot.
    MuzzleFlash->settings.size = flashSize * (IsNearLocalSoldier(target, Reach) ? Lerp(1, MostGain, afar) : 1);
    MuzzleFlash->Play();
}

void EnemyWeapon::DoFireSound() {
    const Vec3 position = GetEntity().Position();
    // Here nearness is judged from the weapon, not from the target as in Flash.
    report.Play(position, IsNearLocalSoldier(position) ? Fire3P : FireDistant);
}

void EnemyWeapon::Drop(Vec3 force) {
    GetEntity().ForEach<Collider>([](Collider& collider) { collider.SetEnabled(true); });
    RigidBody& body = *GetEntity().Get<RigidBody>();
    body.SetEnabled(true);
    body.SetKinematic(false);
    body.AddForce(force);
}

}  // namespace Kestrum::Morvask2::Enemy
