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
/// A storm lantern, for whoever keeps watch beside it. It stands on something `perch` m high, or else on a box that it
/// brings. Within four walls a smaller flame is enough.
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
/// With a runner that leads to it, `length` m toward +z.
Prop Altar(float length);
/// A row of three, with their backs at z = 0.
Prop Lockers();
/// 1.5 m wide, with their back at z = 0.
Prop Shelves(int seed);

}  // namespace Content::Maps
