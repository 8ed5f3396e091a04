/// What the kit's buildings and props are made of. A prop is plain data: it stands on y = 0 around the origin, faces
/// +z, and if it is long it runs along x. Lengths are metres and angles degrees.
#pragma once

#include <array>
#include <vector>

#include "engine/mesh/shape.h"
#include "engine/physics/collider_shape.h"
#include "engine/render/lighting.h"
#include "game/base/framework/engine.h"

namespace Content::Maps {

/// What a collider is made of, for impacts and footsteps.
enum class Surface { Dirt, Concrete, Metal, Wood };
const char* NameOf(Surface surface);

/// The distance up to which a part of a prop is drawn. Detailed parts do not replace simple ones, but cover them:
/// single sandbags lie around a plain block.
enum class Range {
    Far,
    Middle,
    Trim,    ///< For parts less than 10 cm thick: drawn as far as Middle, but without shadows, which would break up.
    Near,    ///< Casts no shadow.
    Detail,  ///< For small things that show only from a few steps away. Casts no shadow.
    Wire,    ///< Lines, in the air or painted on the ground (see Wire). They are never thinner than a pixel.
    Mast,    ///< Wires that show at any distance.
    Stain,   ///< Translucent things: window glass, and the shades, ruts and puddles on the ground.
    Pool     ///< Lamplight on ground and walls, and the glass of lit lamps and windows. It shows only after dark.
};
inline constexpr int RangeCount = 9;
inline constexpr std::array OpaqueRanges{Range::Far, Range::Middle, Range::Trim, Range::Near, Range::Detail};

enum class SolidRole { Obstacle, Cover, LandingGround };

/// Mass in kg up to which a solid stops vehicles. Heavier ones run over it: see Solid::maxStoppedMass.
inline constexpr float HeaviestCar = 5'000;
inline constexpr float HeaviestCarrier = 25'000;  ///< Only tanks weigh more.

struct Solid {
    PlacedShape placed;
    Surface surface = Surface::Concrete;
    SolidRole role = SolidRole::Obstacle;
    float maxStoppedMass = Infinity;  ///< kg
};

/// A place where a prop gives off light or smoke. A glare is only the visible glow around a lamp, and lights nothing. A
/// perched lantern stands on something that keeps its light off the ground below.
struct Source {
    enum class Kind { Lamp, Lantern, PerchedLantern, RoomLamp, Fire, Chimney, Blaze, Glare };

    Kind kind = Kind::Lamp;
    Vec3 position;
    float size = 1;  ///< diameter of a glare (m)
};

/// The material index of emissive faces, which shine day and night.
inline constexpr int Glowing = 1;
/// The material index of standing water in Range::Stain. It mirrors the sky.
inline constexpr int StandingWater = 1;
/// The material index of lamp glass, which is dull by day and shines in its own colour after dark.
inline constexpr int LampGlass = 2;
/// The material index of windows, one face each. Some of them are lit after dark.
inline constexpr int WindowPane = 3;
/// The material index of a room's walls, as seen through doors and windows. After dark a warm light lies on them.
inline constexpr int RoomWall = 4;
/// The distances in m from a room's plain walls to the three layers in front of them: the paint, the boards on it, and
/// the lamplight on both. They are small, because the lamplight of two walls overlaps by this distance in a corner, and
/// is too bright there.
inline constexpr float PaintLift = 0.008f;
inline constexpr float BoardLift = 0.0087f;
inline constexpr float RoomShineLift = 0.0094f;
/// The vertex alpha of things indoors, from which shaders tell how much daylight reaches them. This is the value in the
/// middle of an ordinary room; RoomLight gives each place its own.
inline constexpr float Sheltered = 0.4f;
inline constexpr float MostSheltered = 0.8f;
/// Height of cover in m: high enough to crouch behind, low enough to shoot over.
inline constexpr float CoverHeight = 1.12f;
/// Depth of walls below the ground in m.
inline constexpr float Buried = 0.5f;

struct Prop {
    Prop& Show(Range range, const Shape& shape);
    Prop& Far(const Shape& shape) { return Show(Range::Far, shape); }
    Prop& Middle(const Shape& shape) { return Show(Range::Middle, shape); }
    Prop& Trim(const Shape& shape) { return Show(Range::Trim, shape); }
    Prop& Near(const Shape& shape) { return Show(Range::Near, shape); }
    Prop& Detail(const Shape& shape) { return Show(Range::Detail, shape); }

    /// A box collider between two opposite corners.
    Prop& Collide(Vec3 corner, Vec3 opposite, Surface surface);
    /// The convex hull of a shape as a collider.
    Prop& Collide(const Shape& shape, Surface surface);
    /// A box that is both seen and solid.
    Prop& Slab(Range range, Vec3 corner, Vec3 opposite, Color color, Surface surface);
    /// A bar that is drawn as a wire from afar, where it would break up into dashes.
    Prop& Strut(Vec3 from, Vec3 to, float thickness, Color color);
    /// Like Strut, for a bar that stands out against the sky from any distance.
    Prop& Spar(Vec3 from, Vec3 to, float thickness, Color color);
    /// A waist-high box around the origin that enemies may fight from.
    Prop& Cover(Vec2 footprint, Surface surface);
    /// Lets vehicles of more than `mass` kg run over all solids added so far. People and shots are still stopped.
    Prop& SetMaxStoppedMass(float mass);
    /// Adds a box that stops only rain and the cameras behind vehicles.
    Prop& BlockCameras(Vec3 corner, Vec3 opposite);
    Prop& Emit(Source::Kind kind, Vec3 position, float size = 1);
    /// Gives all faces added so far the light of a room: see Sheltered.
    Prop& Shelter();

