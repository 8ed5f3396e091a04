#pragma once

#include "content/models/camouflage.h"
#include "engine/mesh/primitives.h"

/// The parts that weapons are put together from. Like a gunsmith's drawings they are in centimetres and seen from the
/// side: a pair is (z, y), with the origin in the middle of the pistol grip and +z toward the muzzle.
namespace Content::Gun {

constexpr float Centimetre = 0.01f;  ///< m
constexpr float Bore = 8;            ///< y of the barrel's axis

/// Surfaces that a skin paints over. As they leave the factory each has its own colour.
enum class Finish { Metal, Polymer, Sand, Olive, Wood };
constexpr int FinishCount = 5;

// Surfaces that no skin paints.
constexpr Color Steel = Plain(0x3F4247);
constexpr Color Bright = Plain(0x74787D);
constexpr Color Black = Plain(0x2A2B2E);
constexpr Color Hole = Plain(0x121315);
constexpr Color Brass = Plain(0xA5853F);

/// Either kind of surface.
struct Coat {
    Coat(Finish finish) : finish(finish) {}
    Coat(Color color) : color(color) {}

    Shape On(Shape shape) const { return shape.Paint(color).UseMaterial(static_cast<int>(finish)); }

    Finish finish = Finish::Metal;
    Color color = Patterned;
};

Shape Slab(const Outline& side, float width, Coat coat, float bevel = 0.5f);
Shape Block(Vec2 corner, Vec2 opposite, float width, Coat coat, float bevel = 0);
/// A part that is round about a line along z at height `y`. `profile` has (radius, z) pairs.
Shape Turned(const std::vector<Vec2>& profile, Coat coat, float y = Bore, int sides = 8);
Shape Pipe(float back, float front, float radius, Coat coat, float y = Bore);
/// The dark mouth of a barrel that ends at `z`.
Shape Mouth(float z, float radius, float y = Bore);
/// A row of dark marks on both sides of a part that is `width` wide: vents, ports and grooves.
Shape Slots(Vec2 firstCenter, Vec2 size, int count, float step, float width);
/// A toothed rail whose top is at `y`.
Shape Rail(float back, float front, float y);
/// A pistol grip with its trigger and guard.
Shape PistolGrip(Coat coat);
/// A magazine that hangs from `top`, the middle of its upper end, and curves forward by `curve` degrees over its
/// length.
Shape Magazine(Vec2 top, Vec3 widthLengthDepth, float curve, Coat coat);
/// A bipod, folded forward under the barrel from its hinge.
Shape Bipod(Vec2 hinge, float length);

/// Finishes a weapon: shades it, scales it to metres, and maps it to the bands of a skin's texture.
Shape Assembled(Shape gun);
/// Returns a skin's texture, with a band for each finish. "factory" gives each finish its own colour. A camouflage
/// looks the same in all bands.
Image PaintSkin(std::string_view camouflage);
constexpr glm::ivec2 SkinSize{192, 192 * FinishCount};

}  // namespace Content::Gun
