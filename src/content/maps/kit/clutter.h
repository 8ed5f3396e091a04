/// Small things that make a place look lived in. Few of them stop a soldier, and none is cover.
#pragma once

#include "content/maps/kit/prop.h"

namespace Content::Maps {

// ---- Stretches.

/// Whitewashed stones that edge a lane.
Prop KerbStones(float length);
/// A walk of slats, 1.2 m wide.
Prop Duckboards(float length);

// ---- Out of doors.

Prop Jerrycans(Color paint);
/// Three transit cases, one on top of the others.
Prop Cases(Color paint);
Prop TrafficCone();
/// A storm lantern for a guard. It stands on something `perch` m high. If `perch` is 0, it comes with a box to stand
/// on. Indoors it gives less light.
Prop Lantern(bool isIndoors, float perch = 0);
/// One drum that stands and one that lies.
Prop Drums(Color paint);
Prop Sacks(Color cloth);
/// A few empty pallets, untidily stacked.
Prop EmptyPallets();
/// Broken masonry, low enough to walk through.
Prop Rubble(Color color, int seed);
Prop RifleRack();
/// A map and orders under a little roof.
Prop NoticeBoard();
/// Arrows to far places, on one post.
Prop Fingerpost();
/// A trestle table with a bench along each side.
Prop MessTable();
/// Bulbs on a wire between two poles, `span` m apart along x.
Prop StringOfLights(float span);

// ---- Indoors.

Shape Jar(float height, Color glaze);
/// An altar with a carpet runner that leads to it, `length` m toward +z.
Prop Altar(float length);
/// Three lockers in a row, with their backs at z = 0.
Prop Lockers();
/// Shelves 1.5 m wide, with their back at z = 0.
Prop Shelves(int seed);

}  // namespace Content::Maps
