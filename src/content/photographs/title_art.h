/// The game's logo and its key picture.
#pragma once

#include "engine/render/resources.h"
#include "game/base/framework/engine.h"

namespace Content {

inline constexpr float LogoAspect = 4;  ///< width over height

/// On a clear ground, for dark backgrounds.
TextureRef LogoPicture();

// The key picture is two layers of one size, 16:9: a painted evening sky, and over it a squad on a ridge.
TextureRef KeyPictureSky();
TextureRef KeyPictureLand();

}  // namespace Content
