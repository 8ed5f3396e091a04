/*
 * Builds the props of a village map, from walls and fences to market stalls, haystacks and road
 * signs. A function assembles coloured shapes, files them in a Prop by the distance from which
 * they show (Near for fine detail, Middle and Far for the masses), adds colliders, cover or camera
 * blocks where the prop has them, and returns it by value. The helpers at the top supply layers
 * that several walls share. Nothing is kept between calls: irregularity comes from Vary, seeded by
 * a length, a loop index or the caller's seed. Dimensions are metres, with y up and the ground at
 * 0.
 */
#include "content/maps/kit/village.h"

#include "content/maps/kit/lettering.h"
#include "content/maps/kit/scenery.h"
#include "engine/mesh/primitives.h"
#include "engine/physics/collider.h"

namespace Content::Maps {
namespace {

/// A wall of rammed earth whose top has weathered unevenly.
Shape EarthWall(float length, float height, float thickness) {
    // Only the two inner top points vary. Both ends stay at exactly the given height, so sections
    // placed end to end meet without a step. At length 10 the uneven points lie at x = -2 and x =
    // 1.75.
    const float half = length / 2;
    const int seed = SeedOf(length);
    const Outline side{{-half, -Buried},
                       {-half, height},
                       {-half * 0.4f, height * Vary(seed, 0, 0.94f, 1.04f)},
                       {half * 0.35f, height * Vary(seed, 1, 0.93f, 1.04f)},
                       {half, height},
                       {half, -Buried}};
    // The taper thins the wall to 0.6 of its thickness at the top. BareBricks repeats this factor
    // to find the wall's face, so the two must change together.
    return InPlaster(Extrude(side, Along::Z, thickness)
                         .Taper(Along::Y, {1, 1, 0.6f})
                         .Paint(Paints::Mud.Shaded(Vary(seed, 2, 0.93f, 1))));
}

/// Bare bricks on both faces of an earth wall, where the earth has fallen off.
Shape BareBricks(float length, float height, float thickness) {
    constexpr Vec2 Brick{0.3f, 0.1f};
    constexpr float Joint = 0.022f;
    constexpr float Spacing = 9;  // m
    constexpr int Courses = 5;
    const int seed = SeedOf(length);
    const Color clay = Lerp(Paints::Mud, Paints::Brick, 0.35f);
    Shape bricks;
    int patch = 0;
    // Patches start 1.6 m from the left end and stop 1 m short of the right one. A 10 m wall gets
    // one patch at -3.4, a 20 m wall gets two at -8.4 and 0.6, and a wall of 2.6 m or less gets
    // none.
    for (float middle = 1.6f - length / 2; middle < length / 2 - 1; middle += Spacing, ++patch) {
        const float foot = Vary(seed, patch, 0.75f, 1.15f);
        for (int course = 0; course < Courses; ++course) {
            const float low = foot + static_cast<float>(course) * (Brick.y + Joint);
            const auto at = [&](float x, float y) {
                // Follows the tapered face: for a thickness of 0.6 the half depth shrinks from 0.3
                // at the buried foot to 0.18 at the top. The extra 0.012 keeps the bricks just in
                // front of the earth, where they can't be hidden by it or flicker against it.
                return Vec3(x, y, thickness / 2 * Lerp(1, 0.6f, (y + Buried) / (height + Buried)) + 0.012f);
            };
            // The sine makes a patch wide in the middle and ragged at its ends. Before the random
            // part it yields about 1.2 for the lowest course, 3.2 for the middle one and 0.8 for
            // the top one, so with the added 1 the middle course has four or five bricks and no
            // course is empty.
            const int count = 1 + RoundToInt(3.2f * std::sin((static_cast<float>(course) + 0.6f) / Courses * 3.14f) +
                                             Vary(course, seed + patch, -0.6f, 0.6f));
            float left = middle + Vary(seed + course, patch, -0.2f, 0.2f) - static_cast<float>(count) * Brick.x / 2;
            for (int brick = 0; brick < count; ++brick, left += Brick.x + Joint) {
                bricks.Add(Panel({at(left, low), at(left + Brick.x, low), at(left + Brick.x, low + Brick.y),
                                  at(left, low + Brick.y)},
                                 Axis::Forward, clay.Shaded(Vary(seed + brick, course, 0.74f, 0.96f))));
            }
        }
    }
    // The bricks so far lie on the front face only; a copy turned by half a circle covers the
    // back.
    return bricks.RepeatAround(2);
}

/// The stones on both faces of a wall.
Shape Courses(float length, float height, float depth, Color color) {
    constexpr float Joint = 0.02f;
    // The row count is rounded and the rows are then stretched to fill the height exactly: 0.56
    // gives two rows and 0.84 three. A height well below 0.14 gives no stones.
    const float rows = std::round(height / 0.28f);
    Shape stones;
    int index = 0;
    for (float row = 0; row < rows; ++row) {
        // The index runs on across rows, so each row draws other stone lengths and the upright
        // joints don't line up. A stone starts only if more than 0.1 m is left, which keeps its
        // width positive after a joint is taken off both sides.
        for (float x = -length / 2; x < length / 2 - 0.1f; ++index) {
            const float end = std::min(x + Vary(SeedOf(length), index, 0.4f, 0.85f), length / 2);
            stones.Add(Plate({x + Joint, height * row / rows + Joint}, {end - Joint, height * (row + 1) / rows - Joint},
                             depth, color));
            x = end;
        }
    }
    // The stones are roughened before they are mirrored, so both faces carry the same irregular
    // shape.
    return stones.Roughen(0.012f, 0.2f).Mirror(Along::Z).Speckle(0.11f);
}

// Tells cut ends from bark by the face normal's component along the logs. The cast needs the
// values of Along to follow the order of the vector's components.
Shape LogEnds(Shape logs, Along axis) {
    return logs
        .PaintFaces([&](const Shape::Spot& spot) {
            return std::abs(spot.normal[static_cast<int>(axis)]) > 0.9f ? Color::Hex(0xC7A877) : Paints::Timber;
        })
        .Speckle(0.09f);
}

}  // namespace

Color ClothColor(int seed) {
    // No red, which is the enemies' colour.
    constexpr std::array Dyes = {Color::Hex(0xC2924A), Color::Hex(0x4A6F8E), Color::Hex(0x3F7C80), Color::Hex(0x5E8068),
                                 Color::Hex(0xB7A788)};
    // The modulo keeps the index inside the array and makes consecutive seeds give different dyes;
    // seed 7 gives the third one.
    return Dyes[seed % Dyes.size()];
}

Prop StoneWall(float length, Color color) {
    Prop wall;
    // The body ends 0.02 above the underside of the coping added next, so its top face is hidden
    // and can be dropped.
    wall.Middle(Standing({length, CoverHeight - 0.1f + Buried, 0.5f}, color.Shaded(0.86f))
                    .Move({0, -Buried, 0})
                    .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y > 0.9f; }));
    wall.Middle(Standing({length, 0.12f, 0.6f}, color.Shaded(1.06f)).Move({0, CoverHeight - 0.12f, 0}));
    // The stones lie at 0.27 from the middle, just in front of the body's face at 0.25 and under
    // the coping, which reaches out to 0.3.
    return wall.Near(Courses(length, CoverHeight - 0.12f, 0.27f, color)).Cover({length, 0.55f}, Surface::Concrete);
}

