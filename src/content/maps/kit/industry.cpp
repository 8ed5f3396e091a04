/*
 * Builds the larger props of a map's industrial places, such as containers, halls, tanks, cranes,
 * fences and quays, out of simple solids, flat plates and bars. A builder shapes one part around
 * the origin, paints it, then repeats, mirrors or turns it, and files the result in a Prop under a
 * range of view. Painting comes early because its tests read positions and normals, which later
 * moves would change. What stops bodies is given separately through Collide, Cover or Slab, so
 * decoration can stand outside it. The helpers in the unnamed namespace make parts that several
 * builders share: both kinds of container start from the same trim, and tanks, silos and chimneys
 * from the same turned body. Variation comes from indices, sizes and colours, not from a running
 * generator, so no builder depends on another having run before.
 */
#include "content/maps/kit/industry.h"

#include "content/maps/kit/clutter.h"
#include "content/maps/kit/furnishings.h"
#include "content/maps/kit/interior.h"
#include "content/maps/kit/lettering.h"
#include "content/maps/kit/military.h"
#include "content/maps/kit/structure.h"
#include "engine/mesh/primitives.h"

namespace Content::Maps {
namespace {

// Half the size in all three axes, although a container stands on y = 0. Code below therefore uses
// ContainerSize.y for the roof, or multiplies by a vector with y = 2 to get back the full height.
constexpr Vec3 ContainerHalf = ContainerSize / 2.0f;

// Three places must agree on this: the sheet is set back by it, and the plain walls of both
// containers end where the sheet begins.
constexpr float SheetDepth = 0.055f;  ///< depth of the folds in a container's sheets (m)

/// Ages a container's paint: bleached at the top, and dirty toward the ground.
Color Weathered(Color paint, float height) {
    // The first two arguments of SmoothStep run downward, so the weight of the dirt is 1 on the
    // ground and 0 from 1.5 m up. Halfway, at 0.75 m, it is one half.
    return Lerp(paint.Shaded(1.06f), Lerp(paint, Color::Hex(0x6A4C3A), 0.4f), SmoothStep(1.5f, 0, height));
}

/// The corrugated sheet on one side of a container, from `low` to `high`: ridges at z = `SheetDepth`, between which the
/// container's plain side shows. The slopes of the ridges are in Range::Detail, because from a few steps away they are
/// too thin to be seen.
Prop FoldedSheet(Vec2 low, Vec2 high, int folds, Color paint) {
    // One fold is a slope, a crest, a slope and a flat gap. For the end wall, 2.2 m in 5 folds,
    // the pitch is 0.44 m: slopes of 0.062 m, a crest of 0.167 m and a gap of 0.15 m where the
    // wall behind shows.
    const float pitch = (high.x - low.x) / static_cast<float>(folds);
    const float crest = 0.38f * pitch;
    const float slope = 0.14f * pitch;
    // Takes the height from the sheet's own coordinates, so `low.y` has to be measured from the
    // ground. Callers may turn the sheet about the vertical or push it sideways, but lifting it
    // would put the dirt at the wrong height.
    const auto weather = [&](const Shape::Spot& spot) { return Weathered(spot.color, spot.position.y); };
    Shape crests = Plate({low.x + slope, low.y}, {low.x + slope + crest, high.y}, SheetDepth, paint.Shaded(1.08f));
    Shape slopes;
    // The first pass makes the slope that rises from z = 0 to the crest, the second the one that
    // falls back. `depth` is the z at the left edge, and `SheetDepth - depth` gives the opposite
    // one at the right edge. Different shades make the two sides of a ridge readable.
    for (const float side : {0.0f, slope + crest}) {
        const float from = low.x + side;
        const float depth = side > 0 ? SheetDepth : 0;
        slopes.Add(Panel({{from, low.y, depth},
                          {from + slope, low.y, SheetDepth - depth},
                          {from + slope, high.y, SheetDepth - depth},
                          {from, high.y, depth}},
                         Axis::Forward, paint.Shaded(side > 0 ? 0.86f : 0.94f)));
    }
    // Rust creeps up unevenly from the foot.
    Shape rust;
    // Rust is built fold by fold, already in its final place, so it is left out of the Repeat
    // below. The seed comes from the paint, which means that containers of one colour rust alike.
    for (int fold = 0; fold < folds; ++fold) {
        const float left = low.x + slope + pitch * static_cast<float>(fold);
        // The range begins below zero and small heights are dropped, which leaves some crests
        // without rust.
        const float height = Vary(SeedOf(paint.r + paint.b), fold, -0.15f, 0.36f);
        if (height > 0.1f) {
            // A patch is a triangle as wide as the crest at its foot, with its tip somewhere
            // between a tenth and nine tenths of the way across. It lies 4 mm in front of the
            // crest so that the two surfaces do not flicker.
            const float top = left + crest * Vary(fold, 1, 0.1f, 0.9f);
            rust.Add(Panel({{left, low.y, SheetDepth + 0.004f},
                            {left + crest, low.y, SheetDepth + 0.004f},
                            {top, low.y + height, SheetDepth + 0.004f}},
                           Axis::Forward, Lerp(paint, Paints::Rust, 0.75f).Shaded(0.85f)));
        }
    }
    const Vec3 step(pitch, 0, 0);
    // Only one fold has been made so far. It can be painted before it is repeated because the
    // weathering depends on height alone.
    return Prop()
        .Trim(crests.PaintCorners(weather).Repeat(folds, step))
        .Detail(slopes.PaintCorners(weather).Repeat(folds, step))
        .Near(rust);
}

/// The long sides and the frame that both kinds of container have.
Prop ContainerTrim(Color paint) {
    constexpr int Folds = 12;
    const Color steel = paint.Shaded(0.74f);
    Prop side;
    // Set back by the depth of the folds, so the crests end level with ContainerHalf.z and stay
    // within the container's nominal size.
    side.Add(
        FoldedSheet({0.1f - ContainerHalf.x, 0.14f}, {ContainerHalf.x - 0.1f, ContainerSize.y - 0.12f}, Folds, paint),
        {0, 0, ContainerHalf.z - SheetDepth});
    // The zero in the vector drops the height, which leaves a point on the ground, 6 cm inside the
    // container's corner.
    const Vec3 corner = ContainerHalf * Vec3(1, 0, 1) - Vec3(0.06f, 0, 0.06f);
    Shape frame = Bar(corner, corner + Axis::Up * (ContainerSize.y + 0.01f), 0.17f, steel).Mirror();
    // A rail along the foot and its copy along the roof edge, between the two posts.
    frame.Add(Bar(corner * Vec3(-1, 1, 1), corner, 0.15f, steel)
                  .Move({0, 0.08f, 0})
                  .Repeat(2, {0, ContainerSize.y - 0.14f, 0}));
    side.Near(frame.PaintCorners([](const Shape::Spot& spot) { return Weathered(spot.color, spot.position.y); }));
    const Shape casting = Box({0.2f, 0.14f, 0.2f}).Paint(Lerp(steel, Paints::Iron, 0.5f));
    side.Detail(Shape(casting).Move(corner + Vec3(0, 0.07f, 0)).Repeat(2, {0, ContainerSize.y - 0.13f, 0}).Mirror());
    // Each colour belongs to one shipping line, whose name stands on a smooth plate.
    struct Line {
        std::string_view name;
        std::string_view number;
    };
    constexpr std::array Lines = {Line{"VELK", "VLKU 204 318"}, Line{"TAVI", "TVIU 771 065"},
                                  Line{"KYLT", "KYLU 530 942"}, Line{"ILEX", "ILXU 118 407"},
                                  Line{"ZELT", "ZLTU 862 290"}};
    // The paint chooses the line, so equal colours get equal names. If r + b is 0.8, the sum is
    // 204 and 204 % 5 = 4, which gives the last entry. Adding or removing an entry changes the
    // divisor and so renames containers on existing maps.
    const Line& line = Lines[RoundToInt(255 * (paint.r + paint.b)) % Lines.size()];
    // Light paints, judged by their green, get blue letters. Others get chalk with a tenth of the
    // paint mixed in.
    const Color ink = paint.g > 0.65f ? Paints::Blue : Lerp(paint, Paints::Chalk, 0.9f);
    // Just in front of the crests, so the plates cover the folds behind them. Letters and stripes
    // then go a further 8 to 10 mm out.
    const float face = ContainerHalf.z + 0.008f;
    // Half the width of the name plus a margin of 0.3 m, so the plate grows with the name.
    const float width = LetteringWidth(line.name, 0.62f) / 2 + 0.3f;
    // The plates reach up to the sheet's edge. Above a lower plate, the ends of the folds would look like battlements.
    constexpr float Top = ContainerSize.y - 0.12f;
    const Vec3 middle{1.35f, Top - 0.5f, face};
    side.Trim(Plate({middle.x - width, middle.y - 0.5f}, {middle.x + width, middle.y + 0.5f}, face, paint.Shaded(1.1f)))
        .Trim(Lettering(line.name, 0.62f, ink).Move(middle + Vec3(0, 0, 0.01f)))
        .Near(Plate({middle.x - width, middle.y - 0.5f}, {middle.x + width, middle.y - 0.42f}, face + 0.008f, ink));
    side.Detail(Lettering(line.number, 0.18f, ink).Move({-1.85f, Top - 0.14f, face + 0.01f}))
        .Detail(Plate({-2.85f, Top - 0.28f}, {-0.85f, Top}, face, paint.Shaded(1.04f)));
    // The second long side is a half turn of the first. A mirrored copy would have its lettering
    // back to front.
    return Prop().Add(side).Add(side, {}, 180);
}

/// A container's door, which looks along +z: two leaves with locking bars.
Shape ContainerDoors(Color paint) {
    // The doors are modelled facing +z but at the distance of the container's end,
    // ContainerHalf.x. Container then turns them by 90 degrees, which brings them to the +x end.
    const float face = ContainerHalf.x + 0.01f;
    // Only the right leaf. It starts 3 cm from the middle, so the mirrored pair keeps a gap of 6
    // cm.
    Shape leaf = Plate({0.03f, 0.2f}, {1.06f, 2.44f}, face, paint.Shaded(0.95f));
    for (const float low : {0.3f, 1.02f, 1.74f}) {
        leaf.Add(Plate({0.1f, low}, {0.99f, low + 0.6f}, face + 0.012f, paint.Shaded(1.06f)));
    }
    for (const float x : {0.24f, 0.72f}) {
        leaf.Add(Bar({x, 0.12f, face + 0.06f}, {x, 2.52f, face + 0.06f}, 0.045f, Paints::Concrete))
            .Add(Plate({x - 0.02f, 1.02f}, {x + 0.3f, 1.08f}, face + 0.1f, Paints::Concrete));
    }
    return leaf.Mirror().PaintCorners(
        [](const Shape::Spot& spot) { return spot.color.Shaded(Lerp(0.84f, 1, InverseLerp(0, 1, spot.position.y))); });
}

// Posts stand at x = -2.4, 0 and 2.4, and two boards lie at 1.3 m and 2.65 m. Goods on the lowest
// level stand near the ground, without a board.
Prop Rack() {
    Prop rack;
    rack.Middle(
        Bar({-2.4f, 0, 0.55f}, {-2.4f, 3.8f, 0.55f}, 0.1f, Paints::Blue).Repeat(3, {2.4f, 0, 0}).Mirror(Along::Z));
    rack.Middle(Block({-2.44f, 1.3f, -0.59f}, {2.44f, 1.42f, 0.59f}, Color::Hex(0xB8702E)).Repeat(2, {0, 1.35f, 0}));
    // Four loads to a level. Index 6, for example, is on level 1 in column 2, so it stands at x =
    // 0.6 and y = 1.42, right on top of the first board.
    for (int index = 0; index < 12; ++index) {
        const int shelf = index / 4;
        const Color color = (index % 5 == 1 ? Paints::Olive : Paints::Plank).Shaded(Vary(index, 0, 1, 1.35f));
        // The upper limit has to stay below the clear space under a board: from 0.06 m, a load of
        // 1.15 m ends at 1.21 m, and the board begins at 1.3 m.
        const float height = Vary(index, 1, 0.7f, 1.15f);
        const Vec3 place{-1.8f + 1.2f * static_cast<float>(index % 4), 0.06f + 1.36f * static_cast<float>(shelf), 0};
        Shape marks = Plate({-0.05f, 0}, {0.05f, height}, 0.51f, color.Shaded(0.7f));
        marks.Add(Plate({0.15f, 0.3f}, {0.42f, 0.5f}, 0.51f, Paints::Chalk));
        // The marks are copied to the back of the load before the move, because RepeatAround turns
        // about the origin.
        rack.Middle(Standing({1.02f, height, 1}, color).Move(place)).Near(marks.RepeatAround(2).Move(place));
    }
    // One block for the whole rack, so nothing passes between the loads.
    return rack.Collide({-2.45f, 0, -0.55f}, {2.45f, 3.6f, 0.55f}, Surface::Wood);
}

// The profile lists radius and height from the bottom up. Faces are removed from a copy, so the
// body used for collision stays closed. The test for y < 0 spares the undersides of bodies that
// stand above the ground.
Prop Round(const std::vector<Vec2>& profile, int sides, Color color, Surface surface) {
    const Shape body = Lathe(profile, sides).Smooth(35).Paint(color);
    return Prop()
        .Far(Shape(body).RemoveFaces([](const Shape::Spot& spot) {
            return spot.normal.y < -0.99f && spot.position.y < 0;  // in the ground
        }))
        .Collide(body, surface);
}

// A tube without its end faces, to be laid around a turned body. Give it a slightly larger radius
// and the same number of sides, or the body's corners will poke through its flats.
Shape Band(float radius, float bottom, float height, int sides, Color color) {
    return Lathe({{radius, bottom}, {radius, bottom + height}}, sides)
        .Paint(color)
        .RemoveFaces([](const Shape::Spot& spot) { return std::abs(spot.normal.y) > 0.9f; });
}

Shape Ladder(float z, float height) {
    Shape ladder = Bar({0.25f, 0, z}, {0.25f, height, z}, 0.05f, Paints::Iron).Mirror();
    // The count is rounded down. A height of 11.5 m gives 28 rungs, the first at 0.4 m and the
    // last at 11.2 m, so none goes past the ends of the rails.
    return ladder.Add(
        Plate({-0.25f, 0.4f}, {0.25f, 0.45f}, z, Paints::Iron).Repeat(static_cast<int>(height / 0.4f), {0, 0.4f, 0}));
}

}  // namespace

Prop Container(Color paint) {
    // The plain box is narrower by the folds on the long sides only. Its ends keep the full
    // length, and the sheet on the far end is laid on top of them.
    const Vec3 inner = ContainerHalf - Vec3(0, 0, SheetDepth);
    Prop container = ContainerTrim(paint);
    container
        .Far(Block({-inner.x, 0, -inner.z}, {inner.x, ContainerSize.y, inner.z}, paint.Shaded(0.76f))
                 .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y < -0.9f; })
                 .PaintCorners([](const Shape::Spot& spot) { return Weathered(spot.color, spot.position.y); }))
        .Collide(ContainerHalf * Vec3(-1, 0, -1), ContainerHalf * Vec3(1, 2, 1), Surface::Metal);
    container.Near(ContainerDoors(paint).Rotate({0, 90, 0}));
    // The turn by -90 degrees makes the sheet face -x, opposite the doors. Here the crests stand
    // out beyond the box that stops bodies.
    return container.Add(FoldedSheet({-1.1f, 0.14f}, {1.1f, ContainerSize.y - 0.12f}, 5, paint),
                         {-ContainerHalf.x, 0, 0}, -90);
}

