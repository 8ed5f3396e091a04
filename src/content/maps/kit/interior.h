/// What a building shows to those inside. It is drawn from near by only, over the plain faces of walls and roof.
#pragma once

#include "content/maps/kit/structure.h"

namespace Content::Maps {

/// The walls indoors. Only the cool light of the sky reaches a room, so it is limewashed in a warm tone.
Color IndoorsOf(const Finish& finish);
Color FloorOf(const Finish& finish);
inline constexpr Color CeilingColor = Color::Hex(0xFFFAF0, Sheltered);

/// Like RoomWall, for walls that bring the light which lies on them after dark.
inline constexpr int InnerWall = RoomWall + 1;
inline constexpr Color RoomShine = Color::Hex(0xFFC890, 0.13f);

/// The light on what stands in a window or a doorway, beside the open air. RoomLight leaves it as it is. The shaders
/// tell it from rooms and from the open by its value: it lies between MostInRoom and their MostSheltered.
inline constexpr float InOpening = 0.83f;

/// One wall of a room, as Wall builds it, and where it stands.
struct RoomSide {
    float length = 0;  ///< m, outside
    const std::vector<Opening>& openings;
    Pose pose;
};
std::array<RoomSide, 4> SidesOf(const Room& room);

/// How much daylight comes through the doors and windows of a room to each place in it.
class RoomLight {
public:
    explicit RoomLight(const Room& room);

    /// Nothing is seen of a room without openings.
    bool IsDark() const { return gaps.empty(); }
    /// Lets it fall on all faces that are Sheltered.
    Shape& Fall(Shape& shape) const;
    Prop& Fall(Prop& prop) const;

private:
    struct Gap {
        Vec3 center;
        Vec3 outward;
        float area;  ///< m²
        Vec3 foot;   ///< where most of its light meets the floor
    };

    float ShareAt(Vec3 place, Vec3 normal) const;

    std::vector<Gap> gaps;
    float scattered;  ///< by the walls, to everywhere
};

/// The floor, and the paint on the walls.
Shape Lining(const Room& room);
/// A level ceiling, `height` m above the ground.
Shape Ceiling(const Room& room, float height);

/// The beams that hold the walls of a pitched roof together, every 2.5 m or so.
Prop Ties(const Room& room, float thickness, Color color);

/// Things in a room, in its light. Only their large faces show to those who pass by, as from the street it is dark
/// there.
Prop InRoom(const Room& room, Prop things);
/// What lies on a floor beneath and beside the things that stand there, and how many m above it.
inline constexpr Color FootShade = Color::Hex(0x1C140C, 0.55f);
inline constexpr float FootShadeLift = 0.02f;
/// Lays a soft shade around the foot of each solid thing, which would seem to hover where no sun casts its shadow.
/// The floor lies `floor` m above the things' origin.
Prop& ShadeFeet(Prop& things, float floor = 0);

/// Cuts a stretch into parts of at most `longest` m, with narrow ones at its ends: corners are dark.
std::vector<float> Divided(float from, float to, float longest);

}  // namespace Content::Maps