Prop FieldWall(float length) {
    return StoneWall(length);
}

Prop LowMudWall(float length) {
    // The cover's depth of 0.5 lies between the wall's 0.6 at the foot and 0.36 at the top.
    return Prop().Middle(EarthWall(length, CoverHeight, 0.6f)).Cover({length, 0.5f}, Surface::Dirt);
}

Prop MudWall(float length) {
    constexpr float Height = 2.3f;
    Prop wall;
    wall.Far(EarthWall(length, Height, 0.6f))
        .Near(Courses(length, 0.56f, 0.285f, Lerp(Paints::Mud, Paints::Stone, 0.6f)))
        .Near(BareBricks(length, Height, 0.6f));
    // A pillar stands at the right end only, so a row of sections gets one at each joint instead
    // of two in the same place. It rises 0.15 above the wall and isn't part of the collider.
    wall.Middle(InPlaster(Standing({0.7f, Height + 0.15f + Buried, 0.85f}, Paints::Mud)
                              .Taper(Along::Y, Vec3(0.65f))
                              .Move({length / 2, -Buried, 0})));
    return wall.Collide({-length / 2, -Buried, -0.28f}, {length / 2, Height, 0.28f}, Surface::Dirt);
}

Prop Rampart(float length) {
    constexpr float Height = 3.8f;
    // The spacing is stretched so that a whole number of merlons fills the wall. At length 10
    // there are 8, spaced 1.25 and centred from -4.375 to 4.375, which leaves half a gap at each
    // end for the next section. The length must be enough for at least one merlon, because the
    // count is a divisor.
    const int merlons = RoundToInt(length / 1.3f);
    const float pitch = length / static_cast<float>(merlons);
    Prop wall;
    wall.Far(EarthWall(length, Height, 1.3f))
        .Near(Courses(length, 0.84f, 0.63f, Lerp(Paints::Mud, Paints::Stone, 0.6f)));
    // The merlons start 0.3 below the nominal height because the earth may dip to 0.93 of it,
    // which is 0.27 m here. Set any higher, they could float over a dip.
    wall.Middle(Standing({0.7f, 0.9f, 0.6f}, Paints::Mud)
                    .Move({(pitch - length) / 2, Height - 0.3f, 0})
                    .Repeat(merlons, {pitch, 0, 0}));
    wall.Middle(Beam({0, 2.9f, -0.85f}, {0, 2.9f, 0.85f}, {0.14f, 0.14f}).Paint(Paints::Timber));
    // The box stops at the wall's nominal height, so the merlons above it don't collide.
    return wall.Collide({-length / 2, -Buried, -0.55f}, {length / 2, Height, 0.55f}, Surface::Dirt);
}

