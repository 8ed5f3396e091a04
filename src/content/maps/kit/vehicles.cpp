#include "content/maps/kit/vehicles.h"

#include "content/maps/kit/industry.h"
#include "content/maps/kit/lettering.h"
#include "content/maps/kit/military.h"
#include "content/maps/kit/structure.h"
#include "content/models/vehicles/families.h"
#include "content/models/vehicles/finish.h"
#include "content/models/vehicles/parts.h"
#include "engine/mesh/noise.h"
#include "engine/mesh/primitives.h"
#include "rules/catalogue.h"

namespace Content::Maps {
namespace {

/// A pair of wheels, `track` m to each side.
Prop Axle(float z, float track, float radius, float width, Color hub) {
    const auto placed = [&](Shape shape) { return shape.Rotate({0, 0, 90}).Move({track, radius, z}).Mirror(); };
    return Prop()
        .Middle(placed(Cylinder(radius, width, 10).Paint(Paints::Soot)))
        .Near(placed(Cylinder(radius * 0.52f, width + 0.05f, 7).Paint(hub)))
        .Collide({-track, 0, z - 0.8f * radius}, {track, 1.7f * radius, z + 0.8f * radius}, Surface::Metal);
}

/// A body from its side view, (z, y).
void AddBody(Prop& vehicle, const Outline& side, float width, Color paint, Range range = Range::Middle) {
    const Shape body = Extrude(side, Along::X, width, 0.06f).Paint(paint);
    vehicle.Show(range, body).Collide(Extrude(side, Along::X, width), Surface::Metal);
}

/// Adds a wheel: a tyre, unless a track hides it, its hub for those who stand near by, and a round wheel over both for
/// those who stand before it.
void AddWheel(Prop& vehicle, const WheelPlace& place, Color hub, bool isOnTrack) {
    constexpr int Sides = 9;
    const Vec3 outward = place.center.x < 0 ? -Axis::Right : Axis::Right;
    const Vec3 half = outward * (place.width / 2);
    if (!isOnTrack) {
        const Shape tyre = Rod(place.center - half, place.center + half, place.radius, Sides).Paint(Paints::Soot);
        vehicle.Middle(tyre).Collide(tyre, Surface::Metal);
        vehicle.Detail(RoundWheel({.radius = place.radius, .width = place.width, .hub = hub})
                           .Scale({outward.x, 1, 1})
                           .Move(place.center));
    }
    const Outline disc = EllipseOutline(Vec2(place.radius * (isOnTrack ? 0.8f : 0.56f)), Sides);
    const Shape face = Polygon(Section(disc, Along::X, place.center + half + outward * 0.012f));
    vehicle.Near(Vehicles::Facing(face, outward).Paint(hub));
}

/// One of the catalogue's land vehicles, without what `isUnwanted` picks.
Prop Parked(int id, Color paint, int bodyTriangles,
            const std::function<bool(const Shape::Spot&)>& isUnwanted = nullptr) {
    const auto& vehicle = Kestrum::Morvask2::Item::ItemManagement::Get().landVehicles.at(id);
    Vehicles::Blueprint blueprint = Vehicles::Draw(vehicle);
    if (isUnwanted) {
        blueprint.bones[Vehicles::HullBone].shape.RemoveFaces(isUnwanted);
        if (blueprint.panes.RemoveFaces(isUnwanted).faces.empty()) {
            blueprint.panes = {};  // with its corners, or there would be walls behind them
        }
    }
    Prop parked;
    const Vehicles::ParkedBody form = Vehicles::ParkedForm(blueprint, paint, bodyTriangles);
    parked.Middle(form.body).Near(form.marks);
    for (const Vehicles::Track& track : blueprint.tracks) {
        parked.Middle(Shape(track.distant).Paint(Paints::Soot)).Collide(track.distant, Surface::Metal);
    }
    for (const WheelPlace& place : blueprint.places.wheels) {
        AddWheel(parked, place, paint.Shaded(0.7f), !blueprint.tracks.empty());
    }
    for (const std::vector<SolidPlace>& solids : {blueprint.places.hull, blueprint.places.doors}) {
        for (const SolidPlace& solid : solids) {
            parked.solids.push_back({{solid.shape, solid.center}, Surface::Metal});
        }
    }
    return parked;
}

/// A truck's cab below its windows, and the beam with its tail lamps. They are thin or cut out above the wheels, and
/// would not outlast what makes the rest of the truck cheap.
Shape TruckPlates(Color paint) {
    constexpr float Beside = 1.115f;  // m
    Path outline;
    for (const Vec2& corner : {Vec2(1, 0.86f), Vec2(1.2f, 0.86f), Vec2(1.42f, 1.17f), Vec2(2.26f, 1.17f),
                               Vec2(2.42f, 1), Vec2(2.42f, 1.78f), Vec2(1, 1.78f)}) {
        outline.emplace_back(Beside, corner.y, corner.x);
    }
    return Panel(outline, Axis::Right, paint)
        .Mirror()
        .Add(Panel({{-1.11f, 1.7f, 2.44f}, {1.11f, 1.7f, 2.44f}, {1.1f, 1.8f, 2.39f}, {-1.1f, 1.8f, 2.39f}},
                   Axis::Forward, paint.Shaded(0.8f)))
        .Add(Panel({{-1.12f, 0.98f, -3.94f}, {1.12f, 0.98f, -3.94f}, {1.12f, 1.15f, -3.94f}, {-1.12f, 1.15f, -3.94f}},
                   -Axis::Forward, Paints::Iron));
}

/// A truck's cab from its windows up, of a few flat plates: as thin walls around panes it would lose its pillars.
Shape TruckCab(Color paint) {
    constexpr float Belt = 1.775f;  // m
    constexpr float Eaves = 2.42f;
    constexpr float Lift = 0.008f;
    constexpr Vec2 Foot{1, 2.4f};  // z of the back and of the windscreen
    constexpr Vec2 Head{1.06f, 2.1f};
    const auto ring = [](float half, float y, Vec2 ends) {
        return Path{{-half, y, ends.x}, {-half, y, ends.y}, {half, y, ends.y}, {half, y, ends.x}};
    };
    Shape cab = Loft({ring(1.115f, Belt, Foot), ring(1.02f, Eaves, Head)}).Flat().Paint(paint);
    cab.Add(Loft({ring(1.07f, Eaves, {1, 2.2f}), ring(0.96f, Eaves + 0.12f, {1.08f, 2.06f})})
                .Flat()
                .Paint(paint.Shaded(0.94f)));
    cab.RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y < -0.9f && spot.position.y < Eaves - 0.1f; });
    // Panes lie on the walls: a point is its share of the way along a wall, and up it.
    const auto pane = [&](Vec3 low, Vec3 lowEnd, Vec3 high, Vec3 highEnd, Vec2 from, Vec2 to) {
        const auto at = [&](float along, float up) {
            return Lerp(Lerp(low, lowEnd, along), Lerp(high, highEnd, along), up);
        };
        const Vec3 outward = glm::normalize(glm::cross(lowEnd - low, high - low));
        const Vec3 away = outward * (glm::dot(outward, low - Vec3(0, low.y, 1.6f)) < 0 ? -Lift : Lift);
        cab.Add(
            Panel({at(from.x, from.y) + away, at(to.x, from.y) + away, at(to.x, to.y) + away, at(from.x, to.y) + away},
                  away, Paints::Glass.Shaded(0.8f)));
    };
    for (const float side : {-1.0f, 1.0f}) {
        const Vec3 low(1.115f * side, Belt, Foot.x);
        const Vec3 high(1.02f * side, Eaves, Head.x);
        const Vec3 lowEnd(low.x, Belt, Foot.y);
        const Vec3 highEnd(high.x, Eaves, Head.y);
        pane(low, lowEnd, high, highEnd, {0.09f, 0.14f}, {0.25f, 0.87f});
        pane(low, lowEnd, high, highEnd, {0.32f, 0.06f}, {0.94f, 0.89f});
        pane({0, Belt, Foot.y}, lowEnd, {0, Eaves, Head.y}, highEnd, {0.03f, 0.08f}, {0.9f, 0.9f});
    }
    pane({-1.115f, Belt, Foot.x}, {1.115f, Belt, Foot.x}, {-1.02f, Eaves, Head.x}, {1.02f, Eaves, Head.x},
         {0.35f, 0.25f}, {0.65f, 0.75f});
    return cab;
}

