/*
 * Builds the stone landmarks: a domed church with a separate bell tower, an arcaded walk of any
 * length, and an observatory that scales with its radius. Bodies are assembled from simple solids,
 * and smaller details are assigned to nearer ranges. Many parts overlap by a few centimetres or
 * stand slightly in front of each other, to avoid gaps and z-fighting, so moving one part usually
 * means moving its neighbors.
 */
#include "content/maps/kit/buildings.h"
#include "content/maps/kit/clutter.h"
#include "content/maps/kit/interior.h"
#include "content/maps/kit/structure.h"
#include "content/maps/kit/village.h"
#include "engine/mesh/primitives.h"

namespace Content::Maps {
namespace {

constexpr Color Ashlar = Color::Hex(0xCDB48C);
constexpr Color Copper = Color::Hex(0x5F9684);
constexpr Color RoofTile = Color::Hex(0xA0694C);

// A solid shaft up to the sill, then four corner pillars that carry the cap and leave the stage
// with the bell open. Only the shaft has collision.
Prop Belfry() {
    constexpr float Half = 1.6f;
    constexpr float Sill = 8.4f;
    constexpr float Head = 11.2f;
    Prop belfry;
    belfry.Slab(Range::Far, {-Half, -0.7f, -Half}, {Half, Sill, Half}, Ashlar, Surface::Concrete);
    belfry.Far(Block({Half - 0.5f, Sill, Half - 0.5f}, {Half, Head, Half}, Ashlar).RepeatAround(4));
    belfry.Far(Block({-Half - 0.15f, Head, -Half - 0.15f}, {Half + 0.15f, Head + 0.35f, Half + 0.15f}, Paints::Stone));
    belfry.Far(Lathe({{2.3f, Head + 0.35f}, {0, Head + 3}}, 4).Flat().Rotate({0, 45, 0}).Paint(RoofTile));
    // The band ends 2 cm below the sill, so that its top does not coincide with the top of the
    // shaft.
    belfry.Middle(
        Block({-Half - 0.08f, Sill - 0.3f, -Half - 0.08f}, {Half + 0.08f, Sill - 0.02f, Half + 0.08f}, Paints::Stone));
    belfry.Middle(
        Lathe({{0.62f, 9.1f}, {0.42f, 9.5f}, {0.34f, 10.1f}, {0, 10.4f}}, 8).Paint(Paints::Yellow.Shaded(0.7f)));
    return belfry.Trim(FalseWindow({0, 5.4f, Half}, {0.4f, 1.3f}, Paints::Stone).RepeatAround(4));
}

}  // namespace

Prop AbbeyChurch() {
    const Finish finish{.wall = Ashlar,
                        .plinth = Paints::Stone,
                        .frames = Paints::Stone.Shaded(1.1f),
                        .thickness = 0.5f,
                        .isWorn = true,
                        .dado = Color::Hex(0xC6A67E)};
    const std::vector<Opening> lights{
        {-5.4f, 0.9f, 2, 4.4f}, {-1.8f, 0.9f, 2, 4.4f}, {1.8f, 0.9f, 2, 4.4f}, {5.4f, 0.9f, 2, 4.4f}};
    // The openings are listed as front, right, back and left, as seen before the hall is turned.
    const Room nave{{16, 9}, 6, finish, lights, {Opening::Door(0)}, lights, {Opening::Gate(0, 2, 3)}};
    Prop hall = Walls(nave);
    hall.Add(PitchedRoof(nave, {.color = RoofTile, .rise = 2.4f}));
    Prop church;
    // The hall is turned, so that its left end with the gate becomes the front of the church.
    church.Add(hall, {}, 90);
    // The drum starts at 6.2 m, inside the roof. Even at 3.5 m from the middle, the roof is still
    // 6 + 2.4 * (1 - 3.5 / 4.5) = 6.53 m high, so the lower edge stays hidden.
    church.Far(Lathe({{3.5f, 6.2f}, {3.5f, 10.2f}}, 10).Flat().Paint(Ashlar));
    church.Far(Lathe({{3.75f, 10.1f}, {3.75f, 10.5f}}, 10).Flat().Paint(Paints::Stone));
    church.Far(Lathe({{3.5f, 10.5f}, {3.35f, 11.7f}, {2.6f, 13.2f}, {1.35f, 14.2f}, {0.5f, 14.6f}}, 10)
                   .Flat()
                   .Paint(Copper)
                   .Speckle(0.05f));
    church.Far(Lathe({{0.5f, 14.5f}, {0.5f, 15.6f}, {0.65f, 15.6f}, {0, 16.6f}}, 6).Flat().Paint(Ashlar));
    // The flat sides of a drum with ten corners lie closer than its radius: 3.5 * cos(18°) = 3.33
    // m. The windows stand 3 cm in front of that, on every second side.
    church.Trim(FalseWindow({0, 8.7f, 3.36f}, {0.6f, 1.5f}, Paints::Stone).RepeatAround(5));
    // The tower's near side is at -6.3 + 1.6 = -4.7 m, just clear of the nave's wall at -4.5 m.
    church.Add(Belfry(), {-6.3f, 0, 6});
    // A rose window over a portal with steps.
    church.Middle(
        Cylinder(1.15f, 0.16f, 12).Rotate({90, 0, 0}).Paint(Paints::Stone.Shaded(1.1f)).Move({0, 5.4f, 8.02f}));
    church.Middle(Cylinder(0.85f, 0.2f, 12).Rotate({90, 0, 0}).Paint(Paints::Glass).Move({0, 5.4f, 8.04f}));
    // RepeatAround turns about the origin, so the bar is lowered to it and raised again
    // afterwards. Each bar spans the whole window, so three of them make six spokes.
    church.Near(Bar({0, 4.6f, 8.16f}, {0, 6.2f, 8.16f}, 0.07f, Paints::Stone)
                    .Move({0, -5.4f, 0})
                    .RepeatAround(3, Along::Z)
                    .Move({0, 5.4f, 0}));
    // The portal is wider than the doorway, so that those inside see no slivers of stone along the doorway's edges.
    church.Middle(Block({1.15f, 0, 7.9f}, {1.5f, 3.25f, 8.25f}, Paints::Stone.Shaded(1.1f)).Mirror());
    church.Middle(Panel({{-1.7f, 3.25f, 8.25f}, {1.7f, 3.25f, 8.25f}, {0, 4.15f, 8.25f}}, Axis::Forward,
                        Paints::Stone.Shaded(1.15f)));
    church.Middle(Block({-1.7f, 3.1f, 7.9f}, {1.7f, 3.32f, 8.3f}, Paints::Stone));
    Prop goods;
    // Two columns of pews leave the middle free as an aisle from the gate to the altar. These
    // positions belong to the church and are not turned with the hall.
    for (const float z : {-3.2f, -1.6f, 0.0f, 1.6f, 3.2f}) {
        goods.Add(Pew(), {-2, 0, z}).Add(Pew(), {2, 0, z});
    }
    goods.Add(Altar(9.5f), {0, 0, -5.4f});
    church.Add(AddContactShades(goods).Shelter(), {0, FloorHeight, 0});
    return church.Emit(Source::Kind::RoomLamp, {0, 3, -3.5f}).Emit(Source::Kind::RoomLamp, {0, 3, 3.5f});
}

Prop Cloister(float length) {
    constexpr float Depth = 3;
    constexpr float Eaves = 2.9f;
    // The bays are stretched or squeezed to fill the length exactly. For 10 m, 3.85 is rounded to
    // 4 bays of 2.5 m. Very short walks still get one bay, which also avoids a division by zero.
    const int bays = std::max(RoundToInt(length / 2.6f), 1);
    const float pitch = length / static_cast<float>(bays);
    const float half = length / 2;
    Prop walk;
    const Shape roof =
        Extrude({{0.25f, Eaves}, {0.25f, Eaves + 0.15f}, {-Depth, Eaves + 1.25f}, {-Depth, Eaves + 1.1f}}, Along::X,
                length + 0.1f)
            .Paint(RoofTile);
    walk.Far(roof).Collide(roof, Surface::Concrete);
    walk.Far(Block({-half, 2.45f, -0.3f}, {half, Eaves + 0.05f, 0.1f}, Ashlar));
    // Panels close the ends under the roof. Without them, the roof would look like a loose plank from afar.
    walk.Far(
        Panel({{half, 2.45f, 0.1f}, {half, Eaves + 0.05f, 0.1f}, {half, Eaves + 1.13f, -Depth}, {half, 2.45f, -Depth}},
              Axis::Right, Ashlar)
            .TwoSided()
            .Mirror());
    // There is one more pillar than there are bays, to close the last one. The pillars end 3 cm
    // inside the beam above.
    for (int bay = 0; bay <= bays; ++bay) {
        const float x = pitch * static_cast<float>(bay) - half;
        walk.Slab(Range::Middle, {x - 0.17f, -0.3f, -0.27f}, {x + 0.17f, 2.48f, 0.07f}, Ashlar.Shaded(1.04f),
                  Surface::Concrete);
        walk.Near(Standing({0.5f, 0.3f, 0.5f}, Paints::Stone).Move({x, 0, -0.1f}).Repeat(2, {0, 2.2f, 0}));
    }
    // Corner stones turn the openings into arches.
    const Shape haunch =
        Panel({{0.17f, 2.46f, 0.06f}, {0.17f, 1.85f, 0.06f}, {0.7f, 2.46f, 0.06f}}, Axis::Forward, Ashlar);
    // The second stone is a mirrored copy at the next pillar, so each bay gets a pair. Both sides
    // are needed, because the arches are also seen from within the walk.
    return walk.Middle(Shape(haunch)
                           .Add(Shape(haunch).Scale({-1, 1, 1}).Move({pitch, 0, 0}))
                           .TwoSided()
                           .Move({-half, 0, 0})
                           .Repeat(bays, {pitch, 0, 0}));
}

Prop Observatory(float radius) {
    constexpr int Sides = 14;
    constexpr Color Dome = Color::Hex(0xE6E6E0);
    const float wall = radius * 1.15f;
    // A point on the dome's front: 0 degrees is the rim and 90 the top. `swell` above 1 lifts the
    // point off the surface.
    const auto onDome = [&](float degrees, float swell) {
        return Vec3(0, wall + 0.25f + std::sin(Radians(degrees)) * radius * swell,
                    std::cos(Radians(degrees)) * radius * swell);
    };
    Prop tower;
    const Shape drum = Lathe({{radius, -0.7f}, {radius, wall}}, Sides).Smooth(35).Paint(Ashlar.Shaded(1.12f));
    tower.Far(drum).Collide(drum, Surface::Concrete);
    tower.Far(Lathe({{radius + 0.2f, wall - 0.1f}, {radius + 0.2f, wall + 0.25f}}, Sides).Flat().Paint(Paints::Steel));
    std::vector<Vec2> profile;
    for (const float degrees : {0.0f, 22.0f, 44.0f, 66.0f, 90.0f}) {
        const Vec3 point = onDome(degrees, 1);
        profile.emplace_back(std::max(point.z, 0.0f), point.y);
    }
    // The cosine of 90 degrees is not exactly zero in floats. The top must lie on the axis, or a
    // tiny hole could remain.
    profile.back().x = 0;
    const Shape dome = Lathe(profile, Sides).Smooth(50).Paint(Dome);
    tower.Far(dome).Collide(dome, Surface::Metal);
    const float slit = radius * 0.2f;
    // Four flat pieces from 26 to 90 degrees form the slit. With a swell of 1.03, even their
    // middles stay outside the dome, at 1.03 * cos(8°) = 1.02 of its radius.
    for (float degrees = 26; degrees < 90; degrees += 16) {
        const Vec3 low = onDome(degrees, 1.03f);
        const Vec3 high = onDome(degrees + 16, 1.03f);
        const Vec3 side{slit, 0, 0};
        tower.Far(Panel({low - side, low + side, high + side, high - side}, (low + high) / 2.0f - Vec3(0, wall, 0),
                        Paints::Soot));
        tower.Middle(Bar(low + side, high + side, 0.16f, Paints::Steel).Mirror());
    }
    // The telescope points 45 degrees upward, which is within the slit, and sticks out of the dome
    // by 0.22 of the radius.
    const Vec3 aim = Normalized(Vec3(0, 1, 1));
    tower.Far(Rod(Vec3(0, wall + 0.25f, 0) + aim * radius * 0.8f, Vec3(0, wall + 0.25f, 0) + aim * radius * 1.22f,
                  slit * 0.75f, 8)
                  .Paint(Paints::Chalk));
    tower.Middle(Block({-0.55f, 0, radius - 0.15f}, {0.55f, 2.1f, radius + 0.04f}, Paints::Teal));
    return tower.Near(Block({-0.9f, -0.3f, radius - 0.2f}, {0.9f, 0.14f, radius + 0.9f}, Paints::Concrete));
}

}  // namespace Content::Maps