Prop RailFence(float length) {
    constexpr Color Weathered = Color::Hex(0x86765E);
    const float half = length / 2;
    Prop fence;
    // Posts stand at the left end and in the middle. The right end has none, because the next
    // section brings its own.
    fence.Middle(
        Standing({0.14f, 1.5f, 0.14f}, Weathered.Shaded(0.9f)).Move({-half, -0.3f, 0}).Repeat(2, {half, 0, 0}));
    const Shape top = Bar({-half, 0.95f, 0.08f}, {half, Vary(SeedOf(length), 0, 0.9f, 1), 0.08f}, 0.09f, Weathered);
    fence.Middle(top).Middle(Bar({-half, 0.5f, 0.08f}, {half, 0.46f, 0.08f}, 0.09f, Weathered));
    // The collider spans the top rail only, from 0.85 to 1, and leaves the space beneath it open.
    return fence.Collide({-half, 0.85f, 0}, {half, 1, 0.12f}, Surface::Wood).SetMaxStoppedMass(StoppedByFigures);
}

Prop PicketFence(float length) {
    constexpr Color Whitewash = Color::Hex(0xC9C4B2);
    // The spacing is adjusted so that whole pickets fill the length: 5 m gives 19, about 0.263
    // apart. The length must be enough for at least one picket, because the count is a divisor.
    const int count = RoundToInt(length / 0.26f);
    Shape picket = Panel({{0, -0.1f, 0.04f}, {0.14f, -0.1f, 0.04f}, {0.14f, 0.9f, 0.04f}, {0, 1, 0.04f}}, Axis::Forward,
                         Whitewash);
    // Shape's methods change the shape they are called on, so the result needn't be assigned. This
    // is also why other props write Shape(x) when they need to keep the original.
    picket.Move({-length / 2, 0, 0}).Repeat(count, {length / static_cast<float>(count), 0, 0}).Speckle(0.07f);
    Prop fence;
    fence.Middle(picket.TwoSided())
        .Near(Bar({-length / 2, 0.7f, 0}, {length / 2, 0.7f, 0}, 0.07f, Paints::Plank).Repeat(2, {0, -0.45f, 0}));
    return fence.Collide({-length / 2, -0.1f, -0.04f}, {length / 2, 0.9f, 0.04f}, Surface::Wood)
        .SetMaxStoppedMass(HeaviestCar);
}

Prop Well() {
    Prop well;
    // The profile climbs the outside, steps out to the rim, crosses it and goes down inside to
    // 0.6, so the shaft has an inner wall but no floor.
    well.Middle(Lathe({{0.95f, -0.2f},
                       {0.95f, 0.5f},
                       {0.95f, 0.92f},
                       {1.02f, 0.95f},
                       {1.02f, 1.08f},
                       {0.7f, 1.08f},
                       {0.7f, 0.6f}},
                      10)
                    .Flat()
                    .Paint(Paints::Stone)
                    .Speckle(0.1f));
    well.Middle(Bar({0.86f, 1, 0}, {0.86f, 2.5f, 0}, 0.13f, Paints::Timber).Mirror());
    well.Middle(Extrude({{-0.9f, 2.4f}, {0.9f, 2.4f}, {0, 2.95f}}, Along::X, 2.3f).Paint(Paints::Plank));
    well.Near(Rod({-1.05f, 1.9f, 0}, {1.05f, 1.9f, 0}, 0.08f, 6)
                  .Paint(Paints::Plank)
                  .Add(Bar({0, 1.9f, 0}, {0, 1.5f, 0}, 0.02f, Paints::Straw)));
    well.Near(Lathe({{0.11f, 1.25f}, {0.15f, 1.52f}}, 6).Paint(Paints::Steel));
    // Keeps cameras out from below the roof, where the posts would block the view.
    return well.Cover({1.7f, 1.7f}, Surface::Concrete)
        .BlockCameras({-0.93f, CoverHeight, -0.5f}, {0.93f, 2.4f, 0.5f})
        .BlockCameras({-1.15f, 2.4f, -0.9f}, {1.15f, 2.8f, 0.9f});
}

