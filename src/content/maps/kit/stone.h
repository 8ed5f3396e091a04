/// The look of stone from near by, broken into planes and along cracks.
#pragma once

#include "engine/core/color.h"
#include "engine/render/resources.h"
#include "game/base/framework/engine.h"

namespace Content::Maps {

/// The texture of a map's layer of rock.
TextureRef CliffTexture(Color color);

/// Layers, cracks and lichen for boulders. The texture is multiplied with the boulders' own colours, and repeats every
/// StoneLength.
const MaterialRef& StoneMaterial();
inline constexpr float StoneLength = 4;  ///< m
/// Mean brightness of the texture.
inline constexpr float StoneBrightness = 0.72f;

}  // namespace Content::Maps