/// What sticks out of a truck. It is thin, and would be bent or gone if it were made cheaper with the rest.
Prop TruckFittings(Color paint) {
    constexpr float SpareRadius = 0.54f;
    constexpr float SpareWidth = 0.34f;
    constexpr Vec3 Spare{-0.5f, 1.72f, 0.7f};
    constexpr Vec3 Half{0, 0, SpareWidth / 2};
    Prop fittings;
    fittings.Middle(Rod(Spare - Half, Spare + Half, SpareRadius, 9).Paint(Paints::Soot))
        .Detail(RoundWheel({.radius = SpareRadius, .width = SpareWidth, .hub = paint.Shaded(0.7f), .nuts = 0})
                    .Rotate({0, 90, 0})
                    .Move(Spare));
    const Outline bumper{{-1.15f, 2.7f}, {-1.15f, 2.82f}, {-0.92f, 3}, {0.92f, 3}, {1.15f, 2.82f}, {1.15f, 2.7f}};
    fittings.Middle(Extrude(bumper, Along::Y, 0.27f).Move({0, 0.77f, 0}).Paint(Paints::Iron));
    // Steps, mirrors, and flaps behind the last wheels.
    fittings.Detail(
        Block({0.92f, 0.6f, 1.02f}, {1.14f, 0.65f, 1.28f}, Paints::Iron)
            .Add(Bar({1.1f, 1.95f, 2.26f}, {1.3f, 2.06f, 2.34f}, 0.025f, Paints::Iron))
            .Add(Block({1.24f, 1.88f, 2.33f}, {1.44f, 2.24f, 2.38f}, Paints::Iron))
            .Add(Panel({{1.26f, 1.9f, 2.324f}, {1.42f, 1.9f, 2.324f}, {1.42f, 2.22f, 2.324f}, {1.26f, 2.22f, 2.324f}},
                       -Axis::Forward, Paints::Steel))
            .Add(Panel({{0.73f, 0.42f, -3.63f}, {1.13f, 0.42f, -3.63f}, {1.13f, 1.16f, -3.63f}, {0.73f, 1.16f, -3.63f}},
                       -Axis::Forward, Paints::Soot)
                     .TwoSided())
            .Mirror());
    return fittings;
}