// A container without end walls, so one can walk through it. ContainerTrim brings nothing that
// stops bodies, which is why walls, roof and floor each get their own here.
Prop OpenContainer(Color paint) {
    constexpr float Skin = 0.08f;
    const Vec3 inner = ContainerHalf - Vec3(0, 0, Skin);
    Prop side;
    // The visible wall is 2.5 cm thick and ends where the folds begin, but the solid one reaches
    // to the crests and is 8 cm thick.
    side.Far(Block({-inner.x, 0, inner.z}, {inner.x, ContainerSize.y, ContainerHalf.z - SheetDepth},
                   paint.Shaded(0.76f)))
        .Collide({-inner.x, 0, inner.z}, ContainerHalf * Vec3(1, 2, 1), Surface::Metal);
    Prop container = ContainerTrim(paint);
    container.Slab(Range::Far, {-inner.x, ContainerSize.y - Skin, -inner.z}, {inner.x, ContainerSize.y, inner.z}, paint,
                   Surface::Metal);
    container.Slab(Range::Middle, {-inner.x, 0, -inner.z}, {inner.x, 0.1f, inner.z}, Paints::Timber, Surface::Metal);
    return container.Add(side).Add(side, {}, 180);
}

Prop Warehouse(Color sheets, std::string_view number) {
    const Finish finish{.wall = sheets,
                        .plinth = Paints::Concrete.Shaded(0.9f),
                        .frames = Paints::Iron,
                        .surface = Surface::Metal,
                        .thickness = 0.2f,
                        .ribSpacing = 0.8f,
                        .inside = Lerp(sheets, Color::Hex(0xE8E4D8), 0.75f),
                        .floor = Color::Hex(0xBDB6A8)};
    // Shared by both long walls. The gates are at x = -6 and 6, and the yellow beams, the gaps in
    // the panelling and the posts further down are placed to suit them, so they have to move
    // together.
    const std::vector gates{Opening::Gate(-6, 4.4f, 4), Opening::Window(0, 2.4f), Opening::Gate(6, 4.4f, 4)};
    const std::vector door{Opening::Gate(0, 2, 2.6f)};
    const Room room{{24, 14}, 6.4f, finish, gates, door, gates, door, 0.2f};
    Prop hall = Walls(room);
    hall.Add(PitchedRoof(room, {.color = Color::Hex(0x70767A), .rise = 2.2f, .isTiled = false}));
    // High windows, two between neighbouring posts.
    constexpr Vec3 Pitch{3, 0, 0};
    // The same centres, pitch and size as the bright plates inside, so the windows agree from both
    // sides although the wall has no holes there.
    hall.Trim(FalseWindow({-10.5f, 5.3f, 7.02f}, {2.2f, 0.8f}, Paints::Chalk).Repeat(8, Pitch).Mirror(Along::Z));
    hall.Middle(Block({3.58f, 3.6f, 7}, {8.42f, 4.35f, 7.35f}, Paints::Yellow.Shaded(0.9f)).Mirror().Mirror(Along::Z));
    // The beams lie at x = -9, -3, 3 and 9, in line with the posts in `lining`. Their undersides
    // are at about 6.08 m, where the posts end.
    hall.Middle(Bar({-9, 6.2f, -6.8f}, {-9, 6.2f, 6.8f}, 0.25f, Paints::Rust).Repeat(4, {6, 0, 0}));
    // The lamps need no top faces, because they hang right below the roof beams.
    hall.Middle(Block({-9.6f, 5.95f, -0.15f}, {-8.4f, 6.07f, 0.15f}, Paints::Lamplight)
                    .UseMaterial(LampGlass)
                    .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y > 0.9f; })
                    .Repeat(4, {6, 0, 0}));
    // The ventilators stand on the ridge and do not reach through it.
    hall.Far(Lathe({{0.4f, 8.6f}, {0.4f, 9.3f}, {0.65f, 9.3f}, {0, 9.7f}}, 6)
                 .Paint(Paints::Steel)
                 .Move({-7, 0, 0})
                 .Repeat(3, {7, 0, 0}));
    // Written facing +z at the distance of the end wall, 12 m plus 6 cm, then turned to +x and
    // repeated at the other end.
    hall.Trim(Lettering(number, 1.8f, Paints::Chalk).Move({0, 4.7f, 12.06f}).Rotate({0, 90, 0}).RepeatAround(2));
    // The contents are gathered apart from the walls because AddContactShades and Shelter are
    // applied to them alone, just before they join the hall.
    Prop goods;
    // Panelling up to the sills, posts along the walls, and lines on the floor show how large the bare hall is.
    Shape lining = Block({-11.8f, 0, 6.72f}, {-8.3f, 1.04f, 6.8f}, sheets).Mirror();
    lining.Add(Block({-3.7f, 0, 6.72f}, {3.7f, 1.04f, 6.8f}, sheets));
    lining.Add(Bar({-9, 0, 6.65f}, {-9, 6.08f, 6.65f}, 0.25f, Paints::Rust).Repeat(4, {6, 0, 0}));
    // The limit of 6.75 catches the backs of both the panels, at 6.8, and the posts, at 6.775.
    // This has to happen before the mirroring, after which the backs on the other wall would face
    // -z.
    lining.RemoveFaces([](const Shape::Spot& spot) {
        return spot.normal.y < -0.9f || (spot.normal.z > 0.9f && spot.position.z > 6.75f);  // against the wall
    });
    lining.Add(Mat({-11.5f, 1.9f}, {11.5f, 2.02f}, FloorHeight + 0.01f, Paints::Yellow));
    goods.Middle(lining.Mirror(Along::Z));
    goods.Near(Bar({-11.8f, 4.45f, -6.76f}, {11.8f, 4.45f, -6.76f}, 0.14f, Paints::Rust).Mirror(Along::Z));
    // The high windows as seen from inside, as bright as the daylight. Thicker frames would look like rows of dots to
    // someone who looks along the wall.
    hall.Near(Plate({-11.6f, 4.9f}, {-9.4f, 5.7f}, -6.765f, Colors::White)
                  .Add(Plate({-11.7f, 4.8f}, {-9.3f, 5.8f}, -6.766f, Paints::Iron))
                  .Add(Plate({-10.54f, 4.9f}, {-10.46f, 5.7f}, -6.764f, Paints::Iron))
                  .Repeat(8, Pitch)
                  .Mirror(Along::Z));
    goods.Add(Rack(), {0, 0, 0}, 90).Add(Rack(), {-9.6f, 0, 4.2f}, 90).Add(Rack(), {9.6f, 0, -4.2f}, 90);
    goods.Add(Lockers(), {-11.8f, FloorHeight, -4}, 90).Add(Shelves(2), {11.77f, FloorHeight, 3.4f}, -90);
    goods.Add(EmptyPallets(), {-2.6f, FloorHeight, 5.8f}).Add(Drums(Paints::Blue), {2.4f, FloorHeight, -6});
    goods.Add(Drums(Paints::Yellow), {10.6f, FloorHeight, 5.8f}).Add(Sacks(Paints::Chalk), {-10.8f, FloorHeight, -6});
    goods.Add(Pallet(Paints::Chalk), {-5.5f, 0, -1.5f}, 8).Add(AmmunitionCrates(), {5.5f, 0, 1.5f}, -6);
    return hall.Add(AddContactShades(goods, FloorHeight).Shelter()).Emit(Source::Kind::Lamp, {0, 4.6f, 0});
}

