/*
 * Builds the props of slipways and wind farms. WindTurbine and TurbineBlade share one Blade at
 * different lengths, and BladeBands wraps stripes around it with rings from the same BladeRing. In
 * ShipOnStocks a single function for the frame at a given z serves hull, ribs, colliders and
 * planks, which keeps them in line with each other. Parts are shaped at the origin, then turned,
 * then moved, and that order matters because turns work about the origin.
 */
#include "content/maps/kit/structure.h"
#include "content/maps/kit/works.h"
#include "engine/mesh/primitives.h"

namespace Content::Maps {
namespace {

constexpr Color Gelcoat = Color::Hex(0xDFE2E0);

// The shift by 0.2 of the chord puts 0.3 of it on one side of the blade's axis and 0.7 on the
// other.
Path BladeRing(float height, float chord, float thickness) {
    return Section(RectangleOutline({chord, thickness}, thickness * 0.3f), Along::Y, {chord * 0.2f, height, 0});
}

/// A rotor blade that reaches up from the origin.
Shape Blade(float length) {
    // Chords are in metres and do not grow with the length: blades of 13 m and 18 m are both 1.7 m
    // wide at a fifth of their length.
    return Loft({BladeRing(0, 0.7f, 0.6f), BladeRing(length * 0.2f, 1.7f, 0.34f), BladeRing(length, 0.3f, 0.08f)})
        .Flat()
        .Paint(Gelcoat);
}

/// The bands that show a blade to pilots. They are not red, because red is the enemies' colour.
Shape BladeBands(float length) {
    // Repeats the taper between Blade's second and third ring, so the numbers must change in both
    // places. At half the length the blade is 1.175 by 0.243 m, and the ring is 0.03 m larger to
    // lie outside it. Holds for shares from 0.2 up.
    const auto ring = [&](float share) {
        const float taper = InverseLerp(0.2f, 1, share);
        return BladeRing(length * share, Lerp(1.7f, 0.3f, taper) + 0.03f, Lerp(0.34f, 0.08f, taper) + 0.03f);
    };
    return Loft({ring(0.36f), ring(0.5f)}, Ends::Open)
        .Add(Loft({ring(0.66f), ring(0.8f)}, Ends::Open))
        .Flat()
        .Paint(Paints::Yellow);
}

}  // namespace

Prop ShipOnStocks(Color paint) {
    constexpr float HalfLength = 13;
    constexpr float Keel = 1.1f;
    constexpr float Depth = 4.6f;
    // Half of the ship's frame at `z`, from the keel to the rail.
    const auto frame = [&](float z) {
        const float along = z / HalfLength;
        // Half the width: 3.1 m amidships, 0.22 m at the bow and 2.17 m at the stern. std::max
        // lets one end's term act at a time and keeps a negative base from std::pow, which gives
        // NaN for an exponent of 2.4.
        const float width =
            3.1f * (1 - 0.93f * std::pow(std::max(along, 0.0f), 2.4f) - 0.3f * std::pow(std::max(-along, 0.0f), 3.0f));
        const float rail = Keel + Depth + 1.1f * along * along;
        return std::array{Vec3(0.12f, Keel, z), Vec3(width * 0.72f, Keel + Depth * 0.3f, z),
                          Vec3(width * 0.96f, Keel + Depth * 0.62f, z), Vec3(width, rail, z)};
    };
    std::vector<Path> planked;
    for (const float z : {0.5f, 5.0f, 9.5f, HalfLength}) {
        const auto [keel, bilge, side, rail] = frame(z);
        const Vec3 port{-1, 1, 1};
        // Up one side and down the other, with eight points in the same order for each frame, so
        // that Loft joins like with like.
        planked.push_back({keel, bilge, side, rail, rail * port, side * port, bilge * port, keel * port});
    }
    const Shape bow = Loft(planked).Flat().PaintFaces([&](const Shape::Spot& spot) {
        if (spot.normal.y > 0.8f || spot.normal.z < -0.9f) {
            return Paints::Plank;
        }
        return spot.position.y < Keel + Depth * 0.45f ? Paints::Rust : paint;
    });
    Prop ship;
    ship.Far(bow).Collide(bow, Surface::Wood);
    Shape ribs;
    for (float z = -HalfLength + 0.4f; z < 0; z += 1.55f) {
        const auto [keel, bilge, side, rail] = frame(z);
        ribs.Add(Bar(keel, bilge, 0.22f, Paints::Plank))
            .Add(Bar(bilge, side, 0.22f, Paints::Plank))
            .Add(Bar(side, rail, 0.22f, Paints::Plank));
        // The collider fills the frame from side to side as a slab 0.22 m thick. The 1.33 m
        // between two slabs stay open.
        const Outline inside = Symmetric({Vec2(keel), Vec2(bilge), Vec2(side), Vec2(rail)});
        ship.Collide(Extrude(inside, Along::Z, 0.22f).Move({0, 0, z}), Surface::Wood);
    }
    ship.Far(ribs.Mirror());
    // The lowest planks are in place, and the rail ties the ribs together.
    const auto aft = frame(-HalfLength + 0.4f);
    const auto midships = frame(0.5f);
    const auto middle = frame(-6);
    // Indices into a frame: 1 is the bilge and 3 the rail. Two straight bars by way of z = -6
    // follow the hull's curve and end at 0.5 m, where the planked bow begins.
    for (const int strake : {1, 3}) {
        ship.Far(Bar(aft[strake], middle[strake], 0.2f, Paints::Timber)
                     .Add(Bar(middle[strake], midships[strake], 0.2f, Paints::Timber))
                     .Mirror());
    }
    ship.Far(Block({-0.2f, Keel - 0.3f, -HalfLength}, {0.2f, Keel + 0.05f, HalfLength - 1}, Paints::Timber));
    ship.Collide({-0.2f, Keel - 0.3f, -HalfLength}, {0.2f, Keel + 0.05f, 0.5f}, Surface::Wood);
    ship.Middle(Standing({1.7f, Keel - 0.25f, 0.5f}, Paints::Timber.Shaded(0.85f))
                    .Move({0, 0, -HalfLength + 1})
                    .Repeat(10, {0, 0, 2.5f}));
    // One box for the ten blocks and the gaps between them. The blocks are 0.85 m high and reach
    // 0.05 m into the keel, so no slit shows.
    ship.Collide({-0.85f, 0, -HalfLength}, {0.85f, Keel - 0.25f, HalfLength - 1.5f}, Surface::Wood);
    return ship.Middle(
        Bar({4.4f, -0.2f, -8}, {3, Keel + 2.4f, -8}, 0.2f, Paints::Timber).Repeat(4, {0, 0, 5}).Mirror());
}

Prop Scaffold() {
    constexpr float HalfLength = 4;
    Prop scaffold;
    scaffold.Middle(Bar({-HalfLength, -0.2f, 0.6f}, {-HalfLength, 5.6f, 0.6f}, 0.11f, Paints::Steel)
                        .Repeat(4, {2 * HalfLength / 3, 0, 0})
                        .Mirror(Along::Z));
    for (const float height : {2.5f, 4.6f}) {
        scaffold.Slab(Range::Far, {-HalfLength - 0.3f, height, -0.6f}, {HalfLength + 0.3f, height + 0.08f, 0.6f},
                      Paints::Plank, Surface::Wood);
        scaffold.Middle(
            Bar({-HalfLength, height + 0.95f, 0.6f}, {HalfLength, height + 0.95f, 0.6f}, 0.07f, Paints::Steel));
    }
    scaffold.Middle(Bar({-HalfLength, 0.2f, 0.62f}, {-HalfLength / 3, 2.5f, 0.62f}, 0.07f, Paints::Steel)
                        .Repeat(2, {HalfLength, 0, 0}));
    // The corner poles get colliders up to the lower deck; the inner poles are drawn without.
    for (const float x : {-HalfLength, HalfLength}) {
        for (const float z : {-0.6f, 0.6f}) {
            scaffold.Collide({x - 0.06f, 0, z - 0.06f}, {x + 0.06f, 2.5f, z + 0.06f}, Surface::Metal);
        }
    }
    return scaffold;
}

Prop WindTurbine(float turn) {
    constexpr float Hub = 34;
    const Shape tower = Lathe({{1.7f, -1.5f}, {1.05f, Hub - 0.8f}}, 10).Paint(Gelcoat);
    Prop turbine;
    turbine.Far(tower).Collide(tower, Surface::Metal);
    turbine.Far(Block({-1.2f, Hub - 1, -4}, {1.2f, Hub + 1.3f, 2}, Gelcoat, 0.3f));
    // At a `turn` of 0 one blade points straight up, and 34 + 18 gives the full 52 m. Three equal
    // blades look the same again after 120°. Both turns come before the move, or the rotor would
    // swing about the tower's foot.
    turbine.Far(Blade(18).RepeatAround(3, Along::Z).Rotate({0, 0, turn}).Move({0, Hub, 2.9f}));
    turbine.Far(
        Lathe({{0.9f, -0.7f}, {0.8f, 0.5f}, {0, 1.2f}}, 8).Rotate({90, 0, 0}).Move({0, Hub, 2.8f}).Paint(Gelcoat));
    turbine.Far(Box(Vec3(0.4f)).Paint(Color::Hex(0xFF4A36)).UseMaterial(LampGlass).Move({0, Hub + 1.6f, -3}));
    // The ring needs the tower's 10 sides. The middles of its sides are 1.73 * cos 18° = 1.65 m
    // from the axis, so the corners of a tower turned differently, at 1.67 m, would poke through.
    turbine.Far(
        Lathe({{1.73f, 0}, {1.71f, 0.9f}}, 10).Paint(Color::Hex(0x7E9A74)).RemoveFaces([](const Shape::Spot& spot) {
            return std::abs(spot.normal.y) > 0.9f;
        }));
    turbine.Middle(Block({-0.5f, 0.6f, 1.4f}, {0.5f, 2.8f, 1.74f}, Paints::Steel)
                       .Add(Block({-0.9f, -0.3f, 1.5f}, {0.9f, 0.6f, 2.7f}, Paints::Concrete)));
    return turbine.Near(Lathe({{3, -0.3f}, {2.8f, 0.12f}}, 12).Flat().Paint(Paints::Concrete));
}

Prop TurbineBlade() {
    constexpr float Length = 13;
    constexpr float Height = 0.95f;
    Prop blade;
    // The first turn spins the blade about its own length, which lays the chord level; the second
    // tips it from +y to +x. In the other order it would end up along z.
    blade.Middle(
        Blade(Length).Add(BladeBands(Length)).Rotate({0, 90, 0}).Rotate({0, 0, -90}).Move({-Length / 2, Height, 0}));
    blade.Middle(Standing({0.5f, Height, 1.5f}, Paints::Timber).Move({-4.6f, 0, 0}).Repeat(3, {4.4f, 0, 0}));
    // Fills the gap below the blade: a soldier who crouches behind it cannot be hit, and so must not be seen.
    blade.Middle(Standing({Length - 2, Height - 0.1f, 0.6f}, Paints::Timber.Shaded(0.8f)));
    blade.Near(
        Block({-4.9f, Height - 0.22f, -0.9f}, {-4.3f, Height - 0.1f, 0.9f}, Paints::Yellow).Repeat(3, {4.4f, 0, 0}));
    return blade.Cover({Length - 2, 0.9f}, Surface::Metal);
}

Prop Transformer() {
    constexpr Color Paint = Color::Hex(0x7C8A86);
    Prop transformer;
    transformer.Slab(Range::Far, {-1.1f, 0.2f, -0.9f}, {1.1f, 2.2f, 0.9f}, Paint, Surface::Metal);
    transformer.Slab(Range::Middle, {-1.9f, -0.3f, -1.5f}, {1.9f, 0.2f, 1.5f}, Paints::Concrete, Surface::Concrete);
    transformer.Middle(Block({-1, 0.45f, 0.9f}, {-0.94f, 1.95f, 1.35f}, Paint.Shaded(0.85f))
                           .Repeat(9, {0.24f, 0, 0})
                           .Mirror(Along::Z));
    // One box over the fins on both sides, so the 0.18 m between two fins count as solid. It ends
    // at 0.98 m, like the ninth fin.
    transformer.Collide({-1, 0.45f, -1.35f}, {0.98f, 1.95f, 1.35f}, Surface::Metal);
    transformer.Middle(Lathe({{0.15f, 2.2f}, {0.11f, 3.1f}, {0.03f, 3.3f}}, 6)
                           .Paint(Paints::Brick.Shaded(0.8f))
                           .Move({-0.75f, 0, 0.2f})
                           .Repeat(3, {0.7f, 0, 0}));
    transformer.Middle(Rod({-0.9f, 2.75f, -0.55f}, {0.9f, 2.75f, -0.55f}, 0.28f, 7).Paint(Paint.Shaded(1.1f)));
    return transformer.Near(Plate({-0.25f, 1}, {0.25f, 1.45f}, 1.37f, Paints::Yellow).RepeatAround(2));
}

}  // namespace Content::Maps
