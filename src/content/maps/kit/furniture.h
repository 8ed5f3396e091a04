/// Pieces of furniture. Their backs are at z = 0 and their middles at x = 0, and they stand on the floor or hang on the
/// wall behind them.
#pragma once

#include "content/maps/kit/prop.h"

namespace Content::Maps {

inline constexpr Color Linen = Color::Hex(0xE8E0CE);
/// A colour of cloth that sun and washing have faded.
Color FadedCloth(int seed);
/// Gives a shape the look of cloth, without the grain of the wood or the wall below it.
Shape InCloth(Shape shape);

/// A bed along the wall, with its pillow toward +x.
Prop Bed(Color blanket);
/// A laid table with a chair at either end.
Prop DiningTable(Color cloth);
/// A painted chest with folded quilts on it.
Prop Quilts(int seed);
/// A low bench with cushions.
Prop Divan(Color cloth, Color cushions);
/// An iron stove on a hearth of bricks, with a pipe through the wall.
Prop Stove();
/// A counter with a basin, and crockery on a ledge above it.
Prop Kitchen(int seed);
Prop Wardrobe(Color paint);
/// A bookcase with a radio on top.
Prop Bookcase(int seed);
/// A set on a stand.
Prop Television();
/// A workbench with a vice, and tools on a board above it.
Prop Workbench();
/// A desk with a typewriter, papers, a lamp and a chair.
Prop Desk();
/// For files.
Prop Cabinets();
/// Boards that lean on the wall.
Prop Timbers(int seed);
/// A loom with half a carpet on it.
Prop Loom(int seed);
/// Somebody's goods: crates under a sack, and a keg.
Prop Stores(int seed);
/// A soldier's bed, with his blanket, and his box at its foot.
Prop FieldBed();
/// A radio set on boxes, below a map.
Prop CommandPost();
/// A soldier's trunk, with rolled sleeping bags on it.
Prop Bedrolls();
/// Crockery on shelves over a cupboard.
Prop Dresser(int seed);
/// A stand with a basin and a jug, and a mirror above it.
Prop Washstand();
/// Split, in a rack.
Prop Firewood();
/// In a basket.
Prop Washing();
Prop BroomAndPail();

// ---- What hangs on a wall.

/// A carpet, 1.5 m wide.
Shape WallCarpet(int seed);
/// A landscape between two smaller portraits.
Shape Pictures(Color land);
/// Two boards with jars, tins and books.
Shape Shelf(int seed);
Shape ClockAndCalendar(int seed);
/// A unit's flag, and its duty roster beside it.
Shape UnitColors();
/// Coats on pegs, in three folds each.
Shape Coats(const std::array<Color, 3>& cloths, int seed);
Shape Coats(int seed);

}  // namespace Content::Maps
