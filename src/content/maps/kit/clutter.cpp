/*
 * Builds the small props that dress a map. Each function assembles coloured shapes from
 * primitives, in metres with y up, and hands them to a Prop, which sorts them by viewing range and
 * also takes collision boxes and light sources where needed. Drum is a private part of Drums,
 * while Jar returns a bare Shape that MessTable and Shelves set among their own parts. Calls on a
 * Shape change it in place, so a part that is used again is copied first. Variation is seeded from
 * arguments and loop indices, and no state is kept between calls.
 */
#include "content/maps/kit/clutter.h"

#include "content/maps/kit/lettering.h"
#include "content/maps/kit/village.h"
#include "engine/mesh/primitives.h"

namespace Content::Maps {
namespace {

// The rings at 0.3 and 0.58 give the pale band faces of its own. Their middle lies at 0.44, where
// the test finds them, while the faces below and above have theirs at 0.15 and 0.73, beyond its
// reach of 0.1.
Shape Drum(Color paint) {
    Shape drum = Lathe({{0.29f, 0}, {0.29f, 0.3f}, {0.29f, 0.58f}, {0.29f, 0.88f}}, 9);
    return drum.PaintFaces([&](const Shape::Spot& spot) {
        const bool isBand = std::abs(spot.position.y - 0.44f) < 0.1f;
        return isBand ? Lerp(paint, Paints::Chalk, 0.65f) : paint.Shaded(spot.normal.y > 0.9f ? 0.75f : 1);
    });
}

}  // namespace

// The profile is 1 high and is scaled evenly, so `height` sets the width too: a jar of 0.24 is
// about 0.18 across at its widest.
Shape Jar(float height, Color glaze) {
    Shape jar = Lathe({{0.22f, 0}, {0.38f, 0.32f}, {0.34f, 0.62f}, {0.17f, 0.88f}, {0.21f, 1}}, 7);
    // The base rests on something and is not seen, so it goes. The flat top is painted much darker
    // than the glaze and passes for an opening without any inner wall.
    return jar.RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y < -0.9f; })
        .Smooth(80)
        .Scale(height)
        .PaintFaces([&](const Shape::Spot& spot) { return glaze.Shaded(spot.normal.y > 0.9f ? 0.35f : 1); });
}

Prop KerbStones(float length) {
    constexpr float Pitch = 0.8f;
    // The length is the only seed, so two stretches of equal length get the same stones.
    const int seed = SeedOf(length);
    Shape stones;
    int index = 0;
    // Starts half a pitch in from the end. A length of 4 gives stones at -1.6, -0.8, 0, 0.8 and
    // 1.6, with half a pitch to spare at the far end, so rounding cannot add or drop one. Other
    // lengths end unevenly: 2 gives stones at -0.6 and 0.2. At 0.4 or less there are none.
    for (float x = (Pitch - length) / 2; x < length / 2; x += Pitch, ++index) {
        // Turned before it is moved, so that a stone turns on the spot and not around the middle
        // of the lane.
        stones.Add(Standing({0.42f, 0.2f, 0.28f}, Paints::Chalk.Shaded(Vary(seed, index, 0.82f, 0.98f)))
                       .Taper(Along::Y, Vec3(0.62f))
                       .Roughen(0.04f, 0.15f, seed + index)
                       .Rotate({0, Vary(index, seed, -25, 25), 0})
                       .Move({x, -0.04f, 0}));
    }
    return Prop().Near(stones);
}

Prop Duckboards(float length) {
    // The count is rounded and the pitch refitted to it, so that whole slats fill the length: 2 m
    // gives 7 slats at a pitch of 0.286, not 6.67 at 0.3. The length must be enough for at least
    // one slat.
    const int slats = RoundToInt(length / 0.3f);
    const float pitch = length / static_cast<float>(slats);
    Shape boards;
    for (int slat = 0; slat < slats; ++slat) {
        const float x = pitch * static_cast<float>(slat) - length / 2;
        const float shift = Vary(slats, slat, -0.05f, 0.05f);
        // A slat covers 0.8 of its pitch and leaves the rest as a gap. Shifted by up to 0.05, it
        // still reaches at least 0.55 to either side.
        boards.Add(Mat({x, shift - 0.6f}, {x + pitch * 0.8f, shift + 0.6f}, 0.075f,
                       Paints::Plank.Shaded(Vary(slat, SeedOf(length), 0.8f, 1.08f))));
    }
    // The dark bed shows through the gaps. It is 0.01 lower than the slats and reaches only 0.5 to
    // either side, so that even the most shifted slat covers its edge.
    return Prop().Near(boards.Add(Standing({length, 0.065f, 1}, Paints::Timber.Shaded(0.6f))));
}

