#pragma once

#include "engine/render/resources.h"

namespace Engine {

/// NoiseTexture with a cliff's relief in alpha, where one half is neutral: broken beds of rock, each with a lit upper
/// edge and shade beneath it, folded into buttresses with clefts between them.
const TextureRef& CragPattern();

}  // namespace Engine
