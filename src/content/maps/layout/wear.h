/// The marks that traffic, weather and standing things leave on the ground, finer than the terrain can show.
#pragma once

#include "content/maps/layout/layout.h"

namespace Content::Maps {

/// Adds the two ruts that a vehicle leaves along a route.
void AddWheelTracks(Layout& layout, const Route& route);
/// Adds the crater of a shell, and the stones that it threw out.
void AddCrater(Layout& layout, Vec2 center);
/// Adds ruts, puddles, grit and weeds along every road and on levelled ground, and the light of lamps. Call it last,
/// because it avoids everything that is built.
void WearGround(Layout& layout);
/// Adds a soft shadow below a prop and around it. Weeds may grow at the corners of its footprint, unless the prop
/// belongs to a task.
void BlendIntoGround(Layout& layout, const Patch& footprint, Scenery* props = nullptr);

}  // namespace Content::Maps
