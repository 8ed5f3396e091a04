#include "content/effects/effects.h"
#include "content/effects/impacts.h"
#include "content/effects/layers.h"
#include "content/models/vehicles/vehicle_model.h"
#include "engine/scene/entity.h"
#include "game/base/framework/effect_assets.h"
#include "game/match/combat/bullet_decals.h"
#include "rules/game_values.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;
using namespace Layers;

constexpr Color Dust = Color::Hex(0xC4B08E);
constexpr Color Soot = Color::Hex(0x34302C);
constexpr float WreckBlastRadius = 14;  ///< m

Template Emitter(std::string name, ParticleSettings layer) {
    return {std::move(name), [layer = std::move(layer)](Entity& root) { root.Add<ParticleSystem>(layer); }};
}

/// Lets a layer climb, whichever way its emitter points.
ParticleSettings Rising(ParticleSettings layer, float speed) {
    layer.acceleration = Vec3(0.15f, 1, 0) * speed * layer.drag;
    return layer;
}

ParticleSettings Flames() {
    ParticleSettings flames = Puffs({0, 180, {0.5f}, {1.2f, 1.9f}, {0.6f, 0.9f}}, Colors::White);
    flames.radius = 0.5f;
    flames.rotation = {-15, 15};
    flames.sizeOverLife = {{0, 0.7f}, {0.3f, 1}, {1, 0.35f}};
    flames.colorOverLife = {{{0, Color::Hex(0xFFE9A0)}, {0.35f, Color::Hex(0xFF9A26)}, {1, Color::Hex(0xC8360E, 0)}}};
    flames.look = {Sprite::Flame, SpriteLighting::Glowing};
    return Steady(Rising(flames, 2.4f), 18);
}

ParticleSettings WheelDust() {
    ParticleSettings dust = Steady(Rising(Puffs({0, 180, {1}, {1.6f, 2.6f}, {1, 1.8f}}, Dust, 0.35f), 0.5f), 0);
    dust.ratePerMetre = 0.6f;
    dust.clearance = 0.1f;
    return dust;
}

Kestrum::ParticleAssetManager BuildVehicleEffects() {
    const ParticleSettings exhaust = Puffs({0, 12, {2}, {0.5f, 0.8f}, {0.6f, 1}}, Color::Hex(0x8A8884), 0.25f);
    ParticleSettings burst = Rising(Puffs({7, 14, {1.5f, 4}, {0.6f, 1.1f}, {0.8f, 1.4f}}, Soot, 0.5f), 0.6f);
    burst.playsOnEnable = false;
    const ParticleSettings smoke = Puffs({0, 180, {1}, {3.5f, 5}, {4, 5.5f}}, Soot);
    // It whirls up all over the ground below the rotor.
    ParticleSettings wash = Puffs({0, 80, {3, 9}, {4, 7}, {1.3f, 2.4f}}, Dust, 0.5f);
    wash.box = {13, 13, 0.5f};
    wash.clearance = 0;
    return {
        .expolision_0 = BlastEffect(WreckBlastRadius),
        .flame_0 = Emitter("Flames", Flames()),
        .exhaust_0 = Emitter("Exhaust", Steady(Rising(exhaust, 0.4f), 8)),
        .exhaustBurst_0 = Emitter("Exhaust burst", burst),
        .blackSmoke_0 = Emitter("Black smoke", Steady(Rising(smoke, 2.2f), 4)),
        .dustEmitter_0 = Emitter("Wheel dust", WheelDust()),
        .rotorDust = Emitter("Rotor dust", Steady(wash, 24)),
        .ScrapTexture = ScrapTexture(),
    };
}

/// The blasts are in the order of `ExplosionType`.
Kestrum::ParticleVariable BuildWeaponEffects() {
    using GameValues::ExplosionType;
    Kestrum::ParticleVariable effects{.bulletImpacts = ImpactTemplates()};
    for (int type = 0; type <= static_cast<int>(ExplosionType::Hellfire); ++type) {
        effects.expolisions.push_back(BlastEffect(GameValues::GetExplosionRadius(static_cast<ExplosionType>(type))));
    }
    return effects;
}

}  // namespace

void AddEffectTables(Assets& assets) {
    assets.Add<BulletDecals>("BulletDecals", BuildBulletDecals);
    assets.Add<Kestrum::ParticleVariable>("ParticleVariable", BuildWeaponEffects);
    assets.Add<Kestrum::ParticleAssetManager>("ParticleAssetManager", BuildVehicleEffects);
}

}  // namespace Content
