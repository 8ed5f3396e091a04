/*
 * Builds the marks, debris and sounds that bullets leave on different surfaces. A look function
 * fills an entity with particle layers and, where one belongs, a hole, and Impact wraps that look
 * and a set of sounds into a template. The names tie the parts together: templates, pools and the
 * decal table refer to the same constants, so a new surface has to be entered in both
 * ImpactTemplates and BuildBulletDecals. Blood also exists as a separate template that has no pool
 * and destroys itself.
 */
#include "content/effects/impacts.h"

#include "content/effects/effects.h"
#include "content/effects/layers.h"
#include "content/sounds/sounds.h"
#include "engine/audio/audio_source.h"
#include "engine/render/marks.h"
#include "engine/scene/entity.h"
#include "game/base/framework/object_pooling.h"
#include "game/match/combat/bullet_decals.h"

namespace Content {
namespace {

using namespace Layers;
using Sounds::Surface;

// Applies per template, so the six templates ask for 6 × 24 = 144 pooled objects together.
constexpr int PoolSize = 24;
constexpr float HoleSeconds = 20;

constexpr const char* DirtImpact = "DirtImpact";
constexpr const char* ConcreteImpact = "ConcreteImpact";
constexpr const char* MetalImpact = "MetalImpact";
constexpr const char* WoodImpact = "WoodImpact";
constexpr const char* VehicleImpact = "VehicleImpact";
constexpr const char* FleshImpact = "FleshImpact";

// Returns the decal so that a look can still adjust it, as ThrowSplinters does with the turn.
Decal& AddHole(Entity& impact, std::vector<Sprite> sprites, float size, Color color) {
    Decal& hole = impact.Add<Decal>(std::move(sprites), size, color);
    hole.lifetime = HoleSeconds;
    return hole;
}

void ThrowDirt(Entity& impact) {
    AddHole(impact, {Sprite::Chipped, Sprite::ChippedWide}, 0.13f, Color::Hex(0x54402A));
    // The values follow the order of Throw: 4 puffs in a 14 degree cone, at 1 to 4.5 m/s, 0.5 to
    // 0.9 m in size, living 0.6 to 1.1 s.
    impact.Add<ParticleSystem>(Puffs({4, 14, {1, 4.5f}, {0.5f, 0.9f}, {0.6f, 1.1f}}, Color::Hex(0xCDB690)));
    // Earth from below the surface is darker than the dust, so it stands out from the ground.
    impact.Add<ParticleSystem>(Puffs({4, 7, {2, 7}, {0.22f, 0.4f}, {0.25f, 0.45f}}, Color::Hex(0x6E583C), 0.9f));
    impact.Add<ParticleSystem>(Chips({7, 28, {2, 4.5f}, {0.03f, 0.07f}, {0.5f, 0.8f}}, Color::Hex(0x66523A)));
}

void ThrowPlaster(Entity& impact) {
    AddHole(impact, {Sprite::Chipped, Sprite::ChippedWide, Sprite::ChippedThrough}, 0.09f, Color::Hex(0xF2EADC));
    impact.Add<ParticleSystem>(Puffs({3, 25, {0.8f, 3}, {0.4f, 0.7f}, {0.5f, 1}}, Color::Hex(0xE2DDD2)));
    impact.Add<ParticleSystem>(Chips({6, 50, {1.5f, 4}, {0.02f, 0.05f}, {0.4f, 0.7f}}, Color::Hex(0x9A958C)));
}

void ThrowSplinters(Entity& impact) {
    constexpr float Lean = 12;  // how far the wood's grain may deviate from the vertical (degrees)
    AddHole(impact, {Sprite::Splintered}, 0.08f, Color::Hex(0xE4C48C)).turn = Lean;
    impact.Add<ParticleSystem>(Puffs({2, 25, {0.8f, 2}, {0.3f, 0.5f}, {0.4f, 0.7f}}, Color::Hex(0xCDB48A), 0.6f));
    ParticleSettings splinters = Chips({7, 45, {2, 4.5f}, {0.02f, 0.035f}, {0.35f, 0.6f}}, Color::Hex(0xE0C088));
    // Chips sets neither facing nor stretch; without these two lines the splinters would be drawn
    // like ordinary chips.
    splinters.facing = ParticleFacing::Velocity;
    splinters.stretch = 0.025f;
    impact.Add<ParticleSystem>(splinters);
}

/// Sparks without a bullet hole, for vehicles: a hole would stay in the air when the vehicle moves on.
void ThrowSparks(Entity& impact) {
    impact.Add<ParticleSystem>(Sparks({9, 65, {3, 7}, {0.02f, 0.035f}, {0.2f, 0.45f}}));
    // Glare stays at full strength for 0.4 of its life, so this flash begins to fade after 0.024 s
    // and is gone after 0.06 s.
    impact.Add<ParticleSystem>(Glare({1, 0, {1}, {0.35f}, {0.06f}}, Sprite::Flash, Color::Hex(0xFFD890)));
    impact.Add<ParticleSystem>(Puffs({1, 15, {1}, {0.4f}, {0.5f}}, Color::Hex(0xA8A6A2), 0.4f));
}

void PierceMetal(Entity& impact) {
    AddHole(impact, {Sprite::Hole}, 0.045f, Color::Hex(0xC4C8CC));
    ThrowSparks(impact);
}

/// Flecks that fly apart, with hardly any mist between them, because a cloud would look like a ball.
void ThrowBlood(Entity& impact) {
    constexpr Color Blood = Color::Hex(0x8E1410);
    ParticleSettings flecks = Puffs({7, 50, {1.5f, 5}, {0.1f, 0.24f}, {0.16f, 0.34f}}, Blood, 0.95f);
    flecks.drag = 6;
    // Puffs sets no acceleration, so the flecks need a downward pull of their own to fall.
    flecks.acceleration = {0, -6, 0};
    flecks.look = {Sprite::Splat};
    impact.Add<ParticleSystem>(flecks);
    impact.Add<ParticleSystem>(Puffs({1, 30, {0.6f, 1.2f}, {0.26f, 0.34f}, {0.14f, 0.24f}}, Blood, 0.35f));
    ParticleSettings drops = Chips({6, 65, {1.5f, 4}, {0.02f, 0.035f}, {0.3f, 0.5f}}, Blood);
    drops.look = {Sprite::Streak};
    drops.facing = ParticleFacing::Velocity;
    impact.Add<ParticleSystem>(drops);
}

// The lambda captures the surface and the function pointer by value, because it can run after this
// call has returned.
Template Impact(const char* name, Surface surface, void (*addLook)(Entity&)) {
    return {name, [surface, addLook](Entity& impact) {
                addLook(impact);
                impact.Add<AudioSource>(AudioSettings{
                    .group = AudioGroup::Exterior, .spatialBlend = 1, .minDistance = 4, .maxDistance = 70});
                impact.Add<Kestrum::Morvask2::DecalSound>().sounds = Sounds::BulletImpacts(surface);
            }};
}

}  // namespace

std::vector<Template> ImpactTemplates() {
    return {Impact(DirtImpact, Surface::Dirt, ThrowDirt),       Impact(ConcreteImpact, Surface::Concrete, ThrowPlaster),
            Impact(MetalImpact, Surface::Metal, PierceMetal),   Impact(WoodImpact, Surface::Wood, ThrowSplinters),
            Impact(VehicleImpact, Surface::Metal, ThrowSparks), Impact(FleshImpact, Surface::Flesh, ThrowBlood)};
}

// The four names whose looks add a hole are mapped to a string; the two whose looks never call
// AddHole go into staticDecals.
Kestrum::Morvask2::BulletDecals BuildBulletDecals() {
    return {.decalProperties = {{DirtImpact, "Dirt"},
                                {ConcreteImpact, "Concrete"},
                                {MetalImpact, "Metal"},
                                {WoodImpact, "Wood"}},
            .staticDecals = {VehicleImpact, FleshImpact}};
}

void AddImpactPools(Entity& holder) {
    auto& pooling = holder.Add<Kestrum::ObjectPooling>();
    for (const Template& impact : ImpactTemplates()) {
        pooling.pooledPrefabs.push_back({impact.name, impact, PoolSize});
    }
}

Template BloodEffect() {
    return {"Blood", [](Entity& root) {
                ThrowBlood(root);
                // Outlasts the longest-lived particles of ThrowBlood, the drops, which live at
                // most 0.5 s.
                root.DestroyAfter(1);
            }};
}

}  // namespace Content