// Only draws the awning and blocks cameras. It adds no collider, so a caller such as Stall has to
// bring its own.
Prop Awning(Vec2 size, Color color) {
    constexpr float Back = 2.85f;
    constexpr float Front = 2.25f;
    constexpr float Hem = 0.26f;
    const Vec2 half = size / 2.0f;
    // Stripes are widened or narrowed to fit: 3.2 m gives five of 0.64. With an odd number both
    // outer stripes have the plain colour.
    const float stripes = std::round(size.x / 0.65f);
    Shape cloth;
    Shape valance;
    for (float stripe = 0; stripe < stripes; ++stripe) {
        const float from = Lerp(-half.x, half.x, stripe / stripes);
        const float to = Lerp(-half.x, half.x, (stripe + 1) / stripes);
        const Color dye = std::fmod(stripe, 2) == 0 ? color : Lerp(color, Paints::Chalk, 0.7f);
        cloth.Add(Panel({{from, Back, -half.y}, {to, Back, -half.y}, {to, Front, half.y}, {from, Front, half.y}},
                        Axis::Up, dye));
        valance.Add(Panel({{from, Front, half.y}, {to, Front, half.y}, {(from + to) / 2, Front - Hem, half.y}},
                          Axis::Forward, dye));
    }
    // The awning has a flap at the side, because from the side the cloth alone would be a line.
    const Shape flap = Panel({{half.x, Back, -half.y},
                              {half.x, Front, half.y},
                              {half.x, Front - Hem, half.y},
                              {half.x, Back - 0.4f, -half.y}},
                             Axis::Right, color.Shaded(0.8f));
    Shape poles =
        Bar({half.x - 0.05f, -0.2f, half.y - 0.05f}, {half.x - 0.05f, Front, half.y - 0.05f}, 0.08f, Paints::Timber);
    poles.Add(Bar({half.x - 0.05f, -0.2f, -half.y}, {half.x - 0.05f, Back, -half.y}, 0.08f, Paints::Timber));
    // The flap is copied before mirroring, which yields one for each side. The cloth has to be
    // two-sided because people standing under it see its lower face.
    return Prop()
        .Middle(cloth.Add(Shape(flap).Mirror()).TwoSided())
        .Trim(valance.TwoSided())
        .Middle(poles.Mirror())
        .BlockCameras({-half.x, Front - 0.1f, -half.y}, {half.x, Back, half.y});
}

Prop Stall(int seed) {
    constexpr std::array Wares = {Color::Hex(0xC9772E), Color::Hex(0x7E9A45), Color::Hex(0x8A6B9A),
                                  Color::Hex(0xD4B44E)};
    Prop stall = Awning({3.2f, 2.4f}, ClothColor(seed));
    stall.Middle(Standing({2.7f, 0.9f, 0.9f}, Paints::Plank));
    stall.Near(Plate({-1.3f, 0.08f}, {1.3f, 0.11f}, 0.46f, Paints::Timber).Repeat(4, {0, 0.22f, 0}).Mirror(Along::Z));
    // These are half sizes. Three trays of 0.88 fill the 2.64 m box below, which fits on the 2.7 m
    // counter, and their centres lie at -0.88, 0 and 0.88.
    constexpr Vec2 Tray{0.44f, 0.35f};  // m from its middle
    constexpr float Rim = 0.13f;
    stall.Middle(Standing({6 * Tray.x, Rim, 2 * Tray.y}, Paints::Timber)
                     .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y > 0.9f; })
                     .Move({0, 0.9f, 0}));
    for (int tray = 0; tray < 3; ++tray) {
        const Vec3 place{2 * Tray.x * static_cast<float>(tray - 1), 0.9f, 0};
        // Three consecutive picks from four colours never repeat one within a stall.
        const Color ware = Wares[(seed + tray) % Wares.size()];
        // A heap of goods that shows from as far away as the stall.
        Shape heap;
        // The corners are the first points of an empty shape, so they have the indices 0 to 3 that
        // the triangles below rely on. Their order makes the sides face outward and up; reversed,
        // the heap would be inside out.
        for (const Vec2& corner : {Vec2(-1, 1), Vec2(1, 1), Vec2(1, -1), Vec2(-1, -1)}) {
            heap.AddPoint({corner.x * Tray.x, Rim, corner.y * Tray.y});
        }
        const std::uint32_t top = heap.AddPoint({0, 0.31f, 0});
        for (std::uint32_t side = 0; side < 4; ++side) {
            heap.AddTriangle(side, (side + 1) % 4, top);
        }
        // Painting has to come before the move. The test uses the heap's own height, where the
        // corners are at 0.13 and the tip at 0.31; once lifted by 0.9, every corner would pass it
        // and the dark edge would be lost.
        stall.Middle(heap.PaintCorners([&](const Shape::Spot& spot) {
                             return ware.Shaded(spot.position.y > Rim + 0.01f ? 1.1f : 0.72f);
                         })
                         .Move(place));
        // The goods are round and darker below, because flat faces would look like a cut gem.
        stall.Near(FacetedBall({0.4f, 0.2f, 0.36f}, 0)
                       .Smooth(180)
                       .PaintCorners([&](const Shape::Spot& spot) { return ware.Shaded(0.8f + spot.position.y); })
                       .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y < -0.1f; })
                       .Move(place + Vec3(0, 0.12f, 0)));
    }
    return stall.Cover({2.7f, 0.9f}, Surface::Wood);
}

