/*
 * Builds the houses, farm buildings, chapel and towers of a village. Most of them follow the same
 * path: a Room describes size, finish and openings, Walls and PitchedRoof turn it into a shell,
 * and furniture or goods are added at floor height. Cottage and TownHouse share Dwelling, which
 * relies on a certain layout of the front openings. The roof hut, the windmill and the lighthouse
 * have no Room and are put together directly from solids. Colors and details of the dwellings
 * follow from the seed alone.
 */
#include "content/maps/kit/buildings.h"
#include "content/maps/kit/clutter.h"
#include "content/maps/kit/furnishings.h"
#include "content/maps/kit/furniture.h"
#include "content/maps/kit/interior.h"
#include "content/maps/kit/structure.h"
#include "content/maps/kit/village.h"
#include "engine/mesh/primitives.h"

namespace Content::Maps {
namespace {

constexpr Color Slate = Color::Hex(0x596169);
constexpr Color Tile = Color::Hex(0x925A45);
constexpr Color Beams = Color::Hex(0x8A6C50);

// Each list is indexed by the seed modulo its own length, so the lists run out of step and
// neighboring seeds look different. Seed 7 takes plaster 2, shutters 1, inside 3 and dado 1, and
// is worn because it is odd. Shutters and dados both have three entries, so they always appear in
// the same pairs.
Finish PlasterFinish(int seed) {
    constexpr std::array Plasters = {Color::Hex(0xDCD3BC), Color::Hex(0xD3BA86), Color::Hex(0xA9BCC0),
                                     Color::Hex(0xCBA692), Color::Hex(0xB9C0A0)};
    constexpr std::array Shutters = {Color::Hex(0x4E6B58), Paints::Blue, Color::Hex(0x7B4A3A)};
    constexpr std::array Insides = {Color::Hex(0xF2E8D4), Color::Hex(0xDCE6D2), Color::Hex(0xF0DCC0),
                                    Color::Hex(0xEFE9DA)};
    constexpr std::array Dados = {Color::Hex(0xA88F74), Color::Hex(0x87997F), Color::Hex(0x95A2AC)};
    return {.wall = Plasters[seed % Plasters.size()],
            .plinth = Paints::Stone,
            .shutters = Shutters[seed % Shutters.size()],
            .isWorn = seed % 2 == 1,
            .inside = Insides[seed % Insides.size()],
            .dado = Dados[seed % Dados.size()],
            .curtains = Lerp(ClothColor(seed + 1), Paints::Chalk, 0.5f),
            .floor = Color::Hex(0xA0836A),
            .hasBoards = true};
}

/// Blossoms in front of a row of leaves, for a box that is 1 m wide and has its rim 0.96 m above the ground.
Shape FlowersInBox(int seed) {
    // The seed changes only the order of the petal colors. Leaves and blossoms stand in the same
    // places in every box.
    constexpr int Tufts = 6;
    constexpr int Blossoms = 7;
    constexpr std::array Petals{Color::Hex(0xF0C13C), Color::Hex(0xF4F1E8), Color::Hex(0x5C7FC4)};
    Shape flowers;
    for (int tuft = 0; tuft < Tufts; ++tuft) {
        const Quat turn = Euler(0, Vary(tuft, 0, -30, 30), 0);
        // Dividing by one less than the number of tufts puts the first and the last exactly at the
        // ends of the row.
        const float x = Lerp(-0.36f, 0.36f, static_cast<float>(tuft) / (Tufts - 1));
        flowers.Add(Panel({turn * Vec3(-0.13f, 0, 0), turn * Vec3(0.13f, 0, 0),
                           turn * Vec3(Vary(tuft, 1, -0.06f, 0.06f), Vary(tuft, 2, 0.2f, 0.28f), 0.04f)},
                          turn * Axis::Forward, Color::Hex(0x5A7A40).Shaded(Vary(tuft, 3, 0.85f, 1.15f)))
                        .Move({x, 0.95f, 0.13f}));
    }
    for (int blossom = 0; blossom < Blossoms; ++blossom) {
        // The blossoms are tilted and turned one by one, so that the row does not look stamped.
        const Quat turn = Euler(-25, Vary(blossom, 4, -35, 35), Vary(blossom, 5, -20, 20));
        const float size = Vary(blossom, 6, 0.05f, 0.068f);
        const float x = Lerp(-0.42f, 0.42f, static_cast<float>(blossom) / (Blossoms - 1));
        for (const float way : {-1.0f, 1.0f}) {  // Two triangles make a star.
            // The factors 0.87 and 0.5 are the cosine and sine of 30 degrees, which makes the
            // triangle equilateral. The second one is upside down.
            flowers.Add(Panel({turn * Vec3(0, way * size, 0), turn * Vec3(0.87f * size, -0.5f * way * size, 0),
                               turn * Vec3(-0.87f * size, -0.5f * way * size, 0)},
                              turn * Axis::Forward, Petals[(blossom + seed) % Petals.size()])
                            .Move({x, blossom % 2 == 0 ? 1.03f : 1.12f, 0.21f}));
        }
    }
    return flowers;
}

Finish PlankFinish(Color planks) {
    // The inside is almost entirely the light wood color. Only 8% of the color of the outer planks
    // shows through.
    return {.wall = planks,
            .plinth = Paints::Stone.Shaded(0.9f),
            .frames = Paints::Timber.Shaded(0.85f),
            .surface = Surface::Wood,
            .thickness = 0.2f,
            .ribSpacing = 0.55f,
            .inside = Lerp(planks, Color::Hex(0xE6C498), 0.92f),
            .floor = Color::Hex(0xCDAC80)};
}

// The room needs a front door in the middle, where the step is placed, and its last front opening
// must be a window to the right with a twin at the same distance to the left, because the flower
// boxes are placed by it and mirrored.
Prop Dwelling(const Room& room, int seed) {
    constexpr std::array Roofs = {Tile, Slate, Color::Hex(0x7D5843), Color::Hex(0x9C6648)};
    const Vec2 half = room.size / 2.0f;
    // The rise follows the depth of the house, so all dwellings have the same slope: 2.4 m for a
    // depth of 6 m.
    const RoofStyle roof{.color = Roofs[seed % Roofs.size()], .rise = half.y * 0.8f};
    // The top of the chimney, 0.8 m above the ridge. The shaft, its cover and the smoke are all
    // placed by this point.
    const Vec3 flue{half.x - 1.8f, room.height + roof.rise + 0.8f, -0.8f};
    Prop house = Walls(room);
    house.Add(PitchedRoof(room, roof)).Add(Furnishings(room, HouseholdOf(seed), seed), {0, FloorHeight, 0});
    // The chimney's bottom is slanted like the roof, so that it does not hang into the room below.
    const auto roofAt = [&](float z) { return room.height + roof.rise * (1 - std::abs(z) / half.y) + 0.05f; };
    const float front = flue.z + 0.35f;
    const float back = flue.z - 0.35f;
    // For the town house (5.8 m high, rise 2.8 m, half depth 3.5 m), the bottom runs from 7.73 m
    // at the back to 8.29 m at the front, and the top is at 9.4 m.
    house.Far(Extrude({{back, roofAt(back)}, {front, roofAt(front)}, {front, flue.y}, {back, flue.y}}, Along::X, 0.7f)
                  .Move({flue.x, 0, 0})
                  .Paint(Paints::Brick));
    if (room.height < 4) {  // In a higher room, a ceiling hides the beams.
        house.Add(Ties(room, 0.18f, Beams));
    }
    house.Middle(Standing({0.9f, 0.14f, 0.9f}, Paints::Stone).Move(flue));
    // The small windows in the gables share the finish of the house, but have no shutters.
    Finish attic = room.finish;
    attic.shutters.reset();
    const Prop window = ClosedWindow({0.7f, 0.7f}, attic);
    house.Add(window, {half.x, room.height + 0.75f, 0}, 90).Add(window, {-half.x, room.height + 0.75f, 0}, 270);
    // Two mirrorings turn one post into four, one for each corner.
    house.Middle(
        Bar({half.x, 0.5f, half.y}, {half.x, room.height, half.y}, 0.22f, Paints::Timber).Mirror().Mirror(Along::Z));
    // The plate is made facing forward, so half the depth of the house is its half width here.
    // Then it is turned to face the side and mirrored to the other gable.
    house.Trim(Plate({-half.y, room.height - 0.1f}, {half.y, room.height + 0.1f}, half.x + 0.02f, Paints::Timber)
                   .Rotate({0, 90, 0})
                   .Mirror());
    house.Near(Bar({half.x, room.height, -half.y}, {half.x, room.height, half.y}, 0.2f, Paints::Timber)
                   .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.x < -0.9f; })  // within the wall
                   .Mirror());
    // The doorstep is sunk 0.2 m into the ground, and its top is level with the floor.
    house.Near(AgainstWall({2, 0.2f + FloorHeight, 0.8f}, Paints::Stone).Move({0, -0.2f, half.y - 0.02f}));
    // Flower boxes under the front windows.
    Shape box = Block({-0.5f, 0.78f, 0}, {0.5f, 0.96f, 0.28f}, Paints::Timber).RemoveFaces([](const Shape::Spot& spot) {
        return spot.normal.z < -0.9f;
    });
    box.Add(FlowersInBox(seed));
    house.Near(box.Move({room.front.back().at, 0, half.y}).Mirror());
    // One house in three has smoke above its chimney.
    return seed % 3 == 0 ? house.Emit(Source::Kind::Chimney, flue) : house;
}

}  // namespace