Prop Jerrycans(Color paint) {
    Shape can = Extrude({{-0.18f, 0}, {0.18f, 0}, {0.18f, 0.38f}, {0.08f, 0.48f}, {-0.18f, 0.48f}}, Along::Z, 0.17f);
    can.Paint(paint).Add(Standing({0.07f, 0.09f, 0.07f}, Paints::Iron).Rotate({0, 0, -40}).Move({0.12f, 0.42f, 0}));
    // One diagonal bar, mirrored into a cross, which is then mirrored onto the back. At 0.09 it
    // clears the side of the can, at 0.085, so the two do not flicker.
    can.Add(Panel({{-0.12f, 0.08f, 0.09f}, {-0.08f, 0.06f, 0.09f}, {0.12f, 0.34f, 0.09f}, {0.08f, 0.36f, 0.09f}},
                  Axis::Forward, paint.Shaded(0.7f))
                .Mirror()
                .Mirror(Along::Z));
    // Works on a copy, because the next line needs the can unturned. After the quarter turn a can
    // takes up 0.17 along x, so a step of 0.22 leaves gaps of 0.05.
    Shape row = Shape(can).Rotate({0, 90, 0}).Repeat(3, {0.22f, 0, 0.02f});
    return Prop().Near(row.Add(can.Rotate({0, 20, 0}).Move({-0.45f, 0, 0.2f})));
}

Prop Cases(Color paint) {
    // Band and fittings are placed by fractions of the size, so one recipe serves all three cases.
    // The fittings stand out 0.015, twice as far as the band, and so stay in front of it.
    const auto transitCase = [](Vec3 size, Color color) {
        Shape box = Standing(size, color, 0.035f);
        box.Add(Standing({size.x + 0.015f, 0.03f, size.z + 0.015f}, color.Shaded(0.6f)).Move({0, size.y * 0.68f, 0}));
        return box.Add(Plate({size.x * 0.26f, size.y * 0.5f}, {size.x * 0.33f, size.y * 0.85f}, size.z / 2 + 0.015f,
                             Paints::Concrete)
                           .Mirror()
                           .Mirror(Along::Z));
    };
    Shape cases = transitCase({1.2f, 0.45f, 0.62f}, paint);
    cases.Add(transitCase({0.85f, 0.34f, 0.5f}, paint.Shaded(1.2f)).Rotate({0, 14, 0}).Move({0.08f, 0.45f, 0}));
    cases.Add(transitCase({0.6f, 0.4f, 0.45f}, Paints::Iron.Shaded(1.3f)).Rotate({0, -28, 0}).Move({-1, 0, 0.15f}));
    // The box covers the two stacked cases, which are 0.45 + 0.34 high. The case at x = -1 lies
    // outside it and is not solid.
    return Prop().Near(cases).Collide({-0.6f, 0, -0.3f}, {0.6f, 0.78f, 0.3f}, Surface::Metal);
}

