/*
 * Builds the props of quarries, brickworks and saltworks, and a wind pump, out of simple shapes. A
 * function shapes and paints its parts around the origin, hands them to a Prop to be drawn, and
 * gives colliders and lights separately, so what is seen and what stops a shot can differ.
 * Variation comes from Vary, whose seeds are sizes, arguments or loop indices and not a running
 * generator. QuarryFace gets its rock from HewnRock, and StretchesOf relies on the order in which
 * HewnRock lays down its points.
 */
#include "content/maps/kit/military.h"
#include "content/maps/kit/structure.h"
#include "content/maps/kit/works.h"
#include "engine/mesh/primitives.h"

namespace Content::Maps {
namespace {

constexpr Color Sheets = Color::Hex(0x8C8F86);

/// Rock that was broken out along drill holes, so that no two of its sides lie in one plane. `profile` lists the edges
/// as (y, z) from the foot up, and the rock reaches back to `back`.
Shape HewnRock(float length, const std::vector<Vec2>& profile, float back, int seed) {
    constexpr float Width = 2.7f;  // m between two breaks
    // The width is stretched to fit: 20 m gives 7 breaks of 2.86 m. The length has to round to at
    // least one break, since the positions below are divided by this count.
    const int breaks = RoundToInt(length / Width);
    const auto rows = static_cast<std::uint32_t>(profile.size());
    Shape rock;
    // Adds the profile at one x, from the foot up. Points may recede by up to 0.25 m, and edges
    // above the foot may sink by up to 0.45 m, but none rises or comes forward, so a box over the
    // profile's front and top still covers the rock. A given `depth` replaces the profile's own
    // and flattens the column.
    const auto addColumn = [&](float x, float stray, std::optional<float> depth) {
        for (const Vec2& edge : profile) {
            const int spot = static_cast<int>(3 * rock.points.size());
            const float drop = edge.x > profile.front().x ? Vary(seed, spot, 0, 0.45f) : 0;
            rock.AddPoint({x + stray * Vary(seed, spot + 1, -1, 1), edge.x - drop,
                           depth.value_or(edge.y - Vary(seed, spot + 2, 0, 0.25f))});
        }
    };
    // The first and the last column lie wholly at `back` and so close the two ends. StretchesOf
    // counts on both being there.
    addColumn(-length / 2, 0, back);
    for (int index = 0; index <= breaks; ++index) {
        // The ends do not stray, so the rock is exactly `length` m long. Inner columns stray by at
        // most 0.5 m, too little for two neighbours to change places.
        const bool isEnd = index == 0 || index == breaks;
        addColumn(length * (static_cast<float>(index) / static_cast<float>(breaks) - 0.5f), isEnd ? 0 : 0.5f, {});
    }
    addColumn(length / 2, 0, back);
    for (std::uint32_t corner = 0; corner + rows < rock.points.size(); ++corner) {
        // Points are numbered column by column, so `corner + rows` is the same edge one column on.
        // The last point of a column starts no quad: with 3 rows, corners 2, 5 and 8 are passed
        // over.
        if (corner % rows + 1 < rows) {
            rock.AddQuad(corner, corner + rows, corner + rows + 1, corner + 1);
        }
    }
    return rock;
}

/// Cuts a HewnRock into the pieces between its breaks, without the flat faces that close its ends. `rows` is the number
/// of points in the rock's profile.
std::vector<Shape> StretchesOf(const Shape& rock, std::ptrdiff_t rows) {
    std::vector<Shape> stretches;
    // Starts at the second column and stops while the closing one still lies ahead: 7 breaks make
    // 10 columns and yield 7 stretches. Neighbours share a column, so no gap opens between them.
    for (auto column = rock.points.begin() + rows; rock.points.end() - column >= 3 * rows; column += rows) {
        stretches.emplace_back().points.assign(column, column + 2 * rows);
    }
    return stretches;
}

}  // namespace

Prop Heap(float radius, Color color) {
    const Shape heap =
        Lathe(
            {{radius, -0.4f}, {radius * 0.56f, radius * 0.36f}, {radius * 0.17f, radius * 0.62f}, {0, radius * 0.67f}},
            11)
            .Flat()
            .Roughen(radius * 0.07f, radius * 0.5f, SeedOf(radius))
            .Paint(color);
    // The top of the heap was poured last. It is dry and light, and has run down in streaks.
    const Shape poured = Shape(heap).Smooth(80).PaintCorners([&](const Shape::Spot& spot) {
        // Rounding four times the angle cuts the circle into about 25 sectors, 14° wide, with one
        // lightness for a sector. The streaks fade upward: on a heap of 5 m radius they make up to
        // 0.12 at the ground, 0.06 at 1.5 m and nothing at 3 m.
        const float streak = Vary(RoundToInt(4 * std::atan2(spot.position.z, spot.position.x)), 0, -0.12f, 0.12f);
        const float share = InverseLerp(0, radius * 0.6f, spot.position.y);
        return color.Shaded(Lerp(0.78f, 1.1f, share) + streak * (1 - share));
    });
    return Prop().Far(poured).Collide(heap, Surface::Dirt);
}

Prop StoneBlocks(Color stone) {
    const auto block = [&](Vec3 size, int seed) {
        return Standing(size, stone.Shaded(Vary(seed, 0, 0.9f, 1.08f)), 0.05f).Rotate({0, Vary(seed, 1, -4, 4), 0});
    };
    // The grooves of the drill holes that the blocks were split along.
    Shape grooves = Plate({-1.3f, 0.35f}, {-1.26f, CoverHeight - 0.08f}, 0.615f, stone.Shaded(0.68f));
    // Repeat changes `grooves` itself, and the copy is taken after that, so the second block gets
    // five grooves too. They move back 0.02 m because that block is thinner: its front is at 0.575
    // m, not 0.6 m.
    grooves.Repeat(5, {0.28f, 0, 0}).Add(Shape(grooves).Move({1.55f, 0, -0.02f}));
    Prop blocks;
    blocks.Middle(block({1.5f, CoverHeight + 0.04f, 1.2f}, 1).Move({-0.78f, 0, 0}));
    blocks.Middle(block({1.4f, CoverHeight - 0.06f, 1.15f}, 2).Move({0.76f, 0, 0}));
    return blocks.Near(grooves.RepeatAround(2)).Cover({2.9f, 1.15f}, Surface::Concrete);
}

Prop QuarryFace(float length, Color stone) {
    constexpr std::array Benches = {Vec2(0, 2.3f), Vec2(-1.8f, 4.7f), Vec2(-4, 7.4f)};  // (z, y) of each edge
    constexpr float Back = -9;
    constexpr float Foot = -0.6f;
    constexpr float Overlap = 0.4f;  // m by which each bench reaches under the next higher one
    const int seed = SeedOf(length);
    Prop face;
    float floor = Foot;
    for (int bench = 0; bench < std::ssize(Benches); ++bench) {
        const float front = Benches[bench].x;
        const float top = Benches[bench].y;
        const bool isRim = bench + 1 == std::ssize(Benches);
        // A lower bench ends just behind the front of the next one, as the rest would be buried:
        // the first runs from 0 to -2.2 m, the second from -1.8 to -4.4 m.
        const float end = isRim ? Back : Benches[bench + 1].x - Overlap;
        const Color layer = stone.Shaded(1 - 0.07f * static_cast<float>(bench % 2));
        // HewnRock wants (y, z), whereas Benches holds (z, y). The front leans back by 0.25 m, and
        // the foot starts 0.4 m below the floor, to reach into the dips where the rock underneath
        // has broken lower.
        std::vector<Vec2> profile{{floor - Overlap, front + 0.2f}, {top, front - 0.05f}, {top, end}};
        if (isRim) {
            profile.emplace_back(Foot, Back);  // closes the back, which shows from the hill behind
        }
        Shape rock = HewnRock(length, profile, Back, seed + bench);
        if (isRim) {
            // The quarry's rim has exact colliders, so that nothing invisible stops shots from the hill above.
            for (const Shape& stretch : StretchesOf(rock, std::ssize(profile))) {
                face.Collide(stretch, Surface::Concrete);
            }
        } else {
            // A box will do here, because HewnRock raises no edge above `top`. It runs through to
            // Back beneath the higher benches.
            face.Collide({-length / 2, floor, Back}, {length / 2, top, front}, Surface::Concrete);
        }
        face.Far(rock.PaintCorners([&](const Shape::Spot& spot) {
                         return layer.Shaded(Lerp(0.86f, 1.08f, InverseLerp(floor, top, spot.position.y)));
                     })
                     .Speckle(0.09f, seed + bench));
        // Comes last, since the profile, collider and shading above need this bench's own floor.
        floor = top;
    }
    // Debris lies at the foot of the quarry face.
    float width = 0;
    // Walks along the foot in slots of 1.3 to 3.1 m. The width is drawn before the choice, so an
    // empty slot is as wide as a filled one. For 20 m, x starts at -9.3 and stays below 8.
    for (float x = 0.7f - length / 2; x < length / 2 - 2; x += width) {
        const int index = RoundToInt(x * 10);
        width = Vary(seed, index + 2, 1.3f, 3.1f);
        if (Vary(seed, index, 0, 1) < 0.4f) {
            const Shape block = Standing({width - 0.2f, Vary(seed, index + 1, 0.5f, 1.3f), 0.9f}, stone)
                                    .Taper(Along::Y, Vec3(Vary(seed, index + 3, 0.84f, 0.96f)))
                                    .Move({x + width / 2, 0, 0.4f});
            face.Middle(block).Collide(block, Surface::Concrete);
        }
    }
    return face;
}

Prop Conveyor(float length) {
    constexpr float RisePerMetre = 0.42f;
    const float half = length / 2;
    // The deck's centre line, from which the other parts are placed. With a length of 10 m it
    // climbs from 0.9 m at x = -5 to 5.1 m at x = 5.
    const auto deckAt = [&](float x) { return Vec3(x, 0.9f + (x + half) * RisePerMetre, 0); };
    const Vec3 low = deckAt(-half);
    const Vec3 high = deckAt(half);
    const Shape deck = Beam(low, high, {1.1f, 0.24f}).Paint(Paints::Yellow.Shaded(0.86f));
    Prop belt;
    belt.Far(deck).Collide(deck, Surface::Metal);
    belt.Far(Beam(low + Vec3(0, 0.16f, 0), high + Vec3(0, 0.16f, 0), {0.8f, 0.08f}).Paint(Paints::Soot));
    // A hood keeps the dust off the upper half of the belt.
    belt.Middle(Beam(deckAt(half * 0.1f) + Vec3(0, 0.5f, 0), deckAt(half * 0.9f) + Vec3(0, 0.5f, 0), {1.15f, 0.55f})
                    .Paint(Sheets));
    // The small rollers must climb at the deck's own slope, 1.4 * 0.42 = 0.588 m a step, to stay
    // 0.24 m below its centre line.
    belt.Near(Rod(low + Vec3(0.2f, 0.14f, 0.55f), low + Vec3(0.2f, 0.14f, -0.55f), 0.2f, 6)
                  .Paint(Paints::Rust)
                  .Add(Rod({low.x + 1.4f, low.y + 0.35f, 0.5f}, {low.x + 1.4f, low.y + 0.35f, -0.5f}, 0.1f, 5)
                           .Paint(Paints::Iron)
                           .Repeat(4, {1.4f, 1.4f * RisePerMetre, 0})));
    // For 10 m the legs stand at x = -0.5, 1.75 and 4. The higher the deck, the wider they stand:
    // at 4.68 m the feet are 1.47 m from the middle.
    for (const float share : {-0.1f, 0.35f, 0.8f}) {
        const Vec3 top = deckAt(half * share);
        const Shape leg = Bar({top.x, -0.3f, 1.1f + top.y * 0.08f}, top + Vec3(0, 0, 0.5f), 0.2f, Paints::Steel);
        const Shape brace = Bar({top.x, top.y / 2, -1}, {top.x, top.y / 2, 1}, 0.12f, Paints::Steel);
        // Mirrors a copy, because `leg` must stay a single leg: the colliders are given leg by
        // leg, so that one shape does not span both.
        belt.Far(Shape(leg).Mirror(Along::Z)).Middle(brace);
        belt.Collide(leg, Surface::Metal)
            .Collide(Shape(leg).Scale({1, 1, -1}), Surface::Metal)
            .Collide(brace, Surface::Metal);
    }
    return belt;
}

Prop Crusher() {
    constexpr float Plinth = 2.6f;
    constexpr float Top = 6.2f;
    Prop tower;
    tower.Slab(Range::Far, {-3, -0.6f, -3}, {3, Plinth, 3}, Paints::Concrete.Shaded(0.92f), Surface::Concrete);
    tower.Slab(Range::Far, {-2.5f, Plinth, -2.3f}, {2.5f, Top, 2.3f}, Sheets, Surface::Metal);
    tower.Trim(Plate({-2.4f, Plinth + 0.1f}, {-2.25f, Top}, 2.33f, Sheets.Shaded(0.82f))
                   .Repeat(9, {0.58f, 0, 0})
                   .Mirror(Along::Z));
    // Four sides make the lathe a pyramid, and the turn by 45° sets them parallel to the tower's
    // walls. The profile climbs outside, crosses the rim 8.7 m up and comes down inside, which
    // leaves a hollow.
    const Shape hopper =
        Lathe({{2.2f, Top}, {3.7f, Top + 2.2f}, {3.7f, Top + 2.5f}, {3.3f, Top + 2.5f}, {1.9f, Top + 1}}, 4)
            .Flat()
            .Rotate({0, 45, 0})
            .Paint(Paints::Yellow.Shaded(0.9f));
    tower.Far(hopper);
    // The chute, and the mouth from which the lorries are filled.
    tower.Middle(Extrude({{2.2f, 2.8f}, {2.2f, 4.6f}, {4.6f, 3.1f}, {4.6f, 2.6f}}, Along::X, 1.4f).Paint(Paints::Rust));
    tower.Trim(Plate({-1.3f, 0}, {1.3f, 2.1f}, 3.02f, Paints::Soot)
                   .Add(Block({-1.55f, 2.1f, 2.9f}, {1.55f, 2.3f, 3.2f}, Paints::Steel)));
    tower.Middle(Bar({2.52f, Plinth, -2.2f}, {2.52f, Top, 2.2f}, 0.2f, Paints::Rust).Mirror());
    tower.Near(Plate({-3, 2.35f}, {3, 2.55f}, 3.03f, Paints::Yellow).RepeatAround(4));
    return tower.Emit(Source::Kind::Lamp, {0, 3.4f, 4.4f});
}

Prop Excavator(Color paint) {
    const Outline track{{-1.9f, 0.1f}, {-1.5f, 0}, {1.5f, 0}, {1.9f, 0.25f}, {1.75f, 0.8f}, {-1.75f, 0.8f}, {-2, 0.5f}};
    Prop digger;
    digger.Middle(Extrude(track, Along::X, 0.55f).Paint(Paints::Soot).Move({1.05f, 0, 0}).Mirror());
    digger.Far(Block({-1.3f, 0.85f, -2}, {1.3f, 1.95f, 1}, paint, 0.12f));
    digger.Far(Extrude({{-0.6f, 1.9f}, {-0.6f, 3.1f}, {0.7f, 3.1f}, {1.35f, 2.2f}, {1.2f, 1}, {-0.6f, 1}}, Along::X, 1)
                   .PaintFaces([&](const Shape::Spot& spot) {
                       // Roof and low faces get paint, the others glass. The outline's point at
                       // 1.9 m splits the rear wall for this: the lower part has its middle at
                       // 1.45 m and is painted, the upper at 2.5 m is glass. The windscreen
                       // slopes, but its normal.y of 0.59 is too small for a roof.
                       return spot.normal.y > 0.8f || spot.position.y < 1.7f ? paint.Shaded(0.95f) : Paints::Glass;
                   })
                   .Move({-0.75f, 0, 0.1f}));
    const Vec3 elbow{0.35f, 4.3f, 4.1f};
    const Vec3 wrist{0.35f, 1.5f, 5.7f};
    digger.Far(Beam({0.35f, 1.5f, 0.8f}, elbow, {0.4f, 0.55f}).Paint(paint))
        .Far(Beam(elbow + Vec3(0, 0.3f, -0.5f), wrist, {0.34f, 0.4f}).Paint(paint.Shaded(0.92f)));
    digger.Middle(Rod({0.35f, 1.7f, 1.5f}, {0.35f, 3.1f, 2.9f}, 0.1f, 5).Paint(Paints::Chalk));
    digger.Far(Extrude({{5.5f, 1.6f}, {6.1f, 1.2f}, {6.1f, 0.2f}, {5.1f, 0.05f}, {4.9f, 0.9f}}, Along::X, 1)
                   .Paint(Paints::Rust)
                   .Move({0.35f, 0, 0}));
    digger.Near(Block({0.5f, 1.2f, -2.05f}, {1.32f, 1.7f, -0.6f}, Paints::Iron));
    return digger.Collide({-1.35f, 0, -2}, {1.35f, 0.85f, 1.9f}, Surface::Metal)
        .Collide({-1.3f, 0.85f, -2}, {1.3f, 1.95f, 1}, Surface::Metal)
        .Collide({-1.3f, 1.9f, -0.5f}, {-0.2f, 3.1f, 1.3f}, Surface::Metal)
        .Collide({-0.2f, 0, 4.9f}, {0.9f, 1.6f, 6.1f}, Surface::Metal);
}

Prop Kiln() {
    constexpr float HalfLength = 9.6f;
    constexpr Color Ember = Color::Hex(0xFF8A3C);
    const Shape vault =
        Extrude(Symmetric({{4, -0.5f}, {4, 1.9f}, {3.3f, 3.1f}, {1.5f, 3.8f}}), Along::X, 2 * HalfLength)
            .PaintFaces([](const Shape::Spot& spot) { return Paints::Brick.Shaded(spot.normal.y > 0.6f ? 0.75f : 1); });
    Prop kiln;
    kiln.Far(vault).Collide(vault, Surface::Concrete);
    for (int arch = 0; arch < 5; ++arch) {
        const float x = 3.7f * static_cast<float>(arch - 2);
        const auto face = [&](float half, float top, float z, Color color) {
            return Panel({{x - half, 0, z},
                          {x + half, 0, z},
                          {x + half, top * 0.65f, z},
                          {x, top, z},
                          {x - half, top * 0.65f, z}},
                         Axis::Forward, color);
        };
        // The wall ends at 4 m, and the layers stand at 4.03, 4.06 and 4.08 m, since surfaces in
        // one plane would flicker. The half turn takes an arch at x to -x on the far side. Arches
        // 0, 2 and 4 burn, so the pattern is the same there.
        kiln.Middle(face(1.15f, 2.15f, 4.03f, Paints::Brick.Shaded(0.7f)).RepeatAround(2));
        const bool burns = arch % 2 == 0;
        kiln.Middle(face(0.85f, 1.85f, 4.06f, burns ? Ember.Shaded(0.55f) : Paints::Soot)
                        .UseMaterial(burns ? Glowing : 0)
                        .RepeatAround(2));
        if (burns) {
            kiln.Near(Plate({x - 0.85f, 0.5f}, {x + 0.85f, 0.58f}, 4.08f, Paints::Soot)
                          .Repeat(3, {0, 0.42f, 0})
                          .RepeatAround(2));
        }
    }
    // The cast-iron lids through which coal is thrown.
    kiln.Near(Cylinder(0.22f, 0.16f, 6).Move({-8, 3.85f, 0}).Paint(Paints::Iron).Repeat(9, {2, 0, 0}));
    return kiln.Emit(Source::Kind::Lantern, {0, 1, 5.4f}).Emit(Source::Kind::Lantern, {0, 1, -5.4f});
}

Prop BrickStacks() {
    constexpr float Pitch = 1.06f;
    Prop stacks;
    for (int stack = 0; stack < 3; ++stack) {
        const Vec3 place{Pitch * static_cast<float>(stack - 1), 0, Vary(stack, 3, -0.06f, 0.06f)};
        const Color fired = Lerp(Paints::Brick, Color::Hex(0xB4704A), Vary(stack, 4, 0, 1));
        Shape courses = Plate({-0.5f, 0.2f}, {0.5f, 0.215f}, 0.515f, fired.Shaded(0.7f)).Repeat(6, {0, 0.15f, 0});
        courses.Add(
            Plate({-0.26f, 0.12f}, {-0.245f, CoverHeight}, 0.515f, fired.Shaded(0.7f)).Repeat(3, {0.25f, 0, 0}));
        // The bricks are shorter by the 0.12 m of the pallet, so a stack ends at CoverHeight. The
        // lines are turned before they are moved: afterwards, the half turn about the origin would
        // carry those of the left stack over to the right one.
        stacks.Middle(Standing({1, CoverHeight - 0.12f, 1}, fired).Move(place + Vec3(0, 0.12f, 0)))
            .Middle(Standing({1.02f, 0.12f, 1.02f}, Paints::Timber).Move(place))
            .Near(courses.RepeatAround(2).Move(place));
    }
    return stacks.Cover({3.1f, 1}, Surface::Concrete);
}

Prop SaltPan(Vec2 size, int seed) {
    constexpr std::array Brines = {Color::Hex(0x8FA9A8), Color::Hex(0xC6A39A), Color::Hex(0xD9DCD6),
                                   Color::Hex(0xA8B9B4)};
    constexpr Color Clay = Color::Hex(0x857862);
    constexpr float Brim = 0.2f;
    const Vec2 half = size / 2.0f;
    // Seed 5 picks Brines[1]. The size is unsigned, so a negative seed wraps and still lands in
    // range.
    const Color brine = Brines[seed % Brines.size()];
    Prop pan;
    pan.Far(Mat(-half, half, 0.06f, brine));
    // The crust of salt grows from the corners.
    for (const Vec2& corner : {Vec2(-1, -1), Vec2(1, -1), Vec2(1, 1), Vec2(-1, 1)}) {
        // The key is 1, 3, 7 and 5 for the four corners, so they vary separately. A crust covers
        // at most 0.8 of half a side, so two on one side do not meet.
        const float reach = Vary(seed, RoundToInt(corner.x + 2 * corner.y) + 4, 0.25f, 0.8f);
        const Vec3 tip{corner.x * half.x, 0.075f, corner.y * half.y};
        pan.Middle(
            Panel({tip, tip - Vec3(corner.x * half.x * reach, 0, 0), tip - Vec3(0, 0, corner.y * half.y * reach)},
                  Axis::Up, Color::Hex(0xE4E5DE)));
    }
    // The clay banks have gentle slopes. From afar, upright sides would look like black lines, dotted by bright tops.
    const auto flank = [&](float from, float to, float low) {
        for (const float way : {-1.0f, 1.0f}) {
            const auto corner = [&](float x, float z, float out, float height) {
                return Vec3(x * (half.x + out), height, z * (half.y + out));
            };
            pan.Middle(Panel({corner(-1, way, from, Brim), corner(1, way, from, Brim), corner(1, way, to, low),
                              corner(-1, way, to, low)},
                             Axis::Up, Clay));
            pan.Middle(Panel({corner(way, -1, from, Brim), corner(way, 1, from, Brim), corner(way, 1, to, low),
                              corner(way, -1, to, low)},
                             Axis::Up, Clay));
        }
    };
    // The crest is a line along the edge of `size`. Inside, the bank dips to 0.04 m, beneath the
    // brine at 0.06 m; outside, it runs on for 0.55 m and ends below the ground. A pan of 10 by 8
    // m thus covers 11.1 by 9.1 m.
    flank(0, -0.4f, 0.04f);
    flank(0, 0.55f, -0.05f);
    return pan;
}

Prop WindPump() {
    constexpr float Hub = 9.4f;
    Prop pump = Trestle(2.6f, 0.5f, Hub - 0.2f, 3, 0.13f, Paints::Steel);
    Shape blade = Panel({{-0.1f, 0.5f, 0}, {0.1f, 0.5f, 0.06f}, {0.42f, 1.75f, 0.12f}, {-0.34f, 1.75f, -0.06f}},
                        Axis::Forward, Paints::Chalk.Shaded(0.9f));
    // Repeated first and moved after, so that the ten blades turn about the hub and not about the
    // pump's foot. A panel has no thickness, so both of its sides must be drawn.
    pump.Far(blade.RepeatAround(10, Along::Z).TwoSided().Move({0, Hub, 0.7f}));
    pump.Far(Panel({{0, Hub - 0.5f, -2.6f}, {0, Hub + 0.6f, -2.9f}, {0, Hub + 0.35f, -1.6f}, {0, Hub - 0.2f, -1.6f}},
                   Axis::Right, Paints::Red)
                 .TwoSided());
    return pump.Middle(Bar({0, Hub, -1.8f}, {0, Hub, 0.8f}, 0.14f, Paints::Iron))
        .Middle(Bar({0, 0, 0}, {0, Hub, 0}, 0.07f, Paints::Iron))
        .Middle(Standing({1, 0.9f, 1}, Paints::Concrete));
}

}  // namespace Content::Maps
