/*
 * Builds the parts of guns as coloured shapes in centimetres, then turns a joined gun into a mesh
 * that a skin can cover. A coat leaves its finish number on the faces of a part. Assembled turns
 * that number into a band of the texture and PaintSkin paints the same bands, so both depend on
 * the order and count of finishes. Assembled has to come last, because it leaves metres and a
 * single material behind.
 */
#include "content/models/weapons/gun_parts.h"

#include "engine/mesh/noise.h"
#include "engine/mesh/painter.h"

namespace Content::Gun {
namespace {

/// A band of a skin's texture starts at the height BandBottom, and is BandHeight high (cm). Along the weapon, the
/// texture repeats every BandHeight.
constexpr float BandBottom = -20;
constexpr float BandHeight = 40;

Color FactoryColor(Finish finish, Vec2 uv) {
    // The finish is the index, so the order has to match Finish. A finish without an entry here
    // would get 0, which is black.
    constexpr std::array<std::uint32_t, FinishCount> Colors{0x474647, 0x353536, 0x8F7D5E, 0x525942, 0x6B462D};
    const Color color = Color::Hex(Colors[static_cast<int>(finish)]);
    if (finish == Finish::Wood) {
        // The noise is far finer across the weapon than along it, 36 against 2, which draws it out
        // into a lengthwise grain.
        return color.Shaded(1 + 0.24f * TilingNoise(uv, {2, 36}, 2));
    }
    // Where metal is handled, it is rubbed bright along the weapon.
    const float rubbed = finish == Finish::Metal ? 0.6f * SmoothStep(0.1f, 0.6f, TilingNoise(uv, {7, 40}, 5)) : 0;
    return color.Shaded(1 + 0.1f * TilingNoise(uv, {4, 8}, 3) + rubbed);
}

/// Brightens bevelled edges as if they were worn, so that the parts of a weapon stand out from each other.
Shape WithWornEdges(Shape part) {
    constexpr float Wear = 0.15f;  // share of a skin that is rubbed off
    return part.PaintFaces([](const Shape::Spot& spot) {
        const float slant = std::abs(spot.normal.x);
        // A bevel of 45 degrees has a slant of about 0.71 and is worn. Faces that look straight
        // up, ahead or sideways have 0 or 1 and keep their colour, so a block without a bevel
        // comes out unchanged.
        if (slant < 0.2f || slant > 0.97f) {
            return spot.color;
        }
        // Alpha above zero lets the skin show, so 0.85 rubs 15% of it off. A plain colour has no
        // skin to lose and is brightened instead.
        return spot.color.a > 0 ? spot.color.WithAlpha(1 - Wear) : spot.color.Shaded(1.6f);
    });
}

}  // namespace

Shape Slab(const Outline& side, float width, Coat coat, float bevel) {
    return WithWornEdges(coat.On(Extrude(side, Along::X, width, bevel)));
}

Shape Block(Vec2 corner, Vec2 opposite, float width, Coat coat, float bevel) {
    // Pairs are (z, y) but the box wants (x, y, z), so the first number of a pair goes last.
    return WithWornEdges(
        coat.On(BoxBetween({-width / 2, corner.y, corner.x}, {width / 2, opposite.y, opposite.x}, bevel)));
}

Shape Turned(const std::vector<Vec2>& profile, Coat coat, float y, int sides) {
    // The lathe's axis is tipped onto z before the lift to y. In the other order the height would
    // turn into an offset along z.
    return coat.On(Lathe(profile, sides).Rotate(Vec3(90, 0, 0)).Move({0, y, 0})).Smooth(48);
}

Shape Pipe(float back, float front, float radius, Coat coat, float y) {
    return Turned({{radius, back}, {radius, front}}, coat, y);
}

Shape Mouth(float z, float radius, float y) {
    return Polygon(Section(EllipseOutline(Vec2(radius), 6), Along::Z, {0, y, z + 0.03f})).Paint(Hole);
}

Shape Slots(Vec2 firstCenter, Vec2 size, int count, float step, float width) {
    // The marks float 0.04 cm off the surface so that they don't coincide with it: at a width of 4
    // they are at x = -2.04, and mirrored at 2.04.
    return Polygon(Section(RectangleOutline(size), Along::X, {-width / 2 - 0.04f, firstCenter.y, firstCenter.x}))
        .Paint(Hole)
        .Repeat(count, {0, 0, step})
        .Mirror();
}

Shape Rail(float back, float front, float y) {
    constexpr float Pitch = 2.4f;
    Shape teeth = Block({back + 0.3f, y - 0.45f}, {back + 1.7f, y}, 2.2f, Steel);
    teeth.PaintFaces([](const Shape::Spot& spot) { return spot.color.Shaded(spot.normal.y > 0.5f ? 1.3f : 1); });
    teeth.RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y < -0.5f; });
    // The count is rounded down: 10 cm of rail gets 4 teeth, and the last ends 8.9 cm from the
    // back.
    teeth.Repeat(static_cast<int>((front - back) / Pitch), {0, 0, Pitch});
    // The ends of the rail slope, because an aiming eye is right behind the rear end.
    return teeth.Add(
        Slab({{back - 2, y - 1.2f}, {front + 1, y - 1.2f}, {front, y - 0.45f}, {back, y - 0.45f}}, 2, Black, 0));
}

