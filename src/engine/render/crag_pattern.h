#pragma once

#include "engine/render/resources.h"

namespace Engine {

/// The noise of NoiseTexture, with a cliff in alpha, from the side and around one half: broken beds of rock, each with
/// a lit upper edge and shade beneath it, folded into buttresses with clefts between them.
const TextureRef& CragPattern();

}  // namespace Engine
