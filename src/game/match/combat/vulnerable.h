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

/// What a player fires, from a hand or from a turret. Every client casts the same ray; only the shooter's does harm.
struct PlayerBullet {
    bool isMine = false;
    float damage = 0;
    float enemyFactor = 1;  ///< On the damage to enemies.
    GameValues::SandboxEnemyDamageReason reason = GameValues::SandboxEnemyDamageReason::Gun;
    int weaponId = 0;
    Online::PlayerRef shooter;
    int shooterView = -1;  ///< Of the shooter's soldier.
    std::uint8_t team = 0;
    Ref<Entity> origin;  ///< Where a player who is struck is shown to look.
};

/// What the shooter's hit marker tells.
enum class Harm { None, Hit, Headshot };

enum class ExplosionReason { Weapon, Tank, Helicopter };

/// Who is credited with what a blast kills.
struct Shooter {
    int ownerId = -1;  ///< The view of the shooter's soldier.
    std::uint8_t wepId = 0;
    ExplosionReason explosionReason = ExplosionReason::Weapon;
};

/// A blast, as those about it ask for it.
class Blast {
public:
    /// A player's blast hurts enemies, and players only with friendly fire. An enemy's hurts players alone.
    virtual bool HurtsPlayers() const = 0;
    virtual bool HurtsEnemies() const = 0;
    virtual float DamageAt(Vec3 point) const = 0;
    virtual bool ExplosionCanHitTarget(const Collider& target) const = 0;

protected:
    ~Blast() = default;
};

/// Whatever bullets and blasts can hurt. It alone knows the remote call that hurts it, and whom it is safe from.
class Vulnerable : public Component {
public:
    /// What a struck collider belongs to; empty for scenery.
    static Ref<Vulnerable> Of(Entity& zone);

    /// One of the static decals of `BulletDecals`.
    virtual int BulletMark() const;
    /// On every copy.
    virtual Harm TakeBullet(const PlayerBullet& bullet, const Entity& zone) = 0;
    /// On every copy. The owner's answers for its own.
    virtual void TakeEnemyBullet(float damage, const Entity& zone, Entity& enemy) = 0;

    /// Adds what a blast does to it through one of its colliders. For the master, which then calls TakeBlast once.
    virtual void WeighBlast(const Blast& blast, const Collider& zone, float& damage) const = 0;
    virtual void TakeBlast(float damage, const Shooter& shooter) = 0;
};

/// On a collider whose body is not the top of its tree: a soldier's hit zones ride along in a vehicle.
class HitZone : public Component {
public:
    virtual Ref<Vulnerable> Body() const = 0;
};

}  // namespace Kestrum::Morvask2
