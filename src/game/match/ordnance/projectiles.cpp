/*
 * Moves the projectiles and brings each to a single explosion. The first contact, the end of the
 * air time and the enemy rocket's own ray test all lead to ExplodeAt, which stops the body,
 * creates the blast and removes the entity. The shooter must be set before that, since it is
 * handed on to the blast. Shells and enemy rockets are pushed once, while missiles and pod rockets
 * get their velocity anew in each physics step.
 */
#include "game/match/ordnance/projectiles.h"

#include "engine/physics/physics.h"
#include "engine/render/particles.h"
#include "engine/scene/scene.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/soldier/game_controller.h"

namespace Kestrum::Morvask2::Ballistic {
namespace {

constexpr float TracerMergeSeconds = 0.1f;
constexpr float MissileArmingDistance = 10;   ///< m
constexpr float MissileReleaseDistance = 10;  ///< m from the target; closer, the missile flies straight on
constexpr float RocketImpulse = 115;          ///< N s
constexpr float RocketTorque = 5;             ///< N m
constexpr float RocketGravityScale = 0.1f;

}  // namespace

void SmokeParticleDestroy::OutParticleAndDestroy() const {
    // Detached first, because a child would be destroyed together with the projectile. Stopping
    // ends the emission, and the puffs already in the air have `delayTime` to fade.
    GetEntity().SetParent(nullptr);
    if (const Ref<ParticleSystem> puffs = GetEntity().Get<ParticleSystem>()) {
        puffs->Stop();
    }
    GetEntity().DestroyAfter(delayTime);
}

void Warhead::OnCreate() {
    After(airTime, [this] { Expolode(); });
}

void Warhead::OnCollisionStart(const Collision& collision) {
    ExplodeAt(collision.contacts.front().point);
}

void Warhead::Expolode() {
    ExplodeAt(GetEntity().Position());
}

void Warhead::ExplodeAt(Vec3 point) {
    // Contacts and the timer can both arrive here, even after the entity has been marked for
    // destruction. The check keeps it to one blast.
    if (GetEntity().IsDoomed()) {
        return;
    }
    collider->SetEnabled(false);
    body->SetKinematic(true);
    // The blast takes over the rotation, from which it works out the projectile's path for its
    // lines of sight.
    Instantiate(explosionPrefab, point, GetEntity().Rotation()).Get<Explosion>()->InitExplosion(shooter);
    if (particleDestroy) {
        particleDestroy->OutParticleAndDestroy();
    }
    GetEntity().Destroy();
}

void Warhead::IgnoreFriends() const {
    const Ref<GameManagement::GameController> game = GameManagement::GameController::Instance();
    // Without a game controller, friendly fire counts as off.
    if (!game || !game->friendlyFire) {
        GetEntity().SetLayer(GameLayers::FRIENDLY_PROJECTTILE);
    }
}

void Warhead::ArmBeyond(const Ref<Entity>& launcher, float distance) const {
    // At exactly `distance` the collider is still off. Nothing here switches it off again if the
    // launcher comes closer later.
    if (launcher && glm::distance(launcher->Position(), GetEntity().Position()) > distance) {
        collider->SetEnabled(true);
    }
}

void Projectile::OnStart() {
    IgnoreFriends();
    // MuzzleSpeed() has already divided an impulse by the shell's mass, so the push is a change of
    // velocity, which ignores the body's mass.
    body->AddForce(GetEntity().Forward() * flight.MuzzleSpeed(), ForceMode::VelocityChange);
}

void Projectile::StartTracerAt(Vec3 muzzle) const {
    tracer->SetPosition(muzzle);
    // The goal is the local origin, so the tracer closes in on the shell while both fly on.
    TweenLocalPosition(*tracer, {}, TracerMergeSeconds);
}

void TVMissle::SetOwnerID(const Shooter& owner, Vec3 targetPoint, Ref<Entity> helicopter) {
    shooter = owner;
    target = targetPoint;
    helicopterTransform = std::move(helicopter);
}

void TVMissle::OnUpdate() {
    ArmBeyond(helicopterTransform, MissileArmingDistance);
}

void TVMissle::OnFixedUpdate() {
    Entity& missile = GetEntity();
    // Steering waits for the collider, so the missile flies straight until it is clear of the
    // helicopter.
    if (target && collider->IsEnabled()) {
        const Vec3 toTarget = *target - missile.Position();
        if (glm::length(toTarget) < MissileReleaseDistance) {
            target.reset();
        }
        // The wanted direction is at most `maxTurnAngle` away, and each step covers a part of
        // that. With 30 degrees, a turn speed of 2 and a step of 0.02 s, the missile turns by up
        // to 4% of 30, or 1.2 degrees, a step.
        const Vec3 wanted = RotateTowards(missile.Forward(), toTarget, maxTurnAngle);
        missile.SetRotation(Slerp(missile.Rotation(), LookRotation(wanted), turnSpeed * Time::Delta()));
    }
    // Overwrites whatever gravity or other forces have added, so speed and heading stay tied to
    // each other.
    body->SetVelocity(missile.Forward() * speed);
}

void UnguidedRocket::OnFixedUpdate() {
    body->SetVelocity(GetEntity().Forward() * rocketForce);
}

void Rocket::InitRocket() const {
    body->AddForce(GetEntity().Forward() * RocketImpulse, ForceMode::Impulse);
    body->AddTorque(GetEntity().Forward() * RocketTorque);
}

void Rocket::OnFixedUpdate() {
    body->AddForce(Physics::Gravity * RocketGravityScale, ForceMode::Acceleration);
    // Soldiers in a vehicle are not solid, so without this the rocket would fly through the gunner at whom it was
    // aimed.
    const Vec3 way = body->Velocity() * Time::Delta();
    // The ray covers the way of one step: 2 m at 100 m/s and 0.02 s. Scenery is included so that a
    // wall in front of the soldier is met first and the rocket doesn't burst behind it.
    const auto met = Physics::Raycast({GetEntity().Position(), way}, glm::length(way),
                                      {.layers = SceneryLayers | MaskOf(GameLayers::IN_VEHICLE_PLAYER)});
    if (met && met->GetEntity().Layer() == GameLayers::IN_VEHICLE_PLAYER) {
        ExplodeAt(met->point);
    }
}

}  // namespace Kestrum::Morvask2::Ballistic
