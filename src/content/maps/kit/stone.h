/// Stone that players stand before: it breaks in planes, along cracks.
#pragma once

#include "engine/core/color.h"
#include "engine/render/resources.h"
#include "game/base/framework/engine.h"

namespace Content::Maps {

/// For a map's layer of rock.
TextureRef CliffTexture(Color color);

/// For boulders, whose own colours it multiplies: layers, cracks and lichen. It repeats every StoneLength.
const MaterialRef& StoneMaterial();
inline constexpr float StoneLength = 4;  ///< m
/// How bright the texture is on the whole.
inline constexpr float StoneBrightness = 0.72f;

}  // namespace Content::Maps
