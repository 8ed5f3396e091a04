#include "game/match/enemies/enemy_weapon.h"

#include "engine/physics/physics.h"
#include "engine/render/particles.h"
#include "engine/scene/scene.h"
#include "rules/game_values.h"

namespace Kestrum::Morvask2::Enemy {

float EnemyWeapon::Damage() const {
    return GameValues::GetBulletDamage(weaponAbilities.bullet);
}

void EnemyWeapon::PlayShot() {
    MuzzleFlash->Play();
    DoFireSound();
}

void EnemyWeapon::DoFireSound() {
    const Vec3 position = GetEntity().Position();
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
