/*
 * Assembles a tractor, a forklift and a goods wagon, in metres, from helpers that return a part or
 * add one to a prop. Wheels, fenders and side panes are built on the +x side and mirrored. The
 * public functions gather the parts by viewing range, with colliders plainer than the shapes. The
 * tractor's wheels, fenders and cleats take their positions from shared WheelPlace values, while
 * the forklift and the wagon use Axle. The tractor's paint is aged last, since that works on the
 * shapes already added.
 */
#include "content/maps/kit/lettering.h"
#include "content/maps/kit/vehicles.h"
#include "content/models/vehicles/parts.h"
#include "engine/mesh/noise.h"
#include "engine/mesh/primitives.h"

namespace Content::Maps {
namespace {

/// A pair of wheels, `track` m to each side of the middle.
Prop Axle(float z, float track, float radius, float width, Color hub) {
    // A cylinder stands along y, so it is first turned to lie along x. Its middle goes to the
    // height of the radius, which puts the wheel on y = 0. The hub is 5 cm wider than the tyre and
    // so shows on both sides.
    const auto placed = [&](Shape shape) { return shape.Rotate({0, 0, 90}).Move({track, radius, z}).Mirror(); };
    return Prop()
        .Middle(placed(Cylinder(radius, width, 10).Paint(Paints::Soot)))
        .Near(placed(Cylinder(radius * 0.52f, width + 0.05f, 7).Paint(hub)))
        .Collide({-track, 0, z - 0.8f * radius}, {track, 1.7f * radius, z + 0.8f * radius}, Surface::Metal);
}

/// Ages the paint of a farm vehicle, with dust up to the axles and patches of rust.
Color Weathered(const Shape::Spot& spot) {
    constexpr Color Earth = Color::Hex(0x85745A);
    const float dust = 0.5f * Clamp01(1 - spot.position.y / 1.2f);
    const float rust = 0.4f * Clamp01(0.1f + 1.6f * Noise(spot.position * 1.7f));
    // Rust goes only on colours with more than twice as much red as blue. Its share is 0.04 where
    // the noise is 0 and reaches the limit of 0.4 from a noise of 0.5625 up. The dust is blended
    // in last and so lies over the rust.
    const Color worn = spot.color.r > 2 * spot.color.b ? Lerp(spot.color, Paints::Rust.Shaded(0.8f), rust) : spot.color;
    return Lerp(worn, Earth, dust);
}

Prop TractorCab() {
    constexpr float Side = 0.637f;  // from the middle to the panes (m)
    const Color paint = Paints::Ochre.Shaded(0.9f);
    // These two give the z of a pane at a height. They follow the slopes of the body's outline,
    // -0.2 / 1.35 = -0.148 and 0.1 / 1.35 = 0.074, but lie 1.5 cm outside it. A change to the
    // outline needs new numbers here.
    const auto front = [](float y) { return 0.265f - 0.148f * (y - 1.2f); };
    const auto back = [](float y) { return -1.215f + 0.074f * (y - 1.2f); };
    const auto sidePane = [](const Outline& corners) {
        return Panel(Section(corners, Along::X, {Side, 0, 0}), Axis::Right, Paints::Glass);
    };
    Prop cab;
    const Shape body = Extrude({{-1.2f, 1.2f}, {0.25f, 1.2f}, {0.05f, 2.55f}, {-1.1f, 2.55f}}, Along::X, 1.25f);
    // The collider takes the closed body. The visible copy loses its top, which the roof added
    // further down hides.
    cab.Collide(body, Surface::Metal).Middle(Shape(body).Paint(paint).RemoveFaces([](const Shape::Spot& spot) {
        return spot.normal.y > 0.99f;
    }));
    Shape glass = sidePane({{0.1f, 1.5f}, {-0.26f, 1.3f}, {-0.26f, 2.43f}, {0, 2.43f}});
    // Only the side panes are mirrored. The front and back panes join afterwards, because they
    // already reach across the middle.
    glass.Add(sidePane({{-0.36f, 1.86f}, {-1.04f, 1.86f}, {-1.02f, 2.43f}, {-0.36f, 2.43f}})).Mirror();
    for (const auto& [plane, foot, outward] : {std::tuple(std::function<float(float)>(front), 1.6f, Axis::Forward),
                                               {std::function<float(float)>(back), 1.75f, -Axis::Forward}}) {
        glass.Add(Panel({{-0.53f, foot, plane(foot)},
                         {0.53f, foot, plane(foot)},
                         {0.53f, 2.43f, plane(2.43f)},
                         {-0.53f, 2.43f, plane(2.43f)}},
                        outward, Paints::Glass));
    }
    cab.Middle(glass).Middle(Box({1.46f, 0.13f, 1.5f})
                                 .Taper(Along::Y, {0.86f, 1, 0.86f})
                                 .Move({0, 2.595f, -0.52f})
                                 .Paint(Paints::Chalk.Shaded(0.9f)));
    // The seat's back, as it shows through the panes.
    const auto seat = [](const auto& plane, float foot, float lift) {
        // `lift` sets both the side of the pane on which the outline lies and the way it faces:
        // 0.008 puts it before the windscreen, and -0.008 behind the rear pane.
        Path outline;
        for (const Vec2& corner : Symmetric({{0.24f, foot}, {0.22f, 2.02f}, {0.15f, 2.12f}})) {
            outline.emplace_back(corner.x, corner.y, plane(corner.y) + lift);
        }
        return Panel(outline, Axis::Forward * lift, Color::Hex(0x1D2225));
    };
    cab.Detail(seat(front, 1.6f, 0.008f)).Detail(seat(back, 1.75f, -0.008f));
    // Lamps, a number plate, and the step below the door.
    cab.Near(Plate({0.42f, 2.5f}, {0.6f, 2.63f}, 0.25f, Paints::Soot)
                 .Add(Plate({0.44f, 2.52f}, {0.58f, 2.61f}, 0.256f, Paints::Chalk))
                 .Add(Plate({0.4f, 1.3f}, {0.56f, 1.4f}, 1.23f, Paints::Brick.Shaded(0.8f)).Scale({1, 1, -1}))
                 .Add(Plate({0, 1.32f}, {0.2f, 1.42f}, 1.23f, Paints::Chalk).Scale({1, 1, -1}))
                 .Mirror())
        .Near(Standing({0.27f, 0.05f, 0.36f}, Paints::Iron).Move({0.58f, 0.62f, 0.16f}).Mirror());
    return cab;
}

/// The bonnet with the engine below it.
Prop TractorBonnet() {
    const auto rib = [](float z, float half, float top) {
        return Section(Symmetric({{half, 0.98f}, {half, top - 0.14f}, {half - 0.13f, top}}), Along::Z, {0, 0, z});
    };
    constexpr float Nose = 1.9f;
    Prop front;
    front.Collide(Extrude({{-1.2f, 0.5f}, {1.9f, 0.6f}, {1.9f, 1.4f}, {0.1f, 1.55f}, {-1.2f, 1.3f}}, Along::X, 0.9f),
                  Surface::Metal);
    front
        .Middle(Loft({rib(0.15f, 0.38f, 1.55f), rib(1.6f, 0.36f, 1.45f), rib(Nose, 0.32f, 1.36f)})
                    .Flat()
                    .Paint(Paints::Ochre))
        .Middle(Standing({0.48f, 0.5f, 3}, Paints::Iron).Move({0, 0.5f, 0.36f}));
    front.Near(Plate({-0.27f, 1.01f}, {0.27f, 1.26f}, Nose + 0.01f, Paints::Soot))
        .Near(Plate({-0.14f, 1.03f}, {0.14f, 1.05f}, Nose + 0.018f, Paints::Steel).Repeat(5, {0, 0.045f, 0}));
    const Shape lamp = Polygon(Section(EllipseOutline(Vec2(0.055f), 7), Along::Z, {0.2f, 1.14f, Nose + 0.018f}));
    front.Near(Vehicles::Facing(lamp, Axis::Forward).Mirror().Paint(Paints::Chalk));
    // Louvres, and a silencer on the pipe.
    front.Near(Panel({{0.385f, 1.08f, 0.55f}, {0.385f, 1.3f, 0.5f}, {0.385f, 1.3f, 0.56f}, {0.385f, 1.08f, 0.61f}},
                     Axis::Right, Paints::Soot)
                   .Repeat(5, {-0.002f, 0, 0.13f})
                   .Mirror());
    front.Middle(Bar({0.24f, 1.4f, 1.1f}, {0.24f, 2.5f, 1.1f}, 0.07f, Paints::Iron))
        .Near(Bar({0.24f, 1.5f, 1.1f}, {0.24f, 1.95f, 1.1f}, 0.13f, Paints::Rust));
    return front;
}

/// A point `reach` m from the axle, `angle` degrees above the forward direction, and `beside` m from the vehicle's
/// middle.
Vec3 AroundWheel(const WheelPlace& wheel, float angle, float reach, float beside) {
    // An angle of 90 lies straight above the axle and 180 straight behind it. On the tractor's
    // rear wheel, a reach of 0.92 m at 90 degrees gives y = 0.82 + 0.92 = 1.74 and z = -0.7.
    return {beside, wheel.center.y + reach * std::sin(Radians(angle)),
            wheel.center.z + reach * std::cos(Radians(angle))};
}

/// A wagon's wheel about the origin, with the spring and the box in which its axle turns.
Shape RailWheel() {
    constexpr float Face = 0.13f;  // m
    Shape wheel = RoundWheel({.radius = 0.48f,
                              .width = 0.14f,
                              .rim = 0.8f,
                              .tyre = Paints::Steel.Shaded(0.85f),
                              .hub = Paints::Rust.Shaded(0.8f),
                              .nuts = 0});
    wheel.Add(Block({Face, -0.14f, -0.13f}, {Face + 0.14f, 0.16f, 0.13f}, Paints::Iron))
        .Add(Panel({{Face + 0.145f, -0.08f, -0.08f},
                    {Face + 0.145f, -0.08f, 0.08f},
                    {Face + 0.145f, 0.08f, 0.08f},
                    {Face + 0.145f, 0.08f, -0.08f}},
                   Axis::Right, Paints::Steel.Shaded(0.8f)));
    // The upper leaf is the longer one: the leaves start 0.16 and 0.23 m above the axle and reach
    // 0.3 and 0.5 m to each side. The lower one rests on top of the box.
    for (int leaf = 0; leaf < 2; ++leaf) {
        const float low = 0.16f + 0.07f * static_cast<float>(leaf);
        const float half = 0.3f + 0.2f * static_cast<float>(leaf);
        wheel.Add(Block({Face + 0.02f, low, -half}, {Face + 0.12f, low + 0.06f, half}, Paints::Iron.Shaded(1.2f)));
    }
    // The hangers rise to 0.54 m. Wagon sets the wheel's middle at 0.58 m, so they end at 1.12 m,
    // just inside the body, whose underside is at 1.1 m.
    return wheel.Add(
        Bar({Face + 0.07f, 0.3f, 0.48f}, {Face + 0.07f, 0.54f, 0.48f}, 0.06f, Paints::Iron).Mirror(Along::Z));
}

/// The fenders over both wheels of an axle.
Shape Fender(const WheelPlace& wheel) {
    // The plates are flat, so between corners 40 degrees apart they come as near as 0.92 * cos 20
    // = 0.86 m to the tractor's rear axle. The cleats reach out to 0.832 m, and a gap of less than
    // about 0.07 m would let them cut through.
    constexpr float Gap = 0.1f;  // m
    constexpr float Lip = 0.07f;
    constexpr std::array Angles{12.0f, 52.0f, 92.0f, 132.0f, 168.0f};
    const float inner = wheel.center.x - wheel.width / 2 - 0.02f;
    const float outer = wheel.center.x + wheel.width / 2 + 0.05f;
    const auto at = [&](float angle, float beside, float inward) {
        return AroundWheel(wheel, angle, wheel.radius + Gap - inward, beside);
    };
    Shape fender;
    for (std::size_t piece = 0; piece + 1 < Angles.size(); ++piece) {
        const float from = Angles[piece];
        const float to = Angles[piece + 1];
        const Vec3 out = at((from + to) / 2, wheel.center.x, 0) - wheel.center;
        Shape plate =
            Panel({at(from, inner, 0), at(from, outer, 0), at(to, outer, 0), at(to, inner, 0)}, out, Paints::Ochre);
        // Behind the wheel the fender's inner side shows too.
        fender.Add(from > 90 ? plate.TwoSided() : plate)
            .Add(Panel({at(from, outer, 0), at(from, outer, Lip), at(to, outer, Lip), at(to, outer, 0)}, Axis::Right,
                       Paints::Ochre.Shaded(0.85f)));
    }
    return fender.Mirror();
}

/// Adds both wheels of an axle, with dished rims.
void AddFarmWheel(Prop& vehicle, const WheelPlace& wheel) {
    const int sides = wheel.radius > 0.6f ? 12 : 10;
    const float face = wheel.center.x + wheel.width / 2;
    // The discs are flat, and the darker second one makes the rim look hollow. Each smaller disc
    // lies 6 mm farther out, as surfaces in one plane would flicker.
    const auto disc = [&](float share, int corners, float lift, Color color) {
        const Vec3 middle(face + lift, wheel.center.y, wheel.center.z);
        const Outline outline = EllipseOutline(Vec2(share * wheel.radius), corners);
        return Vehicles::Facing(Polygon(Section(outline, Along::X, middle)), Axis::Right).Paint(color);
    };
    const Vec3 half(wheel.width / 2, 0, 0);
    vehicle.Middle(
        Rod(wheel.center - half, wheel.center + half, wheel.radius, sides).Smooth(40).Paint(Paints::Soot).Mirror());
    vehicle.Near(disc(0.62f, sides, 0.008f, Paints::Yellow)
                     .Add(disc(0.5f, sides, 0.014f, Paints::Yellow.Shaded(0.6f)))
                     .Add(disc(0.17f, 7, 0.02f, Paints::Yellow.Shaded(0.9f)))
                     .Mirror());
    // One box spans both wheels. It stops at 0.8 of the radius to the front and back and at 1.7 of
    // it in height, since the corners of a full-sized box would stick out beyond the round tyre.
    // For the rear wheels it runs from z = -1.356 to -0.044 and up to 1.394 m.
    vehicle.Collide(wheel.center * Vec3(-1, 0, 1) - Vec3(0, 0, 0.8f * wheel.radius),
                    wheel.center * Vec3(1, 0, 1) + Vec3(0, 1.7f * wheel.radius, 0.8f * wheel.radius), Surface::Metal);
}

/// The slanting ribs of a tractor's tyres.
Shape Cleats(const WheelPlace& wheel) {
    constexpr int Pairs = 10;
    constexpr float Breadth = 11;  // degrees
    constexpr float Slant = 13;
    const auto at = [&](float angle, float side) {
        return AroundWheel(wheel, angle, wheel.radius + 0.012f, wheel.center.x + side * wheel.width / 2);
    };
    Shape cleats;
    for (int pair = 0; pair < Pairs; ++pair) {
        for (const float side : {-1.0f, 1.0f}) {
            // The outer row is shifted by half a step of 36 degrees, so that the ribs of the two
            // rows alternate: pair 3 starts at 108 degrees in the inner row and at 126 in the
            // outer.
            const float angle = (static_cast<float>(pair) + (side > 0 ? 0.5f : 0)) * 360 / Pairs;
            const Vec3 out = at(angle, 0) - wheel.center;
            cleats.Add(Panel(
                {at(angle, 0), at(angle + Slant, side), at(angle + Slant + Breadth, side), at(angle + Breadth, 0)}, out,
                Paints::Iron.Shaded(1.25f)));
        }
    }
    return cleats.Mirror();
}

}  // namespace

Prop Tractor() {
    constexpr WheelPlace Rear{{0.85f, 0.82f, -0.7f}, 0.82f, 0.45f};
    constexpr WheelPlace Front{{0.68f, 0.45f, 1.4f}, 0.45f, 0.26f};
    Prop tractor;
    tractor.Add(TractorCab()).Add(TractorBonnet()).Middle(Fender(Rear));
    for (const WheelPlace& place : {Rear, Front}) {
        AddFarmWheel(tractor, place);
    }
    tractor.Middle(Bar({-0.56f, 0.45f, 1.4f}, {0.56f, 0.45f, 1.4f}, 0.12f, Paints::Iron));
    tractor.Detail(Cleats(Rear));
    for (Shape& shape : tractor.shapes) {
        shape.PaintCorners(Weathered);
    }
    return tractor;
}

Prop Forklift() {
    Prop lift;
    const Outline side{{-1.2f, 0.2f}, {0.9f, 0.2f}, {0.9f, 1}, {0.1f, 0.85f}, {-0.3f, 1.25f}, {-1.2f, 1.2f}};
    lift.Middle(Extrude(side, Along::X, 1.15f, 0.06f).Paint(Paints::Yellow))
        .Collide(Extrude(side, Along::X, 1.15f), Surface::Metal);
    // The colours stay empty, because Paint covers the whole frame once it is complete and
    // mirrored. The roof starts at x = 0 and gets its other half from the mirroring.
    Shape frame = Bar({0.5f, 1, 0.7f}, {0.5f, 2.15f, 0.45f}, 0.07f, {})
                      .Add(Bar({0.5f, 1.2f, -0.75f}, {0.5f, 2.15f, -0.7f}, 0.07f, {}));
    frame.Add(Bar({0.35f, 0.1f, 1}, {0.35f, 2.6f, 1}, 0.12f, {}))
        .Add(Block({0.25f, 0.08f, 1}, {0.38f, 0.13f, 2.1f}, {}))
        .Add(Block({0, 2.13f, -0.8f}, {0.56f, 2.2f, 0.55f}, {}));
    return lift.Middle(frame.Mirror().Paint(Paints::Iron))
        .Add(Axle(0.55f, 0.53f, 0.33f, 0.24f, Paints::Steel))
        .Add(Axle(-0.8f, 0.53f, 0.28f, 0.22f, Paints::Steel));
}

Prop Wagon(Color paint) {
    Prop wagon;
    const Shape body =
        Extrude(Symmetric({{1.45f, 1.1f}, {1.45f, 3.5f}, {0.7f, 3.95f}}), Along::Z, 11)
            .PaintFaces([&](const Shape::Spot& spot) { return spot.normal.y > 0.5f ? Paints::Steel : paint; });
    wagon.Far(body)
        .Collide(body, Surface::Metal)
        .Slab(Range::Middle, {-0.7f, 0.25f, -5.2f}, {0.7f, 1.1f, 5.2f}, Paints::Steel, Surface::Metal);
    wagon.Middle(
        Bar({1.46f, 1.1f, -5.4f}, {1.46f, 3.5f, -5.4f}, 0.11f, paint.Shaded(0.75f)).Repeat(9, {0, 0, 1.35f}).Mirror());
    wagon.Middle(Block({-1.55f, 1.2f, -1.2f}, {1.55f, 3.3f, 1.2f}, paint.Shaded(0.88f)));
    // The uprights are mirrored before the crossbar joins, since that already spans the whole end.
    // RepeatAround then turns a copy half round for the other end.
    Shape end = Bar({0.72f, 1.1f, 5.52f}, {0.72f, 3.9f, 5.52f}, 0.11f, paint.Shaded(0.75f)).Mirror();
    wagon.Middle(end.Add(Bar({-1.4f, 2.3f, 5.52f}, {1.4f, 2.3f, 5.52f}, 0.11f, paint.Shaded(0.75f))).RepeatAround(2));
    Shape ladder = Bar({-1.35f, 1.3f, 5.6f}, {-0.95f, 1.3f, 5.6f}, 0.035f, Paints::Steel).Repeat(7, {0, 0.33f, 0});
    ladder.Add(Bar({-1.35f, 1.1f, 5.6f}, {-1.35f, 3.4f, 5.6f}, 0.045f, Paints::Steel).Repeat(2, {0.4f, 0, 0}));
    wagon.Near(ladder.RepeatAround(2));
    // The half turn keeps the letters readable on the far side, where a mirror would reverse them.
    wagon.Near(Lettering("KD 40", 0.4f, Paints::Chalk).Move({3.4f, 2.8f, 1.53f}).Rotate({0, 90, 0}).RepeatAround(2));
    wagon.Near(Rod({0.9f, 1.05f, 5.4f}, {0.9f, 1.05f, 5.95f}, 0.16f, 6).Paint(Paints::Iron).Mirror().Mirror(Along::Z));
    for (const float z : {-4.2f, -3.0f, 3.0f, 4.2f}) {
        Prop axle = Axle(z, 0.78f, 0.48f, 0.14f, Paints::Rust);
        // Removes all but the outer faces of the hubs.
        axle.At(Range::Near).RemoveFaces([](const Shape::Spot& spot) {
            // The outer face of a hub gives 1 * 0.875 and stays. The inner face gives -1 * 0.685
            // and the round side 0, so both go. On the left both signs flip, which leaves the
            // products the same.
            return spot.normal.x * spot.position.x < 0.7f;
        });
        // The axle's wheels have their middle at 0.48 m, and 0.1 m more brings them to the 0.58 m
        // of the detailed wheels. The two heights must change together, or the plain wheels would
        // show beside the detailed ones.
        wagon.Add(axle, {0, 0.1f, 0});
        wagon.Detail(RailWheel().Move({0.78f, 0.58f, z}).Mirror());
    }
    wagon.Detail(Rod({0.9f, 1.05f, 5.93f}, {0.9f, 1.05f, 5.99f}, 0.24f, 8)
                     .Paint(Paints::Steel.Shaded(0.8f))
                     .Mirror()
                     .Mirror(Along::Z));
    return wagon;
}

}  // namespace Content::Maps
