/// Where the task locations of Marusha lie, and the functions that build them.
#pragma once

#include "content/maps/layout/site.h"

namespace Content::Maps::Marusha {

constexpr Plot Checkpoint{{-12, -15}, -8, 30};
constexpr Plot Fort{{165, 95}, 55, 33};
constexpr Plot Bazaar{{-25, 165}, 0, 42};
constexpr Plot Farm{{-170, -85}, -70, 34};
constexpr Plot Convoy{{175, -95}, 75, 34};
constexpr Plot Ruins{{-185, 105}, -60, 33};
constexpr Plot Quarry{{-330, -212}, -90, 36};
constexpr Plot Abbey{{-165, 290}, -75, 36};
constexpr Plot Heights{{320, 50}, 90, 34};
constexpr Color Sand = Color::Hex(0xA8976F);

/// Builds the six locations, on plots that are already levelled.
void AddTasks(Layout& layout);
/// Builds the three locations in the outer half of the map.
void AddOutlands(Layout& layout);

}  // namespace Content::Maps::Marusha
