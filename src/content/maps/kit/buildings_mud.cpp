/*
 * Assembles the mud-brick houses, a tower and a shrine. The houses describe a Room with its
 * openings and hand it to MudBlock, which adds walls, roof, poles, furniture and buttresses, and
 * then they put their own extras on top. The seed passes through all of this and picks colours,
 * furnishings and pots, so a seed always gives the same house. Poles, their painted shadows and
 * the ceiling rely on one shared spacing. The tower and the shrine do without MudBlock and are put
 * together directly.
 */
#include "content/maps/kit/buildings.h"
#include "content/maps/kit/furnishings.h"
#include "content/maps/kit/interior.h"
#include "content/maps/kit/structure.h"
#include "content/maps/kit/village.h"
#include "engine/mesh/primitives.h"

namespace Content::Maps {
namespace {

Finish MudFinish(int seed) {
    constexpr std::array Plasters = {Paints::Mud, Color::Hex(0xCDB590), Color::Hex(0xB5916C), Color::Hex(0xD6C8AA)};
    constexpr std::array Shutters = {Paints::Teal, Paints::Blue, Color::Hex(0x8A5640)};
    constexpr std::array Insides = {Color::Hex(0xF2E4C8), Color::Hex(0xF4EBD0), Color::Hex(0xF0D6B0)};
    constexpr std::array Dados = {Color::Hex(0x86A298), Color::Hex(0xB2977A), Color::Hex(0x93A4B0)};
    // The remainder keeps any seed inside the list. The plasters number four and the other lists
    // three, so seed 5 takes plaster 1 and entry 2 of the others. Shutters, inside and dado
    // therefore change together, and the set repeats after 12 seeds, apart from the curtains.
    const Color plaster = Plasters[seed % Plasters.size()];
    return {.wall = plaster,
            .plinth = Lerp(plaster, Paints::Stone, 0.6f).Shaded(0.88f),
            .shutters = Shutters[seed % Shutters.size()],
            .thickness = 0.36f,
            .isWorn = true,
            .inside = Insides[seed % Insides.size()],
            .dado = Dados[seed % Dados.size()],
            .curtains = Lerp(ClothColor(seed + 1), Paints::Chalk, 0.4f),
            .floor = Color::Hex(0xBC9E80)};
}

/// The poles that carry a flat roof. They stick out at the front and the back.
Shape RoofPoles(Vec2 size, float height) {
    constexpr float Spacing = 1.1f;
    // Leaves about half a metre free at both sides and centres the row. A width of 6 m gives 5 /
    // 1.1 = 4.5, rounded down to 4, plus 1: five poles from x = -2.2 to 2.2.
    const int count = static_cast<int>((size.x - 1) / Spacing) + 1;
    const Vec3 end{-Spacing * static_cast<float>(count - 1) / 2, height - 0.1f, size.y / 2 + 0.42f};
    return Beam(end, end * Vec3(1, 1, -1), {0.13f, 0.13f})
        .Repeat(count, {Spacing, 0, 0})
        .Paint(Paints::Timber)
        .Speckle(0.08f);
}

/// The roof's poles as seen from inside.
Shape CeilingPoles(const Room& room) {
    constexpr float Protrusion = 0.004f;  // m
    const Vec2 inner = room.size - 2 * room.finish.thickness;
    // RoofPoles adds 0.42 m at both ends, so 0.84 is taken off first and the poles stop at the
    // inner faces of the walls. For a depth of 5 m that is 4.28 m. The width stays that of the
    // whole room, or the number and places of the poles would differ from those outside.
    Shape poles = RoofPoles({room.size.x, inner.y - 0.84f}, room.height);
    // The tops and the ends touch roof and walls, so they are dropped. The rest is inflated by 4
    // mm to cover the roof poles, which run through the room in the same place.
    return poles
        .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y > 0.9f || std::abs(spot.normal.z) > 0.9f; })
        .Inflate(Protrusion)
        .PaintFaces([](const Shape::Spot& spot) { return spot.color.Shaded(1.15f).WithAlpha(Sheltered); });
}

/// Paints a shadow on the wall below each pole. Real shadows would break up, because the poles are too thin.
Shape PoleShadows(Vec2 size, float height, Color wall) {
    constexpr float Spacing = 1.1f;
    // Spacing, count and first place must match RoofPoles, or the shadows no longer hang below
    // their poles.
    const int count = static_cast<int>((size.x - 1) / Spacing) + 1;
    const float first = -Spacing * static_cast<float>(count - 1) / 2;
    // One centimetre in front of the wall, so that the shadow does not flicker against it.
    const float depth = size.y / 2 + 0.01f;
    const float top = height - 0.14f;
    return Panel({{first - 0.08f, top, depth},
                  {first + 0.08f, top, depth},
                  {first + 0.2f, top - 0.34f, depth},
                  {first + 0.06f, top - 0.34f, depth}},
                 Axis::Forward, wall.Shaded(0.84f))
        .Repeat(count, {Spacing, 0, 0})
        .Mirror(Along::Z);
}

