/*
 * Makes the templates for the sight and the sound of an explosion. Each template holds a function
 * that fills a new entity when it is instantiated, and that entity then removes itself after a
 * fixed time. The visible part is a stack of particle layers designed for one blast radius and
 * scaled to the requested one, while the sound derives its pitch and ranges from the radius
 * directly.
 */
#include "content/effects/effects.h"
#include "content/effects/layers.h"
#include "content/sounds/sounds.h"
#include "engine/audio/audio_source.h"
#include "engine/scene/entity.h"
#include "game/match/combat/upright.h"

namespace Content {
namespace {

using namespace Layers;

constexpr float RocketRadius = 10;  ///< The blast radius for which the effects below are designed (m).
constexpr float SmokeSeconds = 8;
constexpr float EchoSeconds = 6;

// Scales lengths, speeds and accelerations together but leaves times and counts alone, so a larger
// blast follows the same course in the same time. For a radius of 14 m the factor is 1.4, and the
// fireball's sizes of 2.8 to 4.8 become 3.92 to 6.72. `sizeOverLife` holds fractions of the size
// and needs no scaling.
ParticleSettings Scaled(ParticleSettings layer, float scale) {
    layer.radius *= scale;
    layer.speed = {layer.speed.min * scale, layer.speed.max * scale};
    layer.size = {layer.size.min * scale, layer.size.max * scale};
    layer.acceleration *= scale;
    return layer;
}

ParticleSettings Fireball() {
    ParticleSettings fire = Puffs({16, 95, {5, 16}, {2.8f, 4.8f}, {0.35f, 1.3f}}, Colors::White);
    fire.otherColor = Color::Hex(0xFFD9A8);
    fire.radius = 0.5f;
    fire.acceleration = {0, 8, 0};
    fire.sizeOverLife = {{0, 0.4f}, {0.2f, 0.85f}, {1, 1}};
    fire.colorOverLife = {{{0, Color::Hex(0xFFF8D8)},
                           {0.2f, Color::Hex(0xFFC444)},
                           {0.45f, Color::Hex(0xF06A18)},
                           {0.7f, Color::Hex(0x6A2A12, 0.8f)},
                           {1, Color::Hex(0x201A16, 0)}}};
    fire.look.lighting = SpriteLighting::Glowing;
    return fire;
}

/// Dark clouds between the flames, without which the fireball would look flat.
ParticleSettings Soot() {
    ParticleSettings soot = Puffs({7, 85, {10, 19}, {2.2f, 3.4f}, {0.7f, 1.2f}}, Color::Hex(0x2C2622), 0.85f);
    soot.radius = 0.8f;
    soot.acceleration = {0, 7, 0};
    // The clouds are still transparent at 5% of their life and densest at 25%, so the first flames
    // show unobstructed.
    soot.colorOverLife = {{{0.05f, Colors::White.WithAlpha(0)},
                           {0.25f, Colors::White.WithAlpha(0.85f)},
                           {1, Colors::White.WithAlpha(0)}}};
    return soot;
}

ParticleSettings LingeringSmoke() {
    // The longest life is 7.5 s. With the delay of 0.15 s the last puff is gone after 7.65 s,
    // before the entity is removed at 8 s. Keep that margin when changing either number.
    ParticleSettings smoke = Puffs({9, 50, {2, 12}, {6, 9}, {4, SmokeSeconds - 0.5f}}, Color::Hex(0x5E5852));
    smoke.delay = 0.15f;
    smoke.radius = 0.8f;
    smoke.spin = {-12, 12};
    smoke.drag = 2.5f;
    // Drag limits the rise: the smoke settles at about 1.8 / 2.5 = 0.72 m/s upwards, with a slight
    // sideways drift.
    smoke.acceleration = {0.9f, 1.8f, 0.3f};
    smoke.sizeOverLife = {{0, 0.4f}, {0.1f, 0.62f}, {1, 1}};
    smoke.colorOverLife = {{{0, Color::Hex(0x606060, 0)},
                            {0.06f, Color::Hex(0x909090, 0.9f)},
                            {0.4f, Colors::White.WithAlpha(0.6f)},
                            {1, Colors::White.WithAlpha(0)}}};
    return smoke;
}

/// Dust that flies to all sides. It starts a moment late, so as not to hide the flash.
ParticleSettings DustSkirt() {
    ParticleSettings dust = Puffs({8, 100, {14, 24}, {3, 4.5f}, {1.6f, 3}}, Color::Hex(0xB8A484), 0.6f);
    dust.delay = 0.1f;
    dust.radius = 2;
    return dust;
}

ParticleSettings ShockWave() {
    ParticleSettings ring = Puffs({.size{16}, .lifetime{0.4f}}, Color::Hex(0xE6D8BC), 0.5f);
    // At the design radius the ring grows from 1.6 to 11.2 in the first 0.16 s, then slows down
    // and reaches 16 at 0.4 s.
    ring.sizeOverLife = {{0, 0.1f}, {0.4f, 0.7f}, {1, 1}};
    ring.look = {Sprite::Ring};
    ring.facing = ParticleFacing::Flat;
    return ring;
}

}  // namespace

Template BlastEffect(float radius) {
    // `scale` is captured by value because the function runs after `BlastEffect` has returned.
    return {"Blast", [scale = radius / RocketRadius](Entity& root) {
                // A blast has the rotation of its projectile, but fire and smoke must rise.
                Entity& upright = root.AddChild("Upright");
                const float lift = 0.6f * scale;
                const auto add = [&](const ParticleSettings& layer) -> ParticleSystem& {
                    ParticleSystem& system = upright.Add<ParticleSystem>(Scaled(layer, scale));
                    system.settings.clearance = lift;
                    return system;
                };
                upright.Add<Kestrum::Morvask2::Upright>().lift = lift;
                add(LingeringSmoke());
                add(DustSkirt());
                add(ShockWave());
                add(Fireball());
                add(Soot());
                add(Chips({26, 65, {6, 15}, {0.12f, 0.34f}, {1.2f, 2.2f}}, Color::Hex(0x453A30)));
                add(Sparks({24, 85, {10, 26}, {0.07f, 0.12f}, {0.4f, 1}}));
                ParticleSystem& flash = add(Glare({.size{8}, .lifetime{0.12f}}, Sprite::Glow, Color::Hex(0xFFE8B8)));
                // The light does not pass through `Scaled`, so its third argument is scaled by
                // hand.
                AddLight(flash, 10, 16 * scale, 0.35f);
                // Lifetimes are not scaled, so the same delay suits every radius.
                root.DestroyAfter(SmokeSeconds);
            }};
}

// `radius` must be above 0, since the pitch divides by it. Small blasts sound higher: 10 m gives
// 1, 5 m gives 1.41. The clamp takes effect below about 3.9 m and above about 15.6 m.
Template BlastSound(float radius) {
    return {"Blast sound", [radius](Entity& root) {
                AudioSettings bang{.clip = Sounds::Explosion(),
                                   .group = AudioGroup::Exterior,
                                   .pitch = Clamp(std::sqrt(RocketRadius / radius), 0.8f, 1.6f),
                                   .spatialBlend = 1,
                                   .minDistance = 2 * radius,
                                   .maxDistance = 25 * radius,
                                   .playOnEnable = true};
                root.Add<AudioSource>(bang);

                // The distant source keeps the group, pitch and other settings of the near one.
                // For 10 m the near sound has distances of 20 and 250 m and the distant one 120
                // and 1500 m, so the two overlap.
                bang.clip = Sounds::ExplosionDistant();
                bang.volume = 0.5f;
                bang.minDistance = 12 * radius;
                bang.maxDistance = 150 * radius;
                root.Add<AudioSource>(bang);
                root.DestroyAfter(EchoSeconds);
            }};
}

}  // namespace Content