/// Whether `place` belongs to what TruckCab and TruckFittings draw, or to plates that nobody sees below the bed.
bool IsFitting(Vec3 place) {
    const float beside = std::abs(place.x);
    const bool isCab = place.y > 1.77f && place.z > 0.93f && place.z < 2.5f;
    const bool isSpare = std::abs(place.z - 0.7f) < 0.2f && glm::distance(Vec2(place), Vec2(-0.5f, 1.72f)) < 0.56f;
    const bool isBumper = place.z > 2.64f && place.y < 0.94f;
    const bool isStep = beside > 0.9f && place.y < 0.66f && place.z > 1 && place.z < 1.3f;
    const bool isGuard = beside > 0.7f && beside < 1.15f && place.y > 1.13f && place.y < 1.175f && place.z < -0.9f;
    return isCab || isSpare || isBumper || isStep || isGuard;
}

/// They would lose their arms, and hang in the air.
bool IsMirror(Vec3 place) {
    return std::abs(place.x) > 1.14f && place.y > 1.2f && place.z > 0.5f;
}

/// The links of a tank's tracks around its wheels, where one sees them from its end.
Shape TrackLinks(const Outline& loop, float tub) {
    Shape links;
    for (std::size_t corner = 0; corner < loop.size(); ++corner) {
        const Vec2 from = loop[corner];
        const Vec2 to = loop[(corner + 1) % loop.size()];
        const Vec2 out = Normalized((from + to) / 2.0f - Vec2(0, 0.55f)) * 0.03f;
        const float cleats = std::round(glm::distance(from, to) / 0.2f);
        for (float cleat = 0; cleat < cleats && cleats < 7; ++cleat) {
            const Vec2 low = Lerp(from, to, (cleat + 0.2f) / cleats) + out;
            const Vec2 high = Lerp(from, to, (cleat + 0.75f) / cleats) + out;
            links.Add(Panel({{tub + 0.05f, low.y, low.x},
                             {tub + 0.61f, low.y, low.x},
                             {tub + 0.61f, high.y, high.x},
                             {tub + 0.05f, high.y, high.x}},
                            {0, out.y, out.x}, Paints::Steel.Shaded(0.75f)));
        }
    }
    return links.Mirror();
}

