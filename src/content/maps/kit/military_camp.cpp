/*
 * Builds the props that furnish a camp, from tents and cabins to crates, lights and signs.
 * Functions model shapes around the origin, with the ground at y = 0, and add them to a Prop under
 * the range they are drawn at. Solids, camera blockers and light sources are often separate
 * entries with numbers of their own, so a change of shape may need a change there too. Shape
 * methods change the object they are called on, so a shape that is used twice is copied first.
 * Their order matters as well: Paint, Mirror, Rotate and RepeatAround act on what has been added
 * up to then.
 */
#include "content/maps/kit/furnishings.h"
#include "content/maps/kit/interior.h"
#include "content/maps/kit/lettering.h"
#include "content/maps/kit/military.h"
#include "content/maps/kit/structure.h"
#include "engine/mesh/noise.h"
#include "engine/mesh/primitives.h"

namespace Content::Maps {
namespace {

/// Height of painted marks in m. Any lower, the ground would hide them when seen from afar.
constexpr float PaintHeight = 0.03f;
// Shared by the emblem of the aid tent and the ground of the aid signboard, so that both show the
// same green.
constexpr Color AidGreen = Color::Hex(0x3F8A4C);

/// A crate in a frame. From afar the frame is only painted on, with a dark diagonal for a brace on each side.
Prop WoodenBox(float size, Color color) {
    constexpr float Frame = 0.13f;  // m
    const float half = size / 2;
    // Each layer lies a little farther out than the one it covers. For a size of 1.3 m, the core
    // ends 0.63 m from the middle, the boards lie at 0.64 m, the beams reach 0.665 m and the posts
    // 0.67 m.
    const float edge = half - 0.04f;
    const Color beams = color.Shaded(0.8f);
    const Shape boards = Plate({Frame - half, Frame}, {half - Frame, size - Frame}, half - 0.01f, {})
                             .PaintCorners([&](const Shape::Spot& spot) {
                                 // True at the low corner on the -x side and the high corner on
                                 // the +x side. The colours blend across the plate, which turns
                                 // the two dark corners into a diagonal.
                                 const bool isOnBrace = spot.position.x * (spot.position.y - half) > 0;
                                 return isOnBrace ? beams : color;
                             });
    // Each corner post consists of two faces. They begin at the sides of the crate, so that no gap shows between post
    // and crate.
    const Vec2 corner(half + 0.02f);
    const Vec2 start(half - 0.1f, half - 0.02f);
    // The points are (x, z) on the ground. The panel stands on the line between them and is as
    // high as the crate.
    const auto side = [&](Vec2 from, Vec2 to, Vec3 outward) {
        return Panel({{from.x, 0, from.y}, {to.x, 0, to.y}, {to.x, size, to.y}, {from.x, size, from.y}}, outward, {});
    };
    // The second face is the first with x and z swapped, so the post looks the same from both
    // sides of the corner.
    Shape frame = side(start, corner, Axis::Forward).Add(side(corner, {start.y, start.x}, Axis::Right));
    const float reach = edge + 0.055f;  // the beams reach those of the next side, which hide their open ends
    // Two beams, centred 0.06 m above the ground and 0.04 m below the top. With a thickness of
    // 0.11 m, the upper one ends 1.5 cm above the lid.
    Shape beam = Bar({-reach, 0.06f, edge}, {reach, 0.06f, edge}, 0.11f, {}).Repeat(2, {0, size - 0.1f, 0});
    // The brace joins the same two corners as the painted diagonal. It is 1 cm thinner than the
    // beams, so its face stays behind theirs.
    beam.Add(Bar({-edge, 0.06f, edge}, {edge, size - 0.06f, edge}, 0.1f, {}));
    // Removes faces that lie inside the crate or on the ground. The upper beams rise above the lid, so their inner
    // sides stay.
    beam.RemoveFaces([&](const Shape::Spot& spot) {
        // The test assumes the +z side of the crate, where -z points inward, so it has to run
        // before the frame is repeated around.
        return spot.normal.z < -0.9f ? spot.position.y < size - 0.1f : spot.normal.y < -0.9f && spot.position.y < 0.05f;
    });
    frame.Add(beam);
    // The boards cover only the four sides, so the lid takes its colour from the core.
    return Prop()
        .Middle(Standing({size - 0.04f, size, size - 0.04f}, beams).PaintFaces([&](const Shape::Spot& spot) {
            return spot.normal.y > 0.9f ? color : beams;
        }))
        .Trim(Shape(boards).RepeatAround(4))
        .Near(frame.RepeatAround(4).Paint(beams));
}

// Draws the picture in the plane z = 0, facing +z and within about half a metre of the origin. The
// caller has to move it in front of its background; in the same plane, the two would flicker.
Shape Pictogram(Service service) {
    const auto mark = [](Vec2 corner, Vec2 opposite) { return Plate(corner, opposite, 0, Paints::Chalk); };
    const auto disc = [](Vec2 center, float radius) {
        return Panel(Section(EllipseOutline(Vec2(radius), 10), Along::Z, {center, 0}), Axis::Forward, Paints::Chalk);
    };
    switch (service) {
        case Service::Ammunition:
            // One body with a pointed tip, drawn on the -x side. Steps of 0.27 m put the three at
            // x = -0.27, 0 and 0.27.
            return mark({-0.36f, -0.36f}, {-0.18f, 0.1f})
                .Add(Panel({{-0.36f, 0.14f, 0}, {-0.18f, 0.14f, 0}, {-0.27f, 0.42f, 0}}, Axis::Forward, Paints::Chalk))
                .Repeat(3, {0.27f, 0, 0});
        case Service::Aid: return mark({-0.13f, -0.4f}, {0.13f, 0.4f}).Add(mark({-0.4f, -0.13f}, {0.4f, 0.13f}));
        case Service::Repair:
            // Half a spanner: mirrored, the handle is 0.14 m wide and the jaws are 0.16 m apart.
            // Mirror comes before Rotate, or the halves would lean in opposite directions.
            return mark({0, -0.45f}, {0.07f, 0.15f})
                .Add(mark({0, 0.1f}, {0.2f, 0.26f}))
                .Add(mark({0.08f, 0.26f}, {0.2f, 0.45f}))
                .Mirror()
                .Rotate({0, 0, -40});
        case Service::Vehicles:
            // Mirror is called inside the second Add and so doubles just the wheel. The body and
            // the lower cab keep their different lengths.
            return mark({-0.45f, -0.12f}, {0.12f, 0.28f})
                .Add(mark({0.16f, -0.12f}, {0.45f, 0.16f}))
                .Add(disc({0.27f, -0.22f}, 0.12f).Mirror());
        case Service::Helicopters:
            return mark({0.16f, -0.38f}, {0.3f, 0.38f}).Add(mark({0, -0.07f}, {0.16f, 0.07f})).Mirror();
    }
    return {};
}

}  // namespace

// Extends a Tent. The fittings are a Prop of their own, so that Shelter acts on them and not on
// the emblems outside on the roof.
Prop AidTent(Color canvas) {
    constexpr float RoofPitch = 29.5f;  // degrees
    // The cross floats 12 mm in front of the green. Scaling changes that distance too: it is 19 mm
    // on the roof and 4 mm on the chest.
    const Shape emblem =
        Plate(Vec2(-0.55f), Vec2(0.55f), 0, AidGreen).Add(Pictogram(Service::Aid).Move({0, 0, 0.012f}));
    // The emblem faces +z at first. The turn by 29.5 - 90 = -60.5 degrees about x tips it back to
    // the slope of the roof, and the 90 degrees about y then point it to +x. If the roof changes,
    // the pitch and the position here have to follow.
    const Shape onRoof = Shape(emblem).Scale(1.6f).Rotate({RoofPitch - 90, 90, 0}).Move({1.22f, 2.6f, 0});
    // Bottles on stands beside the beds, and a chest of bandages.
    Shape stand = Bar({0, 0, 0}, {0, 1.75f, 0}, 0.035f, Paints::Concrete);
    stand.Add(Bar({-0.16f, 1.72f, 0}, {0.16f, 1.72f, 0}, 0.03f, Paints::Concrete))
        .Add(Standing({0.15f, 0.24f, 0.06f}, Color::Hex(0xD9E6E4)).Move({0.12f, 1.42f, 0}))
        .Add(Bar({0.12f, 1.42f, 0}, {0.3f, 0.6f, 0.3f}, 0.012f, Paints::Chalk));
    Shape chest = Standing({0.5f, 0.55f, 0.9f}, Paints::Chalk.Shaded(0.92f));
    // Turned to -x, toward the middle of the tent, and 1 cm outside the side of the chest at x =
    // -0.25.
    chest.Add(Shape(emblem).Scale(0.33f).Rotate({0, -90, 0}).Move({-0.26f, 0.3f, 0}));
    Prop fittings;
    // The solid is the chest at its final place: 0.25 m to either side of x = 1.95 and 0.45 m to
    // either side of z = -1.5. RepeatAround puts the second stand diagonally opposite the first,
    // at (-1.35, -2.5).
    fittings.Near(chest.Move({1.95f, 0, -1.5f}))
        .Collide({1.7f, 0, -1.95f}, {2.2f, 0.55f, -1.05f}, Surface::Dirt)
        .Detail(stand.Move({1.35f, 0, 2.5f}).RepeatAround(2));
    fittings.Near(Mat({-2.4f, -3.4f}, {2.4f, 3.4f}, PaintHeight, Lerp(canvas, Paints::Olive, 0.5f).Shaded(0.8f)));
    return Tent(canvas)
        .Middle(Shape(onRoof).RepeatAround(2))
        .Add(fittings.Shelter())
        .Emit(Source::Kind::RoomLamp, {0, 2.2f, 0});
}

Prop Gateway(std::string_view name, Color paint) {
    constexpr float Height = 7;
    // The middles of the legs are 11.2 m apart, which leaves room for their own width beside the
    // road.
    constexpr float HalfSpan = 5.6f;
    constexpr float LetterHeight = 1;
    const Prop leg = Trestle(0.9f, 0.7f, Height, 5, 0.12f, Paints::Steel);
    Prop gate;
    gate.Add(leg, {HalfSpan, 0, 0}).Add(leg, {-HalfSpan, 0, 0});
    // Two bars, at 7 and 6.1 m. The board is centred between them and, being 1.5 m high, hides
    // both where it hangs.
    gate.Far(Bar({-HalfSpan, Height, 0}, {HalfSpan, Height, 0}, 0.14f, Paints::Steel).Repeat(2, {0, -0.9f, 0}));
    const Vec3 middle{0, Height - 0.45f, 0};
    // Leaves 0.6 m at either end of the name. Six letters are (3.5 * 5 + 2) / 4 = 4.875 m wide, so
    // their board measures 6.075 m. Eleven letters need 10.45 m, which still fits between the
    // middles of the legs; a longer name is not shrunk.
    gate.Far(Box({LetteringWidth(name, LetterHeight) + 1.2f, 1.5f, 0.2f}).Paint(paint.Shaded(0.6f)).Move(middle));
    // Players who leave the camp read the name from far away. At the lowest quality, it would not show there if it were
    // in Range::Trim.
    return gate.Far(Lettering(name, LetterHeight, Paints::Chalk).Move(middle + Vec3(0, 0, 0.14f)).RepeatAround(2));
}

// Walls, ties, roof and furniture are derived from the one room. The vent, the lamp and the hinge
// have fixed positions that suit 10 by 5 m, and do not follow if the size changes.
Prop Cabin(Color color) {
    const Room room{.size{10, 5},
                    .height = 2.8f,
                    .finish = {.wall = color,
                               .plinth = Paints::Steel,
                               .frames = Paints::Iron,
                               .surface = Surface::Metal,
                               .thickness = 0.16f,
                               .ribSpacing = 0.6f,
                               .dado = Color::Hex(0xB2BEA4),
                               .floor = Color::Hex(0xC8A67C),
                               .hasBoards = true},
                    .front = {Opening::Window(-3, 1.6f), Opening::Door(0), Opening::Window(3, 1.6f)},
                    .back = {Opening::Window(-2.5f, 1.6f), Opening::Window(2.5f, 1.6f)}};
    Prop cabin = Walls(room);
    cabin.Add(Ties(room, 0.1f, Color::Hex(0xB49A78)));
    cabin.Add(PitchedRoof(room, {.color = Paints::Steel, .rise = 0.8f, .overhang = 0.3f, .isTiled = false}));
    cabin.Add(Furnishings(room, Household::Squad), {0, FloorHeight, 0});
    // Slots of a vent, built facing +z at a depth of 5.41 m. The turn by 90 degrees brings them to
    // x = 5.41, 1 cm in front of the steel box on the end wall.
    const Shape slot = Plate({-0.4f, 1.5f}, {0.4f, 1.6f}, 5.41f, Paints::Iron).Repeat(3, {0, 0.2f, 0});
    cabin.Middle(Block({5, 1.4f, -0.5f}, {5.4f, 2.1f, 0.5f}, Paints::Steel)).Trim(Shape(slot).Rotate({0, 90, 0}));
    cabin.Middle(Block({-0.2f, 2.44f, 2.5f}, {0.2f, 2.54f, 2.68f}, Paints::Lamplight).UseMaterial(LampGlass));
    // The hinge is at the wall's inner face, so that the open door lies against the wall.
    cabin.doorHinges.push_back({{-DoorLeafSize.x / 2, 0, 2.28f}});
    return cabin.Emit(Source::Kind::Lamp, {0, 2.3f, 3.3f}).Emit(Source::Kind::Glare, {0, 2.45f, 2.75f}, 1.4f);
}

Prop CamouflageNet(Vec2 size, Color color) {
    constexpr float Height = 3.5f;
    // Whole cells of about 0.9 m, so that the last row and column land on the edge: 9 m give 10
    // cells and 11 points.
    const Vec2 cells = glm::round(size / 0.9f);
    std::vector<Path> rows;
    for (float row = 0; row <= cells.y; ++row) {
        Path& points = rows.emplace_back();
        for (float column = 0; column <= cells.x; ++column) {
            const Vec2 share = Vec2(column, row) / cells * 2.0f - 1.0f;
            // The absolute values fold the net onto one quarter, so the distance is that to the
            // nearest pole. The second term lets the hem fall beyond a share of 0.8. The middle
            // hangs 0.55 * 1.13 = 0.62 m low, a corner 0.16 + 0.6 = 0.76 m.
            const float sag = 0.55f * glm::distance(glm::abs(share), Vec2(0.8f)) +
                              0.6f * SmoothStep(0.8f, 1, std::max(std::abs(share.x), std::abs(share.y)));
            points.emplace_back(share.x * size.x / 2, Height - sag, share.y * size.y / 2);
        }
    }
    Shape net = Sheet(rows).Flat().Roughen(0.16f, 0.7f).PaintFaces([&](const Shape::Spot& spot) {
        const float blot = Noise(spot.position * 0.7f);
        return blot > 0.15f ? Lerp(color, Paints::Olive.Shaded(0.75f), 0.7f) : color.Shaded(blot < -0.2f ? 0.8f : 1);
    });
    // 0.4 of the size is a share of 0.8, where the sag is zero. Both numbers have to change
    // together, or the net would no longer rest on the tops of the poles.
    const Vec3 pole{size.x * 0.4f, 0, size.y * 0.4f};
    Prop shade;
    return shade.BlockCameras({-size.x / 2, Height - 0.65f, -size.y / 2}, {size.x / 2, Height - 0.35f, size.y / 2})
        .Middle(net.TwoSided())
        .Middle(Bar(pole, pole + Axis::Up * Height, 0.09f, Paints::Timber).Mirror().Mirror(Along::Z));
}

Prop Shelter(Vec2 size, Color color) {
    // Without walls, the room only gives the roof its size and height.
    const Room room{.size = size,
                    .height = 5.2f,
                    .finish = {.wall = color, .frames = Paints::Iron, .surface = Surface::Metal, .thickness = 0.1f}};
    Prop shelter = PitchedRoof(room, {.color = color, .rise = size.y * 0.16f, .isTiled = false, .hasWalls = false});
    const Vec3 eaves{-size.x / 3, room.height - 0.05f, size.y / 2};
    // The trusses use the same rise as the roof above them, 0.16 of its depth, so the two have to
    // be changed together.
    const Vec3 ridge{eaves.x, eaves.y + size.y * 0.16f, 0};
    const Vec3 middle{eaves.x, eaves.y, 0};
    Shape truss = Bar(eaves, ridge, 0.14f, Paints::Steel).Add(Bar(eaves, middle, 0.1f, Paints::Steel));
    truss.Add(Bar(middle, (eaves + ridge) / 2.0f, 0.07f, Paints::Steel));
    // The truss so far is the half toward +z. From -1/3 of the width, steps of 2/9 end at +1/3:
    // for 18 m, the trusses stand at -6, -2, 2 and 6.
    shelter.Near(truss.Mirror(Along::Z).Repeat(4, {size.x * 2 / 9, 0, 0}));
    for (const float x : {-size.x / 2, size.x / 2}) {
        for (const float z : {-size.y / 2, size.y / 2}) {
            shelter.Slab(Range::Far, {x - 0.14f, -0.3f, z - 0.14f}, {x + 0.14f, room.height, z + 0.14f}, Paints::Steel,
                         Surface::Metal);
            // Multiplying x by 0.75 makes the brace lean inward on either side. The yellow sleeve
            // is 2 cm thicker than the post all around.
            shelter.Middle(Bar({x, 3.8f, z}, {x * 0.75f, room.height, z}, 0.12f, Paints::Steel))
                .Near(Standing({0.32f, 1.1f, 0.32f}, Paints::Yellow).Move({x, 0, z}));
        }
    }
    return shelter;
}

Prop AmmunitionCrates() {
    constexpr Vec3 Size{1, 0.35f, 0.9f};
    Prop stack;
    for (int index = 0; index < 6; ++index) {
        // Indices 0 to 5 give the tiers 0, 0, 1, 1, 2 and 2, with even crates at -x and odd ones
        // at +x.
        const int tier = index / 2;
        // A tier is as high as the battens added below, 0.373 m, and not as the crate's 0.35 m. So
        // each crate rests on the battens of the tier beneath.
        const Pose pose{{index % 2 ? 0.53f : -0.53f, 0.373f * static_cast<float>(tier), 0},
                        Euler(0, Vary(index, 0, -4, 4), 0)};
        const Color color = Paints::Olive.Shaded(Vary(index, 1, 0.85f, 1.12f));
        Prop crate;
        crate
            .Middle(Standing(Size, color).PaintCorners([&](const Shape::Spot& spot) {
                return color.Shaded(spot.position.y > 0 ? 1 : 0.7f);  // so that the tiers can be told apart
            }))
            .Near(Plate({-0.18f, 0.13f}, {0.18f, 0.2f}, 0.46f, Paints::Yellow).Mirror(Along::Z));
        crate.Near(Standing({0.07f, 0.373f, 0.94f}, color.Shaded(0.7f)).Move({0.36f, 0, 0}).Mirror());
        stack.Add(crate, pose);
    }
    return stack.Cover({2.05f, 0.9f}, Surface::Wood);
}

Prop Crate() {
    // A cube as high as cover, with a solid of the same footprint. The limit on the mass comes
    // after Cover, which adds the solid it applies to.
    return WoodenBox(CoverHeight, Paints::Plank)
        .Cover(Vec2(CoverHeight), Surface::Wood)
        .SetMaxStoppedMass(HeaviestCarrier);
}

Prop CrateStack() {
    Prop stack = WoodenBox(1.1f, Paints::Plank.Shaded(1.1f));
    Prop all;
    all.Add(WoodenBox(1.3f, Paints::Plank), {-0.68f, 0, 0})
        .Add(WoodenBox(1.3f, Paints::Plank.Shaded(0.9f)), {0.68f, 0, 0})
        .Add(stack, {-0.2f, 1.3f, 0}, 9);
    // The upper solid ignores the turn by 9 degrees. It is 1.1 m wide around x = -0.2 and ends at
    // 1.3 + 1.1 = 2.4 m.
    return all.Collide({-1.33f, 0, -0.65f}, {1.33f, 1.3f, 0.65f}, Surface::Wood)
        .Collide({-0.75f, 1.3f, -0.55f}, {0.35f, 2.4f, 0.55f}, Surface::Wood);
}

Prop Barrels(Color color) {
    Prop barrels;
    barrels.Middle(Standing({2, 0.15f, 0.8f}, Paints::Plank));
    for (int index = 0; index < 3; ++index) {
        const Vec3 place{0.66f * static_cast<float>(index - 1), 0.15f, 0};
        const Color paint = index == 2 ? Lerp(color, Paints::Rust, 0.6f) : color.Shaded(index ? 0.9f : 1);
        barrels.Middle(Lathe({{0.3f, 0}, {0.3f, 0.95f}}, 8)
                           .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y < -0.9f; })
                           .Paint(paint)
                           .Move(place));
        // The hoops stand out 2 cm from the drum and begin at 0.3, 0.615 and 0.93 m. The last one
        // ends 2 cm above the lid and forms its rim.
        const Outline hoop = EllipseOutline(Vec2(0.32f), 8);
        barrels.Near(Loft({Section(hoop, Along::Y, {0, 0.3f, 0}), Section(hoop, Along::Y, {0, 0.34f, 0})}, Ends::Open)
                         .Repeat(3, {0, 0.315f, 0})
                         .Paint(paint.Shaded(0.72f))
                         .Move(place));
    }
    return barrels.Cover({1.95f, 0.66f}, Surface::Metal).SetMaxStoppedMass(HeaviestCarrier);
}