Prop Lantern(bool isIndoors, float perch) {
    // Height of the light in m. As low as the flame, it would light only boots, and overexpose the floor indoors.
    const bool isPerched = !isIndoors && perch > 0;
    // Outdoors, a perch of 0.9 puts the light at 1.25. Indoors the perch has no influence on it.
    const float lightHeight = isIndoors ? 1.8f : (isPerched ? perch + 0.35f : 1.3f);
    constexpr float BoxHeight = 0.27f;  // m
    constexpr float Turn = 65;  // in degrees, so that the lantern is not parallel to the thing on which it stands
    constexpr Color Tin = Color::Hex(0xA3A79F);
    constexpr Color Shine = Color::Hex(0xFFC371);
    // By day the glass is invisible, except for a gleam on it.
    Shape body = Lathe({{0.095f, 0}, {0.095f, 0.06f}, {0.045f, 0.09f}}, 5).Paint(Tin);
    body.Add(Lathe({{0.085f, 0.25f}, {0.028f, 0.33f}}, 5).Paint(Tin.Shaded(0.85f)));
    body.Add(Lathe({{0.014f, 0.09f}, {0.014f, 0.15f}}, 3).Paint(Paints::Chalk));
    body.Add(Plate({0.014f, 0.1f}, {0.032f, 0.24f}, 0.035f, Color::Hex(0xE6EEEE)).RepeatAround(3));
    body.RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y < -0.9f; });
    Prop lantern;
    const auto addWire = [&](Vec3 from, Vec3 to) { lantern.Show(Range::Wire, Wire(from, to, 0.01f, Paints::Iron)); };
    // The two passes make four uprights and one handle. Each side adds half of the handle, in two
    // pieces, and the halves meet at a height of 0.42.
    for (const float side : {-1.0f, 1.0f}) {
        addWire({0, 0.05f, side * 0.085f}, {0, 0.27f, side * 0.075f});
        addWire({side * 0.085f, 0.05f, 0}, {side * 0.095f, 0.27f, 0});
        addWire({side * 0.095f, 0.27f, 0}, {side * 0.065f, 0.39f, 0});
        addWire({side * 0.065f, 0.39f, 0}, {0, 0.42f, 0});
    }
    lantern.Near(body).Show(Range::Pool, Lathe({{0.045f, 0.1f}, {0.068f, 0.17f}, {0.045f, 0.25f}}, 5).Paint(Shine));

    Prop stand;
    if (perch == 0) {
        // The lantern now stands on the box, but `isPerched` and `lightHeight` were settled before
        // this change and must stay so. A boxed lantern therefore counts as not perched and,
        // outdoors, lights from 1.3.
        perch = BoxHeight;
        stand.Middle(Standing({0.46f, BoxHeight, 0.26f}, Paints::Olive));
        stand.Detail(Standing({0.48f, 0.05f, 0.28f}, Paints::Olive.Shaded(0.72f)).Move({0, BoxHeight - 0.08f, 0}));
    }
    // Only the lantern is turned, not the box. The sources belong to the stand, so their heights
    // count from its foot. The glare sits 0.17 above the lantern's foot, at the widest ring of the
    // flame.
    return stand.Add(lantern, {0, perch, 0}, Turn)
        .Emit(isIndoors ? Source::Kind::RoomLamp : (isPerched ? Source::Kind::PerchedLantern : Source::Kind::Lantern),
              {0, lightHeight, 0})
        .Emit(Source::Kind::Glare, {0, perch + 0.17f, 0}, 1.1f);
}

Prop TrafficCone() {
    constexpr Color Orange = Color::Hex(0xD8682C);
    Shape cone = Lathe({{0.15f, 0.03f}, {0.105f, 0.28f}, {0.075f, 0.44f}, {0.03f, 0.66f}}, 6);
    // As on the drum, two rings, here at 0.28 and 0.44, bound the faces that become the band.
    cone.PaintFaces(
        [&](const Shape::Spot& spot) { return std::abs(spot.position.y - 0.36f) < 0.05f ? Paints::Chalk : Orange; });
    return Prop().Near(cone.Add(Standing({0.4f, 0.07f, 0.4f}, Orange.Shaded(0.7f))));
}

Prop Drums(Color paint) {
    // The box fits the standing drum only. The lying one is lifted by a little less than its
    // radius, so that it rests in the ground and does not hover.
    return Prop()
        .Middle(Drum(paint))
        .Near(Drum(Lerp(paint, Paints::Rust, 0.7f)).Rotate({90, 35, 0}).Move({0.5f, 0.26f, -0.2f}))
        .Collide({-0.26f, 0, -0.26f}, {0.26f, 0.88f, 0.26f}, Surface::Metal)
        .SetMaxStoppedMass(HeaviestCarrier);
}