// The front is symmetrical around the door, as Dwelling needs it. The room keeps its default
// height.
Prop Cottage(int seed) {
    return Dwelling({.size{9, 6},
                     .finish = PlasterFinish(seed),
                     .front = {Opening::Window(-2.7f), Opening::Door(0), Opening::Window(2.7f)},
                     .right = {Opening::Window(0)},
                     .back = {Opening::Door(-2), Opening::Window(2)},
                     .left = {Opening::Window(0)}},
                    seed);
}

// Only the lower storey can be entered and has real openings. The upper one is closed off by a
// solid ceiling and has ClosedWindow props on its walls.
Prop TownHouse(int seed) {
    Finish finish = PlasterFinish(seed);
    // The ceiling is at the same height as the underside of the slab added below. Change both
    // together.
    finish.ceiling = 2.95f;
    const Room room{.size{10, 7},
                    .height = 5.8f,
                    .finish = finish,
                    .front = {Opening::Window(-3, 1.2f), Opening::Door(0), Opening::Window(3, 1.2f)},
                    .right = {Opening::Window(0)},
                    .back = {Opening::Door(-2.5f), Opening::Window(2.5f)},
                    .left = {Opening::Window(0)}};
    Prop house = Dwelling(room, seed);
    // The ceiling of the lower storey. Outside, its edge shows as a band with a painted shadow below.
    constexpr Vec3 Corner{-5.02f, 2.95f, -3.52f};
    // The slab is 2 cm larger than the house on each side. This is what makes its edge visible as
    // a band from outside.
    house.Collide(Corner, {5.02f, 3.15f, 3.52f}, Surface::Wood)
        .Middle(Block(Corner, {5.02f, 3.15f, 3.52f}, Paints::Timber).PaintFaces([](const Shape::Spot& spot) {
            return spot.normal.y < -0.9f ? Color::Hex(0xF2E6D4, Sheltered) : spot.color;
        }));
    const Color shadow = room.finish.wall.Shaded(0.72f);
    // The painted shadow leans outward at its top, to cover the bright underside of the ceiling's edge.
    const auto below = [&](float half, float wall) {
        // At its top, the panel is 2.3 cm in front of the wall, while the slab reaches 2 cm. It
        // also ends 5 mm above the slab's underside, so nothing of that underside shows between
        // them.
        return Panel({{-half, 2.87f, wall + 0.01f},
                      {half, 2.87f, wall + 0.01f},
                      {half, 2.955f, wall + 0.023f},
                      {-half, 2.955f, wall + 0.023f}},
                     Axis::Forward, shadow);
    };
    // The long sides are 10 m wide and 3.5 m from the middle, the short sides 7 m wide and 5 m
    // from the middle. Hence the swapped arguments.
    house.Near(below(5, 3.5f).Mirror(Along::Z)).Near(below(3.5f, 5).Rotate({0, 90, 0}).Mirror());
    const Prop window = ClosedWindow({1, 1.25f}, finish);
    for (const float x : {-3.0f, 0.0f, 3.0f}) {
        house.Add(window, {x, 4.35f, 3.5f}).Add(window, {x, 4.35f, -3.5f}, 180);
    }
    for (const float z : {-1.5f, 1.5f}) {
        house.Add(window, {5, 4.35f, z}, 90).Add(window, {-5, 4.35f, z}, 270);
    }
    return house;
}