// The shared body of the houses. Rooms with stairs leave early: they get neither the buttresses at
// +x, where the stairs are, nor the chimney and pots, so the roof stays free to stand on.
Prop MudBlock(const Room& room, float parapet, bool hasStairs, int seed) {
    const Vec2 half = room.size / 2.0f;
    Prop house = Walls(room);
    house.Add(FlatRoof(room, parapet, hasStairs))
        .Trim(RoofPoles(room.size, room.height))
        .Near(PoleShadows(room.size, room.height, room.finish.wall));
    Shape ceiling = CeilingPoles(room);
    house.Detail(RoomLight(room).ApplyTo(ceiling));
    house.Add(Furnishings(room, HouseholdOf(seed), seed), {0, FloorHeight, 0});
    // Buttresses lean against the corners, so that no house is a plain box.
    const Shape buttress =
        Standing({0.7f, room.height + 0.5f, 0.7f}, room.finish.wall.Shaded(0.96f)).Taper(Along::Y, Vec3(0.5f));
    // Adds the two buttresses at one x. Mirror draws the pair in one go, while each collider is
    // added on its own. They start 0.5 m under the ground and end at the room's height.
    const auto prop = [&](float x) {
        house.Middle(Shape(buttress).Move({x, -0.5f, half.y}).Mirror(Along::Z));
        for (const float z : {-half.y, half.y}) {
            house.Collide(Shape(buttress).Move({x, -0.5f, z}), room.finish.surface);
        }
    };
    prop(-half.x);
    if (hasStairs) {
        return house.Add(RoofStairs(room));
    }
    prop(half.x);
    // The top of the roof, on which the things below stand. In a hut of 6 by 5 m the chimney is at
    // x = 2, z = -1.5, which is 1 m from both edges.
    const Vec3 deck{0, room.height + RoofThickness, 0};
    house.Middle(
        Lathe({{0.3f, 0}, {0.2f, 0.95f}}, 5).Paint(room.finish.plinth).Move(deck + Vec3(half.x - 1, 0, 1 - half.y)));
    return house.Add(Pots(seed), deck + Vec3(half.x - 1.3f, 0, half.y - 1.2f));
}

}  // namespace

Prop MudHut(int seed) {
    const Room room{.size{6, 5},
                    .height = 2.8f,
                    .finish = MudFinish(seed),
                    .front = {Opening::Door(0)},
                    .right = {Opening::Window(0, 0.8f)},
                    .back = {Opening::Window(0.8f, 0.8f)}};
    return MudBlock(room, 0.3f, false, seed).Add(Pots(seed + 1), {1.8f, 0, 3.1f});
}

Prop MudHouse(int seed) {
    const Room room{.size{9, 6},
                    .finish = MudFinish(seed),
                    .front = {Opening::Window(-2.7f), Opening::Door(0), Opening::Window(2.7f)},
                    .right = {Opening::Window(0)},
                    .back = {Opening::Door(-2), Opening::Window(2)},
                    .left = {Opening::Window(0.6f, 0.8f)}};
    return MudBlock(room, 0.4f, false, seed).Add(Awning({4.6f, 2.4f}, ClothColor(seed)), {1.3f, 0, 4.2f});
}

// The roof's thickness is taken off the room's height, so that its top lies exactly at
// TerraceHeight. The carpet reaches z = 3.54, 4 cm in front of the wall at 3.5, and its shadow at
// 3.515 lies between the two.
Prop TerraceHouse(int seed) {
    const Room room{.size{8, 7},
                    .height = TerraceHeight - RoofThickness,
                    .finish = MudFinish(seed),
                    .front = {Opening::Window(-2.4f), Opening::Door(0), Opening::Window(2.4f)},
                    .back = {Opening::Window(-1.6f), Opening::Window(1.8f)},
                    .left = {Opening::Window(0)}};
    Prop house = MudBlock(room, 0.85f, true, seed);
    // A carpet hangs over the parapet, with its shadow painted on the wall.
    house.Trim(Block({-1.9f, 3.3f, 3.1f}, {-0.7f, 4.07f, 3.54f}, Lerp(ClothColor(seed + 2), Paints::Mud, 0.25f)))
        .Trim(Plate({-1.86f, 3.12f}, {-0.62f, 3.32f}, 3.515f, room.finish.wall.Shaded(0.82f)));
    return house.Add(Awning({3.2f, 2.6f}, ClothColor(seed)), {-2, TerraceHeight, -1.8f});
}