Prop Sacks(Color cloth) {
    // A bare sack without colour, kept const. Each of the three uses copies it and then paints,
    // turns and moves the copy.
    const Shape sack = Lathe({{0.26f, 0}, {0.3f, 0.18f}, {0.26f, 0.48f}, {0.06f, 0.62f}, {0.12f, 0.72f}}, 6)
                           .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y < -0.9f; })
                           .Smooth(80);
    Shape sacks = Shape(sack).Paint(cloth);
    sacks.Add(Shape(sack).Paint(cloth.Shaded(0.86f)).Rotate({0, 20, 14}).Move({0.5f, 0, 0.08f}));
    return Prop().Near(
        sacks.Add(Shape(sack).Paint(cloth.Shaded(1.08f)).Rotate({82, -50, 0}).Move({0.3f, 0.17f, 0.4f})));
}

Prop EmptyPallets() {
    Shape pallet = Standing({0.1f, 0.11f, 1}, Paints::Timber).Move({-0.55f, 0, 0}).Repeat(3, {0.55f, 0, 0});
    // The boards are 0.14 wide and the fifth starts at -0.5 + 4 * 0.215 = 0.36, so it ends at 0.5,
    // flush with the runners.
    pallet.Add(Mat({-0.6f, -0.5f}, {0.6f, -0.36f}, 0.12f, Paints::Plank.Shaded(1.1f)).Repeat(5, {0, 0, 0.215f}));
    Shape stack = pallet;
    stack.Add(Shape(pallet).Rotate({0, 12, 0}).Move({0.05f, 0.125f, 0}));
    // The last use of `pallet`, so it can be changed without a copy. This one leans beside the
    // stack.
    return Prop().Near(stack.Add(pallet.Rotate({0, -20, -13}).Move({0.95f, 0.13f, 0.2f})));
}

Prop Rubble(Color color, int seed) {
    // The rim lies below the ground, so that roughening does not lift its edge into view.
    Shape heap = Lathe({{0.9f, -0.05f}, {0, 0.22f}}, 6).Flat().Roughen(0.08f, 0.4f, seed).Paint(color.Shaded(0.85f));
    for (int block = 0; block < 9; ++block) {
        const float reach = Vary(seed, block, 0.1f, 1.3f);
        // The height falls with the distance from the middle: 0.13 at a reach of 0.1, and from 0.9
        // on it stays at -0.03, slightly sunk. The turn after the move swings the block around the
        // heap, and steps of 137 degrees keep the nine from lining up. `seed` changes only reach
        // and size, while tints and tilts depend on the block alone.
        heap.Add(
            Standing(Vec3(0.34f, 0.15f, 0.2f) * Vary(block, seed, 0.7f, 1.3f), color.Shaded(Vary(block, 1, 0.8f, 1.1f)))
                .Rotate({Vary(block, 2, -20, 20), Vary(block, 3, 0, 180), 0})
                .Move({reach, std::max(0.15f - 0.2f * reach, -0.03f), 0})
                .Rotate({0, 137.0f * static_cast<float>(block), 0}));
    }
    return Prop().Near(heap);
}

Prop RifleRack() {
    const Outline side{{-0.06f, 0},   {0.07f, 0},     {0.03f, 0.28f},  {0.12f, 0.3f},   {0.03f, 0.37f}, {0.04f, 0.44f},
                       {0.18f, 0.5f}, {0.03f, 0.54f}, {0.005f, 1.02f}, {-0.02f, 1.02f}, {-0.05f, 0.6f}};
    // The butts stand on the base, which is 0.12 high. Leaning by 14 degrees takes the tops back
    // by about 0.25, from z = 0.25 to the board behind them.
    Shape rifles = Extrude(side, Along::Z, 0.04f).Paint(Paints::Iron).Rotate({-14, 0, 0}).Move({-0.55f, 0.12f, 0.25f});
    Shape rack = Bar({0.8f, 0, 0}, {0.8f, 1.15f, 0}, 0.07f, Paints::Plank).Mirror();
    rack.Add(Block({-0.8f, 0.3f, -0.05f}, {0.8f, 1.05f, -0.02f}, Paints::Plank))
        .Add(Standing({1.7f, 0.12f, 0.5f}, Paints::Timber).Move({0, 0, 0.12f}));
    return Prop()
        .Near(rack.Add(rifles.Repeat(4, {0.35f, 0, 0})))
        .Collide({-0.85f, 0, -0.1f}, {0.85f, 1.1f, 0.3f}, Surface::Wood);
}

