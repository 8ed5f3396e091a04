#include "game/match/ordnance/explosion.h"

#include <algorithm>

#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/base/framework/game_layers.h"
#include "game/match/combat/damage.h"
#include "game/match/enemies/enemy_behaviour.h"
#include "game/match/soldier/behaviour_helper.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2 {
namespace {

using GameManagement::GameController;
using GameValues::SandboxEnemyDamageReason;

/// m back along the flight from which soldiers are looked for, so that the look does not start in what was struck.
constexpr float SightSetBack = 0.5f;

/// The damage of one blast to each victim, in the order in which they were found.
class Tally {
public:
    struct Entry {
        Ref<Online::NetworkView> victim;
        float damage = 0;
    };

    void Add(const Ref<Online::NetworkView>& victim, float damage) {
        const auto entry = std::ranges::find(entries, victim, &Entry::victim);
        (entry == entries.end() ? entries.emplace_back(victim) : *entry).damage += damage;
    }

    std::vector<Entry> entries;
};

SandboxEnemyDamageReason KillReason(ExplosionReason reason) {
    switch (reason) {
        case ExplosionReason::Tank: return SandboxEnemyDamageReason::TankWeapon;
        case ExplosionReason::Helicopter: return SandboxEnemyDamageReason::HelicopterWeapon;
        default: return SandboxEnemyDamageReason::Gun;
    }
}

}  // namespace

void Explosion::InitExplosion(const Shooter& shooter) {
    if (Online::Relay().IsMaster()) {
        DoCollisionDamage(shooter);
    }
    DoCameraShake();
    DoExplisionEffect();
    GetEntity().DestroyAfter(DisappearIn / 2);
}

void Explosion::DoExplisionEffect() const {
    Instantiate(explosionEffect, GetEntity().Position(), GetEntity().Rotation());
    Instantiate(soundEffect, GetEntity().Position(), GetEntity().Rotation());
}

float Explosion::Radius() const {
    return GameValues::GetExplosionRadius(explosionType);
}

float Explosion::FallOff(float atCentre, float distance) const {
    return distance > Radius() ? 0 : std::max(atCentre * (1 - distance / Radius()), 1.0f);
}

float Explosion::GetDamageValueByDistance(float distance) const {
    return FallOff(GameValues::GetExplosionDamage(explosionType), distance);
}

float Explosion::GetCameraShakeValueByDistance(float distance) const {
    return FallOff(GameValues::GetExplosionShakeRatio(explosionType), distance);
}

bool Explosion::ExplosionCanHitTarget(const Collider& target) const {
    const Vec3 origin = GetEntity().Position() - GetEntity().Forward() * SightSetBack;
    const std::optional<RaycastHit> hit =
        Physics::Raycast({origin, target.GetEntity().Position() - origin}, Radius(), {.layers = detectPlayerLayers});
    return hit && hit->collider.Get() == &target;
}

/// Each hit zone within the radius adds its share. A soldier's counts only in plain view; an enemy's through walls too.
void Explosion::DoCollisionDamage(const Shooter& shooter) const {
    const Ref<GameController> game = GameController::Instance();
    const bool hurtsSoldiers = !ownerPlayer || (game && game->friendlyFire);
    const Vec3 centre = GetEntity().Position();
    const auto damageAt = [&](const Entity& place) {
        return GetDamageValueByDistance(glm::distance(centre, place.Position()));
    };

    Tally soldiers;
    Tally enemies;
    for (const Ref<Collider>& collider : Physics::OverlapSphere(centre, Radius(), {.layers = detectLayers})) {
        Entity& zone = collider->GetEntity();
        if (hurtsSoldiers && zone.Layer() == GameLayers::PLAYER_BOUNDS) {
            const Ref<Player::BehaviourHelper> helper = zone.Get<Player::BehaviourHelper>();
            if (helper && helper->playerBehaviour && ExplosionCanHitTarget(*collider)) {
                const Player::PlayerBehaviour& soldier = *helper->playerBehaviour;
                soldiers.Add(soldier.onlinePlayer.pw, soldier.WoundFrom(damageAt(*soldier.playerObject), zone).damage);
            }
        } else if (ownerPlayer && zone.Root().Layer() == GameLayers::ENEMY) {
            if (const Ref<Enemy::EnemyBehaviour> enemy = zone.Root().Get<Enemy::EnemyBehaviour>()) {
                enemies.Add(enemy->view, Damage::CalculateEnemyDamage(damageAt(zone), zone.Name()));
            }
        }
    }

    for (const auto& [soldier, damage] : soldiers.entries) {
        soldier->Call("TakeExplosionDamage", Online::Target::AllViaServer, damage);
    }
    const auto reason = static_cast<std::uint8_t>(KillReason(shooter.explosionReason));
    for (const auto& [enemy, damage] : enemies.entries) {
        enemy->Call("ExplosionDamage", Online::Target::AllViaServer, reason, damage, shooter.ownerId, shooter.wepId);
    }
}

void Explosion::DoCameraShake() const {
    const Ref<GameController> game = GameController::Instance();
    if (const Ref<Player::PlayerBehaviour> soldier = game ? game->LocalPlayerBehaviour() : nullptr) {
        const float distance = glm::distance(GetEntity().Position(), soldier->playerObject->Position());
        soldier->PlayerCameraShake(GetCameraShakeValueByDistance(distance));
    }
}

}  // namespace Kestrum::Morvask2
