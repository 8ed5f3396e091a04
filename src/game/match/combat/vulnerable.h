#pragma once

#include <cstdint>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"
#include "online/relay/relay_value.h"
#include "rules/game_values.h"

namespace Engine {
class Collider;
}

namespace Kestrum::Morvask2 {

/// A bullet from a player's weapon or turret. Every client casts the same ray, but only the shooter's client reports
/// the damage.
struct PlayerBullet {
    bool isMine = false;
    float damage = 0;
    float enemyFactor = 1;  ///< Multiplies the damage to enemies.
    GameValues::SandboxEnemyDamageReason reason = GameValues::SandboxEnemyDamageReason::Gun;
    int weaponId = 0;
    Online::PlayerRef shooter;
    int shooterView = -1;  ///< The NetworkView id of the shooter's soldier.
    std::uint8_t team = 0;
    Ref<Entity> origin;  ///< The victims' HUDs point at this entity.
};

/// What the shooter's hit marker shows.
enum class Harm { None, Hit, Headshot };

enum class ExplosionReason { Weapon, Tank, Helicopter };

/// Who is credited with a blast's kills.
struct Shooter {
    int ownerId = -1;  ///< The NetworkView id of the shooter's soldier.
    std::uint8_t wepId = 0;
    ExplosionReason explosionReason = ExplosionReason::Weapon;
};

/// What possible victims can ask about a blast.
class Blast {
public:
    /// A player's blast hurts enemies, and players only with friendly fire. An enemy's blast hurts only players.
    virtual bool HurtsPlayers() const = 0;
    virtual bool HurtsEnemies() const = 0;
    virtual float DamageAt(Vec3 point) const = 0;
    virtual bool ExplosionCanHitTarget(const Collider& target) const = 0;

protected:
    ~Blast() = default;
};

/// Anything that bullets and blasts can hurt. Each subclass decides whose fire hurts it, and sends the damage by its
/// own remote call.
class Vulnerable : public Component {
public:
    /// Returns what the struck collider belongs to; empty for scenery.
    static Ref<Vulnerable> Of(Entity& zone);

    /// Returns the index of the `BulletDecals` mark that a bullet leaves on this target.
    virtual int BulletMark() const;
    /// Called on every client.
    virtual Harm TakeBullet(const PlayerBullet& bullet, const Entity& zone) = 0;
    /// Called on every client, but only the victim's owner applies the damage.
    virtual void TakeEnemyBullet(float damage, const Entity& zone, Entity& enemy) = 0;

    /// Updates `damage` by what a blast does through one of the victim's colliders. The master calls this for each
    /// collider, and then TakeBlast once.
    virtual void UpdateBlastDamage(const Blast& blast, const Collider& zone, float& damage) const = 0;
    virtual void TakeBlast(float damage, const Shooter& shooter) = 0;
};

/// Links a collider to the target that it belongs to. The root of the collider's entity tree is not always that target:
/// for a soldier in a vehicle, it is the vehicle.
class HitZone : public Component {
public:
    virtual Ref<Vulnerable> Body() const = 0;
};

}  // namespace Kestrum::Morvask2