Prop NoticeBoard() {
    Prop board;
    board.Middle(Bar({1.05f, -0.2f, 0}, {1.05f, 2.3f, 0}, 0.1f, Paints::Timber).Mirror());
    board.Middle(Extrude({{-0.4f, 2.2f}, {0.4f, 2.2f}, {0, 2.45f}}, Along::X, 2.5f).Paint(Paints::Olive));
    board.Slab(Range::Middle, {-1, 0.9f, -0.03f}, {1, 2.1f, 0.03f}, Paints::Plank.Shaded(0.85f), Surface::Wood);
    for (const float x : {-1.05f, 1.05f}) {  // The posts are solid too, or a car could get caught under the board.
        board.Collide({x - 0.05f, 0, -0.05f}, {x + 0.05f, 2.3f, 0.05f}, Surface::Wood);
    }
    board.Trim(Plate({-0.2f, 1.05f}, {0.9f, 1.98f}, 0.04f, Color::Hex(0xB9BE94)));
    // The two bars share the point (0.4, 1.5) and so form one bent line on the map.
    Shape papers = Bar({-0.1f, 1.15f, 0.04f}, {0.4f, 1.5f, 0.04f}, 0.035f, Paints::Blue);
    papers.Add(Bar({0.4f, 1.5f, 0.04f}, {0.5f, 1.9f, 0.04f}, 0.035f, Paints::Blue))
        .Add(Lettering("X", 0.12f, Paints::Red).Move({0.08f, 1.72f, 0.05f}).Repeat(2, {0.62f, -0.42f, 0}));
    // The two repeats multiply to four sheets. Their small cross steps, 0.04 and 0.02, make the
    // rows and columns slightly crooked.
    papers.Add(Plate({-0.88f, 1.08f}, {-0.64f, 1.44f}, 0.04f, Paints::Chalk)
                   .Repeat(2, {0.31f, 0.04f, 0})
                   .Repeat(2, {0.02f, 0.48f, 0}));
    return board.Near(papers);
}

Prop Fingerpost() {
    constexpr std::array Distances = {"214", "38", "97", "52"};
    Prop post;
    post.Middle(Bar({0, -0.2f, 0}, {0, 2.7f, 0}, 0.1f, Paints::Timber));
    for (int index = 0; index < std::ssize(Distances); ++index) {
        Shape arrow = Extrude({{-0.3f, -0.125f}, {0.55f, -0.125f}, {0.72f, 0}, {0.55f, 0.125f}, {-0.3f, 0.125f}},
                              Along::Z, 0.12f);
        // The text is turned around its own middle to get a copy on the back, and only then moved
        // along the arrow. In the other order the copy would land on the far side of the post.
        arrow.Paint(ClothColor(index))
            .Add(Lettering(Distances[index], 0.17f, Paints::Chalk)
                     .Move({0, 0, 0.07f})
                     .RepeatAround(2)
                     .Move({0.3f, 0, 0}));
        const auto rung = static_cast<float>(index);
        // Arrows are 0.25 high and 0.28 apart, so they clear each other at the post. Turns of 170
        // degrees point neighbours in nearly opposite directions.
        post.Near(arrow.Rotate({0, 170 * rung, Vary(index, 0, -6, 6)}).Move({0, 2.5f - 0.28f * rung, 0}));
    }
    return post;
}