Prop Office() {
    // The roof's thickness is taken off the walls, so that walls and roof together reach
    // OfficeHeight.
    const Room room{.size{9, 7},
                    .height = OfficeHeight - RoofThickness,
                    .finish = {.wall = Paints::Brick,
                               .plinth = Paints::Concrete,
                               .frames = Paints::Chalk,
                               .isWorn = true,
                               .inside = Color::Hex(0xEEE8D8),
                               .dado = Color::Hex(0x86A89C),
                               .floor = Color::Hex(0xC69E74)},
                    .front = {Opening::Window(-2.7f, 1.6f), Opening::Door(0), Opening::Window(2.7f, 1.6f)},
                    .back = {Opening::Window(-2.2f, 1.6f), Opening::Door(2)},
                    .left = {Opening::Window(0, 2)}};
    // A copy that differs only in its wall paint. The roof and its stairs are built from it and
    // get concrete, while the walls below keep their brick.
    Room coping = room;
    coping.finish.wall = Paints::Concrete;
    Prop office = Walls(room);
    office.Add(FlatRoof(coping, 0.95f, true))
        .Add(RoofStairs(coping))
        .Add(Furnishings(room, Household::Clerks), {0, FloorHeight, 0});
    // A canopy over the front door. It starts at the wall, z = 3.5, and has no collision.
    return office.Middle(Block({-1.2f, 2.5f, 3.5f}, {1.2f, 2.62f, 4.5f}, Paints::Steel));
}