Shape PistolGrip(Coat coat) {
    Shape grip = Slab({{-2.4f, 4.8f}, {3, 4.8f}, {2.4f, 1}, {1.9f, -0.2f}, {0.4f, -6}, {-4.4f, -5.2f}, {-1.7f, 2.4f}},
                      3.2f, coat, 0.8f);
    // The guard starts inside the grip, whose front is at about z = 2.45 at this height, so the
    // open end there is hidden.
    const Path guard{{0, 1.3f, 2.2f}, {0, 0.9f, 6.4f}, {0, 2, 7.8f}, {0, 4.8f, 8}};
    grip.Add(Sweep(RectangleOutline({1.3f, 0.45f}), guard, Axis::Up, Ends::Open).Paint(Black));
    return grip.Add(Slab({{4, 4.8f}, {5.2f, 4.8f}, {5.3f, 2}}, 0.6f, Bright, 0));
}

Shape Magazine(Vec2 top, Vec3 widthLengthDepth, float curve, Coat coat) {
    constexpr int Segments = 4;
    const Vec2 face(widthLengthDepth.x, widthLengthDepth.z);
    const float length = widthLengthDepth.y;
    const auto column = [&](const Outline& outline, float from, float to) {
        std::vector<Path> sections;
        for (int i = 0; i <= Segments; ++i) {
            // The sections between the two ends give the later bend something to curve; 20 cm are
            // cut every 5 cm.
            sections.push_back(Section(outline, Along::Y, {0, -Lerp(from, to, static_cast<float>(i) / Segments), 0}));
        }
        return Loft(sections);
    };
    Shape magazine = coat.On(column(RectangleOutline(face), 0, length));
    Coat rib = coat;
    rib.color = coat.color.Shaded(0.8f);
    magazine.Add(rib.On(column(RectangleOutline({face.x + 0.4f, face.y * 0.35f}), 2, length - 1.5f)));
    magazine.Add(Box({face.x + 0.5f, 1, face.y + 0.6f}).Move({0, -length, 0}).Paint(Black));
    // The bend is in degrees per centimetre, so the length must not be zero. It comes after the
    // rib and the floor are added, so that they follow the curve.
    return magazine.Bend(Along::Y, Along::Z, curve / length).Move({0, top.y, top.x});
}

Shape Bipod(Vec2 hinge, float length) {
    const Vec3 top(1.5f, hinge.y, hinge.x);
    const Vec3 foot = top + Vec3(0.9f, -1.2f, length);
    Shape leg = Cone(top, foot, 0.85f, 0.55f, 5).Paint(Steel).Add(Box({1.4f, 2, 1}).Move(foot).Paint(Black));
    // Only one leg is built. It is mirrored before the block is added, as the block already spans
    // both sides.
    return leg.Mirror().Add(Block(hinge - 1.3f, hinge + Vec2(1.3f, 2.4f), 4.2f, Black));
}

Shape Assembled(Shape gun) {
    for (Shape::Face& face : gun.faces) {
        for (Shape::Corner& corner : face.Corners()) {
            const Vec3 at = gun.points[corner.point].position;
            // Adding x keeps a level top from stretching one row of texels over its width. For
            // Sand (2) at x = 2, y = 8, z = 10 this is 0.75, so uv is (0.25, 0.55). The clamp
            // keeps clear of the neighbouring bands.
            const float inBand = Clamp((at.y + at.x - BandBottom) / BandHeight, 0.02f, 0.98f);
            corner.uv = {at.z / BandHeight, (static_cast<float>(face.material) + inBand) / FinishCount};
        }
    }
    // The finishes are already in the uv, so one material is enough. The occlusion's reach is in
    // metres, 4 cm, and so follows the scaling.
    return gun.UseMaterial(0).Scale(Centimetre).BakeOcclusion({.reach = 0.04f, .strength = 0.3f});
}

Image PaintSkin(std::string_view camouflage) {
    Image skin(SkinSize.x, SkinSize.y);
    const Image tile = camouflage == "factory" ? Image() : PaintCamouflage(camouflage, SkinSize.x);
    for (int band = 0; band < FinishCount; ++band) {
        Painter painter = Painter(skin).Cell(band, 1, FinishCount);
        // An empty tile stands for the factory look, which is the one that differs from band to
        // band.
        if (tile.pixels.empty()) {
            painter.Shade([&](Vec2 uv) { return FactoryColor(static_cast<Finish>(band), uv); });
        } else {
            painter.Picture(tile);
        }
    }
    return skin;
}

}  // namespace Content::Gun