Prop Cart() {
    // Each bar crosses the whole wheel, so three of them make six spokes. The wheel is built lying
    // flat, then stood up and moved to one side, and only then mirrored to the other.
    Shape wheel = Torus(0.52f, 0.055f, 10, 3).Add(Bar({-0.5f, 0, 0}, {0.5f, 0, 0}, 0.05f, {}).RepeatAround(3));
    Prop cart;
    cart.Middle(wheel.Paint(Paints::Timber).Rotate({90, 0, 0}).Move({-0.2f, 0.56f, 0.72f}).Mirror(Along::Z));
    cart.Middle(Block({-1.1f, 0.5f, -0.6f}, {1.1f, 0.98f, 0.6f}, Paints::Plank));
    // The shafts slope down until they nearly touch the ground, as on a cart left without its
    // animal. They reach beyond the cover, which fits the body only.
    cart.Middle(Bar({1, 0.6f, 0.45f}, {2.6f, 0.05f, 0.35f}, 0.07f, Paints::Timber).Mirror(Along::Z));
    cart.Near(Bar({-1.05f, 0.45f, 0.61f}, {-1.05f, 1.1f, 0.61f}, 0.07f, Paints::Timber)
                  .Repeat(4, {0.7f, 0, 0})
                  .Mirror(Along::Z));
    cart.Middle(
        Ellipsoid({0.36f, 0.2f, 0.5f}, 6, 3).Move({-0.65f, 1.02f, 0}).Repeat(3, {0.64f, 0, 0}).Paint(Paints::Khaki));
    return cart.Cover({2.2f, 1.3f}, Surface::Wood).SetMaxStoppedMass(HeaviestCarrier);
}

Prop Woodpile() {
    constexpr Color Cut = Color::Hex(0xBFA070);
    Shape ends;
    // Four rows of eight, with the odd rows shifted by 0.1 so that the logs don't stand in
    // straight columns.
    for (int index = 0; index < 32; ++index) {
        const int row = index / 8;
        const Vec3 center{-1.06f + 0.29f * static_cast<float>(index % 8) + (row % 2 ? 0.1f : 0),
                          0.15f + 0.255f * static_cast<float>(row), 0.42f};
        ends.Add(Panel(Section(EllipseOutline(Vec2(Vary(index, 0, 0.11f, 0.15f)), 6), Along::Z, center), Axis::Forward,
                       Cut));
    }
    // From afar the pile's sides have the mean colour of logs and gaps.
    const Color gaps = Paints::Timber.Shaded(0.85f);
    // Three layers lie one in front of the other: the body's face at 0.40, this plate at 0.41 and
    // the log ends at 0.42. The plate is added after the speckling, so it keeps an even colour.
    ends.Speckle(0.13f).Add(Plate({-1.2f, 0}, {1.2f, 1.05f}, 0.41f, gaps));
    Prop pile;
    pile.Middle(Standing({2.4f, 1.05f, 0.8f}, {}).PaintFaces([&](const Shape::Spot& spot) {
        return std::abs(spot.normal.z) > 0.9f ? Lerp(gaps, Cut, 0.55f) : gaps;
    }));
    pile.Near(ends.Mirror(Along::Z));
    pile.Middle(Standing({2.7f, 0.05f, 1.05f}, Paints::Rust).Rotate({5, 0, 0}).Move({0, 1.08f, 0}));
    return pile.Cover({2.4f, 0.8f}, Surface::Wood);
}

Prop Logs() {
    Shape logs;
    int index = 0;
    // Each pair holds the distance across the pile and the height. Centres are about 0.6 apart, a
    // little less than two radii of 0.32, so the logs touch without gaps, and the lowest sink 0.02
    // into the ground.
    for (const Vec2& end :
         {Vec2(-0.62f, 0.3f), Vec2(0, 0.3f), Vec2(0.62f, 0.3f), Vec2(-0.31f, 0.82f), Vec2(0.31f, 0.82f)}) {
        const float shift = Vary(++index, 0, -0.25f, 0.25f);
        logs.Add(Rod({shift - 3, end.y, end.x}, {shift + 3, end.y, end.x}, 0.32f, 7));
    }
    return Prop().Middle(LogEnds(logs, Along::X)).Cover({6, 1.6f}, Surface::Wood);
}

Prop HayBales() {
    Shape bale = Standing({1.15f, 0.56f, 0.9f}, Paints::Straw, 0.07f).Move({-0.59f, 0, 0}).Repeat(2, {1.18f, 0, 0});
    Prop bales;
    // The second layer is shifted slightly and lies 0.55 up on bales 0.56 high, so no gap shows
    // between the layers.
    bales.Middle(bale.Repeat(2, {0.04f, 0.55f, 0.03f}).Speckle(0.05f));
    // Each strap runs around both layers, two to a bale. It is a thin slab slightly taller and
    // deeper than the stack, so only its edges show.
    return bales
        .Near(Standing({0.03f, 1.125f, 0.97f}, Paints::Timber).Move({-0.85f, 0, 0.015f}).Repeat(4, {0.58f, 0, 0}))
        .Cover({2.35f, 0.9f}, Surface::Dirt)
        .SetMaxStoppedMass(HeaviestCar);
}

