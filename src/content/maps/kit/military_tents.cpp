#include "content/maps/kit/military.h"
#include "engine/mesh/primitives.h"

namespace Content::Maps {
namespace {

constexpr float Length = 7;  // m, along z
constexpr float End = Length / 2;
// Outline of the tent's half toward +x, as (x, y).
constexpr Vec2 Foot{2.5f, -0.2f};
constexpr Vec2 Eaves{2.3f, 1.9f};
constexpr Vec2 Ridge{0, 3.2f};
constexpr Vec2 RoofEdge = Eaves + Vec2(0.15f, -0.06f);
constexpr Vec2 Skin{-0.06f, -0.06f};  ///< From the outer face of the canvas to the inner one.

/// One side of the canvas, along the whole tent.
struct Slope {
    Vec2 low;
    Vec2 high;

    /// A place on the canvas, or `lift` m outside it.
    Vec3 At(float height, float z, float lift) const {
        const Vec2 way = glm::normalize(high - low);
        const Vec2 place = Lerp(low, high, (height - low.y) / (high.y - low.y)) + Vec2(way.y, -way.x) * lift;
        return {place, z};
    }
    /// A strip of canvas between two heights. With a negative `lift` it looks inward.
    Shape Patch(Vec2 heights, float from, float to, float lift, Color color) const {
        return Panel(
            {At(heights.x, from, lift), At(heights.x, to, lift), At(heights.y, to, lift), At(heights.y, from, lift)},
            Vec3(high.y - low.y, low.x - high.x, 0) * (lift < 0 ? -1.0f : 1.0f), color);
    }
};
constexpr Slope Side{Foot, Eaves};
constexpr Slope Roof{RoofEdge, Ridge};
// The side and the roof as seen from inside.
constexpr Slope Wall{Foot + Skin, Eaves + Skin};
constexpr Slope Ceiling{Eaves + Skin, Ridge - Vec2(0, 0.08f)};
/// The `lift` (m) of cloth that faces inward. It is negative, as Patch expects, but too small to be seen.
constexpr float Inward = -0.0001f;
constexpr std::array Windows = {-2.3f, 0.0f, 2.3f};  ///< their middles, in m along z
constexpr Vec2 WindowHeights{1, 1.55f};
constexpr float WindowHalf = 0.4f;
constexpr float PanelLength = Length / 3;  ///< length of canvas between two seams (m)

/// The details on the outside of one half of the tent: hems, seams, windows and rolled-up doors.
Prop Trimmings(Color canvas) {
    Prop half;
    half.Trim(Side.Patch({0, 0.24f}, -End, End, 0.012f, canvas.Shaded(0.72f)));
    half.Trim(Panel({{RoofEdge, -End - 0.15f},
                     {RoofEdge, End + 0.15f},
                     {RoofEdge + Vec2(0.02f, -0.17f), End + 0.15f},
                     {RoofEdge + Vec2(0.02f, -0.17f), -End - 0.15f}},
                    Axis::Right, canvas.Shaded(0.8f)));
    Shape eyelets;
    for (float z = -End + 0.3f; z < End; z += 0.58f) {
        eyelets.Add(Side.Patch({0.1f, 0.15f}, z, z + 0.05f, 0.02f, Paints::Iron));
    }
    half.Detail(eyelets);
    for (const float z : Windows) {
        half.Trim(Side.Patch(WindowHeights, z - WindowHalf, z + WindowHalf, 0.02f, canvas.Shaded(0.4f)));
        // The window's flap is rolled up above it.
        const Vec3 roll = Side.At(WindowHeights.y + 0.05f, z, 0.05f);
        half.Near(Bar(roll - Axis::Forward * 0.46f, roll + Axis::Forward * 0.46f, 0.1f, canvas.Shaded(1.08f)));
    }
    for (int seam = 0; seam < 4; ++seam) {
        const float z = PanelLength * static_cast<float>(seam) - End;
        half.Near(Side.Patch({0, Eaves.y - 0.1f}, z - 0.04f, z + 0.04f, 0.016f, canvas.Shaded(0.76f)))
            .Near(Roof.Patch({RoofEdge.y, Ridge.y}, z - 0.04f, z + 0.04f, 0.016f, canvas.Shaded(0.8f)))
            .Show(Range::Wire, Wire({Eaves, z}, {3.5f, 0, z}, 0.03f, Paints::Khaki));
    }
    const Shape hem = Plate({1.32f, 0}, {2.47f, 0.24f}, End + 0.012f, canvas.Shaded(0.7f));
    const Shape seam = Plate({1.76f, 0.24f}, {1.84f, 2.15f}, End + 0.012f, canvas.Shaded(0.76f));
    half.Trim(Shape(hem).Mirror(Along::Z)).Near(Shape(seam).Mirror(Along::Z));
    // The doors are rolled up along their edges.
    return half.Near(
        Bar({1.28f, 0.1f, End + 0.03f}, {0.9f, 2, End + 0.03f}, 0.13f, canvas.Shaded(1.05f)).Mirror(Along::Z));
}

/// The details on the inside of one half of the tent: poles, seams and the daylight in its windows.
Prop Lining(Color cloth) {
    Prop half;
    Shape details = Wall.Patch({0, 0.3f}, -End, End, -0.014f, cloth.Shaded(0.72f));
    details.Add(Wall.Patch({Eaves.y - 0.16f, Eaves.y - 0.07f}, -End, End, -0.014f, cloth.Shaded(0.78f)));
    for (const float z : {-PanelLength / 2, PanelLength / 2}) {
        details.Add(Bar(Wall.At(0, z, -0.04f), Wall.At(Eaves.y - 0.06f, z, -0.04f), 0.06f, Paints::Plank))
            .Add(Bar(Ceiling.At(Eaves.y - 0.06f, z, -0.04f), Ceiling.At(Ridge.y - 0.1f, z, -0.04f), 0.06f,
                     Paints::Plank));
    }
    for (const float z : {-PanelLength, 0.0f, PanelLength}) {
        details.Add(
            Ceiling.Patch({Eaves.y - 0.06f, Ridge.y - 0.1f}, z - 0.03f, z + 0.03f, -0.014f, cloth.Shaded(0.84f)));
    }
    for (const float z : Windows) {
        constexpr Vec2 Frame{-0.07f, 0.07f};
        details.Add(Wall.Patch(WindowHeights + Frame, z - WindowHalf - 0.07f, z + WindowHalf + 0.07f, -0.018f,
                               cloth.Shaded(0.66f)));
    }
    half.Detail(details).Shelter();
    for (const float z : Windows) {
        half.Detail(Wall.Patch(WindowHeights, z - WindowHalf, z + WindowHalf, -0.026f, Color::Hex(0xD6DEDC)));
    }
    return half;
}

/// A camp bed along z, made up, with its pillow toward +z.
Prop Cot() {
    constexpr float Height = 0.42f;
    constexpr Color Blanket = Color::Hex(0x8A8C78);
    Shape legs = Panel({{-0.32f, 0, 0.7f}, {-0.26f, 0, 0.7f}, {0.32f, Height, 0.7f}, {0.26f, Height, 0.7f}},
                       Axis::Forward, Paints::Plank);
    legs.TwoSided().Mirror().Mirror(Along::Z);
    Shape bedding = Standing({0.5f, 0.1f, 0.34f}, Paints::Chalk).Taper(Along::Y, Vec3(0.8f)).Move({0, Height, 0.72f});
    bedding.Add(Standing({0.8f, 0.14f, 1.1f}, Blanket).Move({0, Height - 0.12f, -0.3f}))
        .Add(Standing({0.805f, 0.145f, 0.16f}, Paints::Chalk).Move({0, Height - 0.12f, 0.3f}));
    return Prop()
        .Near(Block({-0.38f, Height - 0.08f, -0.95f}, {0.38f, Height, 0.95f}, Paints::Khaki))
        .Detail(legs.Add(bedding))
        .Collide({-0.38f, 0, -0.95f}, {0.38f, Height, 0.95f}, Surface::Dirt);
}

}  // namespace

Prop Tent(Color canvas) {
    const Color cloth = Lerp(canvas, Color::Hex(0xFFE9C0), 0.5f);  // Daylight shines through the canvas.
    const Shape side = Extrude({Foot, Eaves, Eaves + Skin, Foot + Skin}, Along::Z, Length);
    Shape roof = Extrude({RoofEdge, Ridge, Ridge - Vec2(0, 0.08f), Eaves + Skin}, Along::Z, Length + 0.3f);
    Prop half;
    half.Collide(side, Surface::Dirt).Collide(roof, Surface::Dirt);
    const Color lining = cloth.WithAlpha(Sheltered);
    roof.Paint(canvas).RemoveFaces(
        [](const Shape::Spot& spot) { return spot.normal.y < -0.3f || spot.position.x < 0.1f; });
    half.Far(roof)
        .Far(Side.Patch({Foot.y, Eaves.y}, -End, End, 0, canvas.Shaded(0.94f)))
        .Far(Wall.Patch({Foot.y, Eaves.y + Skin.y}, -End, End, Inward, lining).UseMaterial(RoomWall))
        .Far(Ceiling.Patch({Eaves.y + Skin.y, Ridge.y - 0.08f}, -End - 0.15f, End + 0.15f, Inward, lining)
                 .UseMaterial(RoomWall))
        .Far(Panel({{RoofEdge, -End}, {RoofEdge, End}, {Eaves + Skin, End}, {Eaves + Skin, -End}}, -Axis::Up,
                   canvas.Shaded(0.7f)));
    const Shape gable = Panel({{Foot, End}, {Eaves, End}, {Ridge, End}, {0.9f, 2, End}, {1.3f, Foot.y, End}},
                              Axis::Forward, canvas.Shaded(0.88f));
    half.Far(Shape(gable).TurnInsideOut().Paint(lining.Shaded(0.9f)).UseMaterial(RoomWall).Add(gable).Mirror(Along::Z));
    half.Collide({1.3f, 0, End - 0.04f}, {2.4f, 2, End}, Surface::Dirt)
        .Collide({1.3f, 0, -End}, {2.4f, 2, 0.04f - End}, Surface::Dirt);
    half.Add(Trimmings(canvas)).Add(Lining(cloth));
    // A lamp hangs from the ridge pole.
    Prop inside;
    inside.Detail(Bar({0, Ridge.y - 0.16f, -End}, {0, Ridge.y - 0.16f, End}, 0.08f, Paints::Plank))
        .Detail(Bar({0, 2.62f, 0}, {0, 3, 0}, 0.015f, Paints::Iron))
        .Detail(Standing({0.2f, 0.05f, 0.2f}, Paints::Iron).Move({0, 2.58f, 0}))
        .Detail(Standing({0.13f, 0.17f, 0.13f}, Paints::Lamplight).UseMaterial(LampGlass).Move({0, 2.41f, 0}));
    inside.Add(Cot(), {1.85f, 0, 1.4f}).Add(Cot(), {-1.85f, 0, -1.4f}, 180);
    return Prop().Add(half).Add(half, {}, 180).Add(inside.Shelter());
}

}  // namespace Content::Maps
