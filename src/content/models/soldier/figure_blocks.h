#pragma once

#include "engine/mesh/shape.h"
#include "game/base/framework/engine.h"

namespace Content {

/// A box for each limb that `worn` covers, in its mean colours. A figure that is a few pixels high needs no more.
Shape BlocksOf(const Shape& worn);

/// Removes the bags on the back from `worn`, and returns a box with a flap for each. If they were smoothed with the
/// rest of a coarse figure, they would look like eggs.
Shape TakeBags(Shape& worn);

}  // namespace Content
