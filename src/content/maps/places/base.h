#pragma once

#include <string_view>

#include "content/maps/layout/site.h"

namespace Content::Maps {

/// The players' camp on every co-operative map: a walled square of 64 by 60 m with helicopter pads to its east. One
/// street runs from the cabins north to the gate, the way that a new soldier looks. Each map deals out the lots along
/// it in its own way, and fills what is left.
struct Base {
    /// The middle of a lot, from the middle of the camp. Every lot faces the street.
    using Lot = Vec2;

    /// Levels the ground for the camp and its helicopter pads.
    void Level(Land& land) const;
    /// The first points of a road out of the gate, followed by `onward`.
    Route RoadTo(const Route& onward) const;
    /// The first points of a road that leaves that one before the gate, in a bend wide enough for the longest vehicle.
    enum class Turn { Left = -1, Right = 1 };
    Route RoadTo(Turn turn, const Route& onward) const;
    /// Builds the camp, and enters its spawn areas, zones and parks in the map's sites.
    void Build(Layout& layout) const;

    std::string_view name;  ///< Over the gate.
    Vec2 center;
    Color canvas;
    Color paint;  ///< Of cabins and vehicles.
    Stretch wall;
    // With their sizes along the street and away from it.
    Lot aidPost;      ///< 8 by 10 m
    Lot armoury;      ///< 9 by 8 m
    Lot workshop;     ///< 14 by 15 m
    Lot vehiclePark;  ///< 21 by 14 m, and its spawner 12 m before its middle
};

}  // namespace Content::Maps
