/*
 * Fills the tables from which the game takes its vehicle and weapon effects. Particle layers start
 * from a common puff, get their own motion and colours, and are wrapped into templates; explosions
 * come from `BlastEffect` instead. Some emitters run as soon as they are enabled, while others
 * wait to be started.
 */
#include "content/effects/effects.h"
#include "content/effects/impacts.h"
#include "content/effects/layers.h"
#include "content/models/vehicles/vehicle_model.h"
#include "engine/physics/physics.h"
#include "engine/scene/entity.h"
#include "game/base/framework/effect_assets.h"
#include "game/match/combat/bullet_decals.h"
#include "rules/game_values.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;
using namespace Layers;

constexpr Color Dust = Color::Hex(0xC4B08E);
constexpr Color Water = Color::Hex(0xB2BABE);
constexpr Color Soot = Color::Hex(0x34302C);
constexpr float WreckBlastRadius = 14;  ///< m

// The settings move into the function, so the template does not depend on the caller's copy.
// Unlike a blast, the entity gets no removal time, so whoever creates it must also end it.
Template Emitter(std::string name, ParticleSettings layer) {
    return {std::move(name), [layer = std::move(layer)](Entity& root) { root.Add<ParticleSystem>(layer); }};
}

/// Lets particles rise, whatever the direction of the emitter.
ParticleSettings Rising(ParticleSettings layer, float speed) {
    // Drag slows a particle in proportion to its speed, so an acceleration of speed times drag
    // settles at `speed`. Flames with 2.4 end up rising at 2.4 m/s and drifting at 0.36 m/s along
    // x. Set `drag` before calling this, as later changes shift that speed.
    layer.acceleration = Vec3(0.15f, 1, 0) * speed * layer.drag;
    return layer;
}

ParticleSettings Flames() {
    ParticleSettings flames = Puffs({0, 180, {0.5f}, {1.2f, 1.9f}, {0.6f, 0.9f}}, Colors::White);
    flames.radius = 0.5f;
    flames.rotation = {-15, 15};
    flames.sizeOverLife = {{0, 0.7f}, {0.3f, 1}, {1, 0.35f}};
    flames.colorOverLife = {{{0, Colors::White}, {0.55f, Color::Hex(0xFFD0A0)}, {1, Color::Hex(0xE06030, 0)}}};
    flames.look = {Sprite::Flame, SpriteLighting::Glowing};
    // At 18 per second and lives of 0.6 to 0.9 s, about 11 to 16 flames are visible at once.
    return Steady(Rising(flames, 2.4f), 18);
}

/// Dust behind a wheel, which stays on the ground, spreads and fades.
ParticleSettings WheelDust() {
    // The rate is 0 and the emitter does not play on enable, so dust appears only once other code
    // starts it and sets a rate.
    ParticleSettings dust = Steady(Puffs({0, 80, {0.8f, 2.4f}, {2.4f, 3.8f}, {1.2f, 2.4f}}, Dust), 0);
    dust.playsOnEnable = false;
    dust.radius = 0.2f;
    dust.drag = 2.5f;
    dust.sizeOverLife = {{0, 0.38f}, {0.25f, 0.65f}, {1, 1}};
    dust.colorOverLife = {{{0, Colors::White.WithAlpha(0.5f)},
                           {0.1f, Colors::White.WithAlpha(0.6f)},
                           {0.45f, Colors::White.WithAlpha(0.3f)},
                           {1, Colors::White.WithAlpha(0)}}};
    dust.clearance = 0;
    dust.groundHaze = 0.4f;
    return dust;
}

/// Water from a wheel, which falls back at once.
ParticleSettings WheelSpray() {
    ParticleSettings spray = Steady(Puffs({0, 40, {1.5f, 4}, {0.7f, 1.2f}, {0.3f, 0.55f}}, Water, 0.22f), 0);
    spray.playsOnEnable = false;
    spray.radius = 0.1f;
    spray.drag = 1;
    // Plain gravity replaces `Rising` here, because drops must come down again.
    spray.acceleration = Physics::Gravity;
    spray.clearance = 0;
    spray.groundHaze = 0.25f;
    return spray;
}

/// Dust or water that a rotor raises below it.
ParticleSettings RotorWash(const Throw& thrown, Color color, float opacity) {
    constexpr float Rate = 24;  // per second
    // The rate is fixed, so unlike the wheel emitters this one only has to be started. Dust that
    // lives 1.3 to 2.4 s amounts to about 31 to 58 particles at once.
    ParticleSettings wash = Steady(Puffs(thrown, color, opacity), Rate);
    wash.playsOnEnable = false;
    wash.box = {13, 13, 0.5f};
    wash.clearance = 0;
    wash.groundHaze = 1;
    return wash;
}

Kestrum::ParticleAssetManager BuildVehicleEffects() {
    const ParticleSettings exhaust = Puffs({0, 12, {2}, {0.5f, 0.8f}, {0.6f, 1}}, Color::Hex(0x8A8884), 0.25f);
    // A single batch of 7 for each start, which is why it is not passed through `Steady` like the
    // plain exhaust.
    ParticleSettings burst = Rising(Puffs({7, 14, {1.5f, 4}, {0.6f, 1.1f}, {0.8f, 1.4f}}, Soot, 0.5f), 0.6f);
    burst.playsOnEnable = false;
    const ParticleSettings smoke = Puffs({0, 180, {1}, {3.5f, 5}, {4, 5.5f}}, Soot);
    // Designated initializers must follow the order in which the struct declares its fields.
    return {
        .expolision_0 = BlastEffect(WreckBlastRadius),
        .flame_0 = Emitter("Flames", Flames()),
        .exhaust_0 = Emitter("Exhaust", Steady(Rising(exhaust, 0.4f), 8)),
        .exhaustBurst_0 = Emitter("Exhaust burst", burst),
        .blackSmoke_0 = Emitter("Black smoke", Steady(Rising(smoke, 2.2f), 4)),
        .dustEmitter_0 = Emitter("Wheel dust", WheelDust()),
        .sprayEmitter_0 = Emitter("Wheel spray", WheelSpray()),
        .rotorDust = Emitter("Rotor dust", RotorWash({0, 80, {3, 9}, {4, 7}, {1.3f, 2.4f}}, Dust, 0.5f)),
        .rotorSpray = Emitter("Rotor spray", RotorWash({0, 80, {4, 9}, {2, 3.5f}, {0.6f, 1.1f}}, Water, 0.25f)),
        .ScrapTexture = ScrapTexture(),
    };
}

/// The blasts are in the order of `ExplosionType`.
Kestrum::ParticleVariable BuildWeaponEffects() {
    using GameValues::ExplosionType;
    Kestrum::ParticleVariable effects{.bulletImpacts = ImpactTemplates()};
    // Relies on the enumerators running from 0 without gaps and on `Hellfire` being the last. A
    // type added after it would get no blast until this bound is moved.
    for (int type = 0; type <= static_cast<int>(ExplosionType::Hellfire); ++type) {
        effects.expolisions.push_back(BlastEffect(GameValues::GetExplosionRadius(static_cast<ExplosionType>(type))));
    }
    return effects;
}

}  // namespace

// Passes the build functions themselves rather than finished tables, so the registry decides when
// they run.
void AddEffectTables(Assets& assets) {
    assets.Add<BulletDecals>("BulletDecals", BuildBulletDecals);
    assets.Add<Kestrum::ParticleVariable>("ParticleVariable", BuildWeaponEffects);
    assets.Add<Kestrum::ParticleAssetManager>("ParticleAssetManager", BuildVehicleEffects);
}

}  // namespace Content
