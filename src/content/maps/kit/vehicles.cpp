/*
 * Builds parked, wrecked and burning land vehicles as props with shapes for several viewing ranges
 * and solids for collision. Truck and Pickup start from a catalogue model: Parked drops the faces
 * that a predicate picks and passes the rest on with a triangle count, and PlainCab and other
 * hand-made plates then fill the gaps. So the limits in the predicates and the measures of the
 * plates depend on each other. The tank is drawn by hand and takes just its collision from the
 * catalogue. Wreck recolours and tilts a finished prop, so it has to run last, except for the fire
 * that Burning adds. Lengthwise outlines are given as (z, y), with +z toward the front.
 */
#include "content/maps/kit/vehicles.h"

#include "content/maps/kit/military.h"
#include "content/models/vehicles/families.h"
#include "content/models/vehicles/finish.h"
#include "content/models/vehicles/parts.h"
#include "engine/mesh/noise.h"
#include "engine/mesh/primitives.h"
#include "rules/catalogue.h"

namespace Content::Maps {
namespace {

/// Adds a wheel: a hub for near views and, unless a track hides them, a plain tyre and a detailed wheel for close-ups.
void AddWheel(Prop& vehicle, const WheelPlace& place, Color hub, bool isOnTrack) {
    constexpr int Sides = 9;
    // The sign of x tells the side of the vehicle. A wheel at exactly x = 0 counts as a right one.
    const Vec3 outward = place.center.x < 0 ? -Axis::Right : Axis::Right;
    const Vec3 half = outward * (place.width / 2);
    // Wheels in a track get no tyre and no collision here, because Parked adds the track's own
    // shape for both.
    if (!isOnTrack) {
        const Shape tyre = Rod(place.center - half, place.center + half, place.radius, Sides).Paint(Paints::Soot);
        vehicle.Middle(tyre).Collide(tyre, Surface::Metal);
        // RoundWheel looks along +x, so a left wheel is flipped by a scale of -1 in x before it is
        // moved into place.
        vehicle.Detail(RoundWheel({.radius = place.radius, .width = place.width, .hub = hub})
                           .Scale({outward.x, 1, 1})
                           .Move(place.center));
    }
    // The hub disc lies 12 mm outside the tyre's flat side, so that the two don't coincide. With a
    // radius of 0.5 m it reaches 0.28 m on a tyre, which leaves a dark ring around it, and 0.4 m
    // in a track.
    const Outline disc = EllipseOutline(Vec2(place.radius * (isOnTrack ? 0.8f : 0.56f)), Sides);
    const Shape face = Polygon(Section(disc, Along::X, place.center + half + outward * 0.012f));
    vehicle.Near(Vehicles::Facing(face, outward).Paint(hub));
}

/// One of the catalogue's land vehicles, without the faces that `isUnwanted` picks.
Prop Parked(int id, Color paint, int bodyTriangles,
            const std::function<bool(const Shape::Spot&)>& isUnwanted = nullptr) {
    const auto& vehicle = Kestrum::Morvask2::Item::ItemManagement::Get().landVehicles.at(id);
    Vehicles::Blueprint blueprint = Vehicles::Draw(vehicle);
    if (isUnwanted) {
        // Just the hull bone and the panes are filtered; faces on other bones stay. This has to
        // come before ParkedForm, which makes the body from what is left in the blueprint.
        blueprint.bones[Vehicles::HullBone].shape.RemoveFaces(isUnwanted);
        if (blueprint.panes.RemoveFaces(isUnwanted).faces.empty()) {
            blueprint.panes = {};  // also removes the points, or ParkedForm would still add walls inside the cabin
        }
    }
    Prop parked;
    const Vehicles::ParkedBody form = Vehicles::ParkedForm(blueprint, paint, bodyTriangles);
    parked.Middle(form.body).Near(form.marks);
    for (const Vehicles::Track& track : blueprint.tracks) {
        parked.Middle(Shape(track.distant).Paint(Paints::Soot)).Collide(track.distant, Surface::Metal);
    }
    for (const WheelPlace& place : blueprint.places.wheels) {
        // One track is enough for all the wheels to be treated as hidden by tracks, even on a
        // vehicle that also has free wheels.
        AddWheel(parked, place, paint.Shaded(0.7f), !blueprint.tracks.empty());
    }
    // The solids are taken over unfiltered, so faces removed by `isUnwanted` still collide. Truck
    // erases the ones it doesn't want afterwards, by their position.
    for (const std::vector<SolidPlace>& solids : {blueprint.places.hull, blueprint.places.doors}) {
        for (const SolidPlace& solid : solids) {
            parked.solids.push_back({{solid.shape, solid.center}, Surface::Metal});
        }
    }
    return parked;
}

/// A truck's cab below its windows, and the beam with its tail lamps. They are built separately, because they would be
/// lost when the rest of the truck is simplified.
Shape TruckPlates(Color paint) {
    constexpr float Beside = 1.115f;  // m
    Path outline;
    // The corners are (z, y). The lower edge rises from 0.86 m to 1.17 m between z = 1.42 and
    // 2.26, which leaves an arch open above the front wheel.
    for (const Vec2& corner : {Vec2(1, 0.86f), Vec2(1.2f, 0.86f), Vec2(1.42f, 1.17f), Vec2(2.26f, 1.17f),
                               Vec2(2.42f, 1), Vec2(2.42f, 1.78f), Vec2(1, 1.78f)}) {
        outline.emplace_back(Beside, corner.y, corner.x);
    }
    // Mirror comes before the two cross plates are added: it doubles the side plate, while the
    // cross plates already span both sides.
    return Panel(outline, Axis::Right, paint)
        .Mirror()
        .Add(Panel({{-1.11f, 1.7f, 2.44f}, {1.11f, 1.7f, 2.44f}, {1.1f, 1.8f, 2.39f}, {-1.1f, 1.8f, 2.39f}},
                   Axis::Forward, paint.Shaded(0.8f)))
        .Add(Panel({{-1.12f, 0.98f, -3.94f}, {1.12f, 0.98f, -3.94f}, {1.12f, 1.15f, -3.94f}, {-1.12f, 1.15f, -3.94f}},
                   -Axis::Forward, Paints::Iron));
}

/// A cab from its windows up, made of a few flat plates. The detailed cab would lose its thin pillars when simplified.
Shape PlainCab(const Vehicles::CabinStyle& cab, Color paint) {
    // Panes are raised this far off the wall, since they would otherwise lie in the same plane as
    // the paint and flicker.
    constexpr float Lift = 0.008f;  // m
    const float narrow = cab.halfWidth - cab.lean;
    const Vec2 foot(cab.back, cab.front);  // z of the back and of the windscreen
    // The walls lean inward toward the roof. For Truck, z runs from 1 to 2.4 at the belt and from
    // 1.06 to 2.1 at the roof, and the half width shrinks from 1.115 to 1.02.
    const Vec2 head(cab.back + cab.backRake, cab.front - cab.frontRake);
    // Both ends of a loft must list their corners in the same order, or the walls between them
    // would be twisted.
    const auto ring = [](float half, float y, Vec2 ends) {
        return Path{{-half, y, ends.x}, {-half, y, ends.y}, {half, y, ends.y}, {half, y, ends.x}};
    };
    Shape shape = Loft({ring(cab.halfWidth, cab.belt, foot), ring(narrow, cab.roof, head)}).Flat().Paint(paint);
    // The roof has no eaves, because their narrow shadow would break up.
    shape.Add(Loft({ring(narrow, cab.roof, head), ring(narrow - 0.06f, cab.roof + 0.12f, head + Vec2(0.02f, -0.04f))})
                  .Flat()
                  .Paint(paint.Shaded(0.94f)));
    // Removes the level faces inside the cab: the floor at the belt and those where the two lofts
    // meet. The top of the roof, 0.12 m above `cab.roof`, is over the limit of 0.05 m and stays,
    // and the sloping faces are too steep to match.
    shape.RemoveFaces(
        [&](const Shape::Spot& spot) { return std::abs(spot.normal.y) > 0.9f && spot.position.y < cab.roof + 0.05f; });
    const auto belt = [&](float side, float z) { return Vec3(side * cab.halfWidth, cab.belt, z); };
    const auto eaves = [&](float side, float z) { return Vec3(side * narrow, cab.roof, z); };
    // Adds panes to a wall, whose corners are listed along its foot and back along its head.
    const auto glaze = [&](const std::array<Vec3, 4>& wall, const std::vector<Rect>& panes, Vec3 outward) {
        // Turns fractions of the wall into a point, first along foot and head, then between the
        // two. On Truck's side wall, (0.09, 0.14) gives z = 1.126 at the foot and 1.154 at the
        // head, hence z = 1.13 and y = 1.775 + 0.14 * 0.645 = 1.865.
        const auto at = [&](float along, float up) {
            return Lerp(Lerp(wall[0], wall[1], along), Lerp(wall[3], wall[2], along), up) + outward * Lift;
        };
        for (const Rect& pane : panes) {
            shape.Add(Panel({at(pane.min.x, pane.min.y), at(pane.max.x, pane.min.y), at(pane.max.x, pane.max.y),
                             at(pane.min.x, pane.max.y)},
                            outward, Paints::Glass.Shaded(0.8f)));
        }
    };
    // Both side walls are listed from back to front, so one list of panes serves both and comes
    // out mirrored.
    for (const float side : {-1.0f, 1.0f}) {
        // The normal is at right angles to the leaning wall: going up, the wall moves inward by
        // `lean` over a height of `roof - belt`, so the two are swapped. The windscreen and the
        // rear window do the same with their rakes.
        glaze({belt(side, foot.x), belt(side, foot.y), eaves(side, head.y), eaves(side, head.x)}, cab.sides,
              Normalized({side * (cab.roof - cab.belt), cab.lean, 0}));
    }
    // The windscreen runs from +x to -x and the rear window from -x to +x, so a pane that is off
    // the middle would need its fractions counted from the matching side.
    glaze({belt(1, foot.y), belt(-1, foot.y), eaves(-1, head.y), eaves(1, head.y)}, cab.windscreen,
          Normalized({0, cab.frontRake, cab.roof - cab.belt}));
    glaze({belt(-1, foot.x), belt(1, foot.x), eaves(1, head.x), eaves(-1, head.x)}, cab.rear,
          Normalized({0, cab.backRake, cab.belt - cab.roof}));
    return shape;
}

/// The parts that stick out of a truck. They are thin, and would be bent or lost when the rest is simplified.
Prop TruckFittings(Color paint) {
    constexpr float SpareRadius = 0.54f;
    constexpr float SpareWidth = 0.34f;
    constexpr Vec3 Spare{-0.5f, 1.72f, 0.7f};
    constexpr Vec3 Half{0, 0, SpareWidth / 2};
    Prop fittings;
    // The spare's axis lies along z, unlike that of the road wheels. Its plain tyre is for the
    // middle range, and the detailed wheel, without nuts, covers it close by.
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

/// Whether `place` belongs to what PlainCab and TruckFittings draw, or to plates that nobody sees below the bed.
bool IsFitting(Vec3 place) {
    // These boxes are slightly larger than the parts in TruckFittings: the spare has a radius of
    // 0.54 m and is cut out to 0.56 m. If a part is moved there, its box has to follow, or the
    // catalogue's copy shows beside the new one.
    const float beside = std::abs(place.x);
    const bool isCab = place.y > 1.77f && place.z > 0.93f && place.z < 2.5f;
    const bool isSpare = std::abs(place.z - 0.7f) < 0.2f && glm::distance(Vec2(place), Vec2(-0.5f, 1.72f)) < 0.56f;
    const bool isBumper = place.z > 2.64f && place.y < 0.94f;
    const bool isStep = beside > 0.9f && place.y < 0.66f && place.z > 1 && place.z < 1.3f;
    const bool isGuard = beside > 0.7f && beside < 1.15f && place.y > 1.13f && place.y < 1.175f && place.z < -0.9f;
    return isCab || isSpare || isBumper || isStep || isGuard;
}

/// Whether `place` belongs to a mirror. Simplified mirrors would lose their arms and hang in the air.
bool IsMirror(Vec3 place) {
    // Used for both Truck and Pickup. TruckFittings draws new mirrors for the truck; the pickup is
    // left without.
    return std::abs(place.x) > 1.14f && place.y > 1.2f && place.z > 0.5f;
}

/// The links at both ends of a tank's track, where it bends around the wheels.
Shape TrackLinks(const Outline& loop, float tub) {
    Shape links;
    for (std::size_t corner = 0; corner < loop.size(); ++corner) {
        const Vec2& from = loop[corner];
        const Vec2& to = loop[(corner + 1) % loop.size()];
        // Pushes the links 3 cm away from a point inside the loop, at z = 0 and a height of 0.55
        // m, so that they stand clear of the track's block. The same direction serves as their
        // normal.
        const Vec2 out = Normalized((from + to) / 2.0f - Vec2(0, 0.55f)) * 0.03f;
        // One link for about every 0.2 m. The sloping edge at the front is 1.05 m long and gets 5
        // links. An edge under 0.1 m rounds to 0, and the loop below then never divides by it.
        const float cleats = std::round(glm::distance(from, to) / 0.2f);
        // The limit of 7 leaves out the long runs on the ground and at the top, which would take
        // 25 and 27 links.
        for (float cleat = 0; cleat < cleats && cleats < 7; ++cleat) {
            // A link fills its share of the edge from 0.2 to 0.75, and the rest stays dark as a
            // gap.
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
    // The turret's outline scaled for one height. It is widest 0.36 m up, and narrows to half its
    // width at the top.
    const auto ring = [&](float height, Vec2 scale) {
        return Section(Placed(plan, {}, scale), Along::Y, {0, height, 0});
    };
    Prop turret;
    turret.Middle(
        Loft({ring(0, Vec2(0.92f)), ring(0.36f, Vec2(1)), ring(0.8f, {0.78f, 0.8f}), ring(0.94f, {0.5f, 0.6f})})
            .Smooth(40)
            .Paint(paint.Shaded(1.04f)));
    const Vec3 mantlet{0, 0.46f, 1.45f};
    // A positive droop lowers the muzzle. At 5 degrees, the end of the 4.1 m barrel sinks by about
    // 0.36 m.
    const Vec3 muzzle = mantlet + Euler(gunDroop, 0, 0) * Vec3(0, 0, 4.1f);
    // The last rod is thinner than the barrel and reaches 1% of its length, about 4 cm, past the
    // end. It shows there as a dark bore.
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

/// The catalogue's oldest tank, made of a few large plates. If its detailed model were simplified as far, no plate
/// would stay flat.
Prop DrawTank(Color paint, float turretYaw, float gunDroop) {
    constexpr int Veteran = 35;
    constexpr float Tub = 1.02f;  // from the middle to the tracks (m)
    constexpr float Deck = 1.54f;
    constexpr Vec3 Ring{0, Deck, 0.15f};
    // Used for collision alone, at the end. The plates below are drawn by hand, so their measures
    // have to keep to those of this model. Turning the turret doesn't change the solids.
    const Vehicles::Blueprint blueprint =
        Vehicles::Draw(Kestrum::Morvask2::Item::ItemManagement::Get().landVehicles.at(Veteran));
    Prop tank;
    // The outline is (z, y). The filter takes off the level underside, while the sloping plates at
    // bow and stern stay, as their normals point down by no more than 0.8.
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
    // Each track is one block. Its wheels and links show only to those who stand beside them.
    const Outline loop{{-3.3f, 0.62f}, {-2.55f, 0.02f}, {2.45f, 0.02f}, {3.32f, 0.6f},
                       {3.2f, 0.98f},  {2.7f, 1.08f},   {-2.7f, 1.08f}, {-3.2f, 0.98f}};
    const Shape track = Extrude(loop, Along::X, 0.6f).Move({Tub + 0.33f, 0, 0}).Paint(Paints::Soot);
    tank.Middle(Shape(track).Mirror());
    // The track's block ends at Tub + 0.63, so the discs start 1 cm outside it, and `depth` sets
    // the small hubs in front of the large wheels.
    const float face = Tub + 0.64f;
    const auto disc = [&](Vec2 center, float radius, float depth, int sides, Color color) {
        return Panel(Section(EllipseOutline(Vec2(radius), sides), Along::X, {face + depth, center.y, center.x}),
                     Axis::Right, color);
    };
    Shape wheels;
    for (int wheel = 0; wheel < 6; ++wheel) {
        // Six road wheels from z = 2.2 to -2.2. At 0.88 m apart and 0.76 m across, they leave gaps
        // of 12 cm.
        const Vec2 center(2.2f - 0.88f * static_cast<float>(wheel), 0.42f);
        wheels.Add(disc(center, 0.38f, 0.01f, 9, paint.Shaded(0.62f))).Add(disc(center, 0.15f, 0.02f, 6, paint));
    }
    wheels.Add(disc({2.95f, 0.68f}, 0.28f, 0.01f, 8, paint.Shaded(0.7f)))
        .Add(disc({-2.9f, 0.68f}, 0.28f, 0.01f, 8, paint.Shaded(0.7f)));
    tank.Near(wheels.Mirror()).Detail(TrackLinks(loop, Tub));
    // Grilles, a hatch and tools on the deck.
    Shape deck = Mat({0.2f, -3.1f}, {0.95f, -3.0f}, Deck + 0.012f, Paints::Soot).Repeat(6, {0, 0, 0.18f}).Mirror();
    // Added after the grilles are mirrored, so the tools on the right and the box on the left
    // appear once.
    deck.Add(Block({-0.35f, Deck, 1.05f}, {0.35f, Deck + 0.06f, 1.5f}, paint.Shaded(0.85f)))
        .Add(Bar({1.5f, Deck, -2.4f}, {1.5f, Deck, 0.2f}, 0.08f, Paints::Timber))
        .Add(Block({-1.6f, Deck - 0.05f, -2.6f}, {-1.15f, Deck + 0.2f, -1.2f}, paint.Shaded(0.9f)));
    // The exhaust, tail lamps and a spare link at the back.
    deck.Add(Plate({-0.72f, 0.92f}, {0.72f, 0.97f}, 3.37f, Paints::Soot).Repeat(5, {0, 0.09f, 0}).Scale({1, 1, -1}))
        .Add(Block({0.84f, 1.16f, -3.46f}, {0.98f, 1.3f, -3.3f}, paint.Shaded(0.7f)).Mirror());
    tank.Near(deck);
    // The turret is built around its own origin, so the yaw turns it about the centre of the ring,
    // and the gun goes with it.
    tank.Add(TankTurret(paint, gunDroop), Pose{Ring, Euler(0, turretYaw, 0)});
    for (const Vehicles::Track& each : blueprint.tracks) {
        tank.Collide(each.distant, Surface::Metal);
    }
    for (const SolidPlace& solid : blueprint.places.hull) {
        tank.solids.push_back({{solid.shape, solid.center}, Surface::Metal});
    }
    return tank;
}

}  // namespace

// Turns a profile around an upright axis and lays it on its side, with the outer face toward +x.
// The tyre and hub are one shape, told apart by colour.
Shape RoundWheel(const WheelLook& look) {
    constexpr int Sides = 14;
    // Factor on the radius. The wheel covers a plain tyre, which would otherwise show in the middle of each side.
    constexpr float Around = 1.03f;
    constexpr float Bulge = 0.05f;  // m
    constexpr float Dish = 0.034f;
    const float radius = look.radius;
    const float half = look.width / 2;
    const float rim = look.rim * radius;
    const auto onItsSide = [](Shape turned) { return turned.Deform([](Vec3 at) { return Vec3(at.y, -at.x, at.z); }); };
    // The points are (radius, distance along the axle). With 14 sides, the middle of a side lies
    // at 1.03 * cos(12.9°) = 1.004 of the radius, still outside the plain tyre. The hub's face, at
    // half + 0.034, also clears AddWheel's disc at half + 0.012.
    Shape wheel = onItsSide(Lathe({{Around * radius, -half - 0.005f},
                                   {Around * radius, half + 0.004f},
                                   {0.92f * radius, half + Bulge},
                                   {rim, half + Bulge - 0.006f},
                                   {0.88f * rim, half + Dish}},
                                  Sides));
    if (!look.hasBack) {
        wheel.RemoveFaces([](const Shape::Spot& spot) { return spot.normal.x < -0.9f; });
    }
    // Has to run before the nuts are added, or it would recolour them too.
    wheel.PaintFaces([&](const Shape::Spot& spot) {
        const float away = glm::length(Vec2(spot.position.y, spot.position.z));
        // The back and everything beyond the rim are tyre. The sloping ring inside the rim has its
        // middle at about 0.94 of it, and so counts as hub.
        if (spot.position.x < -half || away > 0.99f * rim) {
            const float turn = std::atan2(spot.position.y, spot.position.z) / (2 * Pi) * Sides;
            // `turn` counts sides of the wheel, and every other one is darkened as a rib. This
            // needs an even number of sides, or two equal shades would meet where the angle wraps
            // around.
            const bool isRib = away > 0.94f * radius && static_cast<int>(std::floor(turn + 0.5f)) % 2 == 0;
            return look.tyre.Shaded(isRib ? 0.8f : 1.15f);
        }
        return look.hub.Shaded(spot.normal.x > 0.98f ? 0.75f : 1.15f);
    });
    // With 0 nuts, the raised cap in the middle is left out as well.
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
    // Clears the bed above y = 1.32, as far forward as z = 0.45. With Load::Canvas, what lies
    // above the boards at 1.8 m stays, so the cover itself comes from the catalogue's model.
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
    // The canvas leaves more faces in the body, so it gets a larger count of triangles. The plates
    // are added after Parked has made its body and keep their exact shape.
    Prop truck = Parked(Hauler, paint, hasCanvas ? 305 : 223, isUnwanted).Middle(TruckPlates(paint));
    truck
        .Middle(PlainCab({.halfWidth = 1.115f,
                          .lean = 0.095f,
                          .belt = 1.775f,
                          .roof = 2.42f,
                          .back = 1,
                          .front = 2.4f,
                          .backRake = 0.06f,
                          .frontRake = 0.3f,
                          .sides{{{0.09f, 0.14f}, {0.25f, 0.87f}}, {{0.32f, 0.06f}, {0.94f, 0.89f}}},
                          .windscreen{{{0.05f, 0.08f}, {0.485f, 0.9f}}, {{0.515f, 0.08f}, {0.95f, 0.9f}}},
                          .rear{{{0.35f, 0.25f}, {0.65f, 0.75f}}}},
                         paint))
        .Add(TruckFittings(paint));
    truck.Collide({-1.05f, 1.75f, 1}, {1.05f, 2.45f, 2.2f}, Surface::Metal);
    // The predicate has removed the model's boards, so one closed block stands in for the whole
    // bed when its inside needn't be seen.
    if (hasCanvas || hasHoops) {
        truck.Middle(Block(BedCorner, Boards, paint.Shaded(0.92f)));
    }
    if (hasHoops) {
        // Four hoops 1.4 m apart. Their posts rise from the boards at 1.8 m to shoulders at 2.65
        // m, and two slanting struts meet in the middle at 2.95 m.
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
    // An open bed must not collide where its boards were. Solids are judged by their centres, so
    // the cab's box, centred at z = 1.6, stays. The load comes later, because its own solids could
    // match this test.
    std::erase_if(truck.solids, [&](const Solid& solid) {
        return solid.placed.position.z < Boards.z && solid.placed.position.y > BedCorner.y;  // the boards
    });
    if (load == Load::Crates) {
        return truck.Add(CrateStack(), {0, BedCorner.y, -1.8f}, 90);
    }
    // Any load not handled above ends here. The cylinder is laid along z before it is scaled, so
    // that the 0.9 flattens its height: it spans about 1.3 m to 3.1 m, just clear of the bed at
    // 1.28 m.
    const Shape tank = Cylinder(1, 4, 10, 0.25f)
                           .Rotate({90, 0, 0})
                           .Scale({1.08f, 0.9f, 1})
                           .Move({0, BedCorner.y + 0.92f, -1.75f})
                           .Paint(Paints::Concrete);
    return truck.Far(tank).Collide(tank, Surface::Metal);
}

Prop Pickup(Color paint) {
    constexpr int Rancher = 22;
    constexpr float Belt = 1.2f;  // m
    constexpr float CabBack = -1.3f;
    // `isHoop` takes everything behind z = -2.6, at any height, as well as what is above 1.97 m.
    const auto isUnwanted = [](const Shape::Spot& spot) {
        const Vec3 place = spot.position;
        const bool isCab = place.y > Belt + 0.05f && place.z > CabBack - 0.15f && place.z < 0.87f;
        const bool isHoop = place.y > 1.97f || place.z < -2.6f;
        return isCab || isHoop || IsMirror(place);
    };
    Prop pickup = Parked(Rancher, paint, 340, isUnwanted);
    // PlainCab begins at the belt, so the extra panel closes the back of the cab below it, from
    // 0.88 m up to 1.2 m.
    pickup
        .Middle(PlainCab({.halfWidth = 1.04f,
                          .lean = 0.1f,
                          .belt = Belt,
                          .roof = 1.86f,
                          .back = CabBack,
                          .front = 0.85f,
                          .backRake = 0.16f,
                          .frontRake = 0.28f,
                          .sides{{{0.08f, 0.16f}, {0.45f, 0.86f}}, {{0.52f, 0.16f}, {0.92f, 0.86f}}},
                          .windscreen{{{0.05f, 0.16f}, {0.485f, 0.89f}}, {{0.515f, 0.16f}, {0.95f, 0.89f}}},
                          .rear{{{0.2f, 0.25f}, {0.8f, 0.8f}}}},
                         paint))
        .Middle(Panel({{-1, 0.88f, CabBack}, {1, 0.88f, CabBack}, {1, Belt, CabBack}, {-1, Belt, CabBack}},
                      -Axis::Forward, paint.Shaded(0.8f)));
    return pickup.Collide({-0.92f, 1.2f, -1.25f}, {0.92f, 1.9f, 0.5f}, Surface::Metal);
}

Prop Tank(Color paint) {
    return DrawTank(paint, 0, 0);
}

Prop TankWreck(Color paint) {
    constexpr float TurretYaw = 24;
    constexpr float GunDroop = 5;  // degrees below level
    return Wreck(DrawTank(paint, TurretYaw, GunDroop));
}

// Works on its own copy of the prop, so the caller's vehicle keeps its paint unless it is moved
// in.
Prop Wreck(Prop vehicle) {
    constexpr int Coarse = 200;  // triangles; a coarse shape has too few corners for patches of rust
    constexpr Color Char = Color::Hex(0x4E4842);
    constexpr Color Ash = Color::Hex(0x8D8880);
    constexpr Color Rust = Color::Hex(0x825C46);
    for (const Range range : OpaqueRanges) {
        Shape& shape = vehicle.At(range);
        // Colours are set per corner, so coarse shapes are divided before painting. Near and the
        // ranges after it are left as they are.
        if (shape.TriangleCount() < Coarse && range < Range::Near) {
            shape.Subdivide(1.6f);
        }
        // Ash lies on top, and rust where the fire has bared the metal.
        shape.PaintCorners([&](const Shape::Spot& spot) {
            // Parts that were already very dark turn to plain soot and get neither rust nor ash.
            if (spot.color.r < 0.23f) {
                return Paints::Soot;
            }
            // Noise of 0 gives 45% rust. From about 0.37 up it is all rust, and from -0.3 down all
            // char.
            const float patch = Clamp01(0.45f + 1.5f * Noise(spot.position * 0.9f));
            // Keeps the old paint's differences in tone, so that the plates can still be told
            // apart: a green of 0.5 gives a factor of 0.935.
            const float light = Lerp(0.72f, 1.15f, spot.color.g);
            // Faces that look straight up get 55% ash where there is no rust, and half as much on
            // full rust. Upright and downward faces get none.
            return Lerp(Lerp(Char, Rust, patch), Ash, 0.55f * Clamp01(spot.normal.y) * (1 - 0.5f * patch))
                .Shaded(light);
        });
    }
    // The vehicle sinks by 0.2 m and tilts by a few degrees. This follows the painting, so the ash
    // is laid as if it stood level.
    return Prop().Add(vehicle, Pose{{0, -0.2f, 0}, Euler(2, 0, 4)});
}

Prop Burning(Prop vehicle) {
    // The fire is added after the tilt, so its place is measured from the prop's own origin and
    // not from the sunken vehicle.
    return Wreck(std::move(vehicle)).Emit(Source::Kind::Blaze, {0, 1.7f, 1.6f});
}

}  // namespace Content::Maps
