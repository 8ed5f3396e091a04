/*
 * Models the props of the camp from primitives, each part given by its measures in metres. A Paint
 * call colours whatever the shape holds at that moment, so the order of Paint and Add decides
 * which parts keep their own colour. Symmetric props are modelled as one half or one side and
 * completed by Mirror or RepeatAround, so lopsided parts must be added after that step. Lamps,
 * dials and the light in the tent are set apart by the material index Glowing.
 */
#include "content/maps/camp/camp_props.h"

#include "engine/mesh/noise.h"

namespace Content::Camp {
namespace {

constexpr Color Timber = Color::Hex(0x6B5540);
constexpr Color Plank = Color::Hex(0x8F7757);
constexpr Color Iron = Color::Hex(0x35383A);
constexpr Color Steel = Color::Hex(0x70777A);
constexpr Color Burlap = Color::Hex(0xA89672);
constexpr Color Canvas = Color::Hex(0x666D4A);
constexpr Color Stencil = Color::Hex(0xD9C07A);
constexpr Color Lamplight = Color::Hex(0xFFE6B0);

Shape Shining(Shape shape, Color color) {
    return shape.Paint(color).UseMaterial(Glowing);
}

// The bag is lofted along x through five rings and lies centred on its origin. The seed drives its
// dents, tilt and colour, so the same seed gives the same bag.
Shape Sandbag(int seed) {
    // The first radius shrinks less than the second. At scale 0.25 they are 0.17 * 0.81 = 0.138
    // and 0.09 * 0.25 = 0.0225, so the bag ends in a flat seam instead of a point.
    const auto ring = [](float x, float scale) {
        return Section(OvalOutline(Vec2(0.17f, 0.09f) * Vec2(Lerp(0.75f, 1, scale), scale), 8, 0.45f), Along::X,
                       {x, 0, 0});
    };
    const auto chance = [&](int index) { return HashToUnit(seed, index, 0) - 0.5f; };
    return Loft({ring(-0.3f, 0.25f), ring(-0.22f, 0.88f), ring(0, 1), ring(0.22f, 0.88f), ring(0.3f, 0.25f)})
        .Roughen(0.014f, 0.15f, seed)
        .Smooth(50)
        .Rotate({8 * chance(0), 12 * chance(1), 6 * chance(2)})
        .Paint(Lerp(Burlap, Canvas, 0.25f + 0.5f * chance(3)).Shaded(1 + 0.16f * chance(4)));
}

/// Four legs that lean together, with crossed braces between them.
Shape Trestle(float footWidth, float topWidth, float height, int storeys, float thickness) {
    // Gives a corner on the side toward -z. With a foot 3 m wide, a top 2 m wide and a height of
    // 4.6 m, storey 1 of 2 lies 1.25 m out and 2.3 m up.
    const auto corner = [&](float side, int storey) {
        const float share = static_cast<float>(storey) / static_cast<float>(storeys);
        const float half = Lerp(footWidth, topWidth, share) / 2;
        return Vec3(side * half, height * share, -half);
    };
    const Vec2 brace(thickness * 0.55f);
    Shape side = Beam(corner(1, 0), corner(1, storeys), Vec2(thickness));
    for (int storey = 0; storey < storeys; ++storey) {
        side.Add(Beam(corner(-1, storey), corner(1, storey + 1), brace).Mirror());
        side.Add(Beam(corner(-1, storey + 1), corner(1, storey + 1), brace));
    }
    // The side holds a single leg, the one at +x, so that four turns give four legs and no
    // doubles.
    return side.RepeatAround(4);
}

}  // namespace

Shape SandbagWall(Vec2 from, Vec2 to, int courses) {
    constexpr Vec2 Pitch{0.54f, 0.15f};
    const Vec2 along = to - from;
    // The first bag is centred on the start and the division rounds down. A wall 2 m long gets 3 +
    // 1 = 4 bags, the last centred at 1.62 m.
    const int bags = static_cast<int>(glm::length(along) / Pitch.x) + 1;
    Shape wall;
    for (int course = 0; course < courses; ++course) {
        const auto level = static_cast<float>(course);
        // Each course has one bag fewer and starts half a bag further on, so its bags rest on the
        // joints below. Courses beyond the number of bags stay empty.
        for (int bag = 0; bag < bags - course; ++bag) {
            const Vec3 place((static_cast<float>(bag) + level / 2) * Pitch.x, (level + 0.5f) * Pitch.y, level * 0.015f);
            wall.Add(Sandbag(bags * 100 + course * 17 + bag).Move(place));
        }
    }
    // The wall is built along +x from the origin. The angle is negated because a positive turn
    // about y takes +x toward -z.
    return wall.Rotate({0, -glm::degrees(std::atan2(along.y, along.x)), 0}).Move({from.x, 0, from.y});
}

Shape AmmunitionCase(Vec3 size, Color paint) {
    const Vec3 half = size / 2.0f;
    Shape chest = Box(size, 0.02f).Subdivide(0.3f).Paint(paint);
    chest.Add(
        Box({size.x + 0.03f, 0.05f, size.z + 0.03f}, 0.012f).Move({0, half.y - 0.08f, 0}).Paint(paint.Shaded(0.8f)));
    Shape fittings = Box({0.06f, size.y + 0.02f, size.z + 0.04f}, 0.012f).Paint(paint.Shaded(0.72f));
    fittings.Add(Box({0.045f, 0.1f, 0.03f}, 0.008f).Move({-0.11f, half.y - 0.1f, -half.z - 0.015f}).Paint(Steel));
    chest.Add(fittings.Move({half.x - 0.1f, 0, 0}).Mirror());
    chest.Add(Box({0.03f, 0.025f, 0.18f}).Move({half.x + 0.02f, 0, 0}).Paint(Iron).Mirror());
    Shape lettering = Box({0.035f, 0.045f, 0.004f}).Move({-0.12f, -0.02f, 0}).Repeat(6, {0.048f, 0, 0});
    lettering.Add(Box({0.2f, 0.014f, 0.004f}).Move({-0.037f, -0.07f, 0}));
    // Up to here the chest is centred on its origin, so that half gives the places of its faces.
    // The last move sets it on the ground.
    return chest.Add(lettering.Move({0, 0, -half.z}).Paint(Stencil)).Move({0, half.y, 0});
}

Shape FuelCan(Color paint) {
    Shape can =
        Extrude({{-0.17f, 0}, {0.17f, 0}, {0.17f, 0.4f}, {-0.06f, 0.42f}, {-0.17f, 0.35f}}, Along::Z, 0.16f, 0.02f);
    // Paint acts on the whole can here, handle included. The parts added after it bring their own
    // colours.
    can.Add(Tube({{-0.04f, 0.41f, 0}, {-0.02f, 0.47f, 0}, {0.13f, 0.47f, 0}, {0.15f, 0.39f, 0}}, 0.013f, 5))
        .Paint(paint);
    can.Add(Beam({-0.11f, 0.07f, -0.08f}, {0.11f, 0.3f, -0.08f}, {0.012f, 0.025f}).Mirror().Paint(paint.Shaded(0.7f)));
    return can.Add(Rod({-0.11f, 0.37f, 0}, {-0.14f, 0.44f, 0}, 0.03f).Paint(Iron));
}

Shape Drum(Color paint) {
    Shape drum = Cylinder(0.29f, 0.88f, 14).Move({0, 0.44f, 0}).Subdivide(0.3f);
    drum.Add(Torus(0.29f, 0.016f, 14, 4).Move({0, 0.02f, 0}).Repeat(4, {0, 0.287f, 0}));
    // The subdivision above supplies the corners between which the stains can fade. The noise
    // depends on the position alone, so every drum is stained in the same places.
    return drum.PaintCorners([&](const Shape::Spot& spot) {
        return Lerp(paint, Color::Hex(0x5E3B28), SmoothStep(0.1f, 0.7f, Noise(spot.position * 5.0f)));
    });
}

Shape Lantern() {
    Shape lantern = Lathe({{0.075f, 0}, {0.075f, 0.04f}, {0.045f, 0.06f}}, 8);
    lantern.Add(Lathe({{0.07f, 0.19f}, {0.035f, 0.23f}, {0.03f, 0.26f}}, 8));
    lantern.Add(Tube({{0.065f, 0.04f, 0}, {0.08f, 0.2f, 0}, {0.05f, 0.32f, 0}, {0, 0.34f, 0}}, 0.006f, 4).Mirror());
    return lantern.Paint(Iron).Add(Shining(Lathe({{0.04f, 0.06f}, {0.055f, 0.12f}, {0.04f, 0.19f}}, 8), Lamplight));
}

Shape FieldRadio() {
    Shape radio = Box({0.38f, 0.2f, 0.24f}, 0.015f).Move({0, 0.1f, 0}).Paint(Canvas.Shaded(0.8f));
    radio.Add(Box({0.33f, 0.15f, 0.01f}).Move({0, 0.1f, -0.12f}).Paint(Iron));
    radio.Add(Rod({-0.11f, 0.06f, -0.12f}, {-0.11f, 0.06f, -0.145f}, 0.018f, 6).Repeat(4, {0.07f, 0, 0}).Paint(Steel));
    radio.Add(Cone({0.15f, 0.2f, 0.05f}, {0.22f, 1, 0.05f}, 0.008f, 0.004f, 4).Paint(Iron));
    return radio.Add(Shining(Box({0.12f, 0.035f, 0.01f}).Move({-0.06f, 0.135f, -0.125f}), Color::Hex(0x9BE37A)));
}

Shape Deck(float radius, float height) {
    constexpr int Planks = 11;
    constexpr float Joint = 0.005f;
    const float width = 2 * radius / Planks;
    // Half the chord of the circle at z. The lower bound keeps the root real and the outermost
    // edges at least 0.2 m long: with a radius of 1 m, z = -0.995 gives 0.00998, which is raised
    // to 0.01.
    const auto reach = [&](float z) { return std::sqrt(std::max(radius * radius - z * z, 0.01f)); };
    Shape deck;
    for (int plank = 0; plank < Planks; ++plank) {
        const float near = static_cast<float>(plank) * width - radius + Joint;
        const float far = near + width - 2 * Joint;
        const Outline board = {{-reach(near), near}, {reach(near), near}, {reach(far), far}, {-reach(far), far}};
        deck.Add(Extrude(board, Along::Y, height, 0.006f).Paint(Plank.Shaded(0.72f + 0.28f * HashToUnit(plank, 1, 0))));
    }
    // The deck is darker toward the middle, where the soldier stands.
    deck.Subdivide(0.14f).PaintCorners([&](const Shape::Spot& spot) {
        // The colour of the plank is scaled and not replaced, so planks stay distinct. Brightness
        // is half within 15% of the radius and full beyond 80%.
        const float fromMiddle = glm::length(Vec2(spot.position.x, spot.position.z)) / radius;
        return spot.color.Shaded(Lerp(0.5f, 1, SmoothStep(0.15f, 0.8f, fromMiddle)));
    });
    deck.Add(Torus(radius, height * 0.6f, 32, 6).Paint(Iron.Shaded(1.3f)));
    return deck.Move({0, height / 2, 0});
}

Shape Tent() {
    constexpr float Half = 2.1f;
    constexpr float Eaves = 1.55f;
    constexpr float Ridge = 2.8f;
    constexpr float Depth = 6;
    constexpr int Ribs = 13;
    std::vector<Path> ribs;
    for (int rib = 0; rib < Ribs; ++rib) {
        const float z = Depth * static_cast<float>(rib) / (Ribs - 1);
        // Ribs are 0.5 m apart. Those at 0, 2, 4 and 6 m are taut, and the ones halfway between
        // them sag most. The ropes below repeat every Depth / 3 = 2 m, so they meet the taut ribs.
        const float sag = rib % 4 == 0 ? 0 : rib % 2 == 0 ? 0.12f : 0.08f;
        ribs.push_back({{0, Ridge - sag / 2, z},
                        {Half / 2, (Ridge + Eaves) / 2 - 0.04f - sag, z},
                        {Half, Eaves - sag / 2, z},
                        {Half + 0.05f - sag, Eaves / 2, z},
                        {Half + 0.15f, 0, z}});
    }
    Shape side = Sheet(ribs).TwoSided().Paint(Canvas);
    side.Add(
        Polygon({{0, Ridge, 0}, {Half, Eaves, 0}, {Half + 0.15f, 0, 0}, {0.75f, 0, 0}, {0.6f, 1.9f, 0}, {0, 2.05f, 0}})
            .TwoSided()
            .Subdivide(0.9f)
            .Paint(Canvas.Shaded(0.95f)));
    side.Speckle(0.035f);
    side.Add(TaperedTube({{0.8f, 0.05f, -0.06f}, {0.78f, 0.9f, -0.06f}, {0.5f, 1.8f, -0.05f}, {0, 2.08f, -0.04f}},
                         0.12f, 0.05f)
                 .Paint(Canvas.Shaded(1.2f)));
    side.Add(
        Beam({0, Ridge, -0.05f}, {Half + 0.08f, Eaves - 0.04f, -0.05f}, {0.14f, 0.1f}).Paint(Canvas.Shaded(0.75f)));
    side.Add(Rod({Half, Eaves, 0}, {Half + 1.2f, 0, -0.2f}, 0.012f, 3).Repeat(4, {0, 0, Depth / 3}).Paint(Burlap));
    side.Add(Box({0.55f, 0.42f, 0.02f}).Move({1.45f, 1.15f, -0.01f}).Paint(Canvas.Shaded(0.6f)));
    // A glowing panel half a metre behind the entrance passes for a lit interior. It brightens
    // from the ground up, and the table stands in front of it.
    Shape inside = BoxBetween({-1.3f, 0, 0.5f}, {1.3f, 2, 0.55f}).UseMaterial(Glowing);
    inside.PaintCorners(
        [](const Shape::Spot& spot) { return Lerp(Color::Hex(0x7A4420), Color::Hex(0xFFC875), spot.position.y / 2); });
    Shape table = BoxBetween({-0.5f, 0.72f, 0.2f}, {0.7f, 0.78f, 0.48f});
    table.Add(Beam({-0.4f, 0, 0.3f}, {0.4f, 0.72f, 0.3f}, Vec2(0.04f)).Mirror()).Paint(Iron);
    // Only the half at +x exists until Mirror. The panel, the table and the radio already span or
    // sit off the middle, so they are added afterwards. The radio stands on the table top at 0.78
    // m.
    return side.Mirror().Add(inside).Add(table).Add(FieldRadio().Move({0.1f, 0.78f, 0.33f}));
}

Shape Watchtower() {
    constexpr float Floor = 4.6f;
    Shape tower = Trestle(3, 2, Floor, 2, 0.18f).Paint(Timber);
    tower.Add(Box({3, 0.16f, 3}).Move({0, Floor, 0}).Paint(Timber));
    Shape parapet = Box({2.8f, 0.26f, 0.06f}).Move({0, Floor + 0.25f, -1.38f}).Repeat(3, {0, 0.3f, 0});
    parapet.Paint(Plank).Speckle(0.1f).Add(Box({0.13f, 2.2f, 0.13f}).Move({1.35f, Floor + 1.1f, -1.35f}).Paint(Timber));
    tower.Add(parapet.RepeatAround(4));
    // A lathe with four sides has its corners on the axes, so it is turned by 45 degrees to line
    // up with the platform. Its edges then lie 2.5 * 0.707 = 1.77 m out and overhang the
    // platform's 1.5 m.
    tower.Add(Lathe({{2.5f, 0}, {2.5f, 0.08f}, {0, 0.85f}}, 4)
                  .Flat()
                  .Rotate({0, 45, 0})
                  .Move({0, Floor + 2.15f, 0})
                  .Paint(Canvas.Shaded(0.8f)));
    Shape ladder = Box({0.06f, Floor, 0.06f}).Move({0.25f, Floor / 2, 0}).Mirror();
    ladder.Add(Box({0.5f, 0.05f, 0.05f}).Move({0, 0.3f, 0}).Repeat(12, {0, 0.36f, 0}));
    // Leaning by 8 degrees takes the top 0.64 m inward, from z = -2.15 to -1.51, right to the
    // platform's edge at -1.5.
    tower.Add(ladder.Rotate({8, 0, 0}).Move({0, 0, -2.15f}).Paint(Plank));
    return tower.Add(Shining(Ellipsoid(Vec3(0.13f), 6, 4).Move({0, Floor + 1.9f, 0}), Lamplight));
}

Shape RadioMast() {
    constexpr float Height = 10;
    Shape mast = Trestle(1.1f, 0.25f, Height, 8, 0.06f).PaintFaces([](const Shape::Spot& spot) {
        return static_cast<int>(spot.position.y / 2.5f) % 2 == 0 ? Color::Hex(0xCFCABD) : Color::Hex(0xA4453A);
    });
    mast.Add(Lathe({{0.1f, -0.2f}, {0.45f, -0.05f}, {0.6f, 0.12f}})
                 .Rotate({-80, 40, 0})
                 .Move({-0.4f, 7, -0.4f})
                 .Paint(Color::Hex(0xCFCABD)));
    return mast.Add(Shining(Ellipsoid(Vec3(0.12f), 6, 4).Move({0, Height + 0.1f, 0}), Color::Hex(0xFF5A45)));
}

Shape FlagPole(float height) {
    Shape pole = Cone({}, {0, height, 0}, 0.05f, 0.03f).Add(Ellipsoid(Vec3(0.06f), 6, 4).Move({0, height, 0}));
    return pole.Paint(Steel);
}

Shape Hedgehog() {
    // Halfway up, the beam passes about 4 cm from the vertical axis, so its three copies cross
    // there.
    return Beam({-0.6f, 0, 0.15f}, {0.55f, 1.1f, -0.1f}, {0.1f, 0.1f}).RepeatAround(3).Paint(Color::Hex(0x5A4538));
}

}  // namespace Content::Camp
