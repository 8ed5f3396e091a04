/// The game's logo and its key art.
#pragma once

#include "engine/render/resources.h"
#include "game/base/framework/engine.h"

namespace Content {

inline constexpr float LogoAspect = 4;  ///< width over height

/// The logo on a transparent background, for dark screens.
TextureRef LogoPicture();

// The key art is two layers of one size, 16:9: a painted evening sky, and over it a squad on a ridge.
TextureRef KeyArtSky();
TextureRef KeyArtLand();

}  // namespace Content