/// Cast in one piece.
Prop TankTurret(Color paint, float gunDroop) {
    const Outline plan = Symmetric({{0.34f, 1.7f}, {0.85f, 1.2f}, {1.2f, 0.35f}, {1.12f, -0.8f}, {0.6f, -1.7f}});
    const auto ring = [&](float height, Vec2 scale) {
        return Section(Placed(plan, {}, scale), Along::Y, {0, height, 0});
    };
    Prop turret;
    turret.Middle(
        Loft({ring(0, Vec2(0.92f)), ring(0.36f, Vec2(1)), ring(0.8f, {0.78f, 0.8f}), ring(0.94f, {0.5f, 0.6f})})
            .Smooth(40)
            .Paint(paint.Shaded(1.04f)));
    const Vec3 mantlet{0, 0.46f, 1.45f};
    const Vec3 muzzle = mantlet + Euler(gunDroop, 0, 0) * Vec3(0, 0, 4.1f);
    turret.Middle(Cone(mantlet, muzzle, 0.12f, 0.085f, 7).Paint(paint.Shaded(0.9f)))
        .Middle(Box({0.62f, 0.44f, 0.5f}, 0.08f).Move(mantlet).Paint(paint.Shaded(0.85f)))
        .Near(Rod(Lerp(mantlet, muzzle, 0.72f), Lerp(mantlet, muzzle, 0.84f), 0.15f, 7).Paint(paint.Shaded(0.95f)))
        .Near(Rod(Lerp(mantlet, muzzle, 0.98f), Lerp(mantlet, muzzle, 1.01f), 0.06f, 6).Paint(Paints::Soot));
    turret.Near(Cylinder(0.34f, 0.14f, 8).Move({0.34f, 0.94f, -0.2f}).Paint(paint.Shaded(0.9f)))
        .Near(Cylinder(0.27f, 0.02f, 8).Move({0.34f, 1.02f, -0.2f}).Paint(Paints::Soot))
        .Near(Cylinder(0.28f, 0.05f, 8).Rotate({112, 0, 0}).Move({0.34f, 1.1f, -0.66f}).Paint(paint.Shaded(0.8f)))
        .Near(Cylinder(0.26f, 0.06f, 8).Move({-0.36f, 0.93f, -0.25f}).Paint(paint.Shaded(0.85f)));
    return turret;
}

