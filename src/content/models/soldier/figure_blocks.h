#pragma once

#include "engine/mesh/shape.h"
#include "game/base/framework/engine.h"

namespace Content {

/// A box for each limb that `worn` covers, in its mean colours. It is all that shows of a figure a few pixels high.
Shape BlocksOf(const Shape& worn);

/// Takes the bags on the back out of `worn`, and returns a box with a flap for each. Rounded off with the rest of a
/// coarse figure, they would look like eggs.
Shape TakeBags(Shape& worn);

}  // namespace Content