Prop Barn(Color planks) {
    // The same gate in front and back gives a way straight through the barn.
    const std::vector gate{Opening::Gate(0, 3.6f, 3.4f)};
    const Room room{
        {14, 9}, 4.3f, PlankFinish(planks), gate, {Opening::Door(0)}, gate, {Opening::Window(-2), Opening::Window(2)}};
    Prop barn = Walls(room);
    barn.Add(Ties(room, 0.2f, Beams));
    barn.Add(PitchedRoof(room, {.color = Color::Hex(0x6E6C66), .rise = 3.4f, .overhang = 0.6f, .isTiled = false}));
    // The leaves of the open gate have no thickness, because thin edges would look like rows of dark dashes from
    // indoors.
    Shape leaf = Plate({1.9f, 0.1f}, {3.7f, 3.4f}, 4.56f, planks.Shaded(0.8f));
    leaf.Add(Bar({2.15f, 0.2f, 4.55f}, {3.45f, 3.3f, 4.55f}, 0.12f, Paints::Chalk))
        .Add(Bar({3.45f, 0.2f, 4.54f}, {2.15f, 3.3f, 4.54f}, 0.12f, Paints::Chalk));
    barn.Trim(leaf.Mirror().Mirror(Along::Z));
    const Prop window = ClosedWindow({1.3f, 1.3f}, room.finish);
    // These windows are in the gables, above the walls, which end at 4.3 m.
    barn.Add(window, {7, 5.2f, 0}, 90).Add(window, {-7, 5.2f, 0}, 270);
    // The sacks are the origin of this group, and the other goods are placed relative to them. At
    // the end, the whole group moves to the corner at -6.2, -3.8. The pallets thus end up at 4.6,
    // 3.3.
    Prop goods = Sacks(Paints::Khaki);
    goods.Add(EmptyPallets(), {10.8f, 0, 7.1f})
        .Add(HayBales(), {1.6f, -FloorHeight, 6.4f})
        .Add(HayBales(), {10.4f, -FloorHeight, 1});
    // The farmer's tools and stores, along the walls.
    Prop work;
    // Gives a piece a simple box for collision before placing it. The box starts at z = 0, the
    // side toward the wall, and is at most 0.9 m high, however tall the piece is. Its extent comes
    // from the shapes at near range, so a piece needs some there.
    const auto stand = [&](const Prop& piece, Vec2 at, float yaw) {
        const Bounds bounds = piece.At(Range::Near).ComputeBounds();
        Prop solid = piece;
        solid.Collide({bounds.min.x, 0, 0}, {bounds.max.x, std::min(bounds.max.y, 0.9f), bounds.max.z}, Surface::Wood);
        work.Add(solid, {at.x, 0, at.y}, yaw);
    };
    stand(Workbench(), {3.5f, -4.3f}, 0);
    stand(Stores(2), {3.6f, 4.3f}, 180);
    stand(Firewood(), {5.6f, 4.3f}, 180);
    // Add no more than these, or nobody can get out of the corner behind the hay.
    stand(Timbers(1), {6.8f, -2.6f}, 270);
    // This goes directly into the group instead of through `stand`, so it gets no additional box
    // for collision.
    work.Add(BroomAndPail(), {6.8f, 0, 2.4f}, 270);
    barn.Add(InRoom(room, AddContactShades(work)), {0, FloorHeight, 0});
    return barn.Add(AddContactShades(goods).Shelter(), {-6.2f, FloorHeight, -3.8f});
}