/// The catalogue's oldest tank, of a few large plates: its own form, made as cheap, would keep none of them flat.
Prop DrawTank(Color paint, float turretYaw, float gunDroop) {
    constexpr int Veteran = 35;
    constexpr float Tub = 1.02f;  // m from the middle to the tracks
    constexpr float Deck = 1.54f;
    constexpr Vec3 Ring{0, Deck, 0.15f};
    const Vehicles::Blueprint blueprint =
        Vehicles::Draw(Kestrum::Morvask2::Item::ItemManagement::Get().landVehicles.at(Veteran));
    Prop tank;
    tank.Middle(Extrude({{-3.4f, 0.8f}, {-3.3f, Deck}, {1.5f, Deck}, {3.4f, 0.98f}, {2.95f, 0.46f}, {-2.95f, 0.46f}},
                        Along::X, 2 * Tub)
                    .Paint(paint)
                    .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y < -0.95f; }));
    const Shape fender =
        Extrude({{-3.42f, 1.12f}, {-3.3f, Deck - 0.05f}, {1.7f, Deck - 0.05f}, {3.35f, 1.16f}, {3.35f, 1.1f}}, Along::X,
                0.7f)
            .Move({Tub + 0.35f, 0, 0})
            .Paint(paint.Shaded(0.94f));
    tank.Middle(Shape(fender).Mirror());
    // Tracks as one block each, and their wheels and links for whoever stands beside them.
    const Outline loop{{-3.3f, 0.62f}, {-2.55f, 0.02f}, {2.45f, 0.02f}, {3.32f, 0.6f},
                       {3.2f, 0.98f},  {2.7f, 1.08f},   {-2.7f, 1.08f}, {-3.2f, 0.98f}};
    const Shape track = Extrude(loop, Along::X, 0.6f).Move({Tub + 0.33f, 0, 0}).Paint(Paints::Soot);
    tank.Middle(Shape(track).Mirror());
    const float face = Tub + 0.64f;
    const auto disc = [&](Vec2 center, float radius, float depth, int sides, Color color) {
        return Panel(Section(EllipseOutline(Vec2(radius), sides), Along::X, {face + depth, center.y, center.x}),
                     Axis::Right, color);
    };
    Shape wheels;
    for (int wheel = 0; wheel < 6; ++wheel) {
        const Vec2 center(2.2f - 0.88f * static_cast<float>(wheel), 0.42f);
        wheels.Add(disc(center, 0.38f, 0.01f, 9, paint.Shaded(0.62f))).Add(disc(center, 0.15f, 0.02f, 6, paint));
    }
    wheels.Add(disc({2.95f, 0.68f}, 0.28f, 0.01f, 8, paint.Shaded(0.7f)))
        .Add(disc({-2.9f, 0.68f}, 0.28f, 0.01f, 8, paint.Shaded(0.7f)));
    tank.Near(wheels.Mirror()).Detail(TrackLinks(loop, Tub));
    // Grilles, a hatch and tools on the deck.
    Shape deck = Mat({0.2f, -3.1f}, {0.95f, -3.0f}, Deck + 0.012f, Paints::Soot).Repeat(6, {0, 0, 0.18f}).Mirror();
    deck.Add(Block({-0.35f, Deck, 1.05f}, {0.35f, Deck + 0.06f, 1.5f}, paint.Shaded(0.85f)))
        .Add(Bar({1.5f, Deck, -2.4f}, {1.5f, Deck, 0.2f}, 0.08f, Paints::Timber))
        .Add(Block({-1.6f, Deck - 0.05f, -2.6f}, {-1.15f, Deck + 0.2f, -1.2f}, paint.Shaded(0.9f)));
    // The exhaust, tail lamps and a spare link at the back.
    deck.Add(Plate({-0.72f, 0.92f}, {0.72f, 0.97f}, 3.37f, Paints::Soot).Repeat(5, {0, 0.09f, 0}).Scale({1, 1, -1}))
        .Add(Block({0.84f, 1.16f, -3.46f}, {0.98f, 1.3f, -3.3f}, paint.Shaded(0.7f)).Mirror());
    tank.Near(deck);
    tank.Add(TankTurret(paint, gunDroop), Pose{Ring, Euler(0, turretYaw, 0)});
    for (const Vehicles::Track& each : blueprint.tracks) {
        tank.Collide(each.distant, Surface::Metal);
    }
    for (const SolidPlace& solid : blueprint.places.hull) {
        tank.solids.push_back({{solid.shape, solid.center}, Surface::Metal});
    }
    return tank;
}

/// Years in the fields: dust up to the axles, and rust in patches.
Color Weathered(const Shape::Spot& spot) {
    constexpr Color Earth = Color::Hex(0x85745A);
    const float dust = 0.5f * Clamp01(1 - spot.position.y / 1.2f);
    const float rust = 0.4f * Clamp01(0.1f + 1.6f * Noise(spot.position * 1.7f));
    const Color worn = spot.color.r > 2 * spot.color.b ? Lerp(spot.color, Paints::Rust.Shaded(0.8f), rust) : spot.color;
    return Lerp(worn, Earth, dust);
}

