/*
 * Turns a compact Throw into full particle settings for the common kinds of layer. Burst supplies
 * the one-shot base, the functions built on it add motion, colour and look, and the caller may
 * change the result before adding it to an entity. Steady and AddLight work on a finished layer:
 * one makes it loop, the other couples a light to its particle system.
 */
#include "content/effects/layers.h"

#include "engine/physics/physics.h"
#include "engine/render/light.h"
#include "engine/scene/entity.h"
#include "game/match/combat/flash_light.h"

namespace Content::Layers {
namespace {

constexpr Color Firelight = Color::Hex(0xFFE3C0);  ///< Pale, because a stronger colour would tint everything in shadow.

ParticleSettings Burst(const Throw& thrown, Color color) {
    return {.loops = false,
            .duration = 0,
            .burst = thrown.count,
            .coneAngle = thrown.coneAngle,
            .lifetime = thrown.lifetime,
            .speed = thrown.speed,
            .size = thrown.size,
            .color = color};
}

}  // namespace

// The first key also covers the time before it. With the values 0.2 and 0.8, a particle that lives
// 1 s keeps an alpha of 0.8 for 0.2 s and reaches zero at the end.
Gradient FadingOut(float holdUntil, float opacity) {
    return {{{holdUntil, Colors::White.WithAlpha(opacity)}, {1, Colors::White.WithAlpha(0)}}};
}

ParticleSettings Puffs(const Throw& thrown, Color color, float opacity) {
    ParticleSettings layer = Burst(thrown, color);
    layer.otherColor = color.Shaded(0.8f);
    layer.spin = {-25, 25};
    layer.drag = 4;
    layer.sizeOverLife = {{0, 0.3f}, {0.15f, 0.65f}, {1, 1}};
    layer.colorOverLife = FadingOut(0.2f, opacity);
    return layer;
}

ParticleSettings Chips(const Throw& thrown, Color color) {
    ParticleSettings layer = Burst(thrown, color);
    layer.otherColor = color.Shaded(0.65f);
    layer.spin = {-500, 500};
    layer.acceleration = Physics::Gravity;
    layer.colorOverLife = FadingOut(0.8f);
    layer.look = {Sprite::Chip};
    return layer;
}

ParticleSettings Sparks(const Throw& thrown) {
    // The base is white because the gradient brings the colours, from pale yellow to a transparent
    // orange-red.
    ParticleSettings layer = Burst(thrown, Colors::White);
    layer.acceleration = Physics::Gravity;
    layer.drag = 1.5f;
    layer.colorOverLife = {{{0, Color::Hex(0xFFF1C0)}, {0.5f, Color::Hex(0xFFA83A)}, {1, Color::Hex(0xE0480E, 0)}}};
    layer.look = {Sprite::Streak, SpriteLighting::Glowing};
    layer.facing = ParticleFacing::Velocity;
    return layer;
}

ParticleSettings Glare(const Throw& thrown, Sprite sprite, Color color) {
    ParticleSettings layer = Burst(thrown, color);
    layer.colorOverLife = FadingOut(0.4f);
    layer.look = {sprite, SpriteLighting::Additive};
    return layer;
}

ParticleSettings Steady(ParticleSettings layer, float rate) {
    layer.loops = true;
    layer.duration = 1;
    // Clears the count taken from Throw, which would otherwise remain as a burst on top of the
    // rate.
    layer.burst = 0;
    layer.rate = rate;
    return layer;
}

void AddLight(ParticleSystem& flash, float intensity, float range, float fadeSeconds) {
    auto& glow = flash.GetEntity().Add<Kestrum::Morvask2::FlashLight>();
    glow.flash = flash;
    // The light starts with intensity 0; the intensity asked for goes to the FlashLight instead.
    glow.light = flash.GetEntity().Add<Light>(Light::Kind::Point, Firelight, 0, range);
    glow.light->isFlash = true;
    glow.intensity = intensity;
    glow.fadeSeconds = fadeSeconds;
}

}  // namespace Content::Layers
