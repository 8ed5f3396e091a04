#include "content/maps/kit/vehicles.h"

#include "content/maps/kit/industry.h"
#include "content/maps/kit/lettering.h"
#include "content/maps/kit/military.h"
#include "content/maps/kit/structure.h"
#include "engine/mesh/noise.h"
#include "engine/mesh/primitives.h"

namespace Content::Maps {
namespace {

/// A pair of wheels, `track` m to each side.
Prop Axle(float z, float track, float radius, float width, Color hub) {
    const auto placed = [&](Shape shape) { return shape.Rotate({0, 0, 90}).Move({track, radius, z}).Mirror(); };
    return Prop()
        .Middle(placed(Cylinder(radius, width, 10).Paint(Paints::Soot)))
        .Near(placed(Cylinder(radius * 0.52f, width + 0.05f, 7).Paint(hub)));
}

/// A body from its side view, (z, y).
void AddBody(Prop& vehicle, const Outline& side, float width, Color paint, Range range = Range::Middle) {
    const Shape body = Extrude(side, Along::X, width, 0.06f).Paint(paint);
    vehicle.Show(range, body).Collide(Extrude(side, Along::X, width), Surface::Metal);
}

/// A windscreen from its foot to its top, both (z, y), and the side windows back to `rear`.
Shape Glazing(Vec2 foot, Vec2 top, float rear, float width) {
    const float side = width / 2 + 0.012f;
    const float inset = width / 2 - 0.14f;
    Shape glass = Panel({{0.03f, foot.y, foot.x + 0.02f},
                         {inset, foot.y, foot.x + 0.02f},
                         {inset, top.y, top.x + 0.02f},
                         {0.03f, top.y, top.x + 0.02f}},
                        Axis::Forward, Paints::Glass);
    glass.Add(
        Panel({{side, foot.y, foot.x - 0.16f}, {side, top.y, top.x - 0.14f}, {side, top.y, rear}, {side, foot.y, rear}},
              Axis::Right, Paints::Glass));
    return glass.Mirror();
}

/// Bumper, grille and headlamps on a nose at `z`.
Shape Face(float z, float width, float bumperHeight) {
    const float half = width / 2;
    const float lamps = bumperHeight + 0.2f;
    Shape face =
        Block({0, bumperHeight - 0.1f, z - 0.1f}, {half + 0.05f, bumperHeight + 0.08f, z + 0.14f}, Paints::Iron);
    face.Add(Plate({half - 0.34f, lamps}, {half - 0.1f, lamps + 0.16f}, z + 0.015f, Paints::Chalk));
    return face.Add(Plate({0, lamps}, {half - 0.42f, lamps + 0.05f}, z + 0.015f, Paints::Soot).Repeat(3, {0, 0.08f, 0}))
        .Mirror();
}

}  // namespace

Prop Truck(Color paint, Load load) {
    Prop truck;
    AddBody(truck, {{1, 0.85f}, {3.5f, 0.85f}, {3.5f, 1.6f}, {2.55f, 1.8f}, {2.3f, 2.65f}, {1, 2.65f}}, 2.2f, paint,
            Range::Far);
    truck.Middle(Glazing({2.52f, 1.9f}, {2.34f, 2.52f}, 1.3f, 2.2f)).Near(Face(3.5f, 2.2f, 0.9f));
    truck.Slab(Range::Middle, {-0.8f, 0.3f, -3.3f}, {0.8f, 1.15f, 3}, Paints::Soot, Surface::Metal);
    truck.Slab(Range::Far, {-1.2f, 1.15f, -3.5f}, {1.2f, load == Load::Tank ? 1.3f : 1.75f, 0.85f}, paint.Shaded(0.9f),
               Surface::Metal);
    truck.Near(Sweep(RectangleOutline({0.5f, 0.05f}),
                     {{1.1f, 0.7f, 1.7f}, {1.1f, 1.25f, 2}, {1.1f, 1.25f, 2.9f}, {1.1f, 0.95f, 3.25f}})
                   .Flat()
                   .Paint(paint.Shaded(0.8f))
                   .Mirror());
    for (const float z : {2.45f, -1.3f, -2.55f}) {
        truck.Add(Axle(z, 1.05f, 0.56f, 0.42f, paint));
    }
    truck.Near(Block({0.85f, 0.95f, -3.53f}, {1.15f, 1.1f, -3.45f}, Paints::Red)
                   .Add(Block({0, 0.72f, -3.55f}, {1.15f, 0.84f, -3.3f}, Paints::Steel))
                   .Add(Block({1.1f, 2, 2.3f}, {1.38f, 2.35f, 2.35f}, Paints::Iron))
                   .Add(Rod({0.95f, 0.8f, -0.4f}, {0.95f, 0.8f, 0.7f}, 0.27f, 6).Paint(paint.Shaded(0.8f)))
                   .Mirror());
    if (load == Load::Crates) {
        return truck.Add(CrateStack(), {0, 1.3f, -1.4f}, 90);
    }
    const Outline hood = Symmetric({{1.2f, 1.75f}, {1.18f, 2.75f}, {0.7f, 3.15f}});
    const Shape cargo =
        load == Load::Tank ? Cylinder(1, 4.2f, 10, 0.25f)
                                 .Rotate({90, 0, 0})
                                 .Scale({1.15f, 0.9f, 1})
                                 .Move({0, 2.15f, -1.35f})
                                 .Paint(Paints::Concrete)
                           : Extrude(hood, Along::Z, 4.3f).Move({0, 0, -1.33f}).Paint(Lerp(paint, Paints::Khaki, 0.4f));
    if (load == Load::Canvas) {
        truck.Near(Extrude(Inset(hood, -0.025f), Along::Z, 0.07f)
                       .Move({0, 0, -2.9f})
                       .Repeat(4, {0, 0, 1.05f})
                       .Paint(paint.Shaded(0.8f)));
    }
    return truck.Far(cargo).Collide(cargo, Surface::Metal);
}

Prop Pickup(Color paint) {
    Prop car;
    AddBody(car, {{-2.4f, 0.55f}, {-2, 0.42f}, {2.3f, 0.42f}, {2.3f, 0.98f}, {1.1f, 1.12f}, {-2.4f, 1.12f}}, 1.8f,
            paint);
    const Path arch{
        {0.9f, 0.42f, -0.56f}, {0.9f, 0.8f, -0.42f}, {0.9f, 0.94f, 0}, {0.9f, 0.8f, 0.42f}, {0.9f, 0.42f, 0.56f}};
    Shape trim = Sweep(RectangleOutline({0.07f, 0.16f}), arch, Axis::Right, Ends::Open).Flat().Paint(Paints::Iron);
    trim.Add(Panel(arch, Axis::Right, Paints::Soot).Move({0.01f, 0, 0})).Move({0, 0, 1.45f}).Mirror(Along::Z);
    trim.Add(Block({0.85f, 0.34f, -0.85f}, {1, 0.41f, 0.85f}, Paints::Iron))
        .Add(Block({0.84f, 1.2f, 0.88f}, {1.08f, 1.36f, 0.94f}, Paints::Iron))
        .Add(Block({0, 0.46f, -2.52f}, {0.9f, 0.6f, -2.3f}, Paints::Iron))
        .Add(Bar({0.72f, 1.1f, -1.5f}, {0.68f, 1.8f, -0.75f}, 0.06f, Paints::Iron))
        .Add(Bar({0, 1.8f, -0.75f}, {0.7f, 1.8f, -0.75f}, 0.06f, Paints::Iron));
    const Shape seam = Plate({-0.9f, 0.5f}, {-0.88f, 1.06f}, 0.905f, paint.Shaded(0.55f));
    trim.Add(Shape(seam)
                 .Repeat(2, {1.35f, 0, 0})
                 .Add(Plate({0.15f, 0.93f}, {0.35f, 0.98f}, 0.91f, Paints::Iron))
                 .Rotate({0, 90, 0}));
    car.Near(trim.Mirror());
    AddBody(car, {{-0.6f, 1.05f}, {1.15f, 1.05f}, {0.65f, 1.78f}, {-0.5f, 1.78f}}, 1.68f, paint);
    car.Middle(Glazing({1.06f, 1.19f}, {0.72f, 1.68f}, -0.35f, 1.68f)).Near(Face(2.3f, 1.8f, 0.48f));
    car.Near(Block({-0.76f, 1, -2.26f}, {0.76f, 1.13f, -0.72f}, paint.Shaded(0.45f)));
    car.Near(Block({0.62f, 0.8f, -2.42f}, {0.82f, 1, -2.38f}, Paints::Red).Mirror())
        .Near(Block({-0.6f, 1.25f, -0.6f}, {0.6f, 1.65f, -0.5f}, Paints::Glass));
    return car.Add(Axle(1.45f, 0.84f, 0.42f, 0.3f, Paints::Steel)).Add(Axle(-1.45f, 0.84f, 0.42f, 0.3f, Paints::Steel));
}

Prop Tractor() {
    Prop tractor;
    AddBody(tractor, {{-1.2f, 0.5f}, {1.9f, 0.6f}, {1.9f, 1.4f}, {0.1f, 1.55f}, {-1.2f, 1.3f}}, 0.9f, Paints::Red);
    AddBody(tractor, {{-1.2f, 1.2f}, {0.25f, 1.2f}, {0.05f, 2.55f}, {-1.1f, 2.55f}}, 1.25f, Paints::Red.Shaded(0.9f));
    tractor.Middle(Glazing({0.19f, 1.65f}, {0.07f, 2.4f}, -0.95f, 1.25f)).Near(Face(1.9f, 0.9f, 0.75f));
    tractor.Middle(Block({-0.5f, 1.65f, -1.19f}, {0.5f, 2.4f, -1.1f}, Paints::Glass))
        .Middle(Block({-0.72f, 2.53f, -1.25f}, {0.72f, 2.63f, 0.25f}, Paints::Chalk))
        .Near(Block({0.6f, 1.66f, -1.35f}, {1.1f, 1.72f, -0.1f}, Paints::Red).Mirror());
    tractor.Middle(Bar({0.25f, 1.4f, 1.1f}, {0.25f, 2.5f, 1.1f}, 0.07f, Paints::Iron));
    return tractor.Add(Axle(-0.7f, 0.85f, 0.82f, 0.45f, Paints::Yellow))
        .Add(Axle(1.4f, 0.68f, 0.45f, 0.26f, Paints::Yellow));
}

Prop Forklift() {
    Prop lift;
    AddBody(lift, {{-1.2f, 0.2f}, {0.9f, 0.2f}, {0.9f, 1}, {0.1f, 0.85f}, {-0.3f, 1.25f}, {-1.2f, 1.2f}}, 1.15f,
            Paints::Yellow);
    Shape frame = Bar({0.5f, 1, 0.7f}, {0.5f, 2.15f, 0.45f}, 0.07f, {})
                      .Add(Bar({0.5f, 1.2f, -0.75f}, {0.5f, 2.15f, -0.7f}, 0.07f, {}));
    frame.Add(Bar({0.35f, 0.1f, 1}, {0.35f, 2.6f, 1}, 0.12f, {}))
        .Add(Block({0.25f, 0.08f, 1}, {0.38f, 0.13f, 2.1f}, {}))
        .Add(Block({0, 2.13f, -0.8f}, {0.56f, 2.2f, 0.55f}, {}));
    return lift.Middle(frame.Mirror().Paint(Paints::Iron))
        .Add(Axle(0.55f, 0.53f, 0.33f, 0.24f, Paints::Steel))
        .Add(Axle(-0.8f, 0.53f, 0.28f, 0.22f, Paints::Steel));
}

Prop Tank(Color paint) {
    Prop tank;
    AddBody(tank, {{-3.2f, 0.9f}, {3.3f, 0.9f}, {2.1f, 1.55f}, {-3.1f, 1.6f}}, 3.3f, paint, Range::Far);
    const Outline track{{-2.4f, 0}, {2.3f, 0}, {3.15f, 0.6f}, {3, 0.92f}, {-3, 0.92f}, {-3.1f, 0.55f}};
    tank.Middle(Extrude(track, Along::X, 0.6f).Paint(Paints::Soot).Move({1.3f, 0, 0}).Mirror())
        .Collide({-1.6f, 0, -2.8f}, {1.6f, 1, 2.8f}, Surface::Metal);
    tank.Near(Rod({1.4f, 0.44f, -2.1f}, {1.64f, 0.44f, -2.1f}, 0.37f, 8)
                  .Paint(paint.Shaded(0.8f))
                  .Repeat(6, {0, 0, 0.84f})
                  .Mirror());
    const Shape turret =
        Lathe({{1.3f, 1.5f}, {1.35f, 1.85f}, {0.85f, 2.4f}}, 8).Flat().Scale({1, 1, 1.15f}).Paint(paint);
    Shape gun = Cone({0, 1.95f, 1}, {0, 1.7f, 5.2f}, 0.14f, 0.08f, 7)
                    .Add(Cylinder(0.35f, 0.2f, 7).Move({0.35f, 2.48f, -0.3f}))
                    .Paint(paint.Shaded(0.9f));
    return tank.Far(Shape(turret).Rotate({0, 28, 0})).Middle(gun.Rotate({0, 28, 0})).Collide(turret, Surface::Metal);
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
    Shape end = Bar({0.72f, 1.1f, 5.52f}, {0.72f, 3.9f, 5.52f}, 0.11f, paint.Shaded(0.75f)).Mirror();
    wagon.Middle(end.Add(Bar({-1.4f, 2.3f, 5.52f}, {1.4f, 2.3f, 5.52f}, 0.11f, paint.Shaded(0.75f))).RepeatAround(2));
    Shape ladder = Bar({-1.35f, 1.3f, 5.6f}, {-0.95f, 1.3f, 5.6f}, 0.035f, Paints::Steel).Repeat(7, {0, 0.33f, 0});
    ladder.Add(Bar({-1.35f, 1.1f, 5.6f}, {-1.35f, 3.4f, 5.6f}, 0.045f, Paints::Steel).Repeat(2, {0.4f, 0, 0}));
    wagon.Near(ladder.RepeatAround(2));
    wagon.Near(Lettering("KD 40", 0.4f, Paints::Chalk).Move({3.4f, 2.8f, 1.53f}).Rotate({0, 90, 0}).RepeatAround(2));
    wagon.Near(Rod({0.9f, 1.05f, 5.4f}, {0.9f, 1.05f, 5.95f}, 0.16f, 6).Paint(Paints::Iron).Mirror().Mirror(Along::Z));
    for (const float z : {-4.2f, -3.0f, 3.0f, 4.2f}) {
        wagon.Add(Axle(z, 0.78f, 0.48f, 0.14f, Paints::Rust), {0, 0.1f, 0});
    }
    return wagon;
}

Prop Boat(float length, Color paint) {
    const float beam = length * 0.16f;
    const float depth = 0.3f + length * 0.13f;
    const auto rib = [&](float along, float width, float sheer) {
        const float top = depth * sheer;
        return Section(Symmetric({{0.02f, 0},
                                  {beam * width * 0.8f, depth * 0.35f},
                                  {beam * width * 0.97f, top * 0.82f},
                                  {beam * width, top},
                                  {beam * width * 0.88f, top},
                                  {beam * width * 0.8f, top * 0.75f}}),
                       Along::Z, {0, 0, along * length / 2});
    };
    const Shape hull = Loft({rib(-1, 0.75f, 1), rib(-0.3f, 1, 0.95f), rib(0.45f, 0.85f, 1.05f), rib(1, 0.04f, 1.3f)})
                           .Flat()
                           .PaintFaces([&](const Shape::Spot& spot) {
                               if (spot.normal.y > 0.6f || spot.normal.x * spot.position.x < 0) {
                                   return Paints::Plank;
                               }
                               return spot.position.y < depth * 0.3f
                                          ? Paints::Rust
                                          : (spot.position.y > depth * 0.86f ? Paints::Chalk : paint);
                           });
    Prop boat;
    boat.Far(hull).Collide(hull, Surface::Wood);
    if (length < 8) {
        return boat.Near(Block({-beam * 0.85f, depth * 0.8f, -length * 0.25f},
                               {beam * 0.85f, depth * 0.88f, -length * 0.19f}, Paints::Timber)
                             .Repeat(2, {0, 0, length * 0.33f}));
    }
    const Vec3 house{beam * 0.55f, depth + 2, length * 0.11f};
    Prop cabin;
    cabin.Slab(Range::Far, {-house.x, depth * 0.7f, -house.z}, house, Paints::Chalk, Surface::Wood);
    cabin.Far(Standing({2 * house.x + 0.4f, 0.12f, 2 * house.z + 0.5f}, paint).Move({0, house.y, 0}));
    cabin.Trim(FalseWindow({0, house.y - 0.6f, house.z}, {house.x * 1.5f, 0.6f}, Paints::Iron));
    cabin.Trim(
        FalseWindow({0, house.y - 0.6f, house.x}, {house.z * 1.4f, 0.6f}, Paints::Iron).Rotate({0, 90, 0}).Mirror());
    const Vec3 masthead{0, depth + length * 0.5f, length * 0.12f};
    boat.Far(Bar(masthead * Vec3(1, 0.1f, 1), masthead, 0.15f, Paints::Timber));
    boat.Middle(Bar(masthead, {0, depth * 1.3f, length / 2}, 0.04f, Paints::Iron))
        .Middle(Bar(masthead * Vec3(1, 0.45f, 1), {0, masthead.y * 0.8f, -length * 0.3f}, 0.1f, Paints::Timber));
    return boat.Add(cabin, {0, 0, -length * 0.2f});
}

Prop Stranded(const Prop& boat, float heel) {
    return Prop().Add(boat, Pose{{0, -0.25f, 0}, Euler(-3, 0, heel)});
}

Prop Coaster() {
    constexpr float Deck = 4.2f;
    const auto rib = [](float z, float half, float sheer) {
        return Section(
            Symmetric({{half * 0.7f, -2}, {half * 0.9f, 0.9f}, {half, Deck - 0.7f + sheer}, {half, Deck + sheer}}),
            Along::Z, {0, 0, z});
    };
    const Shape hull = Loft({rib(-23, 3.6f, 0), rib(-18, 5, 0), rib(12, 5, 0), rib(19, 3, 0.8f), rib(23, 0.1f, 1.5f)})
                           .Flat()
                           .PaintFaces([](const Shape::Spot& spot) {
                               if (spot.normal.y > 0.7f) {
                                   return Paints::Steel;
                               }
                               return spot.position.y < 0.5f
                                          ? Paints::Red
                                          : (spot.position.y > Deck - 0.7f ? Paints::Chalk : Color::Hex(0x39505E));
                           });
    Prop ship;
    ship.Far(hull).Collide(hull, Surface::Metal);
    ship.Slab(Range::Far, {-3.6f, Deck, -20}, {3.6f, Deck + 5, -12}, Paints::Chalk, Surface::Metal);
    ship.Slab(Range::Far, {-4.6f, Deck + 5, -16.5f}, {4.6f, Deck + 7.4f, -11.6f}, Paints::Chalk, Surface::Metal);
    ship.Far(Block({-4.66f, Deck + 6, -15}, {4.66f, Deck + 6.9f, -11.54f}, Paints::Glass));
    ship.Trim(FalseWindow({13.5f, Deck + 1.5f, 3.6f}, {0.6f, 0.6f}, Paints::Steel)
                  .Repeat(4, {1.6f, 0, 0})
                  .Repeat(2, {0, 2.2f, 0})
                  .Rotate({0, 90, 0})
                  .Mirror());
    ship.Far(Lathe({{1.2f, Deck + 5}, {1, Deck + 9.5f}}, 8)
                 .Paint(Paints::Yellow)
                 .Add(Lathe({{1.05f, Deck + 9.4f}, {1, Deck + 10.2f}}, 8).Paint(Paints::Soot))
                 .Move({0, 0, -18.2f}));
    ship.Far(Bar({0, Deck, 17}, {0, Deck + 10, 17}, 0.3f, Paints::Chalk))
        .Far(Bar({0, Deck + 7, -14}, {0, Deck + 12, -14}, 0.22f, Paints::Chalk));
    ship.Trim(Cable({0, Deck + 10, 17}, {0, Deck + 12, -14}, 1, 0.1f, Paints::Cable));
    constexpr std::array Cargo = {Paints::Red, Paints::Teal, Paints::Blue, Paints::Rust, Paints::Khaki};
    for (int index = 0; index < 8; ++index) {
        const int bay = index / 2 % 3;
        const Vec3 place{index % 2 ? 1.4f : -1.4f, Deck + (index < 6 ? 0 : ContainerSize.y),
                         6.5f * static_cast<float>(bay - 1)};
        ship.Add(Container(Cargo[index % Cargo.size()]), place, 90);
    }
    return ship;
}

Prop Wreck(Prop vehicle) {
    for (Shape& shape : vehicle.shapes) {
        shape.Subdivide(1.6f).PaintCorners([](const Shape::Spot& spot) {
            const Color burnt =
                Lerp(Color::Hex(0x55524B), Color::Hex(0x8A6036), 0.45f + 1.6f * Noise(spot.position * 0.8f));
            return spot.color.r < 0.23f ? Paints::Soot : Lerp(spot.color, burnt, 0.88f);
        });
    }
    return Prop().Add(vehicle, Pose{{0, -0.2f, 0}, Euler(2, 0, 4)});
}

Prop Burning(Prop vehicle) {
    return Wreck(std::move(vehicle)).Emit(Source::Kind::Blaze, {0, 1.7f, 1.6f});
}

}  // namespace Content::Maps
