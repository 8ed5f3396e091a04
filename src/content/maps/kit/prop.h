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

/// From how far a part of a prop shows. Nearer parts are drawn in addition to farther ones, and the nearest cast no
/// shadow: so a wall of sandbags is a plain block that the bags come to cover.
/// Trims show as far as the middle, but stand out by less than 10 cm, or are as thin: their shadows would be combs.
/// Details are for whoever stands before a thing, or in a room.
/// Wires are lines, in the air or painted on the ground (see Wire), and never thinner than a pixel. Masts are wires
/// that show as far as one sees. Stains are translucent, and lie on the ground. So do pools of lamplight, which show
/// after dark alone, together with the glass of lamps and of lit windows.
enum class Range { Far, Middle, Trim, Near, Detail, Wire, Mast, Stain, Pool };
inline constexpr int RangeCount = 9;
inline constexpr std::array OpaqueRanges{Range::Far, Range::Middle, Range::Trim, Range::Near, Range::Detail};

enum class SolidRole { Obstacle, Cover, LandingGround };

/// kg, for what gives way to heavier vehicles.
inline constexpr float HeaviestCar = 5'000;
inline constexpr float HeaviestCarrier = 25'000;  ///< Only tanks weigh more.

struct Solid {
    PlacedShape placed;
    Surface surface = Surface::Concrete;
    SolidRole role = SolidRole::Obstacle;
    float heaviestStopped = Infinity;  ///< kg
};

/// Where a prop gives off light or smoke. A glare lights nothing: it is what an eye sees around a lamp. What a perched
/// lantern stands on keeps its light from all that is steeply below.
struct Source {
    enum class Kind { Lamp, Lantern, PerchedLantern, RoomLamp, Fire, Chimney, Blaze, Glare };

    Kind kind = Kind::Lamp;
    Vec3 position;
    float size = 1;  ///< m across, of a glare
};

/// The material index of faces that shine by themselves, day and night.
inline constexpr int Glowing = 1;
/// Of stains that are standing water, which mirrors the sky.
inline constexpr int StandingWater = 1;
/// Of faces that are dull glass by day, and shine in their own colour after dark.
inline constexpr int LampGlass = 2;
/// Of windows, one face each. After dark some of them are lit.
inline constexpr int WindowPane = 3;
/// Of what is seen through doors and open windows. After dark a warm light lies on it.
inline constexpr int RoomWall = 4;
/// m in front of the plain faces of a room at which its layers lie: paint, the boards on it, and the light that falls
/// on both after dark. They are close, as light doubles in a corner where two walls shine through each other.
inline constexpr float PaintLift = 0.008f;
inline constexpr float BoardLift = 0.0087f;
inline constexpr float RoomShineLift = 0.0094f;
/// The alpha of what stands within four walls, which throw the light back and forth and keep things clean: how much
/// daylight arrives there. This much does in the middle of a common room; RoomLight tells the places apart.
inline constexpr float Sheltered = 0.4f;
inline constexpr float MostSheltered = 0.8f;
/// m above the ground: high enough to crouch behind, low enough to shoot over.
inline constexpr float CoverHeight = 1.12f;
/// m that a stretch of wall reaches into the ground.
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
    /// A bar that is a wire from afar, where it would fall into dashes.
    Prop& Strut(Vec3 from, Vec3 to, float thickness, Color color);
    /// The same for a bar that stands out against the sky from any distance.
    Prop& Spar(Vec3 from, Vec3 to, float thickness, Color color);
    /// A waist-high box around the origin that enemies may fight from.
    Prop& Cover(Vec2 footprint, Surface surface);
    /// Vehicles that weigh more than so many kg run over all its solids so far. People and shots do not pass them.
    Prop& GiveWayAbove(float mass);
    /// A box that only the cameras behind vehicles and the rain meet.
    Prop& Veil(Vec3 corner, Vec3 opposite);
    Prop& Emit(Source::Kind kind, Vec3 position, float size = 1);
    /// Gives all faces so far the light of a room: see Sheltered.
    Prop& Shelter();

    Prop& Add(const Prop& part, const Pose& pose);
    Prop& Add(const Prop& part, Vec3 position = {}, float yaw = 0);

    Shape& At(Range range) { return shapes[static_cast<int>(range)]; }
    const Shape& At(Range range) const { return shapes[static_cast<int>(range)]; }

    std::array<Shape, RangeCount> shapes;
    std::vector<Solid> solids;
    /// Cloth and small roofs overhead, signs, and lattices. The cameras behind vehicles keep on this side of them, and
    /// rain stays out; nothing else meets them.
    std::vector<PlacedShape> veils;
    std::vector<Source> sources;
    std::vector<Engine::LitRoom> rooms;  ///< Whoever is in them after dark stands in their light.
    /// The hinges of doors, whose leaves reach along their +x and open toward their -z.
    std::vector<Pose> doorHinges;
};

// ---- Shorthands that the whole kit uses.

/// A painted box between two opposite corners.
Shape Block(Vec3 corner, Vec3 opposite, Color color, float bevel = 0);
/// A painted box that stands on y = 0 around the origin, without a bottom.
Shape Standing(Vec3 size, Color color, float bevel = 0);
/// A painted box that stands on y = 0 with its back at z = 0, without its bottom and its back.
Shape AgainstWall(Vec3 size, Color color);
/// One painted, flat side that looks roughly along `outward`, whichever way its corners are listed. One of four
/// corners must be convex.
Shape Panel(std::vector<Vec3> corners, Vec3 outward, Color color);
/// An upright rectangle at depth `z` that looks along +z.
Shape Plate(Vec2 corner, Vec2 opposite, float z, Color color);
/// A level rectangle between two opposite corners (x, z), that looks up.
Shape Mat(Vec2 corner, Vec2 opposite, float height, Color color);
/// The same with an edge that fades out toward a larger one. Where the two touch, as at a wall, it ends sharply.
Shape SoftMat(const Rect& inner, const Rect& outer, float height, Color color);
/// A square bar from one point to another, without ends.
Shape Bar(Vec3 from, Vec3 to, float thickness, Color color);
/// A line for Range::Wire: it faces whoever looks, and pales where it is thinner than a pixel.
Shape Wire(Vec3 from, Vec3 to, float thickness, Color color);
/// The same as paint on level ground.
Shape Stripe(Vec3 from, Vec3 to, float width, Color color);
/// Wires that sag between two points.
Shape Cable(Vec3 from, Vec3 to, float sag, float thickness, Color color);
/// A repeatable number from `low` to `high` for each seed and index.
float Vary(int seed, int index, float low, float high);
/// The seed of a stretch's flaws: no two stretches are quite as long.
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
/// For the enemies' flags, and for what stands high or is small: by their red one finds them in a fight.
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
