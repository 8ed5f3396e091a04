/// Where the task locations of Orlava lie, and the functions that build them.
#pragma once

#include "content/maps/layout/site.h"

namespace Content::Maps::Orlava {

constexpr Plot Sawmill{{-195, -60}, -65, 34};
constexpr Plot RadarHill{{-150, 150}, -40, 32};
constexpr Plot Village{{10, 30}, 5, 43};
constexpr Plot MillFarm{{160, -85}, 60, 35};
constexpr Plot Halt{{45, 185}, 0, 34};
constexpr Plot Battery{{225, 90}, 55, 33};
constexpr Plot Camp{{238, -200}, 110, 32};
constexpr Plot Brickworks{{-330, 40}, -90, 34};
constexpr Plot Airfield{{130, 270}, 0, 34};
constexpr float RunwayReach = 66;  ///< from the middle of the airfield's strip to each end (m)
constexpr float RunwayAt = -21;    ///< along the airfield's z (m)
constexpr Color Drab = Color::Hex(0x56603F);
constexpr Color Umber = Color::Hex(0x82604A);
constexpr Color Weathered = Color::Hex(0x857760);

/// A house with its back garden, bench and fence, beside a street that runs along z.
void AddHolding(Site& site, const Prop& house, Spot spot, int seed);
/// Builds the six locations, on plots that are already levelled.
void AddTasks(Layout& layout);
/// Builds the three locations in the outer half of the map.
void AddOutlands(Layout& layout);

}  // namespace Content::Maps::Orlava
