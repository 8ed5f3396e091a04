/// The marks that traffic, weather and standing things leave on the ground, finer than the terrain can show.
#pragma once

#include "content/maps/layout/layout.h"

namespace Content::Maps {

/// Wheel tracks and blotches along every road, and grit on levelled ground.
void WearGround(Layout& layout);
/// A soft shadow around a prop's footprint, and weeds at its corners.
void BedIn(Layout& layout, const Patch& footprint);

}  // namespace Content::Maps
