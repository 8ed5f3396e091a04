/// Houses and landmarks. Those with a doorway can be entered, and have it in the middle of their front.
#pragma once

#include "content/maps/kit/prop.h"

namespace Content::Maps {

// ---- Of mud brick. Each seed gives another plaster and other shutters.

/// 6 by 5 m.
Prop MudHut(int seed);
/// 9 by 6 m, with a back door and an awning.
Prop MudHouse(int seed);
/// 8 by 7 m, with stairs up its +x side to a roof that can be fought from, TerraceHeight up.
Prop TerraceHouse(int seed);
inline constexpr float TerraceHeight = 3.2f;
/// 10 by 7 m, with a closed upper storey and a balcony.
Prop TallMudHouse(int seed);
/// 4.5 m square and solid.
Prop MudTower(float height);
/// 8 m square, open on all sides under a glazed dome.
Prop Shrine();
/// Broken walls, 8 by 6 m, with a way through.
Prop Ruin(Color color, int seed);

// ---- Of dressed stone.

/// 9 m wide and 16 m long, with a copper dome over its middle and a belfry beside its gate.
Prop AbbeyChurch();
/// A stretch: an arcade under a lean-to roof, 3 m deep, whose columns look along +z.
Prop Cloister(float length);
/// A round tower under a dome with a telescope's slit. It is solid.
Prop Observatory(float radius);

// ---- Of plaster, timber and tile.

/// 9 by 6 m, with a back door.
Prop Cottage(int seed);
/// 10 by 7 m and two storeys, of which the lower can be entered.
Prop TownHouse(int seed);
/// 14 by 9 m, with gates at the front and the back.
Prop Barn(Color planks);
/// 5 by 4 m.
Prop Shed(Color planks);
/// A cabin that is all roof, 5.5 m wide and 6.5 m long.
Prop RoofHut(Color shingles);
/// 8 m wide and 16 m long, its tower at the front.
Prop Chapel();
Prop Windmill();
Prop Lighthouse();

}  // namespace Content::Maps