Prop Generator() {
    Prop generator;
    generator.Middle(Standing({2, 0.98f, 1}, Paints::Yellow.Shaded(0.85f), 0.06f).Move({0, 0.14f, 0}))
        .Middle(Standing({2.1f, 0.15f, 0.9f}, Paints::Iron));
    // Louvres and a window, 1 cm in front of the body's side. Mirror follows both, so the other
    // side gets them too.
    generator.Near(Plate({-0.8f, 0.4f}, {0.1f, 0.46f}, 0.51f, Paints::Soot)
                       .Repeat(5, {0, 0.11f, 0})
                       .Add(Plate({0.35f, 0.55f}, {0.8f, 0.92f}, 0.51f, Paints::Glass))
                       .Mirror(Along::Z));
    return generator.Near(Rod({-0.7f, 1, 0}, {-0.7f, 1.55f, 0}, 0.05f, 5).Paint(Paints::Rust))
        .Cover({2, 1}, Surface::Metal);
}

Prop FieldDesk() {
    Shape desk = Bar({0.8f, 0, 0.32f}, {0.8f, 0.8f, 0.32f}, 0.05f, Paints::Iron).Mirror().Mirror(Along::Z);
    desk.Add(Block({-0.9f, 0.8f, -0.4f}, {0.9f, 0.85f, 0.4f}, Paints::Olive))
        .Add(Mat({-0.1f, -0.3f}, {0.75f, 0.3f}, 0.86f, Paints::Chalk));
    desk.Add(Block({-0.8f, 0.85f, -0.3f}, {-0.3f, 1.17f, 0}, Paints::Iron))
        .Add(Bar({-0.75f, 1.1f, -0.25f}, {-0.8f, 2, -0.25f}, 0.015f, Paints::Iron));
    desk.Add(Plate({-0.72f, 1.02f}, {-0.5f, 1.1f}, 0.01f, Color::Hex(0x8FE08A)).UseMaterial(Glowing));
    // Just the table top is solid. The legs and the box on the desk stop nothing.
    return Prop().Near(desk).Collide({-0.9f, 0.7f, -0.4f}, {0.9f, 0.85f, 0.4f}, Surface::Metal);
}

