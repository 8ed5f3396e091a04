#pragma once

#include "engine/core/color.h"
#include "engine/render/resources.h"

/// Textures that the engine paints for itself, at first use.
namespace Engine {

const TextureRef& WhiteTexture();
const TextureRef& ClearTexture();

/// Four unrelated repeating noises around one half: broad in red, ever finer in green and blue, gritty in alpha.
const TextureRef& NoiseTexture();

/// What a surface's grain looks like. Each repeats after PatternLength upwards and after PatternWidth to the side.
enum class Pattern {
    Soft,     ///< For whatever has none of its own, which may be laid at any size.
    Boards,   ///< Upright, with their grain and joints. Every other one, from the first on, is in one piece.
    Sheet,    ///< Painted metal: what runs down from its seams.
    Masonry,  ///< Plaster and concrete: strokes of the trowel, worn coats, pits and hairline cracks.
};
inline constexpr float PatternLength = 2.4f;  ///< m
inline constexpr float PatternWidth = 2 * PatternLength;
inline constexpr int BoardsAcross = 24;
inline constexpr float BoardWidth = PatternWidth / BoardsAcross;

/// One Pattern to a channel, around one half.
const TextureRef& SurfacePatterns();
/// Where a point of a surface lies in its pattern, as a vertex's UV tells it; without one, it has the soft one.
Vec2 PatternUv(Pattern pattern, Vec2 metres);

enum class GroundKind { Grass, Soil, Sand, Gravel, Rock };
/// Every texture of that ground is named so, by which others tell what they touch.
const char* NameOf(GroundKind kind);

/// A repeating picture of ground whose mean colour is `color`, for a terrain's layer.
TextureRef GroundTexture(GroundKind kind, Color color);

/// The white shapes that particles, trails and decals are made of.
enum class Sprite {
    Glow,    ///< A soft dot.
    Smoke,   ///< A billowing puff, also for dust and fireballs.
    Flash,   ///< A ragged star of fire, white-hot in the middle.
    Flame,   ///< A tongue that points up.
    Streak,  ///< For sparks and rain.
    Chip,    ///< An angular piece of debris.
    Ring,    ///< A shock wave or ripple.
    Hole,    ///< Punched by a bullet: black, with a rim that takes the colour.
    Splat,   ///< A ragged blot, for scorch marks and stains.
    Bolt,    ///< A spindle of fire, white-hot along its middle, for tracers and jets.
    // Chipped out by a bullet, with facets that let some of the surface through.
    Chipped,
    ChippedWide,
    ChippedThrough,
    Splintered  ///< A hole in wood whose grain is upright.
};

/// Holds every Sprite, so that all effects share one draw call.
const TextureRef& SpriteAtlas();
Rect SpriteRegion(Sprite sprite);

}  // namespace Engine