Prop TallMudHouse(int seed) {
    const Finish finish = MudFinish(seed);
    const Room room{.size{10, 7},
                    .finish = finish,
                    .front = {Opening::Window(-3), Opening::Door(0), Opening::Window(3)},
                    .right = {Opening::Door(0)},
                    .back = {Opening::Window(-2.5f), Opening::Window(2.5f)}};
    // The upper storey is built around its own origin, with its floor at y = 0, and set on the
    // roof at the end. There it spans x from -4.6 to 1, which leaves room for the chimney at 4 and
    // the pots at 3.7.
    const Room upper{.size{5.6f, 6.2f}, .height = 2.7f, .finish = finish};
    Prop storey = FlatRoof(upper, 0.35f, false);
    // The storey is one closed block without a room, so its windows are closed ones laid on the
    // faces.
    storey.Slab(Range::Far, {-2.8f, 0, -3.1f}, {2.8f, 2.7f, 3.1f}, finish.wall, Surface::Concrete);
    storey.Trim(RoofPoles(upper.size, upper.height)).Near(PoleShadows(upper.size, upper.height, upper.finish.wall));
    // One window is built facing +z and reused for all six places, turned by 180, 90 or 270
    // degrees to face outward.
    const Prop window = ClosedWindow({0.9f, 1.1f}, finish);
    for (const float x : {-1.3f, 1.3f}) {
        storey.Add(window, {x, 1.55f, 3.1f}).Add(window, {x, 1.55f, -3.1f}, 180);
    }
    storey.Add(window, {2.8f, 1.55f, 0}, 90).Add(window, {-2.8f, 1.55f, 0}, 270);
    // The balcony reaches 4.5 m from the middle, 1 m beyond the lower house's front at 3.5.
    storey.Middle(Block({-2.2f, -0.1f, 3.1f}, {2.2f, 0.05f, 4.5f}, Paints::Timber));
    storey.Add(Railing({-2.1f, 0, 4.4f}, {2.1f, 0, 4.4f}, Paints::Timber));
    return MudBlock(room, 0.4f, false, seed).Add(storey, {-1.8f, room.height + RoofThickness, 0});
}

Prop MudTower(float height) {
    const Color color = Paints::Mud.Shaded(0.97f);
    // The shaft starts 1 m under the ground and narrows from 4.8 m to 4.8 * 0.75 = 3.6 m at the
    // top. The same shape is the collider.
    const Shape shaft = Standing({4.8f, height + 1, 4.8f}, color).Taper(Along::Y, Vec3(0.75f)).Move({0, -1, 0});
    Prop tower;
    tower.Far(shaft).Collide(shaft, Surface::Concrete);
    tower.Far(Block({-2.05f, height - 0.5f, -2.05f}, {2.05f, height + 0.4f, 2.05f}, color.Shaded(1.05f)));
    // Each side has three battlements, at x = -1.675, -0.555 and 0.565. The corner where a fourth
    // would follow is taken by the first one of the next side, so none are doubled.
    tower.Far(Standing({0.75f, 0.6f, 0.4f}, color)
                  .Move({-1.675f, height + 0.4f, 1.85f})
                  .Repeat(3, {1.12f, 0, 0})
                  .RepeatAround(4));
    // Gives three poles that stick out 2.42 m from the middle. The turned copy does the same for
    // the other two sides.
    const Shape poles = RoofPoles({3.6f, 4}, height - 0.6f);
    tower.Trim(poles).Trim(Shape(poles).Rotate({0, 90, 0}));
    return tower.Trim(Plate({-0.16f, height - 2.6f}, {0.16f, height - 1.6f}, 2, Paints::Soot).RepeatAround(4));
}

Prop Shrine() {
    constexpr Color Glaze = Color::Hex(0x4F9A9C);
    Finish finish = MudFinish(3);
    // The frames must be changed before the room is made, because the room is given this finish.
    finish.frames = Glaze;
    // The same gate serves all four sides, which leaves the shrine open all round.
    const std::vector arch{Opening::Gate(0, 2.2f, 3)};
    const Room room{{8, 8}, 4.6f, finish, arch, arch, arch, arch};
    Prop shrine = Walls(room);
    shrine.Add(FlatRoof(room, 0.4f, false));
    shrine.Trim(Plate({-4, 3.8f}, {4, 4.2f}, 4.04f, Glaze).RepeatAround(4));
    // The eight-sided drum carries the dome. The dome starts at 6.1 m, where the drum ends, with a
    // radius of 2.8 m against 3.1, and swells to 3.05 above it.
    shrine.Far(Lathe({{3.1f, 4.8f}, {3.1f, 6.1f}}, 8).Flat().Paint(finish.wall));
    shrine.Far(Lathe({{2.8f, 6.1f}, {3.05f, 7.1f}, {2.6f, 8.3f}, {1.4f, 9.4f}, {0.1f, 10.1f}, {0, 11.4f}}, 12)
                   .Flat()
                   .Paint(Glaze)
                   .Speckle(0.05f));
    return shrine.Far(
        Lathe({{0.5f, 4.7f}, {0.45f, 6}, {0, 6.8f}}, 6).Paint(finish.wall).Move({3.6f, 0, 3.6f}).RepeatAround(4));
}

}  // namespace Content::Maps
