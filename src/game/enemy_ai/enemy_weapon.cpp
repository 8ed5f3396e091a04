/*
 * Gives an enemy's weapon its damage, its shot effects and its fall when dropped. PlayShot flashes
 * for each shot, but DoFireSound limits the sound to one per frame.
 */
#include "game/enemy_ai/enemy_weapon.h"

#include "engine/physics/physics.h"
#include "engine/render/particles.h"
#include "engine/scene/scene.h"
#include "game/match/game_controller.h"
#include "game/player/player_behaviour.h"

namespace Kestrum::Morvask2::Enemy {
namespace {

constexpr float PitchSpread = 0.04f;

// Without a game or a local soldier the answer is false, so the distant sound is used.
bool IsNearLocalSoldier(Vec3 point) {
    const Ref<GameManagement::GameController> game = GameManagement::GameController::Instance();
    const Ref<Player::PlayerBehaviour> soldier = game ? game->LocalPlayerBehaviour() : nullptr;
    return soldier && glm::distance(soldier->playerObject->Position(), point) < GameValues::WEAPON_3P_DISTANCE;
}

}  // namespace

float EnemyWeapon::Damage() const {
    return GameValues::GetBulletDamage(weaponAbilities.bullet);
}

void EnemyWeapon::PlayShot() {
    MuzzleFlash->Play();
    DoFireSound();
}

/// Shots that the network has bunched into one frame sound once.
void EnemyWeapon::DoFireSound() {
    // The exchange stores this frame and returns the previous one, so a second shot in the same
    // frame finds them equal.
    if (std::exchange(lastSoundFrame, Time::Frame()) == Time::Frame()) {
        return;
    }
    const Vec3 position = GetEntity().Position();
    // A copy, so that the random pitch does not add up in the weapon's settings from shot to shot.
    AudioSettings report = IsNearLocalSoldier(position) ? Fire3P : FireDistant;
    report.pitch += Dice().Float(-PitchSpread, PitchSpread);
    PlayOneShotAt(position, report);
}

void EnemyWeapon::Drop(Vec3 force) {
    GetEntity().ForEach<Collider>([](Collider& collider) { collider.SetEnabled(true); });
    RigidBody& body = *GetEntity().Get<RigidBody>();
    body.SetEnabled(true);
    // Must come before the force, since a kinematic body does not react to forces.
    body.SetKinematic(false);
    body.AddForce(force);
}

}  // namespace Kestrum::Morvask2::Enemy