Prop RoundBale() {
    const Shape bale = Cylinder(0.8f, 1.3f, 9, 0.1f).Rotate({90, 0, 0}).Move({0, 0.68f, 0}).Paint(Paints::Straw);
    // The collider is the bale's own round shape and not a box. The visible mesh is a copy, which
    // leaves the shape passed to the collider unspeckled.
    return Prop().Far(Shape(bale).Speckle(0.04f)).Collide(bale, Surface::Dirt).SetMaxStoppedMass(HeaviestCar);
}

Prop Haystack() {
    const std::vector<Vec2> profile{{1.3f, -0.3f}, {1.7f, 0.7f}, {1.45f, 1.7f}, {0.75f, 2.9f}, {0, 3.8f}};
    // Finds the first profile point above the height and blends from the one before it: at 1.2 the
    // radius is halfway between 1.7 and 1.45, so 1.575. The profile must be sorted by height, and
    // the height must be at least -0.3 and below 3.8, or there is no pair to blend. The swaths
    // stay between 0.03 and about 3.55.
    const auto radiusAt = [&](float height) {
        const auto above = std::ranges::upper_bound(profile, height, {}, &Vec2::y);
        return Lerp((above - 1)->x, above->x, InverseLerp((above - 1)->y, above->y, height));
    };
    // The hay is bleached toward the top, and damp at the foot.
    const auto hayAt = [](float height) {
        return Lerp(Paints::Straw, Color::Hex(0xB5A27A), InverseLerp(1, 3.4f, height))
            .Shaded(Lerp(0.8f, 1, InverseLerp(0, 1.3f, height)));
    };
    const Shape stack = Lathe(profile, 8).Roughen(0.16f, 1);

    // Swaths of hay hang down over each other, and the lowest spread out on the ground. Only the broad swaths show from
    // afar.
    constexpr int Rows = 10;
    Shape broad;
    Shape narrow;
    int seed = 0;
    for (int row = 0; row < Rows; ++row) {
        const float height = Lerp(0.35f, 3.3f, static_cast<float>(row) / (Rows - 1));
        // Keeps the swaths about equally dense as the stack narrows: 19 around the lowest row, 7
        // around the highest.
        const float count = std::round(11 * radiusAt(height)) + 2;
        for (float turn = 0; turn < count; ++turn) {
            ++seed;
            const float top = height + Vary(seed, 0, -0.15f, 0.25f);
            const float foot = std::max(top - Vary(seed, 1, 0.6f, 1.1f), 0.03f);
            // The offset stays below one full step, so the swaths are uneven but keep their order
            // around the stack.
            const float yaw = 360 * (turn + Vary(seed, 2, 0, 0.8f)) / count;
            const auto at = [&](float aside, float radius, float up) {
                return Euler(0, yaw, 0) * Vec3(aside, up, radius);
            };
            // Every third swath is twice as wide and shows from farther away. Odd seeds are
            // lighter than the hay and even ones darker, so neighbours stand out from each other.
            const bool isBroad = seed % 3 == 0;
            const float half = Vary(seed, 3, 0.05f, 0.11f) * (isBroad ? 2 : 1);
            const float shade = seed % 2 ? Vary(seed, 5, 1.08f, 1.26f) : Vary(seed, 5, 0.68f, 0.86f);
            (isBroad ? broad : narrow)
                .Add(Panel({at(-half, radiusAt(top) + 0.04f, top), at(half, radiusAt(top) + 0.04f, top),
                            at(Vary(seed, 4, -0.16f, 0.16f), radiusAt(foot) + (row == 0 ? 0.6f : 0.14f), foot)},
                           at(0, 1, 0.6f), hayAt(height).Shaded(shade)));
        }
    }
    // The widening of the buried ring makes the visible stack meet the ground nearly upright
    // instead of curving inward. It is done on a copy, so the collider keeps the narrower foot.
    return Prop()
        .Far(Shape(stack)
                 .Deform([](Vec3 point) {
                     const float spread = point.y < 0 ? 1.32f : 1;
                     return point * Vec3(spread, 1, spread);
                 })
                 .Flat()
                 .PaintCorners([&](const Shape::Spot& spot) { return hayAt(spot.position.y); })
                 .Speckle(0.12f))
        .Middle(broad)
        .Near(narrow)
        .Middle(Bar({0, 3, 0}, {0.05f, 4.3f, 0}, 0.08f, Paints::Timber))
        .Collide(stack, Surface::Dirt)
        .SetMaxStoppedMass(HeaviestCarrier);
}

Prop Pots(int seed) {
    const Shape pot = Lathe({{0.14f, 0}, {0.3f, 0.4f}, {0.12f, 0.68f}, {0.17f, 0.76f}}, 7).Paint(Color::Hex(0xA56B48));
    Shape pots =
        Shape(pot).Add(Shape(pot).Scale({0.9f, 0.6f, 0.9f}).Paint(Color::Hex(0x8A6A52)).Move({0.55f, 0, 0.1f}));
    return Prop().Near(pots.Rotate({0, Vary(seed, 0, -40, 40), 0}));
}