Prop TractorCab() {
    constexpr float Side = 0.637f;  // m from the middle to the panes
    const Color red = Paints::Red.Shaded(0.9f);
    const auto front = [](float y) { return 0.265f - 0.148f * (y - 1.2f); };
    const auto back = [](float y) { return -1.215f + 0.074f * (y - 1.2f); };
    const auto sidePane = [](const Outline& corners) {
        return Panel(Section(corners, Along::X, {Side, 0, 0}), Axis::Right, Paints::Glass);
    };
    Prop cab;
    const Shape body = Extrude({{-1.2f, 1.2f}, {0.25f, 1.2f}, {0.05f, 2.55f}, {-1.1f, 2.55f}}, Along::X, 1.25f);
    cab.Collide(body, Surface::Metal).Middle(Shape(body).Paint(red).RemoveFaces([](const Shape::Spot& spot) {
        return spot.normal.y > 0.99f;
    }));
    Shape glass = sidePane({{0.1f, 1.5f}, {-0.26f, 1.3f}, {-0.26f, 2.43f}, {0, 2.43f}});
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
    // The seat's back, as one makes it out behind the panes.
    const auto seat = [](const auto& plane, float foot, float lift) {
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

/// With the engine below it.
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
                    .Paint(Paints::Red))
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

/// A point `reach` m from the axle, `angle` degrees up from ahead and `beside` m from the middle of the vehicle.
Vec3 AroundWheel(const WheelPlace& wheel, float angle, float reach, float beside) {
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
    for (int leaf = 0; leaf < 2; ++leaf) {
        const float low = 0.16f + 0.07f * static_cast<float>(leaf);
        const float half = 0.3f + 0.2f * static_cast<float>(leaf);
        wheel.Add(Block({Face + 0.02f, low, -half}, {Face + 0.12f, low + 0.06f, half}, Paints::Iron.Shaded(1.2f)));
    }
    return wheel.Add(
        Bar({Face + 0.07f, 0.3f, 0.48f}, {Face + 0.07f, 0.54f, 0.48f}, 0.06f, Paints::Iron).Mirror(Along::Z));
}

/// Over a wheel and its twin.
Shape Fender(const WheelPlace& wheel) {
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
            Panel({at(from, inner, 0), at(from, outer, 0), at(to, outer, 0), at(to, inner, 0)}, out, Paints::Red);
        // Behind the wheel one sees it from within.
        fender.Add(from > 90 ? plate.TwoSided() : plate)
            .Add(Panel({at(from, outer, 0), at(from, outer, Lip), at(to, outer, Lip), at(to, outer, 0)}, Axis::Right,
                       Paints::Red.Shaded(0.85f)));
    }
    return fender.Mirror();
}

/// A wheel and its twin, with a dished rim.
void AddFarmWheel(Prop& vehicle, const WheelPlace& wheel) {
    const int sides = wheel.radius > 0.6f ? 12 : 10;
    const float face = wheel.center.x + wheel.width / 2;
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

Shape RoundWheel(const WheelLook& look) {
    constexpr int Sides = 14;
    constexpr float Around = 1.03f;  // so that its flat sides, too, lie outside the corners of the plain tyre
    constexpr float Bulge = 0.05f;   // m
    constexpr float Dish = 0.034f;
    const float radius = look.radius;
    const float half = look.width / 2;
    const float rim = look.rim * radius;
    const auto onItsSide = [](Shape turned) { return turned.Deform([](Vec3 at) { return Vec3(at.y, -at.x, at.z); }); };
    Shape wheel = onItsSide(Lathe({{Around * radius, -half - 0.005f},
                                   {Around * radius, half + 0.004f},
                                   {0.92f * radius, half + Bulge},
                                   {rim, half + Bulge - 0.006f},
                                   {0.88f * rim, half + Dish}},
                                  Sides));
    if (!look.hasBack) {
        wheel.RemoveFaces([](const Shape::Spot& spot) { return spot.normal.x < -0.9f; });
    }
    wheel.PaintFaces([&](const Shape::Spot& spot) {
        const float away = glm::length(Vec2(spot.position.y, spot.position.z));
        if (spot.position.x < -half || away > 0.99f * rim) {
            const float turn = std::atan2(spot.position.y, spot.position.z) / (2 * Pi) * Sides;
            const bool isRib = away > 0.94f * radius && static_cast<int>(std::floor(turn + 0.5f)) % 2 == 0;
            return look.tyre.Shaded(isRib ? 0.8f : 1.15f);
        }
        return look.hub.Shaded(spot.normal.x > 0.98f ? 0.75f : 1.15f);
    });
    if (look.nuts > 0) {
        wheel.Add(onItsSide(Lathe({{0.42f * rim, half + Dish - 0.01f}, {0.34f * rim, half + Bulge + 0.02f}}, 7))
                      .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.x < -0.9f; })
                      .Paint(look.hub));
        const Path nut = Section(RectangleOutline(Vec2(0.14f * rim)), Along::X, {half + Dish + 0.008f, 0.62f * rim, 0});
        wheel.Add(Vehicles::Facing(Polygon(nut), Axis::Right).Paint(Paints::Steel).RepeatAround(look.nuts, Along::X));
    }
    return wheel;
}

