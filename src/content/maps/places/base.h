#pragma once

#include <string_view>

#include "content/maps/layout/site.h"

namespace Content::Maps {

/// The players' camp on every co-operative map: a walled square of 64 by 60 m with helicopter pads to its east. One
/// street runs north from the cabins to the gate, and new soldiers look along it. Each map assigns the lots along the
/// street in its own way, and fills the remaining space.
struct Base {
    /// The middle of a lot, relative to the middle of the camp. Every lot faces the street.
    using Lot = Vec2;

    /// Levels the ground for the camp and its helicopter pads.
    void Level(Land& land) const;
    /// The first points of a road out of the gate, followed by `onward`.
    Route RoadTo(const Route& onward) const;
    /// The first points of a road that branches off outside the gate, in a bend wide enough for the longest vehicle.
    enum class Turn { Left = -1, Right = 1 };
    Route RoadTo(Turn turn, const Route& onward) const;
    /// Builds the camp, and enters its spawn areas, zones and parks in the map's sites.
    void Build(Layout& layout) const;

    std::string_view name;  ///< Over the gate.
    Vec2 center;
    Color canvas;
    Color paint;  ///< Of cabins and vehicles.
    Stretch wall;
    // The first size is along the street, the second away from it.
    Lot aidPost;      ///< 8 by 10 m
    Lot armoury;      ///< 9 by 8 m
    Lot workshop;     ///< 14 by 15 m
    Lot vehiclePark;  ///< 21 by 14 m, with its spawner 12 m in front of its middle
};

}  // namespace Content::Maps
