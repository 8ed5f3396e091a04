#pragma once

#include "engine/scene/template.h"
#include "game/match/combat/vulnerable.h"
#include "rules/game_values.h"

namespace Kestrum::Morvask2 {

/// A blast. Every client makes its own, and sees, hears and feels it; only the master's hurts, so it counts once.
class Explosion final : public Component, public Blast {
public:
    /// Runs the whole blast, and removes the entity a little later.
    void InitExplosion(const Shooter& shooter);

    /// Both fall evenly from the centre, and are at least 1 within the radius.
    float GetDamageValueByDistance(float distance) const;
    float GetCameraShakeValueByDistance(float distance) const;

    bool HurtsPlayers() const override;
    bool HurtsEnemies() const override { return ownerPlayer; }
    float DamageAt(Vec3 point) const override;
    bool ExplosionCanHitTarget(const Collider& target) const override;

    GameValues::ExplosionType explosionType = GameValues::ExplosionType::Rocket;
    LayerMask detectLayers = 0;        ///< Where victims are looked for.
    LayerMask detectPlayerLayers = 0;  ///< What the line of sight to a soldier can strike.
    Template soundEffect;
    Template explosionEffect;
    bool ownerPlayer = true;  ///< Or an enemy's.
    float DisappearIn = 3;    ///< The entity lasts half as many seconds.

private:
    float Radius() const;
    float FallOff(float atCentre, float distance) const;
    void DoCollisionDamage(const Shooter& shooter) const;
    void DoCameraShake() const;
    void DoExplisionEffect() const;
};

}  // namespace Kestrum::Morvask2