// The body begins 0.5 m below the ground, so uneven ground shows no gap. Bands are placed in
// proportion to the height: on a tank of 10 m the ochre one runs from 6.8 to 8.1 m.
Prop StorageTank(float radius, float height, Color paint) {
    constexpr int Sides = 16;
    Prop tank = Round({{radius, -0.5f}, {radius, height}, {0, height + radius * 0.2f}}, Sides, paint, Surface::Metal);
    tank.Far(Band(radius + 0.05f, height * 0.68f, height * 0.13f, Sides, Paints::Ochre))
        .Middle(Band(radius + 0.1f, -0.5f, 1, Sides, Paints::Concrete.Shaded(0.85f)));
    tank.Near(
        Band(radius + 0.02f, height * 0.25f, 0.05f, Sides, paint.Shaded(0.75f)).Repeat(2, {0, height * 0.22f, 0}));
    return tank.Middle(Ladder(radius + 0.15f, height + 0.6f));
}

Prop Silo() {
    Prop silo = Round({{2.4f, -0.5f}, {2.4f, 11}, {1.6f, 12.3f}, {0, 13}}, 12, Color::Hex(0xAEB2B0), Surface::Metal);
    // The sixth ring is at 10.75 m, just under the height of 11 m where the wall turns into the
    // roof. More rings, or a wider pitch, would leave the straight part.
    return silo.Middle(Band(2.45f, 1, 0.12f, 12, Paints::Steel).Repeat(6, {0, 1.95f, 0})).Middle(Ladder(2.55f, 11.5f));
}

