#pragma once

#include <optional>

#include "engine/physics/contacts.h"
#include "game/match/ordnance/explosion.h"
#include "game/match/ordnance/shell_flight.h"

namespace Engine {
class RigidBody;
}

/// Everything that flies and explodes. Each client creates its own copy at the muzzle, pointing in the direction of
/// flight.
namespace Kestrum::Morvask2::Ballistic {

/// Lets a smoke trail outlast its projectile.
class SmokeParticleDestroy final : public Component {
public:
    void OutParticleAndDestroy() const;

    float delayTime = 5;  ///< s
};

/// A body that explodes at its first contact, or when its time in the air is over.
class Warhead : public Component, public ContactListener {
public:
    void Expolode();

    void OnCreate() override;
    void OnCollisionStart(const Collision& collision) override;

    Ref<RigidBody> body;
    Ref<Collider> collider;
    Ref<SmokeParticleDestroy> particleDestroy;  ///< May be empty.
    Template explosionPrefab;
    float airTime = 15;  ///< s
    Shooter shooter;     ///< Set by the launcher.

protected:
    /// Without friendly fire, a player's projectile flies through the other players.
    void IgnoreFriends() const;
    /// Switches the collider on once the launcher is farther away than `distance`. If the launcher no longer exists,
    /// the collider stays off.
    void ArmBeyond(const Ref<Entity>& launcher, float distance) const;
    void ExplodeAt(Vec3 point);
};

/// A shell: pushed once, and then left to physics.
class Projectile final : public Warhead {
public:
    void OnStart() override;
    /// Lets the tracer start at the muzzle and join the shell, which starts beside the muzzle.
    void StartTracerAt(Vec3 muzzle) const;

    ShellFlight flight;
    Ref<Entity> tracer;
};

/// A missile that holds its speed and, once clear of its launcher, turns towards a fixed point.
class TVMissle final : public Warhead {
public:
    void SetOwnerID(const Shooter& owner, Vec3 targetPoint, Ref<Entity> helicopter);

    void OnStart() override { IgnoreFriends(); }
    void OnUpdate() override;
    void OnFixedUpdate() override;

    float speed = 15;         ///< m/s
    float turnSpeed = 2;      ///< how fast it turns to the wanted direction (1/s)
    float maxTurnAngle = 30;  ///< the missile turns by up to `turnSpeed` times this angle in a second (degrees)

private:
    std::optional<Vec3> target;  ///< Empty once the missile is close to the target and flies straight on.
    Ref<Entity> helicopterTransform;
};

/// A pod rocket: straight, at a steady speed, and harmless until it is clear of its launcher.
class UnguidedRocket final : public Warhead {
public:
    void OnStart() override { IgnoreFriends(); }
    void OnUpdate() override { ArmBeyond(launcherPoint, collisionActiveMeter); }
    void OnFixedUpdate() override;

    float rocketForce = 50;  ///< m/s
    Ref<Entity> launcherPoint;
    float collisionActiveMeter = 0;
};

/// An enemy's anti-tank rocket. It is pushed once, spins, and falls with a tenth of gravity.
class Rocket final : public Warhead {
public:
    Rocket() { airTime = 10; }

    void InitRocket() const;

    void OnFixedUpdate() override;
};

}  // namespace Kestrum::Morvask2::Ballistic