Prop MessTable() {
    Shape table = Bar({0.8f, 0, 0.7f}, {0.8f, 0.74f, 0.15f}, 0.07f, Paints::Timber).Mirror();
    // The final mirror doubles all that the table holds so far: legs, bench and half of the top,
    // with a gap of 0.02 between the halves. The jars come later so that they are not doubled.
    table.Add(Block({-1.1f, 0.4f, 0.55f}, {1.1f, 0.45f, 0.82f}, Paints::Plank))
        .Add(Block({-1.1f, 0.73f, 0.01f}, {1.1f, 0.78f, 0.4f}, Paints::Plank.Shaded(1.1f)))
        .Mirror(Along::Z);
    table.Add(Jar(0.24f, Paints::Steel).Move({0.3f, 0.78f, 0}))
        .Add(Jar(0.11f, Paints::Chalk).Move({-0.6f, 0.78f, 0.2f}).Repeat(2, {0.45f, 0, -0.35f}));
    // Solid under the table top only. The benches start at z = 0.55, outside the box.
    return Prop().Near(table).Collide({-1.1f, 0, -0.4f}, {1.1f, 0.78f, 0.4f}, Surface::Wood);
}

Prop StringOfLights(float span) {
    constexpr float Height = 5.2f;
    constexpr float Sag = 0.6f;
    constexpr int Bulbs = 8;
    const Vec3 top{span / 2, Height, 0};
    Prop lights;
    // The factor -0.05 starts the pole at y = -0.26, below the ground.
    lights.Middle(Bar(top * Vec3(1, -0.05f, 1), top + Axis::Up * 0.2f, 0.11f, Paints::Timber).Mirror());
    // The cord is pale. A dark one would vanish at night and in front of woods, and the bulbs would seem to float.
    lights.Show(Range::Wire, Cable(top * Vec3(-1, 1, 1), top, Sag, 0.035f, Paints::Khaki.Shaded(0.8f)));
    // Counting from 0.5 centres the bulbs in eight equal parts of the span, so `across` runs from
    // -0.875 to 0.875 and no bulb sits on a pole.
    for (float bulb = 0.5f; bulb < Bulbs; ++bulb) {
        const float across = 2 * bulb / Bulbs - 1;
        // A parabola that drops by `Sag` in the middle and by nothing at the poles. The outermost
        // bulbs hang 0.14 lower than the pole ends of the cord. The cord gets the same `Sag`, so
        // change both together.
        const Vec3 socket{across * top.x, Height - Sag * (1 - across * across), 0};
        // Bulbs cast no shadow, which would be a row of dots on the ground.
        lights.Trim(Lathe({{0, -0.2f}, {0.07f, -0.12f}, {0, 0.04f}}, 4)
                        .Paint(Paints::Lamplight)
                        .UseMaterial(LampGlass)
                        .Move(socket));
        lights.Emit(Source::Kind::Glare, socket - Axis::Up * 0.1f, 0.8f);
    }
    // One lamp lights for the whole string, below the lowest point of the cord at 4.6. The bulbs
    // add only glare.
    return lights.Emit(Source::Kind::Lamp, {0, Height - 1, 0});
}

// The runner starts at z = 0.5, so `length` must be greater. Its dark middle is 0.004 higher and
// 0.08 narrower on each side than the pale mat, which leaves the hems visible.
Prop Altar(float length) {
    Shape altar = Standing({1.9f, 1, 0.8f}, Paints::Stone);
    altar.Add(Standing({2, 0.03f, 0.5f}, Paints::Chalk).Move({0, 1, 0}))
        .Add(Plate({-0.55f, 0.35f}, {0.55f, 1.02f}, 0.42f, Paints::Chalk))
        .Add(Plate({-0.4f, 0.45f}, {0.4f, 0.9f}, 0.43f, Paints::Yellow))
        .Add(Bar({0.7f, 1.03f, 0}, {0.7f, 1.4f, 0}, 0.07f, Paints::Yellow).Mirror());
    // A carpet runner between pale hems, and icons on either side.
    altar.Add(Mat({-0.6f, 0.5f}, {0.6f, length}, 0.02f, Color::Hex(0xA88A58)))
        .Add(Mat({-0.52f, 0.5f}, {0.52f, length}, 0.024f, Color::Hex(0x7C4038)));
    // The layers of an icon lie 0.01 apart, at z = 0.06, 0.07 and 0.08, so that each covers the
    // one behind.
    for (const float x : {-1.6f, 1.6f}) {
        altar.Add(Standing({0.5f, 0.9f, 0.4f}, Paints::Timber).Move({x, 0, 0}))
            .Add(Block({x - 0.3f, 0.9f, 0}, {x + 0.3f, 1.85f, 0.06f}, Paints::Yellow.Shaded(0.75f)))
            .Add(Plate({x - 0.24f, 1.06f}, {x + 0.24f, 1.79f}, 0.07f, Color::Hex(0x5E4A3E)))
            .Add(Panel({{x - 0.17f, 1.06f, 0.08f},
                        {x + 0.17f, 1.06f, 0.08f},
                        {x + 0.08f, 1.48f, 0.08f},
                        {x - 0.08f, 1.48f, 0.08f}},
                       Axis::Forward, Color::Hex(0x8E5A4A)))
            .Add(Panel(Section(EllipseOutline(Vec2(0.1f, 0.12f), 8), Along::Z, {x, 1.58f, 0.08f}), Axis::Forward,
                       Color::Hex(0xD2B070)));
    }
    Prop group = Prop().Near(altar).Collide({-0.95f, 0, -0.4f}, {0.95f, 1, 0.4f}, Surface::Concrete);
    // Repeats the positions and sizes of the stands and icons above, so the two loops must change
    // together.
    for (const float x : {-1.6f, 1.6f}) {
        group.Collide({x - 0.25f, 0, -0.2f}, {x + 0.25f, 0.9f, 0.2f}, Surface::Wood)
            .Collide({x - 0.3f, 0.9f, 0}, {x + 0.3f, 1.85f, 0.06f}, Surface::Wood);
    }
    return group;
}