Prop Campfire() {
    Shape fire = Bar({0, 0.05f, 0.45f}, {0, 0.35f, 0}, 0.09f, Paints::Soot).RepeatAround(5);
    // Paint and Speckle are part of the stones' own chain, so the logs stay black.
    fire.Add(FacetedBall({0.17f, 0.14f, 0.2f}, 0)
                 .Move({0.62f, 0.04f, 0})
                 .RepeatAround(9)
                 .Paint(Paints::Stone)
                 .Speckle(0.1f));
    const Shape seat = Rod({-0.8f, 0.17f, 1.9f}, {0.8f, 0.17f, 1.9f}, 0.19f, 6).Paint(Paints::Timber);
    return Prop()
        .Near(fire)
        .Middle(Shape(seat).Add(Shape(seat).Rotate({0, 110, 0})))
        .Emit(Source::Kind::Fire, {0, 0.3f, 0})
        .Emit(Source::Kind::Glare, {0, 0.6f, 0}, 2.6f);
}

Prop Floodlight() {
    constexpr float Height = 6.5f;
    // Built around the origin, because it is tilted there. Turned after the move, the lamp would
    // swing around the foot of the mast.
    Shape lamp = Box({0.55f, 0.4f, 0.25f})
                     .Paint(Paints::Iron)
                     .Add(Plate({-0.22f, -0.15f}, {0.22f, 0.15f}, 0.14f, Paints::Lamplight).UseMaterial(LampGlass));
    Prop mast;
    mast.Middle(Cone({0, -0.3f, 0}, {0, Height, 0}, 0.1f, 0.06f, 5).Paint(Paints::Steel))
        .Middle(lamp.Rotate({35, 0, 0}).Move({0.34f, Height, 0.12f}).Mirror());
    mast.Near(Standing({0.5f, 0.3f, 0.5f}, Paints::Concrete))
        .Collide({-0.1f, 0, -0.1f}, {0.1f, Height, 0.1f}, Surface::Metal)
        .SetMaxStoppedMass(HeaviestCarrier);
    // One light serves both lamps. It hangs below them and 2 m in front of the mast, while the
    // glare stays at the lamps.
    return mast.Emit(Source::Kind::Lamp, {0, Height - 1.5f, 2})
        .Emit(Source::Kind::Glare, {0, Height - 0.1f, 0.4f}, 3.6f);
}