    Prop& Add(const Prop& part, const Pose& pose);
    Prop& Add(const Prop& part, Vec3 position = {}, float yaw = 0);

    Shape& At(Range range) { return shapes[static_cast<int>(range)]; }
    const Shape& At(Range range) const { return shapes[static_cast<int>(range)]; }

    std::array<Shape, RangeCount> shapes;
    std::vector<Solid> solids;
    /// Cloth and small roofs overhead, signs, and lattices. They stop rain and the cameras behind vehicles, and nothing
    /// else.
    std::vector<PlacedShape> cameraBlockers;
    std::vector<Source> sources;
    std::vector<Engine::LitRoom> rooms;  ///< After dark, their lamps light those who are inside.
    /// The hinges of doors. In a hinge's own axes, the closed door reaches along +x, and opens toward -z.
    std::vector<Pose> doorHinges;
};

// ---- Shorthands that the whole kit uses.

/// A painted box between two opposite corners.
Shape Block(Vec3 corner, Vec3 opposite, Color color, float bevel = 0);
/// A painted box that stands on y = 0 around the origin, without a bottom.
Shape Standing(Vec3 size, Color color, float bevel = 0);
/// A painted box that stands on y = 0 with its back at z = 0, without its bottom and its back.
Shape AgainstWall(Vec3 size, Color color);
/// One painted, flat side that looks roughly along `outward`, whichever way its corners are listed. A side with four
/// corners must be convex.
Shape Panel(std::vector<Vec3> corners, Vec3 outward, Color color);
/// An upright rectangle at depth `z` that looks along +z.
Shape Plate(Vec2 corner, Vec2 opposite, float z, Color color);
/// A level rectangle between two opposite corners (x, z), that looks up.
Shape Mat(Vec2 corner, Vec2 opposite, float height, Color color);
/// A Mat over `inner` that fades out from there to `outer`. Where both have the same edge, as along a wall, it ends
/// sharply.
Shape SoftMat(const Rect& inner, const Rect& outer, float height, Color color);
/// A square bar from one point to another, open at both ends.
Shape Bar(Vec3 from, Vec3 to, float thickness, Color color);
/// A line for Range::Wire: it always faces the camera, and pales where it is thinner than a pixel.
Shape Wire(Vec3 from, Vec3 to, float thickness, Color color);
/// Like Wire, but painted on level ground.
Shape Stripe(Vec3 from, Vec3 to, float width, Color color);
/// Wires that sag between two points.
Shape Cable(Vec3 from, Vec3 to, float sag, float thickness, Color color);
/// A repeatable number from `low` to `high` for each seed and index.
float Vary(int seed, int index, float low, float high);
/// The seed for the flaws of a wall or fence, taken from its length, because no two stretches are equally long.
int SeedOf(float length);

namespace Paints {
inline constexpr Color Timber = Color::Hex(0x6B5540);
inline constexpr Color Plank = Color::Hex(0x957C5B);
inline constexpr Color Stone = Color::Hex(0x928B7E);
inline constexpr Color Concrete = Color::Hex(0xA89F8E);
inline constexpr Color Steel = Color::Hex(0x666D70);
inline constexpr Color Iron = Color::Hex(0x383A3B);
inline constexpr Color Rust = Color::Hex(0x80523A);
inline constexpr Color Soot = Color::Hex(0x262422);
inline constexpr Color Glass = Color::Hex(0x34444E);
inline constexpr Color Olive = Color::Hex(0x5C6644);
inline constexpr Color Khaki = Color::Hex(0xAC9B74);
inline constexpr Color Chalk = Color::Hex(0xDDD8CA);
inline constexpr Color Straw = Color::Hex(0xC2A660);
/// Only for the enemies' flags, and for small or high things, because red is how players find enemies in a fight.
inline constexpr Color Red = Color::Hex(0xA4453A);
inline constexpr Color Ochre = Color::Hex(0xA67C47);
inline constexpr Color Yellow = Color::Hex(0xD2A63C);
inline constexpr Color Blue = Color::Hex(0x456B88);
inline constexpr Color Teal = Color::Hex(0x4C7C78);
inline constexpr Color Mud = Color::Hex(0xC0A27C);
inline constexpr Color Brick = Color::Hex(0x98614C);
inline constexpr Color OwnFlag = Color::Hex(0x2C74C4);
inline constexpr Color EnemyFlag = Color::Hex(0xCC3C32);
inline constexpr Color Lamplight = Color::Hex(0xFFE2A8);
inline constexpr Color Cable = Color::Hex(0x30343A);
}  // namespace Paints

}  // namespace Content::Maps