Prop WaterTower() {
    constexpr float Legs = 10;
    Prop tower = Trestle(4.6f, 3, Legs, 3, 0.22f, Paints::Steel);
    // The tank's pointed bottom hangs 0.8 m below the top of the legs. The pipe in the middle runs
    // up to that top, so its end is hidden inside the tank.
    tower.Add(Round({{0, Legs - 0.8f}, {2.5f, Legs}, {2.5f, Legs + 3.4f}, {0, Legs + 4.5f}}, 12, Color::Hex(0xB9B8AC),
                    Surface::Metal));
    return tower.Far(Band(2.56f, Legs + 1.4f, 0.9f, 12, Paints::Teal))
        .Middle(Bar({0, 0, 0}, {0, Legs, 0}, 0.25f, Paints::Rust));
}

Prop Smokestack(float height) {
    Prop stack = Round({{1.9f, -1}, {1.1f, height}}, 10, Paints::Brick, Surface::Concrete);
    // The rings have a fixed radius while the chimney tapers. Four metres below the top of a 30 m
    // chimney the wall's radius is about 1.2 m, so 1.28 m clears it. Below a height of roughly 17
    // m the taper is so steep that the lower ring would start to sink into the bricks.
    return stack.Far(Band(1.28f, height - 4, 1.2f, 10, Paints::Chalk).Repeat(2, {0, 2.4f, 0}))
        .Emit(Source::Kind::Chimney, {0, height, 0});
}

Prop GantryCrane(float span) {
    constexpr float Height = 12;
    const Color paint = Paints::Yellow.Shaded(0.92f);
    Prop crane;
    for (const float x : {-span / 2, span / 2}) {
        for (const float z : {-3.0f, 3.0f}) {
            // The legs lean inward from z = 3 to z = 0.9, the middle of the girder above them. At
            // a height of 5 m they are near z = 2.1, which is where the cross-bar ends.
            const Shape leg = Bar({x, 0, z}, {x, Height, z * 0.3f}, 0.55f, paint);
            crane.Far(leg)
                .Collide(leg, Surface::Metal)
                .Middle(Standing({0.8f, 0.7f, 1.4f}, Paints::Iron).Move({x, 0, z}));
        }
        crane.Far(Bar({x, 5, -2.1f}, {x, 5, 2.1f}, 0.35f, paint));
    }
    crane.Far(Block({-span / 2 - 2, Height - 0.3f, 0.6f}, {span / 2 + 2, Height + 0.9f, 1.2f}, paint).Mirror(Along::Z));
    crane.Far(Block({1, Height - 2, -1}, {3.2f, Height + 1.4f, 1}, Paints::Chalk))
        .Trim(FalseWindow({2.1f, Height - 1.1f, 1}, {1.7f, 0.9f}, Paints::Iron).Mirror(Along::Z));
    // The two ropes end at 8.4 m, on top of the hook block. A change to one height needs the same
    // change to the other.
    for (const float x : {-2.0f, -1.5f}) {
        crane.Show(Range::Wire, Wire({x, Height, 0}, {x, 8.4f, 0}, 0.05f, Paints::Iron));
    }
    return crane.Middle(Block({-2.2f, 7.7f, -0.2f}, {-1.3f, 8.4f, 0.2f}, Paints::Ochre));
}

Prop HarbourCrane() {
    constexpr float Deck = 9;
    constexpr Color Paint = Color::Hex(0xB5623A);
    constexpr Color Rope = Color::Hex(0x626A6E);  // a darker rope would vanish at night, and its hook seem to float
    constexpr Vec3 Tip{0, 25, 17};
    constexpr Vec3 Peak{0, 18, -1.5f};
    Prop crane = Trestle(6.5f, 3.4f, Deck, 1, 0.6f, Paint);
    crane.Far(Block({-2, Deck, -4}, {2, Deck + 3.2f, 2.2f}, Color::Hex(0xC4BFAE)))
        .Trim(FalseWindow({0, Deck + 2, 2.2f}, {3, 1.2f}, Paints::Iron));
    // Bars on the right side that lean to points at x = 0, so that after mirroring both halves
    // meet at the tip and at the peak.
    Shape jib = Bar({1.2f, Deck + 1, 2}, Tip, 0.35f, Paint)
                    .Add(Bar({1.4f, Deck + 3, -3.5f}, Peak, 0.25f, Paint))
                    .Add(Bar({1.4f, Deck + 3, 1}, Peak, 0.25f, Paint));
    crane.Far(jib.Mirror())
        .Show(Range::Wire, Wire(Peak, Tip, 0.12f, Rope))
        .Show(Range::Wire, Wire(Tip, Tip - Vec3(0, 12, 0), 0.12f, Rope));
    // The same offset from the tip as the end of the rope above, which keeps the hook on its rope.
    return crane.Middle(Box({0.5f, 0.9f, 0.5f}).Paint(Paints::Yellow).Move(Tip - Vec3(0, 12, 0)));
}