Prop Flagpole(Color color) {
    constexpr float Height = 9;
    // A swallow-tailed pennon with a chevron, in strips from the pole outward.
    const auto point = [](float along, float across) {
        // The last factor is 1 on the centre line and 0 at both edges, so the middle of a seam
        // moves most: outward by 0.35 m for the chevron, or inward from 1.5 m on to cut the tail.
        // The seam at 2.4 m has its middle at 2.1 m, and the one at 0 stays straight along the
        // pole.
        const float x = along + (along > 0 && along < 1.5f ? 0.35f : -0.3f * along / 2.4f) * (1 - std::abs(across));
        return Vec3(x, Height - 0.9f + across * (0.7f - 0.09f * x) - 0.06f * x * x, 0.12f * x * std::sin(x * 3.6f));
    };
    // Strip 1, from 0.3 to 0.62 m, is the chevron. Both its seams lie below 1.5 m and so bend
    // alike.
    constexpr std::array Seams = {0.0f, 0.3f, 0.62f, 1.15f, 1.75f, 2.4f};
    Shape flag;
    for (std::size_t strip = 0; strip + 1 < Seams.size(); ++strip) {
        std::vector<Path> rows;
        for (const float across : {-1.0f, 0.0f, 1.0f}) {
            // Neighbouring strips compute their common seam from the same arguments, so they meet
            // without a gap.
            rows.push_back({point(Seams[strip], across), point(Seams[strip + 1], across)});
        }
        // The flag is lit like things indoors, because light reaches thin cloth from all sides. After dark, it also
        // gets the lamplight of a room, which keeps its colour visible.
        flag.Add(Sheet(rows).Paint((strip == 1 ? Paints::Chalk : color).WithAlpha(0.8f * Sheltered)));
    }
    Prop pole;
    pole.Far(flag.TwoSided()).Far(Cone({0, 0, 0}, {0, Height, 0}, 0.08f, 0.045f, 5).Paint(Paints::Chalk));
    pole.Slab(Range::Middle, {-0.3f, -0.2f, -0.3f}, {0.3f, 0.5f, 0.3f}, Paints::Concrete, Surface::Concrete);
    // The pole stops cars too. If only its concrete foot did, a car would climb the foot and get stuck on its belly.
    pole.Collide({-0.08f, 0, -0.08f}, {0.08f, Height, 0.08f}, Surface::Metal);
    // This changes the solid added last, the pole. The foot keeps its own limit.
    pole.solids.back().maxStoppedMass = HeaviestCarrier;
    return pole;
}

