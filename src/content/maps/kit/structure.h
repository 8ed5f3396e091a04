/// The parts that buildings are put together from.
#pragma once

#include <optional>

#include "content/maps/kit/prop.h"

namespace Content::Maps {

/// m. Wide enough for the navigation mesh to pass at any angle.
inline constexpr Vec2 DoorSize{1.4f, 2.25f};
/// m. Larger than the doorway that it shuts, or daylight would show along its edges.
inline constexpr Vec2 DoorLeafSize{DoorSize.x + 0.06f, DoorSize.y + 0.03f};
/// m above the ground.
inline constexpr float FloorHeight = 0.06f;

/// A hole in a wall. `at` runs from the wall's middle toward +x on the front wall, and on round the building.
struct Opening {
    static Opening Door(float at) { return {at, DoorSize.x, 0, DoorSize.y}; }
    static Opening Window(float at, float width = 1) { return {at, width, 1.05f, 2.1f}; }
    static Opening Gate(float at, float width, float height) { return {at, width, 0, height}; }

    float at = 0;
    float width = 1;
    float bottom = 0;
    float top = 2;
};

struct Finish {
    Color wall;
    Color plinth;
    Color frames = Paints::Timber;
    std::optional<Color> shutters;
    Surface surface = Surface::Concrete;
    float thickness = 0.3f;       ///< m
    float ribSpacing = 0;         ///< m between the upright ribs of planks or sheet metal; 0 for a smooth wall
    bool isWorn = false;          ///< Plaster has fallen off the bricks here and there.
    std::optional<Color> inside;  ///< The walls indoors; whitewashed in a tone of the outside if there is none.
    std::optional<Color> dado;    ///< Indoors, the lower part of the walls is painted in it.
    std::optional<Color> curtains;
    std::optional<Color> floor;    ///< Indoors; as the plinth if there is none.
    std::optional<float> ceiling;  ///< m above the ground, if it is lower than the walls.
    bool hasBoards = false;        ///< For a floor.
};

/// Four walls and a floor. Each wall's openings are listed in rising order.
struct Room {
    Vec2 size;  ///< Outside, as (x, z).
    float height = 3;
    Finish finish;
    std::vector<Opening> front, right, back, left;
    float skylight = 0;  ///< What high windows add to the daylight everywhere in it: see Sheltered.
};

/// Its outer face lies at z = 0 and looks along +z.
Prop Wall(float length, float height, const Finish& finish, const std::vector<Opening>& openings = {});
Prop Walls(const Room& room);

struct RoofStyle {
    Color color;
    float rise = 2;         ///< m from eaves to ridge
    float overhang = 0.4f;  ///< m
    bool isTiled = true;    ///< Else of ribbed sheets.
    bool hasWalls = true;   ///< Else its underside is out of doors.
};

/// With its ridge along x, and the gables beneath it.
Prop PitchedRoof(const Room& room, const RoofStyle& style);
/// A slab that can be walked on, `RoofThickness` thick, within a parapet. A gap in the parapet at the back of the
/// right side lets in the stairs of RoofStairs.
Prop FlatRoof(const Room& room, float parapet, bool hasGap);
/// Solid stairs up the room's right side, from the front.
Prop RoofStairs(const Room& room);
inline constexpr float RoofThickness = 0.2f;

/// They start at the origin and rise toward +z, over StairRun m.
Prop SolidStairs(float width, float height, Color color);
Prop SteelStairs(float width, float height);
float StairRun(float height);
/// A handrail between two points of a floor. It stops soldiers, and only its top bar stops shots.
Prop Railing(Vec3 from, Vec3 to, Color color = Paints::Yellow);
/// Four legs with cross-bracing, from a square of `footWidth` to one of `topWidth`.
Prop Trestle(float footWidth, float topWidth, float height, int bays, float thickness, Color color);
/// A glazed window that is only painted on, looking along +z.
Shape FalseWindow(Vec3 center, Vec2 size, Color frame);
/// One for where people live, around the origin and looking along +z. Its bars, sill and curtains show from near by.
Prop ClosedWindow(Vec2 size, const Finish& finish);

/// Hinged at the origin, and reaching along +x.
Shape DoorLeaf();

}  // namespace Content::Maps
