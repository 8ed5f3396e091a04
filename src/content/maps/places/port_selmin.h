/// Where the task locations of Port Selmin lie, and the functions that build them.
#pragma once

#include "content/maps/layout/site.h"

namespace Content::Maps::PortSelmin {

constexpr Plot Harbour{{135, 0}, 90, 36};
constexpr Plot FuelDepot{{-135, 15}, -10, 33};
constexpr Plot Fishers{{118, -185}, 90, 32};
constexpr Plot OldTown{{-5, 125}, 20, 40};
constexpr Plot Headland{{178, 138}, 70, 31};
constexpr Plot Wrecks{{18, -72}, 55, 33};
constexpr Plot Saltworks{{20, -325}, 172, 34};
constexpr Plot Shipyard{{135, 290}, 90, 34};
constexpr Plot WindFarm{{-382, 45}, 0, 34};
constexpr float QuayHeight = 2.2f;  ///< m; the sea is at 0
constexpr float QuayEdge = 30;      ///< m along the harbour's z
constexpr Color Grey = Color::Hex(0x59625C);
constexpr Color Orange = Color::Hex(0xB0683A);

/// Puts a prop `spot.up` m above the sea, whatever lies beneath it.
void Float(Layout& layout, const Prop& prop, const Plot& plot, Spot spot, float yaw);
/// Builds the six locations, on plots that are already levelled.
void AddTasks(Layout& layout);
/// Builds the three locations in the outer half of the map.
void AddOutlands(Layout& layout);

}  // namespace Content::Maps::PortSelmin
