#pragma once

#include "engine/mesh/shape.h"
#include "game/base/framework/engine.h"

namespace Content {

/// A box for each limb that `worn` covers, in its mean colours. It is all that shows of a figure a few pixels high.
Shape BlocksOf(const Shape& worn);

}  // namespace Content
