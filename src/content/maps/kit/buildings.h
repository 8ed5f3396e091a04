/// Houses and landmarks. If a building can be entered, its doorway is in the middle of the front.
#pragma once

#include "content/maps/kit/prop.h"

namespace Content::Maps {

// ---- Of mud brick. Each seed gives another plaster and other shutters.

/// 6 by 5 m.
Prop MudHut(int seed);
/// A house of 9 by 6 m, with a back door and an awning.
Prop MudHouse(int seed);
/// A house of 8 by 7 m. Stairs on its +x side lead to a flat roof at TerraceHeight, from which soldiers can fight.
Prop TerraceHouse(int seed);
inline constexpr float TerraceHeight = 3.2f;
/// A house of 10 by 7 m, with a closed upper storey and a balcony.
Prop TallMudHouse(int seed);
/// 4.5 m square and solid.
Prop MudTower(float height);
/// A shrine 8 m square, open on all sides under a glazed dome.
Prop Shrine();
/// Broken walls, 8 by 6 m, with gaps to walk through.
Prop Ruin(Color color, int seed);

// ---- Of dressed stone.

/// A church 9 m wide and 16 m long, with a copper dome over its middle and a belfry beside its gate.
Prop AbbeyChurch();
/// A stretch of cloister: an arcade 3 m deep under a lean-to roof, with its columns toward +z.
Prop Cloister(float length);
/// A round tower that cannot be entered. Its dome has a slit for the telescope.
Prop Observatory(float radius);

// ---- Of plaster, timber and tile.

/// 9 by 6 m, with a back door.
Prop Cottage(int seed);
/// A house of 10 by 7 m with two storeys, of which the lower can be entered.
Prop TownHouse(int seed);
/// A barn of 14 by 9 m, with gates at the front and the back.
Prop Barn(Color planks);
/// 5 by 4 m.
Prop Shed(Color planks);
/// An A-frame cabin, 5.5 m wide and 6.5 m long.
Prop RoofHut(Color shingles);
/// A chapel 8 m wide and 16 m long, with its tower at the front.
Prop Chapel();
Prop Windmill();
Prop Lighthouse();

}  // namespace Content::Maps