Prop Shed(Color planks) {
    const Room room{.size{5, 4},
                    .height = 2.6f,
                    .finish = PlankFinish(planks),
                    .front = {Opening::Door(0)},
                    .back = {Opening::Window(0)}};
    Prop shed = Walls(room);
    shed.Add(Ties(room, 0.12f, Beams));
    Prop goods;
    // The shelves stand 3 cm in front of the left wall, whose inner face is at -2.5 + 0.2 = -2.3
    // m. Each piece is raised to the floor here, because the group itself is added without an
    // offset.
    goods.Add(Shelves(1), {-2.27f, FloorHeight, -0.6f}, 90).Add(Sacks(Paints::Khaki), {1.4f, FloorHeight, -1.4f});
    shed.Add(InRoom(room, goods));
    return shed.Add(PitchedRoof(room, {.color = Paints::Rust, .rise = 1.1f, .isTiled = false}));
}

// The roof reaches below the ground on both sides and replaces the side walls. Everything that
// leans with it is built once for each side, and the halves meet at x = 0.
Prop RoofHut(Color shingles) {
    constexpr float HalfWidth = 2.75f;
    constexpr float HalfLength = 3.25f;
    constexpr float Ridge = 5;
    constexpr float Front = HalfLength - 0.8f;
    constexpr float Foot = -0.45f;
    // The wall reaches a little into the roof, so that no sky shows between the two.
    const auto widthAt = [](float height) {
        // The roof's inner face runs from 3 m at the foot to 0 at the ridge. The wall is 6 cm
        // wider at any height. Above the ridge, the share is held at zero, so the width cannot
        // become negative.
        return 0.06f + (HalfWidth + 0.25f) * std::max((Ridge - height) / (Ridge - Foot), 0.0f);
    };
    const Color planks = Paints::Plank.Shaded(1.05f);
    const Color lining = Color::Hex(0xCDAC80, Sheltered);
    Prop hut;
    for (const float side : {-1.0f, 1.0f}) {
        // Builds one part of the hut from the outline of its right half. `side` mirrors it for the
        // left half. The part is painted, shown and made solid in one go.
        const auto build = [&](const Outline& half, float thickness, float z, Color color) {
            const Shape shape = Extrude(Placed(half, {}, {side, 1}), Along::Z, thickness)
                                    .Move({0, 0, z})
                                    .PaintFaces([&](const Shape::Spot& spot) {
                                        // A face that looks along z is inside if it points toward
                                        // the middle of the hut. This needs the final position, so
                                        // the move has to come first. Other faces are inside if
                                        // they look downward, such as the underside of the roof.
                                        const bool isInside = std::abs(spot.normal.z) > 0.9f
                                                                  ? spot.normal.z * spot.position.z < 0
                                                                  : spot.normal.y < -0.2f;
                                        return isInside ? lining : color;
                                    });
            // The hut is darker toward the back, because daylight comes only through the door.
            hut.Far(Shape(shape).PaintCorners([&](const Shape::Spot& spot) {
                   // This goes from 0 at the front to 1 at the back, so the alpha falls from 0.62
                   // through 0.42 in the middle to 0.22.
                   const float inward = 0.5f - spot.position.z / (2 * HalfLength);
                   const Color dim = spot.color.Shaded(spot.position.y > Ridge - 1 ? 0.7f : 1);
                   // The alpha of a color tells the two sides apart: only the lining starts with
                   // the alpha `Sheltered`, and higher values are left alone as outdoor colors.
                   return spot.color.a > Sheltered ? spot.color : dim.WithAlpha(Lerp(0.62f, 0.22f, inward));
               }))
                .Collide(shape, Surface::Wood);
        };
        build({{HalfWidth + 0.25f, Foot}, {HalfWidth + 0.5f, Foot}, {0, Ridge + 0.4f}, {0, Ridge}}, 2 * HalfLength, 0,
              shingles);
        // The front wall has two parts on each side: this one beside the doorway, and the gable
        // above it. They share the edge at the height of the door, so both take their width there
        // from the same function.
        build({{DoorSize.x / 2, Foot},
               {widthAt(Foot), Foot},
               {widthAt(DoorSize.y), DoorSize.y},
               {DoorSize.x / 2, DoorSize.y}},
              0.14f, Front, planks);
        build({{0, DoorSize.y}, {widthAt(DoorSize.y), DoorSize.y}, {0, Ridge}}, 0.14f, Front, planks);
        build({{0, Foot}, {widthAt(Foot), Foot}, {0, Ridge}}, 0.14f, 0.2f - HalfLength, planks);
        Shape courses;
        // Nine dark strips from 0.04 to 0.92 of the slope suggest rows of shingles.
        for (float share = 0.04f; share < 0.95f; share += 0.11f) {
            // Here `height` is a share of the slope, not metres. The points lie 2 to 3 cm outside
            // the roof, to avoid z-fighting.
            const auto onSlope = [&](float height, float z) {
                return Vec3(side * Lerp(HalfWidth + 0.53f, 0.03f, height), Lerp(-0.43f, Ridge + 0.42f, height), z);
            };
            courses.Add(Panel({onSlope(share, -HalfLength), onSlope(share, HalfLength),
                               onSlope(share + 0.025f, HalfLength), onSlope(share + 0.025f, -HalfLength)},
                              Vec3(side, 0.5f, 0), shingles.Shaded(0.7f)));
        }
        hut.Near(courses);
        // The board lies in front of the roof's edge to avoid z-fighting.
        hut.Middle(Bar({side * (HalfWidth + 0.4f), -0.3f, HalfLength + 0.1f},
                       {side * 0.05f, Ridge + 0.2f, HalfLength + 0.1f}, 0.2f, Paints::Chalk));
        const float eaves = side * (HalfWidth + 0.24f);
        // The underside of the roof in front of the wall was painted like the room, although it is
        // outdoors. This panel covers it, 1 cm further in. At the ridge, it reaches 1 cm past the
        // middle, so that the two halves leave no gap.
        hut.Middle(Panel({{eaves, Foot, Front + 0.06f},
                          {eaves, Foot, HalfLength},
                          {-side * 0.01f, Ridge, HalfLength},
                          {-side * 0.01f, Ridge, Front + 0.06f}},
                         {-side, -0.5f, 0}, planks.Shaded(0.6f)));
    }
    // The window is only a pane in front of the gable. The wall behind it has no opening.
    const Shape pane = Panel({{-0.55f, 2.75f, Front + 0.1f}, {0.55f, 2.75f, Front + 0.1f}, {0, 3.8f, Front + 0.1f}},
                             Axis::Forward, Paints::Glass)
                           .UseMaterial(WindowPane);
    // The porch lies in front of the wall and reaches 0.9 m beyond the roof.
    hut.Middle(pane).Middle(Block({-1.6f, -0.2f, Front}, {1.6f, 0.08f, HalfLength + 0.9f}, Paints::Timber));
    hut.Slab(Range::Middle, {-HalfWidth, -0.3f, 0.2f - HalfLength}, {HalfWidth, FloorHeight, Front},
             lining.Shaded(0.9f), Surface::Wood);
    Prop goods = Cases(Paints::Olive);
    goods.Add(Sacks(Paints::Khaki), {2.5f, 0, 0});
    return hut.Add(AddContactShades(goods).Shelter(), {-1.3f, FloorHeight, -2.2f}, 8);
}