Prop Laundry(int seed) {
    Prop line;
    line.Middle(Bar({2.5f, -0.2f, 0}, {2.6f, 2.3f, 0}, 0.08f, Paints::Timber).Mirror());
    line.Show(Range::Wire, Cable({-2.6f, 2.2f, 0}, {2.6f, 2.2f, 0}, 0.1f, 0.015f, Paints::Cable));
    for (int piece = 0; piece < 4; ++piece) {
        const float from = -2.1f + 1.1f * static_cast<float>(piece);
        const float to = from + Vary(seed, piece, 0.55f, 0.95f);
        // The offset of 4 keeps the hems' draws apart from those of the widths, which use 0 to 3.
        // Pieces start 1.1 apart and are at most 0.95 wide, so they never overlap.
        const float hem = Vary(seed, piece + 4, 0.9f, 1.5f);
        const Color dye = piece % 2 ? Paints::Chalk : ClothColor(seed + piece);
        line.Middle(
            Panel({{from, 2.13f, 0}, {to, 2.13f, 0}, {to, hem, 0.14f}, {from + 0.04f, hem, 0.14f}}, Axis::Forward, dye)
                .TwoSided());
    }
    return line;
}

Prop Bunting(float length, float posts) {
    constexpr float Sag = 0.7f;
    constexpr float Pitch = 0.6f;
    const float half = length / 2;
    // A parabola through y = 0 at both ends and -Sag in the middle; with a half length of 5 it is
    // at -0.525 for x = 2.5. The prop's origin is therefore at the height of the fastenings, the
    // posts reach down from it, and the cable gets the same Sag so that the pennants hang on it.
    const auto onLine = [&](float x) { return Vec3(x, Sag * (x * x / (half * half) - 1), 0); };
    Shape pennants;
    int index = 0;
    for (float x = 0.3f - half; x < half - Pitch; x += Pitch) {
        pennants.Add(Panel({onLine(x), onLine(x + 0.4f), onLine(x + 0.2f) + Vec3(0, -0.5f, 0.08f)}, Axis::Forward,
                           ClothColor(index++).Shaded(1.2f)));
    }
    Prop bunting;
    bunting.Trim(pennants.TwoSided()).Show(Range::Wire, Cable(onLine(-half), onLine(half), Sag, 0.02f, Paints::Cable));
    // With posts at 0 or less the line hangs without any of its own, for a place that already has
    // something to tie it to.
    if (posts > 0) {
        bunting.Spar({-half, -posts, 0}, onLine(-half), 0.08f, Paints::Timber)
            .Spar({half, -posts, 0}, onLine(half), 0.08f, Paints::Timber);
    }
    return bunting;
}

Prop Carpets(int seed) {
    Prop frame;
    frame.Middle(Bar({1.55f, -0.2f, 0}, {1.55f, 2.4f, 0}, 0.08f, Paints::Timber).Mirror())
        .Middle(Bar({-1.7f, 2.25f, 0}, {1.7f, 2.25f, 0}, 0.07f, Paints::Timber));
    for (const int index : {0, 1}) {
        const Vec3 middle{index ? 0.74f : -0.74f, 1.3f, 0};
        // The pattern lies at 0.06 and its diamonds at 0.07, both in front of the carpet's face at
        // 0.045. It is mirrored to the back before it is moved into place. Only the carpets
        // collide, not the frame.
        Shape pattern = Plate({-0.52f, -0.82f}, {0.52f, 0.82f}, 0.06f, ClothColor(seed + index).Shaded(0.7f));
        pattern.Add(Plate({-0.16f, -0.16f}, {0.16f, 0.16f}, 0.07f, Paints::Straw)
                        .Rotate({0, 0, 45})
                        .Move({0, -0.5f, 0})
                        .Repeat(3, {0, 0.5f, 0}));
        const Shape carpet = Box({1.3f, 1.95f, 0.09f}).Paint(ClothColor(seed + index)).Move(middle);
        frame.Middle(carpet).Near(pattern.Mirror(Along::Z).Move(middle)).Collide(carpet, Surface::Dirt);
    }
    return frame.SetMaxStoppedMass(HeaviestCarrier);
}

Prop Bench() {
    Shape bench = Block({0.65f, 0, -0.18f}, {0.75f, 0.42f, 0.18f}, Paints::Timber).Mirror();
    return Prop().Near(bench.Add(Block({-0.9f, 0.42f, -0.22f}, {0.9f, 0.48f, 0.22f}, Paints::Plank)));
}

Prop Pew() {
    constexpr Color Oak = Color::Hex(0x86654A);
    Shape pew = Standing({2, 0.06f, 0.42f}, Oak.Shaded(1.15f)).Move({0, 0.42f, -0.02f});
    pew.Add(Block({-1, 0.5f, 0.2f}, {1, 0.92f, 0.24f}, Oak))
        .Add(Block({-1.02f, 0.9f, 0.18f}, {1.02f, 0.96f, 0.28f}, Oak.Shaded(1.1f)))
        .Add(Extrude({{0.26f, 0}, {0.28f, 1}, {0.16f, 1}, {0.1f, 0.62f}, {-0.24f, 0.56f}, {-0.22f, 0}}, Along::X, 0.06f)
                 .Paint(Oak.Shaded(0.85f))
                 .Move({1, 0, 0})
                 .Mirror());
    return Prop().Near(pew).Collide({-1.03f, 0, -0.24f}, {1.03f, 0.96f, 0.28f}, Surface::Wood);
}