Prop Helipad() {
    constexpr float Top = 0.12f;
    constexpr int Sides = 16;
    const Shape slab = Lathe({{10.4f, -0.1f}, {10, Top}}, Sides).Flat().Paint(Paints::Concrete.Shaded(0.72f));
    Prop pad;
    // The role goes to the solid added last, so no other may be added between Collide and here.
    pad.Far(slab).Collide(slab, Surface::Concrete).solids.back().role = SolidRole::LandingGround;
    constexpr float Paint = Top + PaintHeight;
    // The uprights are 0.8 m wide around 1.9 m and so end at 1.5 m, where the crossbar begins. The
    // paint does not overlap.
    Shape marks = Stripe({1.9f, Paint, -3}, {1.9f, Paint, 3}, 0.8f, Paints::Chalk).Mirror();
    // The yellow border is made of 16 dashes. At 7.65 m from the middle, a sixteenth of the way
    // around is about 3 m, which leaves 0.6 m between dashes of 2.4 m.
    marks.Add(Stripe({-1.5f, Paint, 0}, {1.5f, Paint, 0}, 0.8f, Paints::Chalk))
        .Add(Stripe({-1.2f, Paint, 7.65f}, {1.2f, Paint, 7.65f}, 0.5f, Paints::Yellow).RepeatAround(Sides));
    return pad.Show(Range::Wire, marks)
        .Middle(Standing({0.2f, 0.12f, 0.2f}, Color::Hex(0x9FE890))
                    .UseMaterial(LampGlass)
                    .Move({9.3f, Top, 0})
                    .RepeatAround(8));
}

