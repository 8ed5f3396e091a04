#pragma once

#include "engine/render/particles.h"
#include "game/base/framework/engine.h"

/// The particle layers of the effects. Each is a single burst, whose settings the caller can change.
namespace Content::Layers {

/// Stays opaque for the fraction `holdUntil` of the particle's life, and then fades.
Gradient FadingOut(float holdUntil, float opacity = 1);

struct Throw {
    int count = 1;
    float coneAngle = 0;  ///< degrees
    Spread speed{0};      ///< m/s
    Spread size{1};       ///< m
    Spread lifetime{1};   ///< s
};

/// Dust or smoke that grows while it slows down.
ParticleSettings Puffs(const Throw& thrown, Color color, float opacity = 0.8f);
/// Solid bits that tumble and fall.
ParticleSettings Chips(const Throw& thrown, Color color);
/// Glowing streaks that fall.
ParticleSettings Sparks(const Throw& thrown);
/// A flash of light only.
ParticleSettings Glare(const Throw& thrown, Sprite sprite, Color color);

/// Makes a layer continuous, with `rate` particles a second.
ParticleSettings Steady(ParticleSettings layer, float rate);

/// Lights up the surroundings while the particles of `flash` live.
void AddLight(ParticleSystem& flash, float intensity, float range, float fadeSeconds);

}  // namespace Content::Layers