Prop Pallet(Color sacks) {
    constexpr int Layers = 3;
    constexpr float Pitch = 0.32f;  // m
    constexpr float Foot = 0.15f;
    // The inner end of the right half, where it meets its mirror image. Remove these faces before
    // mirroring, because afterwards the outer end of the left half also faces -x.
    const auto isHidden = [](const Shape::Spot& spot) { return spot.normal.x < -0.9f; };
    // From afar, dark edges divide the pile into layers, and each layer into sacks.
    Shape layer = Standing({0.75f, Pitch, 1.06f}, {})
                      .Move({0.375f, Foot - 0.03f, 0})
                      .RemoveFaces([&](const Shape::Spot& spot) { return isHidden(spot) || spot.normal.y > 0.9f; })
                      .Mirror();
    // Lower corners get 0.58 of the brightness and upper ones the whole, which shades a layer from
    // dark to light. Corners at the seam are darkened by a further 0.8, to 0.46 at the bottom. The
    // height test fits only the lowest layer, so painting has to come before Repeat.
    layer.PaintCorners([&](const Shape::Spot& spot) {
        const bool isSeam = std::abs(spot.position.x) < 0.1f && std::abs(spot.normal.z) > 0.9f;
        return sacks.Shaded((spot.position.y > Foot + 0.01f ? 1 : 0.58f) * (isSeam ? 0.8f : 1));
    });
    Prop pallet;
    pallet.Middle(Standing({1.7f, Foot, 1.25f}, Paints::Plank))
        .Middle(Standing({1.46f, Foot - 0.03f + Layers * Pitch, 1.02f}, sacks))
        .Trim(layer.Repeat(Layers, {0, Pitch, 0}));
    // Separate sacks for a close look. They are larger than the shell and so enclose it, and at
    // 0.33 m high they overlap by 1 cm from layer to layer.
    pallet.Near(Standing({0.8f, 0.33f, 1.18f}, sacks, 0.08f)
                    .Move({0.4f, Foot, 0})
                    .RemoveFaces(isHidden)
                    .Mirror()
                    .Repeat(Layers, {0, Pitch, 0})
                    .Speckle(0.04f));
    return pallet.Cover({1.6f, 1.2f}, Surface::Dirt);
}

Prop Pipes() {
    // The profile turns back inward at both ends, which makes hollows 0.3 m deep, so the pipe
    // looks open without being hollow throughout.
    Shape pipe = Lathe({{0.24f, -2.2f}, {0.24f, -2.5f}, {0.31f, -2.5f}, {0.31f, 2.5f}, {0.24f, 2.5f}, {0.24f, 2.2f}}, 7)
                     .Rotate({0, 0, 90});
    // Tells the inside from the outside by the distance of a face's middle from the axis. With 7
    // sides that is about 0.22 m inside and 0.28 m outside. The pipe must still lie on the x axis
    // here, so this comes before the moves.
    pipe.PaintFaces([](const Shape::Spot& spot) {
        return glm::length(Vec2(spot.position.y, spot.position.z)) < 0.235f ? Paints::Soot : Paints::Rust;
    });
    // Three pipes below and two in the hollows between them. An upper one is 0.3 m across and 0.52
    // m up from its neighbours, hence 0.6 m away, the same as the spacing in the row.
    Shape stack = Shape(pipe).Move({0, 0.3f, -0.6f}).Repeat(3, {0, 0, 0.6f});
    return Prop().Middle(stack.Add(pipe.Move({0, 0.82f, 0.3f}).Mirror(Along::Z))).Cover({5, 1.5f}, Surface::Metal);
}

Prop Skip(Color paint) {
    Prop skip;
    skip.Middle(Extrude(Symmetric({{1.15f, 0}, {1.6f, 0.8f}, {1.4f, CoverHeight}}), Along::Z, 1.6f).Paint(paint));
    skip.Near(Bar({0.6f, 0, 0.8f}, {0.6f, CoverHeight, 0.8f}, 0.1f, paint.Shaded(0.75f)).Mirror().Mirror(Along::Z));
    // A flattened lump whose middle is just below the rim, so only its upper part shows as rubble.
    skip.Middle(FacetedBall({1.35f, 0.3f, 0.78f}, 0)
                    .Roughen(0.12f, 0.5f)
                    .Move({0, CoverHeight - 0.05f, 0})
                    .Paint(Paints::Stone.Shaded(0.7f))
                    .Speckle(0.2f));
    return skip.Cover({2.8f, 1.6f}, Surface::Metal);
}

Prop Tyres() {
    Shape tyres = Torus(0.36f, 0.14f, 8, 4).Move({0, 0.12f, 0}).Repeat(3, {0.03f, 0.24f, -0.02f});
    tyres.Add(Torus(0.36f, 0.14f, 8, 4).Rotate({0, 0, -50}).Move({0.8f, 0.38f, 0}));
    // The collision covers the pile, not the tyre that leans beside it.
    return Prop()
        .Near(tyres.Paint(Paints::Soot.Shaded(1.25f)))
        .Collide({-0.45f, 0, -0.45f}, {0.45f, 0.72f, 0.45f}, Surface::Dirt)
        .SetMaxStoppedMass(HeaviestCarrier);
}

Prop CableDrum() {
    // Modelled upright, with one cheek mirrored to the other end before the core is added, and
    // then laid on its side so that the axis runs along z.
    Shape drum = Cylinder(0.95f, 0.1f, 10)
                     .Paint(Paints::Plank)
                     .Move({0, 0.55f, 0})
                     .Mirror(Along::Y)
                     .Add(Cylinder(0.68f, 1, 8).Paint(Paints::Iron));
    drum.Rotate({90, 0, 0}).Move({0, 0.92f, 0});
    const auto disc = [](float radius, float z, Color color) {
        return Panel(Section(EllipseOutline(Vec2(radius), 8), Along::Z, {0, 0, z}), Axis::Forward, color);
    };
    // The cheek's outer face is at z = 0.6. Planks, hub and hole lie at 0.607, 0.615 and 0.625, so
    // each covers the one before.
    Shape cheek = disc(0.3f, 0.615f, Paints::Rust).Add(disc(0.1f, 0.625f, Paints::Soot));
    cheek.Add(Plate({-0.55f, -0.72f}, {-0.53f, 0.72f}, 0.607f, Paints::Timber).Repeat(5, {0.27f, 0, 0}));
    return Prop().Middle(drum).Near(cheek.Move({0, 0.92f, 0}).Mirror(Along::Z)).Collide(drum, Surface::Wood);
}

Prop StreetLamp() {
    Prop lamp;
    lamp.Middle(
        TaperedTube({{0, -0.3f, 0}, {0, 5, 0}, {0, 5.7f, 0.4f}, {0, 5.8f, 1.3f}}, 0.09f, 0.05f, 4).Paint(Paints::Iron));
    lamp.Middle(
        Block({-0.16f, 5.72f, 1}, {0.16f, 5.86f, 1.7f}, Paints::Iron)
            .Add(Block({-0.12f, 5.64f, 1.1f}, {0.12f, 5.72f, 1.65f}, Paints::Lamplight).UseMaterial(LampGlass)));
    // Only the straight post stops bodies, not the arm. Both sources are below the glass, whose
    // underside is at 5.64 m.
    return lamp.Collide({-0.08f, 0, -0.08f}, {0.08f, 5, 0.08f}, Surface::Metal)
        .SetMaxStoppedMass(HeaviestCarrier)
        .Emit(Source::Kind::Lamp, {0, 4.6f, 1.4f})
        .Emit(Source::Kind::Glare, {0, 5.55f, 1.4f}, 3);
}

