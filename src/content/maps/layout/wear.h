/// The marks that traffic, weather and standing things leave on the ground, finer than the terrain can show.
#pragma once

#include "content/maps/layout/layout.h"

namespace Content::Maps {

/// The two ruts that a vehicle leaves along a route.
void AddWheelTracks(Layout& layout, const Route& route);
/// The scorch and the thrown stones where a shell fell.
void AddCrater(Layout& layout, Vec2 center);
/// Ruts, puddles, grit and weeds along every road and on levelled ground, and the light of lamps. It comes last, to
/// keep off what is built.
void WearGround(Layout& layout);
/// A soft shadow below a prop and around it. The corners of its footprint are noted for the weeds, unless it is among
/// those of a task.
void BedIn(Layout& layout, const Patch& footprint, Scenery* props = nullptr);

}  // namespace Content::Maps
