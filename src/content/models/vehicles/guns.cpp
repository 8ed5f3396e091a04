/*
 * Builds weapon mounts from simple shapes and binds each piece to the bone that moves it. A gun's
 * place is worked out first, then gets three bones in a chain, ring, cradle and barrel, and only
 * then are the shapes added, because they need those bones. Pieces on the ring bone only turn,
 * those on the cradle bone also pitch, and those on the barrel bone can move by themselves as
 * well. Shapes are modelled around the ring or the trunnion, facing +z, and moved into the
 * vehicle's space just before they are added.
 */
#include "content/models/vehicles/parts.h"

namespace Content::Vehicles {
namespace {

/// A machine gun along +z with its trunnion at the origin. With a `scale` of 1 it is a heavy machine gun, which reaches
/// 1.1 m forward.
Shape MachineGun(float scale) {
    Shape gun = BoxBetween({-0.05f, -0.06f, -0.42f}, {0.05f, 0.07f, 0.22f}, 0.012f).Paint(Iron);
    gun.Add(
        Barrel({{0.035f, 0.22f}, {0.035f, 0.5f}, {0.02f, 0.52f}, {0.018f, 1.06f}, {0.028f, 1.07f}, {0.028f, 1.14f}}, 6)
            .Paint(Shade));
    gun.Add(BoxBetween({0.06f, -0.2f, -0.12f}, {0.24f, 0.04f, 0.14f}, 0.012f).Paint(Plain(0x4E5440)));
    gun.Add(BoxBetween({-0.1f, 0.02f, -0.22f}, {-0.05f, 0.05f, -0.18f}).Paint(Steel));
    return gun.Scale(scale);
}

/// Two upright grips behind the receiver.
Shape SpadeGrips(float scale) {
    // The grips reach forward to z = -0.42, where the receiver ends, so both shapes need the same
    // scale to stay joined.
    Shape grips = BoxBetween({0.05f, -0.06f, -0.52f}, {0.085f, 0.07f, -0.485f}).Mirror();
    return grips.Add(BoxBetween({-0.085f, 0.06f, -0.52f}, {0.085f, 0.08f, -0.42f})).Paint(Shade).Scale(scale);
}

/// Plates in front of the gunner and beside him, with a notch for the gun. The trunnion is the origin.
Shape Shield() {
    constexpr float Foot = -0.3f;
    constexpr float Top = 0.2f;     // low enough for the gunner to see over it, also to the sides
    constexpr float Notch = 0.12f;  // half the width of the gap in which the gunner sees his gun
    const auto plate = [](const std::array<Vec3, 4>& corners) {
        return Tiles(corners, 1, 1, 0.03f, 0.01f).Add(Polygon({corners.begin(), corners.end()}).Paint(Lining));
    };
    // Large plates have stiffening panels on the back, where the gunner sees them.
    const auto stiffened = [&](const std::array<Vec3, 4>& corners) {
        // Swapping the corners in pairs reverses their order around the plate, which makes the
        // panels face the gunner instead of the front.
        const std::array back{corners[1], corners[0], corners[3], corners[2]};
        return plate(corners).Add(Tiles(back, 1, 1, 0.012f, 0.05f).Paint(Lining.Shaded(1.35f)));
    };
    Shape shield = stiffened({Vec3(0.42f, Foot, 0.34f), {Notch, Foot, 0.38f}, {Notch, Top, 0.3f}, {0.36f, Top, 0.26f}});
    // The side plate repeats two corners of the front plate, so that no gap opens between them.
    // Change them together.
    shield.Add(
        stiffened({Vec3(0.6f, Foot, 0.02f), {0.42f, Foot, 0.34f}, {0.36f, Top, 0.26f}, {0.54f, Top - 0.1f, -0.04f}}));
    return shield.Mirror();
}

Shape RingBearing(float radius) {
    return Torus(radius, 0.04f, 10, 4).Move({0, 0.03f, 0}).Flat().Paint(Iron);
}

}  // namespace

// Each profile point is a radius and a distance from the trunnion. The lathe's axis is upright,
// and the rotation lays it along +z.
Shape Barrel(const std::vector<Vec2>& profile, int sides) {
    return Lathe(profile, sides).Rotate(Vec3(90, 0, 0)).Smooth(48);
}

// Bones and place are appended together, so one index finds both. The place is stored as it is
// now, so the caller must fill it in completely beforehand. Cradle and barrel share a pivot, but
// are separate bones.
Station AddStation(Blueprint& vehicle, const StationPlace& station) {
    Station bones;
    bones.ring = vehicle.AddBone(station.ring, HullBone, station.bearing);
    bones.cradle = vehicle.AddBone(station.cradle, bones.ring);
    bones.barrel = vehicle.AddBone(station.cradle, bones.cradle);
    vehicle.stationBones.push_back(bones);
    vehicle.places.stations.push_back(station);
    return bones;
}

// A four-sided rod from trunnion to muzzle stands in for the detailed barrel. Both ends already
// include the ring's position, so it isn't moved again.
void AddDistantBarrel(Blueprint& vehicle, const StationPlace& station, const Station& bones, float radius,
                      Color color) {
    vehicle.AddDistant(Rod(station.cradle, station.muzzle, radius, 4).Paint(color), bones.barrel);
}

// Any mount that isn't handled by the first two branches becomes the small turret.
void AddGun(Blueprint& vehicle, Mount mount, Vec3 ring, SeatPlace seat, float bearing) {
    StationPlace place{.mount = mount, .bearing = bearing, .ring = ring, .seat = std::move(seat)};
    if (mount == Mount::LightGun || mount == Mount::ShieldedGun) {
        const float scale = mount == Mount::LightGun ? 0.82f : 1;
        place.cradle = ring + Vec3(0, 0.42f, 0.38f);
        // 1.14 is where the barrel's profile in MachineGun ends. A light gun's muzzle is therefore
        // 0.93 m ahead of its trunnion.
        place.muzzle = place.cradle + Vec3(0, 0, 1.14f * scale);
        // The camera is behind the grips, so that the gunner sees his gun. With a shield it is higher, so that he sees
        // over it.
        place.sight = place.cradle + (mount == Mount::ShieldedGun ? Vec3(0, 0.4f, -0.7f) : Vec3(0, 0.24f, -0.5f));
        for (const int side : {0, 1}) {
            // Unlike muzzle and sight, the hands are relative to the trunnion. They shrink with
            // the gun to stay on its grips.
            place.hands[side] = {Vec3(side == 0 ? -0.07f : 0.07f, 0, -0.5f) * scale, Quat()};
        }
        const Station bones = AddStation(vehicle, place);
        const bool isWithinRing = place.seat.posture == Posture::Standing;
        if (isWithinRing) {
            vehicle.Add(RingBearing(0.5f).Move(ring), bones.ring);
        }
        // A standing gunner needs the middle of the ring, so the post starts on the bearing, 0.5 m
        // forward. Otherwise it rises from the centre.
        const Vec3 foot = isWithinRing ? Vec3(0, 0.05f, 0.5f) : Vec3();
        vehicle.Add(Beam(foot, {0, 0.34f, 0.4f}, Vec2(0.07f)).Move(ring).Paint(Iron), bones.ring);
        if (mount == Mount::ShieldedGun) {
            // The shield turns with the ring but doesn't pitch, which is why the gun needs the
            // notch. The sight is 0.2 m above its top edge.
            vehicle.Add(Shield().Move(place.cradle), bones.ring);
            vehicle.Add(BoxBetween({0.52f, 0.05f, -0.5f}, {0.56f, 0.34f, 0.36f}, 0.01f).Mirror().Move(ring),
                        bones.ring);
        }
        vehicle.Add(MachineGun(scale).Add(SpadeGrips(scale)).Move(place.cradle), bones.barrel);
        AddDistantBarrel(vehicle, place, bones, 0.03f, Iron);
        return;
    }
    if (mount == Mount::RemoteGun) {
        place.cradle = ring + Vec3(0, 0.46f, 0.06f);
        place.muzzle = place.cradle + Vec3(0, 0, 1.14f);
        // This lies inside the sight housing below, just behind its glass. That housing is on the
        // cradle bone and so pitches with the gun.
        place.sight = place.cradle + Vec3(-0.27f, 0.27f, 0.2f);  // over the barrel
        const Station bones = AddStation(vehicle, place);
        vehicle.Add(Cylinder(0.26f, 0.1f, 10)
                        .Move({0, 0.05f, 0})
                        .Add(BoxBetween({-0.2f, 0.1f, -0.26f}, {0.2f, 0.26f, 0.24f}, 0.03f))
                        .Add(BoxBetween({0.12f, 0.2f, -0.2f}, {0.17f, 0.56f, 0.18f}, 0.015f).Mirror())
                        .Move(ring),
                    bones.ring);
        // Housing and ammunition box start 0.18 m from the middle, which clears the ring's side
        // brackets by 1 cm when they pitch between them.
        vehicle.Add(
            BoxBetween({-0.36f, -0.06f, -0.1f}, {-0.18f, 0.36f, 0.24f}, 0.02f)
                .Add(VisionBlock({0.12f, 0.14f, 0.02f}).Move({-0.27f, 0.25f, 0.245f}))
                .Add(BoxBetween({0.18f, -0.16f, -0.2f}, {0.38f, 0.1f, 0.2f}, 0.02f).Paint(Patterned.Shaded(0.85f)))
                .Move(place.cradle),
            bones.cradle);
        vehicle.Add(MachineGun(1).Move(place.cradle), bones.barrel);
        AddDistantBarrel(vehicle, place, bones, 0.03f, Iron);
        return;
    }
    // A small turret with a light cannon.
    place.cradle = ring + Vec3(0, 0.36f, 0.62f);
    place.muzzle = place.cradle + Vec3(0, 0, 2.05f);
    // Measured from the ring, since this sight sits in a box on the turret's roof, which doesn't
    // pitch.
    place.sight = ring + Vec3(0.42f, 0.76f, 0.5f);
    place.highestPitch = 50;
    const Station bones = AddStation(vehicle, place);
    // One half of the outline, from front to back. The turret is widest at 0.16 m height: a half
    // width of 0.9 m narrows to 0.84 at the foot and 0.70 at the roof.
    const Outline plan = Symmetric({{0.3f, 1.02f}, {0.62f, 0.78f}, {0.9f, 0.1f}, {0.86f, -0.7f}, {0.6f, -1.0f}});
    Shape turret =
        Loft({Section(Placed(plan, {}, Vec2(0.93f)), Along::Y, {0, 0.03f, 0}), Section(plan, Along::Y, {0, 0.16f, 0}),
              Section(Placed(plan, {0, -0.04f}, {0.78f, 0.84f}), Along::Y, {0, 0.62f, 0})})
            .Flat();
    turret.Add(Hatch({0.5f, 0.5f}).Move({-0.3f, 0.62f, -0.35f}))
        .Add(Cupola(0.27f).Move({0.3f, 0.6f, -0.3f}))
        .Add(BoxBetween({0.3f, 0.58f, 0.3f}, {0.54f, 0.82f, 0.56f}, 0.02f))
        .Add(VisionBlock({0.18f, 0.15f, 0.02f}).Move({0.42f, 0.71f, 0.565f}))
        .Add(SmokeLaunchers(3).Move({0.72f, 0.34f, 0.45f}).Mirror())
        .Add(BoxBetween({-0.55f, 0.16f, -1.28f}, {0.55f, 0.5f, -0.95f}, 0.03f).Paint(Patterned.Shaded(0.88f)));
    vehicle.Add(turret.Move(ring), bones.ring);
    // The thin second barrel belongs to the cradle, so it follows the cannon's pitch but not a
    // movement of the barrel bone alone.
    vehicle.Add(BoxBetween({-0.26f, -0.16f, 0}, {0.26f, 0.18f, 0.42f}, 0.04f)
                    .Add(Barrel({{0.025f, 0.3f}, {0.025f, 0.85f}}, 6).Move({0.17f, 0, 0}).Paint(Shade))
                    .Move(place.cradle),
                bones.cradle);
    vehicle.Add(
        Barrel({{0.075f, 0.4f}, {0.07f, 0.9f}, {0.045f, 0.95f}, {0.04f, 1.85f}, {0.065f, 1.88f}, {0.065f, 2.05f}})
            .Paint(Iron)
            .Move(place.cradle),
        bones.barrel);
    AddDistantBarrel(vehicle, place, bones, 0.05f, Iron);
}

Shape Hatch(Vec2 size) {
    // Equal sides mean a round lid with that diameter, anything else a rectangular one.
    Shape hatch = size.x == size.y ? Cylinder(size.x / 2, 0.06f, 10) : Box({size.x, 0.06f, size.y}, 0.015f);
    hatch.Add(BoxBetween({-0.1f, 0.03f, 0.1f}, {0.1f, 0.07f, 0.13f}).Paint(Iron));
    return hatch.Add(BoxBetween({-0.14f, -0.02f, -size.y / 2 - 0.05f}, {0.14f, 0.045f, -size.y / 2 + 0.02f}))
        .Move({0, 0.03f, 0});
}

Shape Cupola(float radius) {
    Shape cupola = Lathe({{radius + 0.04f, 0}, {radius, 0.16f}, {radius - 0.04f, 0.2f}}, 10).Flat();
    const Shape block = VisionBlock({radius * 0.42f, 0.08f, 0.02f}).Move({0, 0.09f, radius});
    cupola.Add(Shape(block).RepeatAround(6));
    // The lid is slightly narrower than the top opening: with a radius of 0.27, 0.459 m against
    // 0.46.
    return cupola.Add(Hatch(Vec2(radius * 1.7f)).Move({0, 0.19f, 0}));
}

Shape VisionBlock(Vec3 size) {
    // Only the face toward +z becomes glass, so turn a block after making it, as the cupola does.
    return Box(size).PaintFaces([](const Shape::Spot& spot) { return spot.normal.z > 0.9f ? Plain(0x2F4A50) : Iron; });
}

Shape SmokeLaunchers(int count) {
    // The tubes point outward to +x, so the other side needs a mirrored copy. Each further tube is
    // 12 cm behind the last and slightly higher.
    Shape tubes = Cone({0, 0, 0}, {0.16f, 0.13f, 0.1f}, 0.045f, 0.05f, 5).Paint(Patterned.Shaded(0.8f));
    return tubes.Repeat(count, {0, 0.012f, -0.12f});
}

}  // namespace Content::Vehicles
