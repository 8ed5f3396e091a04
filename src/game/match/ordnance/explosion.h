#pragma once

#include "engine/scene/template.h"
#include "game/match/combat/vulnerable.h"
#include "rules/game_values.h"

namespace Kestrum::Morvask2 {

/// A blast. Every client creates a copy to see, hear and feel it. Only the master's copy does damage, so that it counts
/// once.
class Explosion final : public Component, public Blast {
public:
    /// Runs the whole blast, and removes the entity a little later.
    void InitExplosion(const Shooter& shooter);

    /// Both values fall linearly from the centre, and are at least 1 within the radius.
    float GetDamageValueByDistance(float distance) const;
    float GetCameraShakeValueByDistance(float distance) const;

    bool HurtsPlayers() const override;
    bool HurtsEnemies() const override { return ownerPlayer; }
    float DamageAt(Vec3 point) const override;
    bool ExplosionCanHitTarget(const Collider& target) const override;

    GameValues::ExplosionType explosionType = GameValues::ExplosionType::Rocket;
    LayerMask detectLayers = 0;        ///< The layers of possible victims.
    LayerMask detectPlayerLayers = 0;  ///< Soldiers, and the scenery that shields them from the blast.
    Template soundEffect;
    Template explosionEffect;
    bool ownerPlayer = true;  ///< Whether a player caused the explosion, and not an enemy.
    float DisappearIn = 3;    ///< s; the entity is destroyed after half this time

private:
    float Radius() const;
    float FallOff(float atCentre, float distance) const;
    void DoCollisionDamage(const Shooter& shooter) const;
    void DoCameraShake() const;
    void DoExplisionEffect() const;
};

}  // namespace Kestrum::Morvask2
