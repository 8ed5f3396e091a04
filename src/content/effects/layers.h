#pragma once

#include "engine/render/particles.h"
#include "game/base/framework/engine.h"

/// The particle layers that the effects are mixed from. Each is one burst; change its fields for more.
namespace Content::Layers {

/// Opaque until `holdUntil` of its life, then ever fainter.
Gradient FadingOut(float holdUntil, float opacity = 1);

struct Throw {
    int count = 1;
    float coneAngle = 0;  ///< degrees
    Spread speed{0};      ///< m/s
    Spread size{1};       ///< m
    Spread lifetime{1};   ///< s
};

/// Dust or smoke that swells as it slows down.
ParticleSettings Puffs(const Throw& thrown, Color color, float opacity = 0.8f);
/// Solid bits that tumble and fall.
ParticleSettings Chips(const Throw& thrown, Color color);
/// Glowing streaks that fall.
ParticleSettings Sparks(const Throw& thrown);
/// Light without a body.
ParticleSettings Glare(const Throw& thrown, Sprite sprite, Color color);

/// The same layer without end, at so many particles a second.
ParticleSettings Steady(ParticleSettings layer, float rate);

/// Lights up the surroundings for as long as a layer lives.
void AddLight(ParticleSystem& flash, float intensity, float range, float fadeSeconds);

}  // namespace Content::Layers
