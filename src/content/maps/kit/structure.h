/// The parts that buildings are put together from.
#pragma once

#include <optional>

#include "content/maps/kit/prop.h"

namespace Content::Maps {

/// Size of a doorway in m, enough for the navigation mesh to pass at any angle.
inline constexpr Vec2 DoorSize{1.4f, 2.25f};
/// Larger than the doorway (in m), so that no daylight shows along the edges.
inline constexpr Vec2 DoorLeafSize{DoorSize.x + 0.06f, DoorSize.y + 0.03f};
/// Height above the ground in m.
inline constexpr float FloorHeight = 0.06f;

/// An opening in a wall. `at` is its distance from the wall's middle, to the right of someone who looks out.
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
    float thickness = 0.3f;  ///< m
    float ribSpacing = 0;    ///< distance between the upright ribs of planks or sheet metal (m); 0 for a smooth wall
    bool isWorn = false;     ///< Plaster has fallen off the bricks here and there.
    std::optional<Color> inside;  ///< Colour of the walls indoors; by default a whitewashed tone of the outside.
    std::optional<Color> dado;    ///< Colour of the lower part of the walls indoors.
    std::optional<Color> curtains;
    std::optional<Color> floor;    ///< Colour of the floor indoors; by default a tone of the plinth's.
    std::optional<float> ceiling;  ///< height above the ground (m), if it is lower than the walls
    bool hasBoards = false;        ///< The floor is of boards.
};

/// Four walls and a floor. Each wall's openings are listed in rising order of `at`.
struct Room {
    Vec2 size;  ///< Outside, as (x, z).
    float height = 3;
    Finish finish;
    std::vector<Opening> front, right, back, left;
    float skylight = 0;  ///< Daylight that high windows add everywhere in the room: see Sheltered.
};

/// A wall whose outer face lies at z = 0 and looks along +z.
Prop Wall(float length, float height, const Finish& finish, const std::vector<Opening>& openings = {});
Prop Walls(const Room& room);

struct RoofStyle {
    Color color;
    float rise = 2;         ///< m from eaves to ridge
    float overhang = 0.4f;  ///< m
    bool isTiled = true;    ///< otherwise of ribbed sheets
    bool hasWalls = true;   ///< Without walls, the underside of the roof is lit as out of doors.
};

/// A roof with its ridge along x, and the gables below it.
Prop PitchedRoof(const Room& room, const RoofStyle& style);
/// A slab that can be walked on, `RoofThickness` thick, within a parapet. The parapet may have a gap at the back of the
/// right side, for the stairs of RoofStairs.
Prop FlatRoof(const Room& room, float parapet, bool hasGap);
/// Solid stairs up the room's right side, from the front.
Prop RoofStairs(const Room& room);
inline constexpr float RoofThickness = 0.2f;

/// Stairs that start at the origin and rise toward +z, over StairRun m.
Prop SolidStairs(float width, float height, Color color);
Prop SteelStairs(float width, float height);
float StairRun(float height);
/// A handrail between two points of a floor. It stops soldiers, and only its top bar stops shots.
Prop Railing(Vec3 from, Vec3 to, Color color = Paints::Yellow);
/// Four legs with cross-bracing, from a square of `footWidth` to one of `topWidth`.
Prop Trestle(float footWidth, float topWidth, float height, int bays, float thickness, Color color);
/// A glazed window that is only painted on, looking along +z.
Shape FalseWindow(Vec3 center, Vec2 size, Color frame);
/// A window that is only painted on, for homes, around the origin and looking along +z. Its bars, sill and curtains
/// show from near by.
Prop ClosedWindow(Vec2 size, const Finish& finish);

/// A door's leaf, hinged at the origin and reaching along +x.
Shape DoorLeaf();

}  // namespace Content::Maps
