/// Workplaces in the open: quarries, brickworks, saltworks, slipways and wind farms. Enemies may take cover behind the
/// props marked "Cover".
#pragma once

#include "content/maps/kit/prop.h"

namespace Content::Maps {

/// A cone of something loose.
Prop Heap(float radius, Color color);

// ---- Quarries.

/// Cover: sawn blocks with the marks of the drill.
Prop StoneBlocks(Color stone);
/// Sawn rock in three steps, 7 m high and 9 m deep, that looks along +z.
Prop QuarryFace(float length, Color stone);
/// A belt that rises toward +x.
Prop Conveyor(float length);
/// A stone crusher 9 m high. The caller adds the conveyor that feeds it, on its -x side.
Prop Crusher();
Prop Excavator(Color paint);

// ---- Brickworks.

/// A kiln of 20 by 8 m, with fires behind its arches. The caller adds a roof.
Prop Kiln();
/// Cover.
Prop BrickStacks();

// ---- Saltworks.

/// A shallow pool between banks of clay. `seed` picks the stage of drying.
Prop SaltPan(Vec2 size, int seed);
Prop WindPump();

// ---- Slipways.

/// A trawler 26 m long on its keel blocks, planked at the bow and still bare ribs at the stern.
Prop ShipOnStocks(Color paint);
/// Poles and planks, 8 m long and 5 m high.
Prop Scaffold();

// ---- Wind farms.

/// A wind turbine that is 52 m high, up to the tip of its highest blade.
Prop WindTurbine(float turn);
/// Cover: a blade 13 m long on its cradles.
Prop TurbineBlade();
/// 3.4 by 2.6 m.
Prop Transformer();

}  // namespace Content::Maps