Prop Truck(Color paint, Load load) {
    constexpr int Hauler = 18;  // in the catalogue
    constexpr Vec3 BedCorner{-1.17f, 1.28f, -3.95f};
    constexpr Vec3 Boards{1.17f, 1.8f, 0.42f};
    const bool hasCanvas = load == Load::Canvas;
    const bool hasHoops = load == Load::Hoops;
    const auto isUnwanted = [&](const Shape::Spot& spot) {
        const Vec3 place = spot.position;
        const bool isBehindPlates =
            std::abs(place.x) < 1.11f && place.y > 0.9f && place.y < 1.74f && place.z > 1.06f && place.z < 2.3f;
        if (isBehindPlates || IsFitting(place) || IsMirror(place)) {
            return true;
        }
        const bool isAbove = place.y > Boards.y;
        return place.z < Boards.z + 0.03f && place.y > BedCorner.y + 0.04f && !(isAbove && hasCanvas);
    };
    Prop truck = Parked(Hauler, paint, hasCanvas ? 305 : 223, isUnwanted).Middle(TruckPlates(paint));
    truck.Middle(TruckCab(paint)).Add(TruckFittings(paint));
    truck.Collide({-1.05f, 1.75f, 1}, {1.05f, 2.45f, 2.2f}, Surface::Metal);
    if (hasCanvas || hasHoops) {
        truck.Middle(Block(BedCorner, Boards, paint.Shaded(0.92f)));
    }
    if (hasHoops) {
        const float top = Boards.y + 1.15f;
        for (const float z : {-3.85f, -2.45f, -1.05f, 0.35f}) {
            const Vec3 shoulder(1.1f, top - 0.3f, z);
            truck.Strut({1.1f, Boards.y, z}, shoulder, 0.06f, Paints::Rust)
                .Strut({-1.1f, Boards.y, z}, shoulder * Vec3(-1, 1, 1), 0.06f, Paints::Rust)
                .Strut(shoulder, {0, top, z}, 0.06f, Paints::Rust)
                .Strut(shoulder * Vec3(-1, 1, 1), {0, top, z}, 0.06f, Paints::Rust);
        }
    }
    if (hasCanvas || hasHoops) {
        return truck;
    }
    std::erase_if(truck.solids, [&](const Solid& solid) {
        return solid.placed.position.z < Boards.z && solid.placed.position.y > BedCorner.y;  // the boards
    });
    if (load == Load::Crates) {
        return truck.Add(CrateStack(), {0, BedCorner.y, -1.8f}, 90);
    }
    const Shape tank = Cylinder(1, 4, 10, 0.25f)
                           .Rotate({90, 0, 0})
                           .Scale({1.08f, 0.9f, 1})
                           .Move({0, BedCorner.y + 0.92f, -1.75f})
                           .Paint(Paints::Concrete);
    return truck.Far(tank).Collide(tank, Surface::Metal);
}

Prop Pickup(Color paint) {
    constexpr int Rancher = 22;
    const auto isUnwanted = [](const Shape::Spot& spot) {
        const bool isHoop = spot.position.y > 1.97f || spot.position.z < -2.6f;
        return isHoop || IsMirror(spot.position);
    };
    return Parked(Rancher, paint, 385, isUnwanted).Collide({-0.92f, 1.2f, -1.25f}, {0.92f, 1.9f, 0.5f}, Surface::Metal);
}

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
    return DrawTank(paint, 0, 0);
}

