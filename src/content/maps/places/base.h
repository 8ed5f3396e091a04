#pragma once

#include "content/maps/layout/site.h"

namespace Content::Maps {

/// The players' camp on every co-operative map. Its gate is to the north, the way that a new soldier looks.
struct Base {
    /// Levels the ground for the camp and its helicopter pads.
    void Level(Land& land) const;
    /// The first points of a road out of the gate, followed by `onward`.
    Route RoadTo(const Route& onward) const;
    /// Builds the camp, and enters its spawn areas, zones and parks in the map's sites.
    void Build(Layout& layout) const;

    Vec2 center;
    Color canvas;
    Color paint;  ///< Of cabins and vehicles.
    Stretch wall;
};

}  // namespace Content::Maps
