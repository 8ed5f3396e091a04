#pragma once

#include <cstdint>

#include "engine/scene/template.h"
#include "game/base/framework/engine.h"
#include "rules/game_values.h"

namespace Engine {
class Collider;
}

namespace Kestrum::Morvask2 {

enum class ExplosionReason { Weapon, Tank, Helicopter };

/// Who is credited with what a blast kills.
struct Shooter {
    int ownerId = -1;  ///< The view of the shooter's soldier.
    std::uint8_t wepId = 0;
    ExplosionReason explosionReason = ExplosionReason::Weapon;
};

/// A blast. Every client makes its own, and sees, hears and feels it; only the master's hurts, so it counts once.
class Explosion final : public Component {
public:
    /// Runs the whole blast, and removes the entity a little later.
    void InitExplosion(const Shooter& shooter);

    /// Both fall evenly from the centre, and are at least 1 within the radius.
    float GetDamageValueByDistance(float distance) const;
    float GetCameraShakeValueByDistance(float distance) const;

    GameValues::ExplosionType explosionType = GameValues::ExplosionType::Rocket;
    LayerMask detectLayers = 0;        ///< Where victims are looked for.
    LayerMask detectPlayerLayers = 0;  ///< What the line of sight to a soldier can strike.
    Template soundEffect;
    Template explosionEffect;
    /// A player's blast hurts enemies, and soldiers only with friendly fire. An enemy's hurts soldiers alone.
    bool ownerPlayer = true;
    float DisappearIn = 3;  ///< The entity lasts half as many seconds.

private:
    float Radius() const;
    float FallOff(float atCentre, float distance) const;
    bool ExplosionCanHitTarget(const Collider& target) const;
    void DoCollisionDamage(const Shooter& shooter) const;
    void DoCameraShake() const;
    void DoExplisionEffect() const;
};

}  // namespace Kestrum::Morvask2