Prop TankWreck(Color paint) {
    constexpr float TurretYaw = 24;
    constexpr float GunDroop = 5;  // degrees below level
    return Wreck(DrawTank(paint, TurretYaw, GunDroop));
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
        Prop axle = Axle(z, 0.78f, 0.48f, 0.14f, Paints::Rust);
        axle.shapes[static_cast<int>(Range::Near)].RemoveFaces(
            [](const Shape::Spot& spot) { return spot.normal.x * spot.position.x < 0.7f; });  // all but the outer lids
        wagon.Add(axle, {0, 0.1f, 0});
        wagon.Detail(RailWheel().Move({0.78f, 0.58f, z}).Mirror());
    }
    wagon.Detail(Rod({0.9f, 1.05f, 5.93f}, {0.9f, 1.05f, 5.99f}, 0.24f, 8)
                     .Paint(Paints::Steel.Shaded(0.8f))
                     .Mirror()
                     .Mirror(Along::Z));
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
    const std::vector<Path> ribs{rib(-1, 0.75f, 1), rib(-0.3f, 1, 0.95f), rib(0.45f, 0.85f, 1.05f),
                                 rib(1, 0.04f, 1.3f)};
    const Shape hull = Loft(ribs).Flat().PaintFaces([&](const Shape::Spot& spot) {
        if (spot.normal.y > 0.6f || spot.normal.x * spot.position.x < 0) {
            return Paints::Plank;
        }
        return spot.position.y < depth * 0.3f ? Paints::Rust
                                              : (spot.position.y > depth * 0.86f ? Paints::Chalk : paint);
    });
    Prop boat;
    boat.Far(hull);
    // Piece by piece, as the deck rises towards the bow, and the rails by themselves, as one looks over them.
    const auto fill = [&](std::size_t piece, std::initializer_list<int> corners) {
        std::vector<Path> ends(2);
        for (const int corner : corners) {
            ends[0].push_back(ribs[piece][corner]);
            ends[1].push_back(ribs[piece + 1][corner]);
        }
        boat.Collide(Loft(ends), Surface::Wood);
    };
    for (std::size_t piece = 0; piece + 1 < ribs.size(); ++piece) {
        fill(piece, {0, 1, 5, 6, 10, 11});
        fill(piece, {1, 2, 3, 4, 5});
        fill(piece, {6, 7, 8, 9, 10});
    }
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
    boat.Show(Range::Wire, Wire(masthead, {0, depth * 1.3f, length / 2}, 0.03f, Paints::Iron))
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
    ship.Show(Range::Wire, Cable({0, Deck + 10, 17}, {0, Deck + 12, -14}, 1, 0.07f, Paints::Cable));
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
    constexpr int Coarse = 200;  // triangles, whose few corners would hold no patches of rust
    constexpr Color Char = Color::Hex(0x4E4842);
    constexpr Color Ash = Color::Hex(0x8D8880);
    constexpr Color Rust = Color::Hex(0x825C46);
    for (const Range range : {Range::Far, Range::Middle, Range::Trim, Range::Near, Range::Detail}) {
        Shape& shape = vehicle.shapes[static_cast<int>(range)];
        if (shape.TriangleCount() < Coarse && range < Range::Near) {
            shape.Subdivide(1.6f);
        }
        // Ash lies on top, and what the fire has bared rusts below.
        shape.PaintCorners([&](const Shape::Spot& spot) {
            if (spot.color.r < 0.23f) {
                return Paints::Soot;
            }
            const float patch = Clamp01(0.45f + 1.5f * Noise(spot.position * 0.9f));
            const float light = Lerp(0.72f, 1.15f, spot.color.g);
            return Lerp(Lerp(Char, Rust, patch), Ash, 0.55f * Clamp01(spot.normal.y) * (1 - 0.5f * patch))
                .Shaded(light);
        });
    }
    return Prop().Add(vehicle, Pose{{0, -0.2f, 0}, Euler(2, 0, 4)});
}

Prop Burning(Prop vehicle) {
    return Wreck(std::move(vehicle)).Emit(Source::Kind::Blaze, {0, 1.7f, 1.6f});
}

}  // namespace Content::Maps