Prop Bollard() {
    return Prop().Near(Lathe({{0.2f, 0}, {0.15f, 0.4f}, {0.26f, 0.46f}, {0.2f, 0.58f}}, 7).Paint(Paints::Iron));
}

Prop NetRack() {
    Prop rack;
    // The legs of a pair cross at a height of about 2.08 m, and the pole at 2.15 m rests in the
    // fork above.
    rack.Middle(Bar({2.4f, -0.2f, 0.7f}, {2.4f, 2.4f, -0.1f}, 0.09f, Paints::Timber)
                    .Mirror()
                    .Mirror(Along::Z)
                    .Add(Bar({-2.7f, 2.15f, 0}, {2.7f, 2.15f, 0}, 0.09f, Paints::Timber)));
    const Color twine = Color::Hex(0x56705F);
    // The last of the 22 upright strands ends at x = 2.13, where the level ones end too. Change
    // the count and the spacing together with that width.
    Shape net = Plate({-2.1f, 0.5f}, {-2.07f, 2.15f}, 0, twine)
                    .Repeat(22, {0.2f, 0, 0})
                    .Add(Plate({-2.1f, 0.5f}, {2.13f, 0.53f}, 0, twine).Repeat(8, {0, 0.2f, 0}));
    return rack.Middle(net.TwoSided())
        .Near(FacetedBall(Vec3(0.1f), 0).Paint(Color::Hex(0xD0703A)).Move({-2, 0.5f, 0}).Repeat(5, {1, 0, 0}));
}

Prop Paving(Vec2 size, float slabSize, Color color) {
    constexpr float Top = 0.04f;
    const Vec2 half = size / 2.0f;
    // Whole slabs, stretched or squeezed to fill the area. For 10 by 4 m and slabs of 1.5 m this
    // gives 7 by 3 slabs of 1.43 by 1.33 m. The minimum of 1 keeps the division below from
    // dividing by zero on a small area.
    const Vec2 count = glm::max(glm::round(size / slabSize), 1.0f);
    const Vec2 pitch = size / count;
    Shape slabs;
    for (float row = 0; row < count.y; ++row) {
        for (float column = 0; column < count.x; ++column) {
            const Vec2 low = Vec2(column, row) * pitch - half;
            slabs.Add(Mat(low, low + pitch, Top, color));
        }
    }
    constexpr float Joint = 0.04f;
    constexpr float JointHeight = Top + 0.01f;
    const Color shade = Colors::Black.WithAlpha(0.25f);
    Shape joints;
    // Starts at 1 because joints lie between slabs, not along the rim: 7 columns have 6 joints.
    // They are dark, translucent stripes 1 cm above the slabs.
    for (float row = 1; row < count.y; ++row) {
        const float z = row * pitch.y - half.y;
        joints.Add(Stripe({-half.x, JointHeight, z}, {half.x, JointHeight, z}, Joint, shade));
    }
    for (float column = 1; column < count.x; ++column) {
        const float x = column * pitch.x - half.x;
        joints.Add(Stripe({x, JointHeight, -half.y}, {x, JointHeight, half.y}, Joint, shade));
    }
    return Prop()
        .Show(Range::Wire, joints)
        .Far(slabs.Speckle(0.055f, RoundToInt(size.x + size.y)))
        .Collide({-half.x, -0.3f, -half.y}, {half.x, Top, half.y}, Surface::Concrete);
}

Prop SheetFence(float length) {
    constexpr float Height = 2.5f;
    // The first colour is listed twice, so it is picked about twice as often.
    constexpr std::array Coats = {Color::Hex(0x8A9492), Color::Hex(0x6F8A86), Color::Hex(0x8A9492),
                                  Color::Hex(0x8C6C52)};
    const int seed = SeedOf(length);
    // Rounded to whole sheets, whose width then adapts: 10 m gives 9 sheets of 1.11 m. The length
    // must be at least about 0.55 m, or there would be no sheets to divide by.
    const int sheets = RoundToInt(length / 1.1f);
    const float pitch = length / static_cast<float>(sheets);
    Prop fence;
    for (int sheet = 0; sheet < sheets; ++sheet) {
        const float left = pitch * static_cast<float>(sheet) - length / 2;
        const float top = Height + Vary(seed, sheet, -0.05f, 0.15f);
        // The limit of 3.99 keeps the index from reaching 4 after it is cut to a whole number. It
        // has to follow the size of Coats.
        const Color coat =
            Coats[static_cast<int>(Vary(sheet, seed, 0, 3.99f))].Shaded(Vary(seed, sheet + 9, 0.92f, 1.08f));
        fence.Far(Plate({left, -0.2f}, {left + pitch, top}, 0, coat).TwoSided());
        fence.Near(Plate({left + 0.08f, 0}, {left + 0.19f, top}, 0.02f, coat.Shaded(0.82f))
                       .Repeat(4, {pitch / 4, 0, 0})
                       .Mirror(Along::Z));
    }
    fence.Middle(Bar({length / 2, -0.2f, 0}, {length / 2, Height + 0.2f, 0}, 0.13f, Paints::Iron).Mirror());
    fence.Near(Bar({-length / 2, 0.6f, 0}, {length / 2, 0.6f, 0}, 0.09f, Paints::Iron).Repeat(2, {0, 1.4f, 0}));
    return fence.Collide({-length / 2, -0.2f, -0.07f}, {length / 2, Height, 0.07f}, Surface::Metal);
}

Prop Rails(float length) {
    const int sleepers = RoundToInt(length / 0.8f);
    const float pitch = length / static_cast<float>(sleepers);
    Prop track;
    track.Middle(Bar({-length / 2, 0.11f, 0.76f}, {length / 2, 0.11f, 0.76f}, 0.09f, Paints::Steel).Mirror(Along::Z));
    // The first sleeper lies half a pitch from the end, so pieces of track laid end to end keep
    // their spacing. With 12 m there are 15 sleepers, from x = -5.6 to 5.6, and the next piece
    // begins 0.8 m further on.
    return track.Near(Standing({0.26f, 0.08f, 2.4f}, Paints::Timber.Shaded(0.8f))
                          .Move({(pitch - length) / 2, 0, 0})
                          .Repeat(sleepers, {pitch, 0, 0}));
}

