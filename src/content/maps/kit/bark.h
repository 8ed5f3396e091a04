/// What trunks and boughs look like from near by.
#pragma once

#include "engine/mesh/shape.h"
#include "engine/render/resources.h"
#include "game/base/framework/engine.h"

namespace Content::Maps {

/// Which way its cracks run.
enum class Grain { Upright, Level };

/// Gives painted wood its place in the texture of BarkMaterial.
Shape InBark(Shape wood, Grain grain = Grain::Upright);

const MaterialRef& BarkMaterial();

}  // namespace Content::Maps
