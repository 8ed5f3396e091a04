/*
 * Builds fortifications, guns and masts. Several props round their length to a whole number of
 * bags, baskets, slabs or trunks and stretch the pitch to fit, so that a stretch ends where the
 * next can begin. They are made in layers: a coarse core for the distance stays inside finer parts
 * that cover it nearby, so the depths of the layers depend on each other. Many solids are plain
 * boxes that have to be adjusted by hand when the drawn shape changes. Variation in colour and
 * height is drawn from an index or the length, not from the place in the map.
 */
#include "content/maps/kit/furnishings.h"
#include "content/maps/kit/interior.h"
#include "content/maps/kit/military.h"
#include "content/maps/kit/structure.h"
#include "content/maps/kit/vehicles.h"
#include "engine/mesh/primitives.h"
#include "engine/physics/collider.h"
#include "engine/render/stock_textures.h"

namespace Content::Maps {
namespace {

/// One sandbag of a wall, which narrows toward its ends. A bag below others consists only of its two long sides.
Shape Sandbag(Vec3 size, bool isFirst, bool isLast, bool isTop, Color color) {
    // A bag is a skin over a grid: a Level is a point of its cross-section, and a Column is a
    // station along its length.
    struct Level {
        Vec2 place;  ///< (z, y), as shares of the bag's size
        float shade;
        float thread;  ///< position on the texture of boards; on a sandbag, their grain looks like folds in the cloth
    };
    // The front half of the cross-section, from the bottom seam over the belly to the top seam.
    // The back half is mirrored later.
    constexpr std::array Side = {Level{{0.44f, -0.5f}, 0.55f, 0.05f}, Level{{0.55f, -0.12f}, 1, 0.6f},
                                 Level{{0.44f, 0.5f}, 0.8f, 1.3f}};
    // The whole cross-section: up the front, over the flat top and down the back. It is not
    // mirrored.
    constexpr std::array Top = {Level{{0.44f, -0.5f}, 0.55f, 0.05f}, Level{{0.55f, -0.1f}, 1, 0.6f},
                                Level{{0.3f, 0.5f}, 1.05f, 1.3f},    Level{{-0.3f, 0.5f}, 1.05f, 2.7f},
                                Level{{-0.55f, -0.1f}, 1, 3.4f},     Level{{-0.44f, -0.5f}, 0.55f, 3.95f}};
    struct Column {
        float x;
        float height;
        float depth;
        float sag;
        float shade;
    };
    // At an end of the wall the depth is 0, which draws front and back together into one seam.
    // Elsewhere the end stays nearly full and reaches 2% of the length beyond the bag's share, so
    // that neighbours overlap.
    const auto end = [](float way, bool isOpen) {
        return isOpen ? Column{way * 0.53f, 0.55f, 0, -0.12f, 0.72f} : Column{way * 0.52f, 0.66f, 0.92f, 0, 0.62f};
    };
    std::vector<Column> columns = {end(-1, isFirst), {-0.39f, 1, 1, 0, 1}, {0.39f, 1, 1, 0, 1}, end(1, isLast)};
    if (!isTop) {
        // A fifth column lets the lower bags bulge and sag in the middle. It is inserted between
        // those at -0.39 and 0.39, because the quads join neighbours in this list and need them in
        // order of x.
        columns.insert(columns.begin() + 2, {0, 1.02f, 1.04f, -0.06f, 1.04f});
    }
    const std::span<const Level> levels = isTop ? std::span<const Level>(Top) : std::span<const Level>(Side);
    Shape bag;
    for (const Column& column : columns) {
        for (const Level& level : levels) {
            // Points are stored column by column, so that of a column and a level has the index
            // column * count + level. Heights are measured from the middle of the bag.
            bag.AddPoint({column.x * size.x, (level.place.y * column.height + column.sag) * size.y,
                          level.place.x * column.depth * size.z});
        }
    }
    const auto count = static_cast<std::uint32_t>(levels.size());
    for (std::uint32_t column = 0; column + 1 < columns.size(); ++column) {
        for (std::uint32_t level = 0; level + 1 < count; ++level) {
            const std::uint32_t first = column * count + level;
            // This order runs counterclockwise as seen from outside the bag.
            bag.AddQuad(first, first + count, first + count + 1, first + 1);
        }
    }
    for (Shape::Face& face : bag.faces) {
        for (Shape::Corner& corner : face.Corners()) {
            // Turns the index of a point back into its column and level. This has to happen before
            // Mirror adds points beyond the grid and before the last loop redirects corners to
            // other points.
            const Column& column = columns[corner.point / count];
            const Level& level = levels[corner.point % count];
            corner.color = color.Shaded(column.shade * level.shade);
            corner.uv = PatternUv(Pattern::Boards, {(level.thread + 4) * BoardWidth, 0.6f + column.x * size.x});
        }
    }
    if (!isTop) {
        bag.Mirror(Along::Z);
    }
    // At an end of the wall the two sides share their seam, so that the end looks round.
    for (Shape::Face& face : bag.faces) {
        for (Shape::Corner& corner : face.Corners()) {
            // Corners move to the first point at the same position. An exact comparison is enough:
            // mirrored points keep their x and y, and at the seam 0 equals -0. The search always
            // succeeds, because the corner's own point is in the list.
            const Vec3 place = bag.points[corner.point].position;
            const auto first = std::ranges::find(bag.points, place, &Shape::Point::position);
            corner.point = static_cast<std::uint32_t>(first - bag.points.begin());
        }
    }
    // Smoothing has to follow the merging, since it rounds the seam by way of the shared points.
    return bag.Smooth(180);
}

/// A wall of sandbags as it shows from afar: fewer, larger bags in front of a dark core.
Shape SandbagBlock(float length) {
    constexpr int Rows = 3;
    constexpr float RowHeight = CoverHeight / Rows;
    // Height at which the topmost row begins.
    constexpr float Brink = RowHeight * (Rows - 1);
    constexpr float Buried = -0.3f;
    constexpr float Top = CoverHeight - 0.04f;
    // Distances from the wall's middle in m. The block must fit inside the detailed bags that are drawn over it near
    // by.
    constexpr float Core = 0.245f;
    constexpr float Seam = 0.25f;
    constexpr float Belly = 0.265f;
    constexpr float Taper = 0.14f;  // at either end of a bag (m)
    // Whole bags of about 1.05 m: 3.2 m give 3 bags of 1.07 m. The lower limit of 1 prevents a
    // division by zero for a very short wall.
    const float pitch = length / std::max(std::round(length / 1.05f), 1.0f);
    const float end = length / 2 - 0.08f;
    Shape side;
    int index = 0;
    for (int row = 0; row < Rows; ++row) {
        const bool isTop = row == Rows - 1;
        const float low = RowHeight * static_cast<float>(row);
        const float high = isTop ? Top : low + RowHeight;
        const float middle = Lerp(low, high, 0.45f);
        // Odd rows begin half a bag early, which staggers the joints, and their outer bags are cut
        // off at the ends. The margin of 1 cm keeps a rounding error from adding an empty bag at
        // the far end.
        for (float start = row % 2 ? -pitch / 2 : 0; start < length - 0.01f; start += pitch, ++index) {
            const float left = std::max(start - length / 2, -end);
            const float right = std::min(start + pitch - length / 2, end);
            const Color color = Paints::Khaki.Shaded(Vary(index, 0, 0.9f, 1.06f));
            Shape bag;
            // Height, distance from the wall's middle and inset of the ends, for the bottom, belly
            // and top of a bag. The topmost row closes at the middle, where it meets the bags of
            // the other side.
            for (const Vec3& level : {Vec3(row == 0 ? Buried : low, Seam, Taper), Vec3(middle, Belly, 0),
                                      Vec3(high, isTop ? 0 : Seam, isTop ? 0 : Taper)}) {
                bag.AddPoint({left + level.z, level.x, level.y});
                bag.AddPoint({right - level.z, level.x, level.y});
            }
            bag.AddQuad(0, 1, 3, 2);
            bag.AddQuad(2, 3, 5, 4);
            side.Add(bag.Smooth(180).PaintCorners([&](const Shape::Spot& spot) {
                // Tells the three levels apart by their height, with 1 cm of tolerance. The
                // underside is dark and the upper edge bright, except on the topmost row, which
                // keeps the shade of its belly.
                const float height = spot.position.y - middle;
                return color.Shaded(height < -0.01f ? 0.6f : (height < 0.01f ? 0.92f : (isTop ? 0.92f : 1.2f)));
            }));
        }
    }
    // The core has closed ends up to the topmost bags, so that no sun shines through it from end to end.
    const float shoulder = Lerp(Brink, Top, 0.45f);
    side.Add(Plate({-end, Buried}, {end, shoulder}, Core, Paints::Khaki.Shaded(0.52f)));
    // RepeatAround turns a copy of the bags and the plate to the other side. The end panels are
    // added after it, because Mirror already gives them both ends.
    return side.RepeatAround(2).Add(
        Panel({{end, Buried, -Seam}, {end, Buried, Seam}, {end, shoulder, Seam}, {end, shoulder, -Seam}}, Axis::Right,
              Paints::Khaki.Shaded(0.7f))
            .Mirror());
}

// The turn by 90 degrees lays the axle along x. The hub is 4 cm wider than the tyre, so it shows
// on both sides.
Shape Wheel(float radius, float width) {
    return Cylinder(radius, width, 10, 0.05f)
        .Paint(Paints::Soot)
        .Add(Cylinder(radius / 2, width + 0.04f, 6).Paint(Paints::Olive))
        .Rotate({0, 0, 90});
}

}  // namespace

Prop Sandbags(float length) {
    constexpr int Rows = 4;
    constexpr float RowHeight = CoverHeight / Rows;
    // Whole bags of about 0.8 m: 3.2 m give 4 to a row.
    const float perRow = std::round(length / 0.8f);
    const float pitch = length / perRow;
    Shape bags;
    int index = 0;
    for (int row = 0; row < Rows; ++row) {
        // Odd rows start at -0.5, and the limits below cut their first and last bag in half. With
        // 4 to a row, they hold 5 bags, with joints at 0.5, 1.5, 2.5 and 3.5 pitches.
        for (float start = row % 2 ? -0.5f : 0; start < perRow; ++start, ++index) {
            const float from = std::max(start, 0.0f) * pitch;
            const float to = std::min(start + 1, perRow) * pitch;
            const bool isTop = row == Rows - 1;
            // A bag is 1 cm higher than its row, so that the rows overlap, and each row is 2 cm
            // less deep than the one below. The bag is turned about its own middle before it moves
            // to its place.
            bags.Add(Sandbag({to - from, RowHeight + 0.01f, 0.74f - 0.02f * static_cast<float>(row)}, start <= 0,
                             start + 1 >= perRow, isTop, Paints::Khaki.Shaded(Vary(index, 0, 0.88f, 1.06f)))
                         .Rotate({0, Vary(index, 1, -3, 3), 0})
                         .Move({(from + to - length) / 2, RowHeight * (static_cast<float>(row) + 0.5f), 0}));
        }
    }
    // The dark plates that show between the bags.
    constexpr float Gap = 0.27f;
    // The plates end 10 cm before the ends of the wall and 14 cm below its top, so that they do
    // not show beyond the bags.
    const float end = length / 2 - 0.1f;
    bags.Add(Plate({-end, 0}, {end, CoverHeight - 0.14f}, Gap, Paints::Khaki.Shaded(0.42f)).RepeatAround(2));
    Prop wall;
    wall.Middle(SandbagBlock(length));
    // The solid is 0.6 m deep, a little less than the bags.
    return wall.Near(bags).Cover({length, 0.6f}, Surface::Dirt);
}

Prop ConcreteBarrier(float length) {
    // Half of the profile, from the foot below the ground to the top. Symmetric adds the other
    // half.
    const Outline profile = Symmetric({{0.36f, -0.2f}, {0.36f, 0.18f}, {0.16f, 0.45f}, {0.12f, CoverHeight}});
    Prop barrier;
    // 8 cm shorter than the stretch, which leaves a joint between barriers in a row.
    barrier.Middle(Extrude(profile, Along::X, length - 0.08f)
                       .Paint(Paints::Concrete.Shaded(Vary(SeedOf(length), 0, 0.95f, 1.08f))));
    // The stripe leans in from 0.16 to 0.14 m, because the side of the barrier slopes too.
    const Shape stripe = Panel({{0, 0.68f, 0.16f}, {0.22f, 0.68f, 0.16f}, {0.44f, 1, 0.14f}, {0.22f, 1, 0.14f}},
                               Axis::Forward, Paints::Yellow);
    // Stripes of 0.44 m in steps of 0.5 m reach from -0.72 to 0.72, so they are centred whatever
    // the length.
    barrier.Near(Shape(stripe).Move({-0.72f, 0, 0}).Repeat(3, {0.5f, 0, 0}).Mirror(Along::Z));
    return barrier.Cover({length, 0.45f}, Surface::Concrete);
}

Prop Bastion(float length) {
    constexpr float Height = 2.1f;
    constexpr float Depth = 1.4f;
    // Baskets are about as wide as they are deep: 10 m give 7 with a pitch of 1.43 m.
    const int baskets = RoundToInt(length / Depth);
    const float pitch = length / static_cast<float>(baskets);
    Prop wall;
    // The core stays 10 cm below the rims of the baskets and 10 cm behind their front and back, so
    // they hide it when they are drawn.
    wall.Far(
        Standing({length, Height - 0.1f + Buried, Depth - 0.2f}, Paints::Khaki.Shaded(0.85f)).Move({0, -Buried, 0}));
    for (int basket = 0; basket < baskets; ++basket) {
        const Vec3 place{pitch * (static_cast<float>(basket) + 0.5f) - length / 2, 0, 0};
        const Outline plan = RectangleOutline({pitch, Depth}, 0.1f);
        const Color cloth = Paints::Khaki.Shaded(Vary(SeedOf(length), basket, 0.96f, 1.1f));
        // Two sections and a single point make upright walls and a low heap of earth that rises
        // 0.15 m to its middle. The open end leaves out the underside, which is below the ground.
        wall.Middle(Loft({Section(plan, Along::Y, {0, -Buried, 0}),
                          Section(plan, Along::Y, {0, Height, 0}),
                          {{0, Height + 0.15f, 0}}},
                         Ends::Open)
                        .Flat()
                        .Paint(cloth)
                        .Move(place)
                        .RemoveFaces([&](const Shape::Spot& spot) {
                            // Drops the walls between neighbouring baskets and keeps those at the
                            // two ends of the stretch. The test needs positions along the whole
                            // wall, so Move comes first.
                            return std::abs(spot.normal.x) > 0.99f && std::abs(spot.position.x) < length / 2 - 0.1f;
                        }));
    }
    constexpr float Thickness = 0.025f;
    constexpr float Face = Depth / 2 + 0.04f;
    // How much a wire and its shadow darken the cloth behind them.
    const Color shade = Colors::Black.WithAlpha(0.32f);
    const float end = length / 2;
    Shape mesh = Wire({-end, 0.52f, Face}, {end, 0.52f, Face}, Thickness, shade).Repeat(3, {0, 0.52f, 0});
    // One upright wire along the middle of each basket.
    mesh.Add(Wire({pitch / 2 - end, 0, Face}, {pitch / 2 - end, Height, Face}, Thickness, shade)
                 .Repeat(baskets, {pitch, 0, 0}));
    constexpr float Edge = Depth / 2;
    const float side = end + 0.01f;
    // These wires belong to the end at +x, as those above belong to the front. RepeatAround below
    // turns them all to the opposite faces as well.
    mesh.Add(Wire({side, 0.52f, -Edge}, {side, 0.52f, Edge}, Thickness, shade).Repeat(3, {0, 0.52f, 0}))
        .Add(Wire({side, 0, 0}, {side, Height, 0}, Thickness, shade));
    return wall.Show(Range::Wire, mesh.RepeatAround(2))
        .Collide({-length / 2, -Buried, -Depth / 2}, {length / 2, Height, Depth / 2}, Surface::Dirt);
}

Prop BlastWall(float length) {
    constexpr float Height = 3.6f;
    constexpr float Thickness = 0.36f;  // m
    // Slabs are about 2 m wide: 8.6 m give 4 of 2.15 m.
    const int slabs = RoundToInt(length / 2);
    const float pitch = length / static_cast<float>(slabs);
    Prop wall;
    for (int slab = 0; slab < slabs; ++slab) {
        const Color color = Paints::Concrete.Shaded(Vary(SeedOf(length), slab, 0.9f, 1.06f));
        wall.Far(Standing({pitch, Height + Buried, Thickness}, color)
                     .Move({pitch * (static_cast<float>(slab) + 0.5f) - length / 2, -Buried, 0})
                     .RemoveFaces([&](const Shape::Spot& spot) {
                         // Sides where two slabs touch are dropped. Those at the ends of the
                         // stretch stay.
                         return std::abs(spot.normal.x) > 0.9f && std::abs(spot.position.x) < length / 2 - 0.1f;
                     }));
    }
    // Joints are drawn as wires, because real gaps would break up into dashes.
    const Vec3 joint{pitch - length / 2, 0.5f, Thickness / 2 + 0.03f};
    wall.Show(Range::Wire, Wire(joint, {joint.x, Height, joint.z}, 0.05f, Colors::Black.WithAlpha(0.5f))
                               .Repeat(slabs, {pitch, 0, 0})
                               .RepeatAround(2));
    wall.Middle(Extrude(Symmetric({{0.55f, -Buried}, {0.55f, 0.2f}, {0.1f, 0.6f}}), Along::X, length)
                    .Paint(Paints::Concrete.Shaded(0.85f)));
    constexpr Vec3 WireTop{0, Height + 0.7f, 0.25f};
    wall.Strut({0, Height, 0}, WireTop, 0.06f, Paints::Iron);
    // Keeps the cameras behind vehicles away from the wires, which would otherwise cross the driver's view.
    wall.BlockCameras({-length / 2, Height, 0}, WireTop + Axis::Right * length / 2.0f);
    for (const float up : {0.25f, 0.63f}) {
        // Each wire lies on the strut, which leans out 0.25 m over a height of 0.7 m, or about
        // 0.35 m per metre.
        const Vec3 end(length / 2, Height + up, up * 0.35f);
        wall.Show(Range::Wire, Wire(end * Vec3(-1, 1, 1), end, 0.02f, Paints::Iron));
    }
    // 0.6 m deep, which is more than the slabs and less than the foot.
    return wall.Collide({-length / 2, -Buried, -0.3f}, {length / 2, Height, 0.3f}, Surface::Concrete);
}

Prop Palisade(float length) {
    constexpr float Height = 2.6f;
    const int trunks = RoundToInt(length / 0.42f);
    const float pitch = length / static_cast<float>(trunks);
    Prop wall;
    // A dark core that shows through the gaps between the trunks. It ends at 2.2 m, as low as the
    // shoulders of the shortest trunk can be: 2.6 - 0.1 - 0.3.
    wall.Far(Standing({length, Height - 0.4f + Buried, 0.16f}, Paints::Timber.Shaded(0.7f)).Move({0, -Buried, 0}));
    for (int trunk = 0; trunk < trunks; ++trunk) {
        const float top = Height + Vary(SeedOf(length), trunk, -0.1f, 0.25f);
        // A trunk fills 90% of its pitch and ends in a point 0.3 m high. The rest of the pitch is
        // the gap.
        const Outline side{{-pitch * 0.45f, -Buried},
                           {pitch * 0.45f, -Buried},
                           {pitch * 0.45f, top - 0.3f},
                           {0, top},
                           {-pitch * 0.45f, top - 0.3f}};
        const Vec3 place{pitch * (static_cast<float>(trunk) + 0.5f) - length / 2, 0, 0.11f};
        // The arguments of Vary are swapped compared with those for the height, so that shade and
        // height do not vary together.
        wall.Middle(Panel(Section(side, Along::Z, place), Axis::Forward,
                          Paints::Plank.Shaded(Vary(trunk, SeedOf(length), 0.72f, 0.98f)))
                        .Mirror(Along::Z));
    }
    // Scaled while centred on z = 0, a rail becomes 0.39 m deep and stands out from the trunks on
    // both sides of the wall.
    wall.Near(Bar({-length / 2, 0.6f, 0}, {length / 2, 0.6f, 0}, 0.14f, Paints::Timber)
                  .Scale({1, 1, 2.8f})
                  .Repeat(2, {0, 1.2f, 0}));
    return wall.Collide({-length / 2, -Buried, -0.18f}, {length / 2, Height, 0.18f}, Surface::Wood);
}

Prop WireFence(float length) {
    const float half = length / 2;
    Prop fence;
    // The one post stands at the -x end, so stretches in a row have a single post at each joint.
    // The last stretch ends without one.
    fence.Middle(Bar({-half, -0.3f, 0}, {-half, 2, 0}, 0.11f, Paints::Concrete)
                     .Add(Bar({-half, 1.98f, 0}, {-half, 2.35f, 0.3f}, 0.09f, Paints::Concrete)));
    for (const float up : {0.42f, 0.91f, 1.52f, 1.92f}) {
        fence.Show(Range::Wire, Wire({-half, up, 0}, {half, up, 0}, 0.02f, Paints::Cable));
    }
    const Shape brace = Wire({-half, 0.1f, 0}, {half, 1.9f, 0}, 0.014f, Paints::Cable);
    fence.Show(Range::Wire, Shape(brace).Mirror());
    // Of the four level wires, those at 0.91 and 1.52 m are solid. The space between them stays
    // open.
    return fence.Collide({-half, 0.88f, -0.02f}, {half, 0.94f, 0.02f}, Surface::Metal)
        .Collide({-half, 1.5f, -0.02f}, {half, 1.54f, 0.02f}, Surface::Metal)
        .SetMaxStoppedMass(StoppedByFigures);
}

Prop SandbagNest() {
    // The side walls are turned by 72 and not 90 degrees, so the nest widens toward its open back.
    // Their front ends come to about x = 1.58 and -1.58 at z = 1.29, close to the ends of the
    // front wall at 1.6 and -1.6.
    return Prop()
        .Add(Sandbags(3.2f), {0, 0, 1.3f})
        .Add(Sandbags(2.4f), {1.95f, 0, 0.15f}, 72)
        .Add(Sandbags(2.4f), {-1.95f, 0, 0.15f}, -72);
}

Prop Watchtower() {
    constexpr float Deck = WatchtowerHeight;
    constexpr float Half = 1.8f;
    Prop tower = Trestle(3.6f, 3.2f, Deck, 2, 0.22f, Paints::Timber);
    tower.Slab(Range::Far, {-Half, Deck - 0.2f, -Half}, {Half, Deck, Half}, Paints::Plank, Surface::Wood);
    Prop side;
    side.Slab(Range::Far, {-Half, Deck, Half - 0.1f}, {Half, Deck + 1.05f, Half}, Paints::Olive, Surface::Wood);
    side.Near(
        Bar({-1.2f, Deck - 0.2f, Half}, {-1.2f, Deck + 1.08f, Half}, 0.08f, Paints::Timber).Repeat(3, {1.2f, 0, 0}));
    // Sides at 0, 90 and 270 degrees. The one at 180 degrees, toward -z, stays open for the
    // stairs.
    tower.Add(side).Add(side, {}, 90).Add(side, {}, 270);
    tower.Far(Bar({Half - 0.05f, Deck, Half - 0.05f}, {Half - 0.05f, Deck + 2.5f, Half - 0.05f}, 0.14f, Paints::Timber)
                  .RepeatAround(4));
    // Taper narrows the box to a tenth at its top, which makes a pyramid. The plate that closes it
    // from below is added afterwards and keeps its size.
    tower.Far(Standing({4.5f, 0.8f, 4.5f}, Paints::Steel)
                  .Taper(Along::Y, Vec3(0.1f))
                  .Add(Box({4.5f, 0.08f, 4.5f}).Paint(Paints::Iron))
                  .Move({0, Deck + 2.5f, 0}));
    // The stairs begin their full run away from the deck, so that they arrive at its edge.
    return tower.Add(SteelStairs(1.6f, Deck), {0, 0, -Half - StairRun(Deck)});
}

Prop Bunker() {
    const auto slit = [](float at) { return Opening{at, 1.9f, 1.15f, 1.8f}; };
    const Finish finish{.wall = Paints::Concrete.Shaded(0.92f),
                        .plinth = Paints::Stone.Shaded(0.8f),
                        .frames = Paints::Concrete,
                        .thickness = 0.5f,
                        .inside = Color::Hex(0xC6C0B0),
                        .dado = Color::Hex(0x7E8A72),
                        .floor = Color::Hex(0x9C968A)};
    // The third list of openings is the back, with the entrance. The others hold slits.
    const Room room{{7, 5}, 2.5f, finish, {slit(-1.5f), slit(1.5f)}, {slit(0)}, {Opening::Door(0)}, {slit(0)}};
    Prop bunker = Walls(room);
    bunker.Add(Furnishings(room, Household::Squad), {0, FloorHeight, 0}).Add(Ties(room, 0.14f, Color::Hex(0x7A6A58)));
    // Reaches from 2.45 to 3.05 m and 0.4 m beyond the room on each side. The same shape is drawn
    // and used as the solid.
    const Shape roof = Box({7.8f, 0.6f, 5.8f}, 0.2f).Move({0, 2.75f, 0}).Paint(Paints::Concrete);
    // A ceiling 1 cm below the roof, facing down. Its alpha makes it lit like things indoors.
    bunker.Near(Panel({{-3, 2.44f, -2}, {3, 2.44f, -2}, {3, 2.44f, 2}, {-3, 2.44f, 2}}, -Axis::Up,
                      Color::Hex(0xFFFAF0, Sheltered)));
    bunker.Far(roof).Collide(roof, Surface::Concrete);
    return bunker.Middle(
        Lathe({{0.12f, 3}, {0.12f, 3.7f}, {0.26f, 3.7f}, {0, 3.9f}}, 6).Paint(Paints::Rust).Move({2, 0, -1}));
}

Prop TankTrap() {
    // The beam passes the axis at a distance of 8 cm. Where two of the three cross, as seen from
    // above, their heights differ by about 0.24 m, so they do not run through each other.
    const Shape beams = Beam({-0.75f, -0.05f, 0.08f}, {0.65f, 1.15f, 0.08f}, {0.13f, 0.13f})
                            .RepeatAround(3)
                            .Paint(Paints::Rust.Shaded(0.8f));
    // The solid covers just the middle. The ends of the beams reach farther out and stop nothing.
    return Prop().Middle(beams).Collide({-0.3f, 0, -0.3f}, {0.3f, 1.15f, 0.3f}, Surface::Metal);
}

Prop BoomGate() {
    Shape arm;
    for (int stripe = 0; stripe < 7; ++stripe) {
        // The arm is built level, with its pivot at the origin, and is turned before it is raised
        // to the top of the post. At z = 0.26 it swings beside the post, whose side is at 0.2.
        arm.Add(Box({0.8f, 0.12f, 0.1f})
                    .Paint(stripe % 2 ? Paints::Iron : Paints::Yellow)
                    .Move({0.8f * static_cast<float>(stripe), 0, 0.26f}));
    }
    arm.Add(Box({0.5f, 0.35f, 0.2f}).Paint(Paints::Iron).Move({-0.55f, 0, 0.26f}));
    return Prop()
        .Middle(arm.Rotate({0, 0, 62}).Move({0, 1, 0}))
        .Slab(Range::Middle, {-0.2f, -0.2f, -0.2f}, {0.2f, 1.2f, 0.2f}, Paints::Yellow, Surface::Metal);
}

Prop Mortar() {
    Shape mortar =
        Rod({0, 0.05f, -0.3f}, {0, 1.3f, 0.45f}, 0.075f, 7).Add(Cylinder(0.35f, 0.1f, 8).Move({0, 0.05f, -0.3f}));
    // Paint covers the tube and its plate. The legs are added afterwards and keep their own
    // colour.
    mortar.Paint(Paints::Olive.Shaded(0.8f))
        .Add(Bar({0, 0.95f, 0.25f}, {0.42f, 0, 0.7f}, 0.04f, Paints::Iron).Mirror());
    return Prop().Middle(mortar.Add(Standing({0.4f, 0.28f, 0.8f}, Paints::Olive).Move({0.9f, 0, -0.3f})));
}

Prop FieldGun() {
    Shape barrel =
        Cone({0, 0, -0.9f}, {0, 0, 4.2f}, 0.15f, 0.075f, 8).Add(Box({0.26f, 0.2f, 0.45f}).Move({0, 0, 4.3f}));
    // The barrel is tilted around the origin, its pivot, and then raised. A negative angle about x
    // lifts the muzzle.
    barrel.Add(Box({0.4f, 0.42f, 2}, 0.05f).Move({0, -0.05f, -0.1f})).Rotate({-24, 0, 0}).Move({0, 1.3f, 0});
    // Copied before the carriage is added, so that the solid below consists of the raised barrel
    // alone.
    const Shape tube = barrel;
    Shape side = Beam({0.3f, 0.65f, 0}, {1.5f, 0.1f, -3.4f}, {0.2f, 0.22f});
    side.Add(Box({0.8f, 1.2f, 0.05f}).Rotate({-12, 16, 0}).Move({0.62f, 1.3f, 0.35f}))
        .Add(Bar({0, 0.6f, 0}, {1, 0.6f, 0}, 0.25f, {}));
    // Paint comes between the two Adds, so the carriage turns olive and the wheels keep their
    // colours.
    barrel.Add(side.Mirror()).Paint(Paints::Olive).Add(Wheel(0.58f, 0.3f).Move({1.1f, 0.58f, 0}).Mirror());
    // The round wheels are 1 cm wider than the coarse ones at the same place and so cover them.
    return Prop()
        .Middle(barrel)
        .Detail(RoundWheel({.radius = 0.58f, .width = 0.31f, .hub = Paints::Olive.Shaded(0.9f), .hasBack = true})
                    .Move({1.1f, 0.58f, 0})
                    .Mirror())
        .Collide({-1.2f, 0, -0.5f}, {1.2f, 1.1f, 0.5f}, Surface::Metal)
        .Collide({-1, 1.1f, 0.2f}, {1, 1.85f, 0.5f}, Surface::Metal)
        .Collide(tube, Surface::Metal);
}

Prop Radar() {
    constexpr float Height = 6;
    // The outline runs out along the back of the dish and returns along its hollow side, which
    // gives the dish a thickness.
    Shape dish = Lathe({{0, 0}, {1.6f, 0.3f}, {3, 1.15f}, {1.55f, 0.42f}, {0, 0.14f}}, 12).Flat().Paint(Paints::Chalk);
    dish.Add(Bar({2.4f, 0.8f, 0}, {0, 2.6f, 0}, 0.07f, Paints::Steel).RepeatAround(3))
        .Add(Box(Vec3(0.35f)).Paint(Paints::Red).Move({0, 2.6f, 0}));
    Prop radar = Trestle(3.4f, 1.6f, Height, 3, 0.2f, Paints::Steel);
    // The dish opens upward until the turn by 62 degrees points it to +z, 28 degrees above the
    // horizon.
    return radar.Far(dish.Rotate({62, 0, 0}).Move({0, Height + 1.3f, 0.5f}))
        .Far(Standing({1.8f, 1.4f, 1.6f}, Paints::Olive).Move({0, Height, 0}));
}

Prop RadioMast(float height) {
    Prop mast = Trestle(2.4f, 0.4f, height, RoundToInt(height / 3), 0.16f, Paints::Red.Shaded(0.9f));
    mast.Spar({0, height, 0}, {0, height + 4, 0}, 0.12f, Paints::Chalk);
    for (int side = 0; side < 3; ++side) {
        // Turning one position by 120 degrees per side spreads the three antennas evenly around
        // the mast, 0.6 m from its axis.
        const Vec3 foot = Euler(0, 120.0f * static_cast<float>(side), 0) * Vec3(0, height - 2.4f, 0.6f);
        mast.Spar(foot, foot + Vec3(0, 2, 0), 0.28f, Paints::Chalk);
    }
    const Vec3 dish{0, height * 0.68f, 0.5f};
    // Parts for Middle have to be added before the exchange below, which empties that range into
    // Trim. For Range::Mast, a single thick wire of the same length stands for the dish.
    mast.Middle(Cone({0, 0, 0.5f}, {0, 0, 1.1f}, 0.4f, 0.8f, 8).Paint(Paints::Chalk).Move({0, dish.y, 0}))
        .Show(Range::Mast, Wire(dish, dish + Vec3(0, 0, 0.6f), 0.7f, Paints::Chalk.Shaded(0.75f)));
    // The mast casts no shadow, which would break up into blocks on a roof when the sun is low.
    mast.Trim(std::exchange(mast.At(Range::Middle), {}));
    // The lamp sits on the tip of the spar, 4 m above the mast, and is added to Far, which the
    // exchange does not touch.
    return mast.Far(Box(Vec3(0.3f)).Paint(Color::Hex(0xFF4A36)).UseMaterial(LampGlass).Move({0, height + 4, 0}));
}

}  // namespace Content::Maps