Prop Marking(Vec2 size, Color color) {
    constexpr float Width = 0.25f;
    const Vec2 half = size / 2.0f;
    const Vec2 edge = half - Width / 2;
    const Color paint = Lerp(color, Paints::Concrete, 0.15f);
    Shape corner = Stripe({edge.x, PaintHeight, half.y * 0.3f}, {edge.x, PaintHeight, half.y}, Width, paint);
    // Ends where the inner side of the other stripe begins. For 4 by 6 m, this stripe runs from x
    // = 0.9 to 1.75 and the other one covers 1.75 to 2.
    corner.Add(Stripe({half.x * 0.45f, PaintHeight, edge.y}, {half.x - Width, PaintHeight, edge.y}, Width, paint));
    return Prop().Show(Range::Wire, corner.Mirror().Mirror(Along::Z));
}

Prop Signboard(Service service) {
    // Indexed by Service, in the order of its enumerators. A new service needs an entry here and a
    // case in Pictogram.
    constexpr std::array Grounds = {Color::Hex(0xB87A26), AidGreen, Paints::Blue, Paints::Olive, Paints::Olive};
    constexpr float Foot = 2.3f;  ///< above the head, and the view, of a soldier in front of the board
    constexpr Vec3 Size{1.2f, 1.1f, 0.08f};
    constexpr Vec3 Middle{0, Foot + Size.y / 2, 0};
    Prop sign;
    sign.Middle(Bar({0.5f, -0.2f, 0}, {0.5f, Foot + 0.05f, 0}, 0.07f, Paints::Iron).Mirror());
    sign.Middle(Box(Size).Paint(Grounds[static_cast<int>(service)]).Move(Middle));
    // The picture lies 2 cm in front of the board. Its mirror image on the back is reversed, which
    // would spoil lettering; Gateway turns its name around instead.
    return sign.Middle(Pictogram(service).Move(Middle + Vec3(0, 0, 0.06f)).Mirror(Along::Z))
        .BlockCameras(Middle - Size / 2.0f, Middle + Size / 2.0f);
}

}  // namespace Content::Maps
