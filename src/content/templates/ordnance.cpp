/*
 * Builds the templates for explosions and for the projectiles that cause them. A projectile starts
 * as a warhead, which has a collider, a body and the template of its explosion. Rockets and
 * missiles then get a motor, which adds the model, flame, smoke and sound and turns gravity off,
 * while a shell gets a glowing trail and its flight data instead. The component type given to the
 * warhead decides how the projectile behaves in flight. The explosion's type and owner are fixed
 * when the projectile's template runs, not when it hits.
 */
#include "content/templates/ordnance.h"

#include "content/effects/effects.h"
#include "content/models/weapons/weapon_model.h"
#include "content/sounds/sounds.h"
#include "engine/audio/audio_source.h"
#include "engine/physics/physics.h"
#include "engine/render/marks.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/ordnance/projectiles.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;
using namespace Kestrum::Morvask2::Ballistic;

constexpr float WarheadRadius = 0.06f;  ///< m

/// The rocket's mass (kg). The launch accelerates it to 72 m/s, so that a driver who sees the flash has a moment to
/// swerve.
constexpr float EnemyRocketMass = 1.6f;
constexpr float MissileMass = 20;             ///< kg
constexpr float GuidedMissileSpeed = 150;     ///< m/s; a helicopter flies 90
constexpr float GuidedMissileTurnSpeed = 20;  ///< The missile turns within 15 m.
constexpr float PodRocketSpeed = 140;         ///< m/s

// Adds the parts that all projectiles here share. `Kind` must have the fields `explosionPrefab`,
// `collider` and `body`, and must derive from `Warhead` if it is to be passed to `AddMotor`.
template <class Kind>
Kind& AddWarhead(Entity& root, float mass, Template explosion) {
    root.SetLayer(GameLayers::IGNORE_SHOT);
    Kind& warhead = root.Add<Kind>();
    warhead.explosionPrefab = std::move(explosion);
    warhead.collider = root.Add<Collider>(ColliderShape::Sphere(WarheadRadius));
    // A projectile that flies through a trigger zone must not set the zone off.
    warhead.collider->noticedByTriggers = false;
    warhead.body = root.Add<RigidBody>(mass);
    // A missile at 150 m/s moves 3 m in a fiftieth of a second, but its collider is only 0.12 m
    // across. Without continuous detection it could jump over a wall between two steps.
    warhead.body->continuous = true;
    warhead.body->interpolate = true;
    return warhead;
}

/// Adds a rocket motor and its model. `scale` is 1 for a rocket that a man can carry.
void AddMotor(Warhead& warhead, float scale) {
    // `AddWarhead` must have run before, because the body is used on the next line.
    Entity& root = warhead.GetEntity();
    warhead.body->useGravity = false;
    // The scale applies to the model alone. The collider is on the root and keeps its radius of
    // 0.06 m, even for the missile whose model is 2.5 times as large.
    BuildRocket(root.AddChild("Rocket").SetLocalScale(Vec3(scale)));
    AddRocketFlame(root);
    warhead.particleDestroy = AddRocketSmoke(root).Add<SmokeParticleDestroy>();
    // The loop starts as soon as the entity is enabled, so nothing has to start it at launch.
    root.Add<AudioSource>(AudioSettings{.clip = Sounds::RocketFlightLoop(),
                                        .group = AudioGroup::Exterior,
                                        .spatialBlend = 1,
                                        .minDistance = 8,
                                        .maxDistance = 150,
                                        .dopplerLevel = 1,
                                        .loop = true,
                                        .playOnEnable = true});
}

}  // namespace

Template ExplosionTemplate(ExplosionType type, bool ownerPlayer) {
    // The lambda captures by value, because it runs after this function has returned.
    return {"Explosion", [type, ownerPlayer](Entity& root) {
                // The effect and the sound both take their size from the radius in the game rules,
                // so a change of radius there also changes what the player sees and hears.
                const float radius = GameValues::GetExplosionRadius(type);
                Explosion& explosion = root.Add<Explosion>();
                explosion.explosionType = type;
                explosion.ownerPlayer = ownerPlayer;
                // `PLAYER_BOUNDS` is in both masks, but only the second has the scenery layers, so
                // a query with the second can meet a wall as well as a soldier.
                explosion.detectLayers = MaskOf(GameLayers::PLAYER_BOUNDS, GameLayers::VEHICLE, GameLayers::ENEMY);
                explosion.detectPlayerLayers = SceneryLayers | MaskOf(GameLayers::PLAYER_BOUNDS);
                explosion.explosionEffect = BlastEffect(radius);
                explosion.soundEffect = BlastSound(radius);
            }};
}

Template EnemyRocketTemplate() {
    return {"Enemy rocket", [](Entity& root) {
                // `false` marks the explosion as an enemy's. The other projectiles here leave out
                // that argument and so count as the player's.
                AddMotor(AddWarhead<Rocket>(root, EnemyRocketMass, ExplosionTemplate(ExplosionType::Rocket, false)), 1);
            }};
}

Template ShellTemplate(ExplosionType type, const ShellFlight& flight) {
    // `flight` is copied into the template, since the caller's object may be gone when a shell is
    // built.
    return {"Shell", [type, flight](Entity& root) {
                Projectile& shell = AddWarhead<Projectile>(root, flight.mass, ExplosionTemplate(type));
                shell.flight = flight;
                shell.airTime = flight.airTime;
                shell.body->useGravity = flight.falls;
                shell.tracer = root.AddChild("Tracer");
                Trail& tracer = shell.tracer->Add<Trail>();
                // The trail shows the last 0.08 s of flight, so its length follows the speed: 8 m
                // at 100 m/s.
                tracer.lifetime = 0.08f;
                tracer.width = 0.25f;
                tracer.look.lighting = SpriteLighting::Glowing;
                tracer.colorOverLife = {{{0, Color::Hex(0xFFD890)}, {1, Color::Hex(0xFF7A20, 0)}}};
            }};
}

Template GuidedMissileTemplate() {
    return {"Guided missile", [](Entity& root) {
                TVMissle& missile = AddWarhead<TVMissle>(root, MissileMass, ExplosionTemplate(ExplosionType::Hellfire));
                missile.speed = GuidedMissileSpeed;
                missile.turnSpeed = GuidedMissileTurnSpeed;
                // While the collider is off, the missile can touch nothing, including the vehicle
                // that launches it. It has to be enabled before the missile can hit anything.
                missile.collider->SetEnabled(false);
                AddMotor(missile, 2.5f);
            }};
}

Template PodRocketTemplate() {
    return {"Pod rocket", [](Entity& root) {
                auto& rocket = AddWarhead<UnguidedRocket>(root, MissileMass, ExplosionTemplate(ExplosionType::_70mm));
                // The value is a speed in m/s, although the field is named a force.
                rocket.rocketForce = PodRocketSpeed;
                rocket.collider->SetEnabled(false);
                AddMotor(rocket, 1.5f);
            }};
}

}  // namespace Content