Prop Garden(Vec2 size) {
    constexpr float Spacing = 0.9f;
    // The conversion drops the fraction, so a 5 by 4 garden has 5 plants in each of 4 rows. They
    // start half a spacing inside the edge, and what is left over stays without plants at the far
    // side.
    const glm::ivec2 count = size / Spacing;
    const Vec3 first{(Spacing - size.x) / 2, 0, (Spacing - size.y) / 2};
    Shape ridges =
        Extrude({{-0.44f, -0.05f}, {0, 0.16f}, {0.44f, -0.05f}}, Along::X, size.x).Paint(Color::Hex(0x66513C));
    // The plants sit on the ridges, with their outer leaves in the earth.
    Shape greens = Lathe({{0.3f, 0.06f}, {0.22f, 0.26f}, {0, 0.34f}}, 5)
                       .Flat()
                       .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y < -0.9f; })
                       .PaintCorners([](const Shape::Spot& spot) {
                           return Color::Hex(0x7FA257).Shaded(spot.position.y < 0.1f ? 0.7f : 1.05f);
                       })
                       .Move(first);
    // Roughening follows the repeats, so that each plant gets its own shape instead of a copy of
    // the first.
    greens.Repeat(count.x, {Spacing, 0, 0}).Repeat(count.y, {0, 0, Spacing}).Roughen(0.04f, 0.4f).Speckle(0.12f);
    return Prop().Middle(ridges.Move({0, 0, first.z}).Repeat(count.y, {0, 0, Spacing})).Near(greens);
}

Prop Graves() {
    Shape stones;
    for (int index = 0; index < 6; ++index) {
        const float height = Vary(index, 0, 0.6f, 0.95f);
        // Each stone is tilted before it is moved, so it leans about its own foot. The six stand
        // in two rows of three, 1.7 apart.
        stones.Add(Extrude(Symmetric({{0.28f, -0.2f}, {0.28f, height - 0.15f}, {0.12f, height}}), Along::Z, 0.14f)
                       .Rotate({Vary(index, 1, -7, 7), 0, Vary(index, 2, -6, 6)})
                       .Move({1.7f * static_cast<float>(index % 3 - 1), 0, index < 3 ? -1.3f : 1.3f}));
    }
    return Prop().Middle(stones.Paint(Paints::Stone).Speckle(0.06f));
}

Prop PowerPole() {
    Prop pole;
    pole.Middle(Cone({0, -0.6f, 0}, {0, 7.5f, 0}, 0.15f, 0.1f, 5).Paint(Paints::Timber));
    pole.Middle(Bar({-1, 6.9f, 0}, {1, 6.9f, 0}, 0.11f, Paints::Timber));
    // The insulator runs from the crossarm to a point in PowerPoleInsulators, so the arm's height
    // and that table have to be changed together.
    pole.Near(Bar({0, 6.1f, 0}, {0.65f, 6.9f, 0}, 0.05f, Paints::Iron)
                  .Add(Bar({0.8f, 6.9f, 0}, PowerPoleInsulators[1], 0.08f, Paints::Chalk))
                  .Mirror());
    return pole.Collide({-0.12f, 0, -0.12f}, {0.12f, 7.5f, 0.12f}, Surface::Wood).SetMaxStoppedMass(HeaviestCarrier);
}

Prop RoadSign(std::string_view name, Color color) {
    constexpr float LetterHeight = 0.29f;
    // The board's width follows the lettering, with a margin of 0.22 on each side, so a longer
    // name gets a longer sign.
    const Vec2 half{LetteringWidth(name, LetterHeight) / 2 + 0.22f, 0.29f};
    const Vec3 middle{0, 2.1f, 0};
    Prop sign;
    sign.Middle(Bar({half.x * 0.7f, -0.3f, 0}, {half.x * 0.7f, 2, 0}, 0.06f, Paints::Steel).Mirror());
    sign.Middle(Box({2.0f * half, 0.08f}).Paint(Paints::Chalk).Move(middle));
    // The plate is 0.04 smaller than the board on each side, which leaves a pale border. Board,
    // plate and letters lie at 0.04, 0.055 and 0.07 from the middle, so none hides the next.
    sign.Trim(Plate(0.04f - half, half - 0.04f, 0.055f, color).Move(middle).RepeatAround(2));
    // The back is made by a half turn and not by mirroring, which would reverse the letters.
    return sign.Trim(Lettering(name, LetterHeight, Paints::Chalk).Move(middle + Vec3(0, 0, 0.07f)).RepeatAround(2))
        .BlockCameras(middle - Vec3(half, 0.04f), middle + Vec3(half, 0.04f));
}

}  // namespace Content::Maps