// Nave and tower are two rooms in a row. From the front, one passes the tower's door, then the
// passage, then the nave's left gate, which the turn by 90 degrees brings to the front.
Prop Chapel() {
    const Finish finish{.wall = Paints::Chalk,
                        .plinth = Paints::Stone,
                        .frames = Paints::Stone,
                        .thickness = 0.4f,
                        .dado = Color::Hex(0xB4C4C8)};
    const std::vector<Opening> lights{{-3.6f, 1, 1.1f, 3.8f}, {0, 1, 1.1f, 3.8f}, {3.6f, 1, 1.1f, 3.8f}};
    const std::vector door{Opening::Gate(0, 1.8f, 2.8f)};
    // The gate at the far end makes a second way out, behind the altar.
    const Room nave{{12, 8}, 5, finish, lights, door, lights, door};
    Prop hall = Walls(nave);
    hall.Add(PitchedRoof(nave, {.color = Tile, .rise = 3.6f, .overhang = 0.35f}));
    // The tower's back wall overlaps the nave's wall, so that no gap shows in the passage. Its doorway is larger than
    // the nave's, so that its frame does not show either.
    constexpr Vec3 Tower{0, 0, 6.06f};
    const std::vector passage{Opening::Gate(0, 1.94f, 2.85f)};
    Prop chapel;
    // The nave reaches from -8 to 4 m along z, and the tower begins at 6.06 - 2.1 = 3.96 m, so
    // they overlap by 4 cm. The passage is 7 cm wider than the gate on each side.
    chapel.Add(hall, {0, 0, -2}, 90)
        .Add(Walls({.size{4.2f, 4.2f}, .height = 13, .finish = finish, .front = door, .back = passage}), Tower);
    Prop goods;
    for (const float z : {-3.4f, -1.8f, -0.2f, 1.4f}) {
        goods.Add(Pew(), {-1.85f, 0, z}).Add(Pew(), {1.85f, 0, z});
    }
    goods.Add(Altar(8), {0, 0, -5.6f});
    chapel.Add(AddContactShades(goods).Shelter(), {0, FloorHeight, 0});
    // The steeple is modelled around the tower's own axis and moved with the same offset as the
    // tower's walls.
    Prop steeple;
    steeple.Far(Block({-2.3f, 12.9f, -2.3f}, {2.3f, 13.2f, 2.3f}, Paints::Stone));
    steeple.Far(Lathe({{3.2f, 13.2f}, {1.5f, 15.2f}, {0, 21}}, 4).Flat().Paint(Color::Hex(0x557A6E)));
    // Dark plates, 10 cm in front of the walls, stand for the openings of the belfry.
    steeple.Far(Plate({-0.55f, 10.2f}, {0.55f, 12.1f}, 2.2f, Paints::Soot).RepeatAround(4));
    steeple.Middle(Block({-2.2f, 9.2f, -2.2f}, {2.2f, 9.45f, 2.2f}, Paints::Stone));
    steeple.Middle(Rod({0, 7.6f, 2}, {0, 7.6f, 2.2f}, 0.7f, 10).Paint(Paints::Iron));
    // The hands start at the centre of the clock's face and stand out from it by half their
    // thickness.
    steeple.Middle(Bar({0, 7.6f, 2.2f}, {0.3f, 8, 2.2f}, 0.07f, Paints::Yellow)
                       .Add(Bar({0, 7.6f, 2.2f}, {-0.35f, 7.7f, 2.2f}, 0.07f, Paints::Yellow)));
    return chapel.Add(steeple, Tower);
}

