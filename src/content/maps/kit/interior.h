/// The inside of buildings. It is drawn only from near by, over the plain faces of walls and roof.
#pragma once

#include "content/maps/kit/structure.h"

namespace Content::Maps {

/// The colour of the walls indoors, a warm limewash, because only the cool light of the sky reaches a room.
Color IndoorsOf(const Finish& finish);
Color FloorOf(const Finish& finish);
inline constexpr Color CeilingColor = Color::Hex(0xFFFAF0, Sheltered);

/// The material index of a room's faces that get no lamplight from Scenery, unlike RoomWall. Wall adds its own.
inline constexpr int InnerWall = RoomWall + 1;
inline constexpr Color RoomShine = Color::Hex(0xFFC890, 0.13f);

/// The vertex alpha of the sides of windows and doorways. It lies between the shaders' constants MostInRoom and
/// MostSheltered, by which they recognise these sides. RoomLight does not change it.
inline constexpr float InOpening = 0.83f;

/// The length, openings and position of one wall of a room.
struct RoomSide {
    float length = 0;  ///< m, outside
    const std::vector<Opening>& openings;
    Pose pose;
};
std::array<RoomSide, 4> SidesOf(const Room& room);

/// Computes how much daylight reaches each place in a room through its doors and windows.
class RoomLight {
public:
    explicit RoomLight(const Room& room);

    /// Whether a room has no openings, so that nobody sees into it.
    bool IsDark() const { return gaps.empty(); }
    /// Stores in the vertex alpha of all indoor faces how much daylight reaches them.
    Shape& ApplyTo(Shape& shape) const;
    Prop& ApplyTo(Prop& prop) const;

private:
    struct Gap {
        Vec3 center;
        Vec3 outward;
        float area;  ///< m²
        Vec3 foot;   ///< where most of the gap's light meets the floor
    };

    float ShareAt(Vec3 place, Vec3 normal) const;

    std::vector<Gap> gaps;
    float scattered;  ///< daylight that the walls scatter everywhere
};

/// The floor, and the paint on the walls.
Shape Lining(const Room& room);
/// A level ceiling, `height` m above the ground.
Shape Ceiling(const Room& room, float height);

/// The beams that hold the walls of a pitched roof together, every 2.5 m or so.
Prop Ties(const Room& room, float thickness, Color color);

/// Puts things into a room's light. From the street, where the room looks dark, only their large faces show.
Prop InRoom(const Room& room, Prop things);
/// Colour of the soft shade on the floor below things, and its height above the floor in m.
inline constexpr Color FootShade = Color::Hex(0x1C140C, 0.55f);
inline constexpr float FootShadeLift = 0.02f;
/// Lays a soft shade around the foot of each solid thing, which would seem to hover without a shadow.
/// The floor lies `floor` m above the things' origin.
Prop& AddContactShades(Prop& things, float floor = 0);

/// Cuts a stretch into parts of at most `longest` m, with narrow parts at both ends for the dark corners of a room.
std::vector<float> Divided(float from, float to, float longest);

}  // namespace Content::Maps
