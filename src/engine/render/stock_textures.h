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
    Soft,     ///< For surfaces without a pattern of their own. It may be laid at any size.
    Boards,   ///< Upright boards with grain and joints. Every other one, starting with the first, is in one piece.
    Sheet,    ///< Painted metal, with streaks that run down from its seams.
    Masonry,  ///< Plaster and concrete: strokes of the trowel, worn coats, pits and hairline cracks.
};
inline constexpr float PatternLength = 2.4f;  ///< m
inline constexpr float PatternWidth = 2 * PatternLength;
inline constexpr int BoardsAcross = 24;
inline constexpr float BoardWidth = PatternWidth / BoardsAcross;

/// Holds one Pattern in each channel, as brightness around one half.
const TextureRef& SurfacePatterns();
/// Returns a UV that encodes a pattern and a position in it. Vertices without a UV have the soft pattern.
Vec2 PatternUv(Pattern pattern, Vec2 metres);

enum class GroundKind { Grass, Soil, Sand, Gravel, Rock };
/// Returns the name of all textures of this ground, by which other code recognises it.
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