Prop Windmill() {
    const Shape body = Lathe({{3.7f, -1}, {2.3f, 10.5f}}, 8).Flat().Paint(Color::Hex(0xCFC6B0));
    // One sail is built upright from the origin, because RepeatAround turns the copies about that
    // point. Only the finished cross is tilted and lifted to the hub.
    Shape sail = Bar({0, 0, 0}, {0, 8.4f, 0}, 0.22f, Paints::Timber);
    sail.Add(Block({0.1f, 1.8f, -0.03f}, {1.6f, 8.2f, 0.03f}, Color::Hex(0xD8CFB4)));
    // Five rungs, 1.6 m apart, run from 1.8 to 8.2 m, the lower and upper edge of the cloth.
    sail.Add(Bar({0, 1.8f, 0.04f}, {1.7f, 1.8f, 0.04f}, 0.09f, Paints::Timber).Repeat(5, {0, 1.6f, 0}));
    Prop mill;
    mill.Far(body).Collide(body, Surface::Concrete);
    mill.Far(Lathe({{2.75f, 10.4f}, {2.1f, 12}, {0, 13.4f}}, 8).Flat().Paint(Slate));
    // The axle is added after the move, so its coordinates are those of the mill. The lowest tip
    // hangs at 11 - 8.4 * cos(24°) = 3.3 m. There the tower's radius is about 3.2 m, so the sails
    // at 3.6 m pass in front of it.
    mill.Far(sail.RepeatAround(4, Along::Z)
                 .Rotate({0, 0, 24})
                 .Move({0, 11, 3.6f})
                 .Add(Bar({0, 11, 1}, {0, 11, 3.9f}, 0.45f, Paints::Timber)));
    mill.Middle(Lathe({{3.8f, -1}, {3.58f, 1}}, 8).Flat().Paint(Paints::Stone));
    mill.Middle(Block({-0.6f, 0, 3}, {0.6f, 2.2f, 3.55f}, Paints::Timber));
    // At 5.8 m, the tower's radius is 2.87 m, but its flat sides are only 2.87 * cos(22.5°) = 2.65
    // m from the axis. The windows stand 3 cm in front of every second side.
    return mill.Trim(FalseWindow({0, 5.8f, 2.68f}, {0.6f, 0.9f}, Paints::Timber).RepeatAround(4));
}

