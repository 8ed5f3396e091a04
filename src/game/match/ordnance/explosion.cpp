/*
 * Carries out a blast in a single call to InitExplosion, which reads the owner, type and layers,
 * so these must be set before it. On the master, the blast finds its victims by their colliders
 * and hands itself to each of them, so that they can ask it about sight, distance and sides. The
 * damage collected in this way is dealt afterwards. Damage and camera shake share one fall-off.
 */
#include "game/match/ordnance/explosion.h"

#include <algorithm>

#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2 {
namespace {

using GameManagement::GameController;

/// The lines of sight to victims start this far back on the projectile's path (m). At the blast itself, they would
/// start inside what was struck.
constexpr float SightSetBack = 0.5f;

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

// With 100 at the centre and a radius of 10 m, a distance of 4 m gives 60, and 9.95 m gives 0.5,
// which is raised to 1. Exactly at the radius the result is still 1; beyond it, 0.
float Explosion::FallOff(float atCentre, float distance) const {
    return distance > Radius() ? 0 : std::max(atCentre * (1 - distance / Radius()), 1.0f);
}

float Explosion::GetDamageValueByDistance(float distance) const {
    return FallOff(GameValues::GetExplosionDamage(explosionType), distance);
}

float Explosion::GetCameraShakeValueByDistance(float distance) const {
    return FallOff(GameValues::GetExplosionShakeRatio(explosionType), distance);
}

// The first thing the ray meets must be this very collider, so scenery or another body in between
// shields the target. The entity has the projectile's rotation, which is why going back along
// Forward() follows its path.
bool Explosion::ExplosionCanHitTarget(const Collider& target) const {
    const Vec3 origin = GetEntity().Position() - GetEntity().Forward() * SightSetBack;
    const std::optional<RaycastHit> hit =
        Physics::Raycast({origin, target.GetEntity().Position() - origin}, Radius(), {.layers = detectPlayerLayers});
    return hit && hit->collider.Get() == &target;
}

// An enemy's blast hurts players whatever the friendly fire setting. Without a game controller, a
// player's blast spares them.
bool Explosion::HurtsPlayers() const {
    const Ref<GameController> game = GameController::Instance();
    return !ownerPlayer || (game && game->friendlyFire);
}

float Explosion::DamageAt(Vec3 point) const {
    return GetDamageValueByDistance(glm::distance(GetEntity().Position(), point));
}

/// Damages each victim once, however many of its colliders are within the radius.
void Explosion::DoCollisionDamage(const Shooter& shooter) const {
    struct Entry {
        Ref<Vulnerable> victim;
        float damage = 0;
    };
    std::vector<Entry> entries;
    for (const Ref<Collider>& collider :
         Physics::OverlapSphere(GetEntity().Position(), Radius(), {.layers = detectLayers})) {
        if (const Ref<Vulnerable> victim = Vulnerable::Of(collider->GetEntity())) {
            // A victim with several colliders in reach gets one entry, whose damage is updated
            // collider by collider. The reference is used before the next emplace_back, which may
            // move the entries.
            const auto known = std::ranges::find(entries, victim, &Entry::victim);
            Entry& entry = known == entries.end() ? entries.emplace_back(victim) : *known;
            victim->UpdateBlastDamage(*this, *collider, entry.damage);
        }
    }
    // Damage is dealt in a second pass, when all the colliders have been considered. A victim
    // whose damage is still 0 is not told of the blast.
    for (const auto& [victim, damage] : entries) {
        if (damage > 0) {
            victim->TakeBlast(damage, shooter);
        }
    }
}

void Explosion::DoCameraShake() const {
    const Ref<GameController> game = GameController::Instance();
    // Without a game or a local soldier there is no camera to shake. Beyond the radius, the value
    // passed on is 0.
    if (const Ref<Player::PlayerBehaviour> soldier = game ? game->LocalPlayerBehaviour() : nullptr) {
        const float distance = glm::distance(GetEntity().Position(), soldier->playerObject->Position());
        soldier->PlayerCameraShake(GetCameraShakeValueByDistance(distance));
    }
}

}  // namespace Kestrum::Morvask2
