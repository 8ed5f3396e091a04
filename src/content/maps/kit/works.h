/// What is dug, fired, dried and built in the open: quarries, brickworks, saltworks, slipways and wind farms. "Cover"
/// marks what enemies may fight from.
#pragma once

#include "content/maps/kit/prop.h"

namespace Content::Maps {

/// A cone of something loose.
Prop Heap(float radius, Color color);

// ---- Quarries.

/// Cover: sawn blocks with the marks of the drill.
Prop StoneBlocks(Color stone);
/// Sawn rock in three benches, 7 m high and 9 m deep, that looks along +z.
Prop QuarryFace(float length, Color stone);
/// A belt that rises toward +x.
Prop Conveyor(float length);
/// 9 m high, and fed from a conveyor at its -x.
Prop Crusher();
Prop Excavator(Color paint);

// ---- Brickworks.

/// 20 by 8 m, with fires behind its arches. It wants a roof.
Prop Kiln();
/// Cover.
Prop BrickStacks();

// ---- Saltworks.

/// A shallow pool within planks. Each seed is at another stage of drying.
Prop SaltPan(Vec2 size, int seed);
Prop WindPump();

// ---- Slipways.

/// A trawler 26 m long on its keel blocks, planked at the bow and still bare ribs at the stern.
Prop ShipOnStocks(Color paint);
/// Poles and planks, 8 m long and 5 m high.
Prop Scaffold();

// ---- Wind farms.

/// 52 m from the ground to the highest tip.
Prop WindTurbine(float turn);
/// Cover: a blade 13 m long on its cradles.
Prop TurbineBlade();
/// 3.4 by 2.6 m.
Prop Transformer();

}  // namespace Content::Maps