Prop TunnelMouth() {
    constexpr float Inner = 1.8f;  // in m; Inner and Outer are half widths, Crown and Top are heights
    constexpr float Outer = 2.7f;
    constexpr float Crown = 3.7f;
    constexpr float Top = 4.4f;
    constexpr float Depth = 2.6f;  // how far one can go into the tunnel (m)
    constexpr float Length = 12;
    constexpr float Buried = -2;
    const Color stone = Paints::Stone.Shaded(0.92f);
    Prop mouth;
    // The front face of the block is dropped and replaced by three plates around the opening,
    // since a whole face would close the tunnel.
    mouth
        .Far(Block({-Outer, Buried, -Length}, {Outer, Top, 0}, stone).RemoveFaces([](const Shape::Spot& spot) {
            return spot.normal.z > 0.9f || spot.normal.z < -0.9f;
        }))
        .Far(Plate({Inner, Buried}, {Outer, Top}, 0, stone).Mirror())
        .Far(Plate({-Inner, Crown}, {Inner, Top}, 0, stone))
        .Far(Block({-Inner, Buried, -Depth}, {Inner, Crown, 0}, {})
                 .TurnInsideOut()
                 .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.z < -0.9f || spot.normal.y > 0.9f; })
                 .PaintCorners([&](const Shape::Spot& spot) {
                     return stone.Shaded(spot.position.z < -Depth / 2 ? 0.08f : 0.7f);
                 }));
    mouth.Middle(Block({-Outer - 0.2f, Top, -0.6f}, {Outer + 0.2f, Top + 0.35f, 0.2f}, stone.Shaded(1.1f)));
    for (const float side : {-1.0f, 1.0f}) {
        mouth.Collide({side * Inner, Buried, -Length}, {side * Outer, Top, 0}, Surface::Concrete);
    }
    // The lintel, and then a solid filling behind Depth that stops whoever walks in after 2.6 m.
    return mouth.Collide({-Inner, Crown, -Length}, {Inner, Top, 0}, Surface::Concrete)
        .Collide({-Inner, Buried, -Length}, {Inner, Crown, -Depth}, Surface::Concrete);
}

Prop Pipeline(float length) {
    const Shape pipe = Rod({-length / 2, 0.8f, 0}, {length / 2, 0.8f, 0}, 0.32f, 7).Paint(Color::Hex(0x8E9490));
    Prop line;
    // The footing's top is at 0.6 m and the pipe's underside at 0.48 m, so the pipe is bedded in
    // it.
    line.Middle(pipe).Middle(Standing({0.4f, 1.2f, 0.9f}, Paints::Concrete).Move({0, -0.6f, 0}));
    // A flange at the +x end only. It reaches 6 cm past the end, so it covers the joint with a
    // following piece, which then needs none of its own there.
    line.Near(Rod({length / 2 - 0.06f, 0.8f, 0}, {length / 2 + 0.06f, 0.8f, 0}, 0.4f, 7).Paint(Paints::Rust));
    return line.Collide({-length / 2, 0.48f, -0.3f}, {length / 2, 1.1f, 0.3f}, Surface::Metal);
}

Prop Catwalk(float length, float height) {
    const Vec3 corner{length / 2, height, 1.2f};
    // One side is built at z = 1.2 and added again after a half turn, so whatever is put into it
    // appears on both sides.
    Prop side = Railing(corner * Vec3(-1, 1, 1), corner);
    side.Far(Bar(corner * Vec3(-1, 1, 1), corner, 0.26f, Paints::Blue).Move({0, -0.14f, 0}));
    for (const float x : {0.2f - corner.x, corner.x - 0.2f}) {
        side.Slab(Range::Far, {x - 0.11f, 0, 0.98f}, {x + 0.11f, height - 0.1f, 1.2f}, Paints::Blue, Surface::Metal);
    }
    // A steel sheet in the middle of each rail protects soldiers who crouch behind it.
    side.Slab(Range::Middle, {-1.1f, height, 1.16f}, {1.1f, height + 1, 1.24f}, Paints::Steel, Surface::Metal);
    return Prop()
        .Add(side)
        .Add(side, {}, 180)
        .Slab(Range::Far, -corner + Vec3(0, 2 * height - 0.12f, 0), corner, Paints::Steel, Surface::Metal);
}

Prop Jetty(float length) {
    const int planks = RoundToInt(length / 0.4f);
    const float pitch = length / static_cast<float>(planks);
    Prop jetty;
    jetty.Slab(Range::Far, {-length / 2, -0.2f, -1.5f}, {length / 2, 0, 1.5f}, Paints::Timber, Surface::Wood);
    // A plank is 4 cm narrower than the pitch, and the darker slab 2 cm below shows through the
    // gaps. Bodies stand on the slab, not on the planks.
    jetty.Middle(
        Panel({{0, 0.02f, -1.55f}, {pitch - 0.04f, 0.02f, -1.55f}, {pitch - 0.04f, 0.02f, 1.55f}, {0, 0.02f, 1.55f}},
              Axis::Up, Color::Hex(0x8A7C66))
            .Move({-length / 2, 0, 0})
            .Repeat(planks, {pitch, 0, 0})
            .Speckle(0.1f));
    return jetty.Middle(Rod({0, -4, 1.6f}, {0, 0.6f, 1.6f}, 0.15f, 5).Paint(Paints::Timber).Mirror(Along::Z));
}

Prop Quay(float length) {
    Prop quay;
    // The edge is at z = 0 and the quay extends 12 m behind it, toward -z, and 7 m down.
    quay.Slab(Range::Far, {-length / 2, -7, -12}, {length / 2, 0.02f, 0}, Paints::Concrete.Shaded(0.82f),
              Surface::Concrete);
    // The kerb stops 0.3 m short of the +x end, which leaves a gap between pieces set in a row.
    quay.Middle(Block({-length / 2, 0, -0.4f}, {length / 2 - 0.3f, 0.2f, 0.05f}, Paints::Yellow.Shaded(0.85f)));
    return quay.Add(Bollard(), {0, 0, -0.9f});
}

}  // namespace Content::Maps
