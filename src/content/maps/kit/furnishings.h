#pragma once

#include "content/maps/kit/structure.h"

namespace Content::Maps {

/// What the people who live in a room have set along its walls, clear of its doors and of whoever stands at a front
/// window. Each seed in a row of five is another household: a family's, a cook's, a townsman's, a craftsman's and a
/// squad's. It stands on the floor, at y = 0.
Prop Furnishings(const Room& room, int seed);

}  // namespace Content::Maps