Prop Lighthouse() {
    constexpr int Bands = 5;
    constexpr float Height = 22;
    std::vector<Vec2> profile;
    // Five bands need six rings. With a ring at each change of color, no face lies in two bands.
    for (float band = 0; band <= Bands; ++band) {
        profile.emplace_back(Lerp(3.2f, 1.9f, band / Bands), Lerp(-1, Height, band / Bands));
    }
    const Shape shaft = Lathe(profile, 12).PaintFaces([](const Shape::Spot& spot) {
        // Turns the height into the number of the band, counted from the foot at -1 m. Each band
        // is 4.6 m high. At 6 m, the result is 1.52, so this is band 1, and odd bands are red.
        return static_cast<int>((spot.position.y + 1) / (Height + 1) * Bands) % 2 ? Paints::Red : Paints::Chalk;
    });
    Prop tower;
    tower.Far(shaft).Collide(shaft, Surface::Concrete);
    tower.Far(Lathe({{1.9f, Height - 0.8f}, {2.9f, Height}, {2.9f, Height + 0.25f}}, 12).Flat().Paint(Paints::Iron));
    tower.Far(Lathe({{1.3f, Height}, {1.3f, Height + 2.5f}}, 8).Paint(Paints::Lamplight).UseMaterial(LampGlass));
    tower.Emit(Source::Kind::Glare, {0, Height + 1.3f, 0}, 24);
    tower.Far(Lathe({{1.8f, Height + 2.5f}, {0.3f, Height + 3.7f}, {0, Height + 5}}, 8).Flat().Paint(Paints::Red));
    // Twelve posts, as many as the rail above has segments.
    tower.Middle(Bar({2.8f, Height, 0}, {2.8f, Height + 1.2f, 0}, 0.07f, Paints::Iron).RepeatAround(12));
    tower.Middle(Torus(2.8f, 0.05f, 12, 3).Paint(Paints::Iron).Move({0, Height + 1.2f, 0}));
    tower.Middle(Block({-0.6f, 0, 2.6f}, {0.6f, 2.2f, 3.2f}, Paints::Teal));
    // The shaft gets narrower toward the top. Over 5 m, its flat sides move inward by 1.3 * 5 / 23
    // * cos(15°) = 0.273 m, so each higher window moves back by nearly the same distance.
    return tower.Trim(FalseWindow({0, 6, 2.72f}, {0.5f, 0.9f}, Paints::Iron).Repeat(3, {0, 5, -0.275f}));
}

}  // namespace Content::Maps