Prop Lockers() {
    Shape door = Plate({-0.72f, 0.1f}, {-0.28f, 1.8f}, 0.46f, Paints::Teal);
    // Added before the door is repeated, so that each door gets its three slots. Body, door and
    // slots lie at 0.45, 0.46 and 0.47.
    door.Add(Plate({-0.62f, 1.5f}, {-0.38f, 1.53f}, 0.47f, Paints::Iron).Repeat(3, {0, 0.07f, 0}));
    return Prop()
        .Near(door.Repeat(3, {0.5f, 0, 0}))
        .Slab(Range::Near, {-0.77f, 0, 0}, {0.77f, 1.86f, 0.45f}, Paints::Teal.Shaded(0.7f), Surface::Metal);
}

Prop Shelves(int seed) {
    Shape shelves = AgainstWall({0.05f, 1.8f, 0.34f}, Paints::Timber).Move({0.72f, 0, 0}).Mirror();
    shelves.Add(Plate({-0.7f, 0.1f}, {0.7f, 1.78f}, 0.02f, Paints::Timber.Shaded(0.75f)))
        .Add(Block({-0.7f, 0.3f, 0.02f}, {0.7f, 0.34f, 0.34f}, Paints::Plank)
                 .RemoveFaces(
                     [](const Shape::Spot& spot) { return std::abs(spot.normal.x) > 0.9f || spot.normal.z < -0.9f; })
                 .Repeat(4, {0, 0.48f, 0}));
    // Two things for each of the lower three boards, one on either side. The fourth board, at the
    // top, stays empty.
    for (int index = 0; index < 6; ++index) {
        const int shelf = index / 2;
        const Color color = index % 2 ? Lerp(ClothColor(seed + index), Paints::Plank, 0.5f) : Paints::Plank;
        // Indices 0 and 3 are jars. A jar is centred on its axis and about 0.12 in radius, so it
        // is moved forward by that much to line its back up with the boxes.
        Shape thing = index % 3 ? AgainstWall({0.4f, Vary(seed, index, 0.15f, 0.34f), 0.24f}, color)
                                : Jar(0.32f, ClothColor(seed + index)).Move({0, 0, 0.12f});
        // Boxes are 0.4 wide, so with offsets from 0.2 to 0.48 they neither cross the middle nor
        // reach the uprights. 0.34 is the top of the lowest board, and 0.48 the step between
        // boards.
        shelves.Add(thing.Move({Vary(index, seed, 0.2f, 0.48f) * (index % 2 ? 1.0f : -1.0f),
                                0.34f + 0.48f * static_cast<float>(shelf), 0.06f}));
    }
    return Prop().Near(shelves).Collide({-0.77f, 0, 0}, {0.77f, 1.8f, 0.34f}, Surface::Wood);
}

}  // namespace Content::Maps
