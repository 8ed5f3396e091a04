/// The three places at the edge of Orlava's bowl.
#include "content/maps/kit/kit.h"
#include "content/maps/places/orlava.h"

namespace Content::Maps::Orlava {
namespace {

// Works in the camp's own frame, where positions are {x, z} and turn with the plot. The road comes
// in along x = 0 from negative z and ends at z = -10, short of the fire.
void AddCamp(Layout& layout) {
    // One colour for each bearing in the loop below, taken in turn by hut++. A sixth hut needs a
    // sixth colour.
    constexpr std::array Shingles = {Color::Hex(0x7D5843), Color::Hex(0x56705A), Color::Hex(0x82604A),
                                     Color::Hex(0x596169), Color::Hex(0x7A6A4C)};
    TaskLocation site(layout, Camp, {TaskKind::Area, TaskGrade::Bronze, "taskOrlavaCamp"});
    site.Paint(Ground::Track, {-7, -12}, {7, 13}, 3);
    // The huts stand in a ring and look at the fire.
    int hut = 0;
    for (const float bearing : {-96.0f, -55.0f, -18.0f, 20.0f, 57.0f}) {
        // The ring is an ellipse of 16.5 by 15 m around {0, 6}; this helper plot has no yaw, so At
        // only shifts. Adding 180 to the bearing turns a hut back towards the middle.
        const Vec2 place = Plot{{0, 6}}.At(16.5f * Heading(bearing).x, 15 * Heading(bearing).y);
        site.Put(RoofHut(Shingles[hut++]), {place.x, place.y}, bearing + 180);
        // The path covers the stretch from 30 to 80 percent of the way out, so it stops short of
        // both fire and hut. A hut at {0, 21} would get one from z = 10.5 to z = 18.
        site.Footpath({{place.x * 0.3f, 6 + (place.y - 6) * 0.3f}, {place.x * 0.8f, 6 + (place.y - 6) * 0.8f}}, 1.5f);
    }
    site.Put(Campfire(), {0, 7});
    site.Put(Logs(), {-5.4f, 6}, 76);
    site.Put(Logs(), {5.6f, 5}, -80);
    site.Put(Logs(), {-1, 13.5f}, 6);
    site.Put(Shelter({10, 6}, Weathered), {15, -7}, -90);
    site.Put(MessTable(), {14, -9.5f}, 90);
    site.Put(MessTable(), {14.5f, -5}, 85);
    site.Put(Woodpile(), {9, -12}, 70);
    site.Put(Woodpile(), {-8, -6}, 20);
    site.Put(Watchtower(), {-18, -14}, 160);
    site.Put(Flagpole(Paints::OwnFlag), {-4.6f, -4});
    site.Put(StringOfLights(11), {0, -1.5f}, 5);
    site.Put(NoticeBoard(), {4.6f, -13}, 200);
    site.Put(Fingerpost(), {-4.6f, -16}, 10);
    site.Put(Stranded(Boat(4.4f, Paints::Teal), 20), {18, -17}, 60);
    site.Put(Stranded(Boat(4.4f, Umber), -16), {21.5f, -15}, 66);
    site.Put(Laundry(3), {-21, 3}, 70);
    site.Put(Crate(), {5, -5}, 15);
    site.Put(Barrels(Paints::Blue), {-12, -19}, 30);
    // The two fences leave the road a gap from x = -5 to x = 5.
    site.Run(RailFence, {{-5, -26}, {-16, -24}, {-24, -18}});
    site.Run(RailFence, {{5, -26}, {15, -24}});
    site.Plant(
        Pine(),
        {{-24, -8}, {-27, 8}, {-22, 19}, {-10, 27}, {4, 28}, {17, 25}, {25, 14}, {27, 0}, {24, -22}, {-13, -28}});
    site.Plant(Birch(), {{-9, 22}, {9, 23.5f}, {23, 7}, {-8, -11}});
    site.Plant(Bush(), {{-11, -12}, {10, -18}, {-20, -3}, {20, 3}, {0, 25}});
    site.Plant(Flowers(), {{-7, 0}, {7, 0}, {-6, -9}, {6, -9}, {8, 14}}, 1.2f);
    site.PutTaskProp(Sandbags(3.2f), {1.5f, -9}, -6);
    site.PutTaskProp(Pickup(Drab), {-9, 0}, 130);
    site.PutTaskProp(Flagpole(Paints::EnemyFlag), {4.8f, -2});
    // Stands 1.2 m behind the sandbags at {1.5, -9} and looks over them down the road, so both
    // have to move together.
    site.Guard({1.5f, -7.8f}, 180, {{5, -3.6f}});
    site.Guard({-8.4f, -4.8f}, 190);
    site.Patrol({{0, -15}, {0.5f, 1}, {-9, 8}, {-2, 10.5f}});
    site.Patrol({{9, -4}, {9, 8}, {4, 16.5f}, {-6, 16}});
    // Both actions face the fire at {0, 7}: from {2, 8}, a yaw of 250 points along about {-0.94,
    // -0.34}.
    site.Action({2, 8}, 250);
    site.Action({-2, 5.6f}, 60);
}

void AddBrickworks(Layout& layout) {
    constexpr Color Clay = Color::Hex(0x9C6A4A);
    TaskLocation site(layout, Brickworks, {TaskKind::Area, TaskGrade::Silver, "taskOrlavaBrickworks"});
    site.Paint(Ground::Track, {-22, -20}, {20, 22}, 3);
    // The kiln shares this roof's spot and yaw to stand beneath it.
    site.Put(Shelter({21, 10}, Paints::Rust), {-14, 6}, 90);
    site.Put(Kiln(), {-14, 6}, 90);
    site.Put(Smokestack(24), {-15, 22});
    site.Put(Shelter({16, 7}, Weathered), {15, 11}, 90);
    // The roof above is 16 m long and turned by 90, so it spans z = 3 to z = 19, and the stacks
    // from 5 to 17 fit beneath it.
    for (const float z : {5.0f, 9.0f, 13.0f, 17.0f}) {
        site.Put(BrickStacks(), {15, z}, 90);
    }
    site.Put(Office(), {14, -14}, -90);
    site.Put(Heap(4.2f, Clay), {-18, -15});
    site.Put(Heap(3, Clay.Shaded(1.1f)), {-12.5f, -18});
    site.Put(Excavator(Paints::Yellow), {-24, -7}, 160);
    site.Run(Rails, {{6.6f, -24}, {6.6f, 27}}, 8);
    // Both skips keep the x of the rails, 6.6, to stand on the track.
    site.Put(Skip(Paints::Rust), {6.6f, -4}, 90);
    site.Put(Skip(Umber), {6.6f, 14}, 90);
    site.Put(BrickStacks(), {-5.2f, -9}, 10);
    site.Put(BrickStacks(), {-5, 1}, 82);
    site.Put(BrickStacks(), {-4.5f, 13}, -16);
    site.Put(BrickStacks(), {1, 22}, 6);
    site.Put(BrickStacks(), {-6, -21}, -12);
    site.Put(Pallet(Paints::Brick), {4, 7}, 15);
    site.Put(Barrels(Drab), {20, -3}, 20);
    site.Put(EmptyPallets(), {9.5f, 4}, 20);
    site.Put(Rubble(Paints::Brick, 4), {-8, -6});
    site.Put(Rubble(Paints::Brick, 5), {-2.6f, 18});
    site.Put(Shed(Weathered), {19, 24}, 210);
    site.Put(Floodlight(), {4.6f, -8}, -60);
    site.Run(PicketFence, {{5, -28}, {17, -25}, {25, -18}});
    site.Plant(Birch(), {{-26, 8}, {-25, 18}, {24, 4}, {9, 27}, {-4, 28}});
    site.Plant(Bush(), {{-22, 14}, {23, 16}, {-9, -26}, {21, -21}});
    site.WheelTracks({{0, -14}, {0, -2}, {-1, 8}, {-3, 17}});
    site.WheelTracks({{0, -20}, {-6, -14}, {-13, -11}});
    site.Craters({{2, -12}, {-2, 6}});
    site.PutTaskProp(Truck(Drab, Load::Crates), {2.5f, 14.5f}, 175);
    site.PutTaskProp(Flagpole(Paints::EnemyFlag), {9, -8});
    site.PutTaskProp(Campfire(), {-7, 19.5f});
    // The two spots use brick stacks as cover: the first is 1.2 m behind the stack at z = -9, the
    // second 1.4 m behind the one at z = 13.
    site.Guard({-5.4f, -7.8f}, 180, {{-5, 14.4f}});
    site.Guard({5, -2}, 185);
    // The third coordinate lifts both spots onto the office at {14, -14}, so they have to follow
    // it if it moves.
    site.Guard({12.5f, -16, OfficeHeight}, 210, {{12.5f, -12, OfficeHeight}});
    site.Patrol({{0, -18}, {0.5f, -4}, {0.5f, 10}});
    site.Patrol({{-7, 10}, {-7, -3}, {-13, -10}, {-20, -9}});
    site.Patrol({{10.2f, 20}, {10.2f, 6}, {20.5f, 4}, {20, 18}});
    site.Action({-8.4f, 18.6f}, 70);
    site.Action({15, 15}, -90);
    site.Action({14, -14}, -90);
    site.SeenFrom({1, -42}, {-3, 0, 7});
}

void AddAirfield(Layout& layout) {
    constexpr Color Sheets = Color::Hex(0x8B978D);
    TaskLocation site(layout, Airfield, {TaskKind::Area, TaskGrade::Silver, "taskOrlavaAirfield", 1});
    // The landing strip lies between the road and the hangars.
    site.Paint(Ground::Dry, {-RunwayReach, RunwayAt - 8}, {RunwayReach, RunwayAt + 8}, 0.8f);
    // The strip has covered the road to the hangars. Paint it again: it is the last road in the list.
    layout.land.Paint(layout.land.Roads().back().route, 3, Ground::Track, 0.6f);
    site.Paint(Ground::Track, {-24, -10}, {24, 8}, 2);
    // Unlike the calls on site, layout.Line takes positions on the map, so Airfield.At converts
    // them. The rows run along both edges of the strip, half a metre outside its paint, and leave
    // 12 m open in the middle.
    for (const float edge : {RunwayAt - 8.5f, RunwayAt + 8.5f}) {
        layout.Line(MarkerPost(), {Airfield.At(-RunwayReach, edge), Airfield.At(-6, edge)}, 14, 0, 0);
        layout.Line(MarkerPost(), {Airfield.At(6, edge), Airfield.At(RunwayReach, edge)}, 14, 0, 0);
    }
    site.Put(Hangar(Sheets), {-16, 14}, 180);
    site.Put(Hangar(Drab), {15, 16}, 180);
    site.Put(LightPlane(Paints::Ochre), {-16, 13}, 170);
    site.Put(LightPlane(Paints::Yellow), {-12, -3}, 215);
    site.Put(Office(), {1, 26}, 180);
    site.Put(Windsock(), {25, -7}, 20);
    site.Put(StorageTank(2.3f, 3, Drab), {-27, 2});
    site.Put(Barrels(Paints::Ochre), {-23, -3}, 70);
    site.Put(Generator(), {-5, 7}, 90);
    site.Put(Sandbags(3.2f), {5.5f, -5}, -8);
    site.Put(Sandbags(3.2f), {-4.8f, 14}, 90);
    site.Put(SandbagNest(), {-4.5f, -9.5f}, 180);
    site.Put(Crate(), {4.6f, 6}, 25);
    site.Put(Crate(), {19, 2}, -15);
    site.Put(HayBales(), {14, -8.5f}, 10);
    site.Put(HayBales(), {-20, -9}, -20);
    site.Put(AmmunitionCrates(), {8, 1.5f}, 70);
    site.Put(Cases(Drab), {-9, 1.5f}, 30);
    site.Put(Jerrycans(Paints::Yellow), {-9.5f, -6}, 40);
    site.Put(Floodlight(), {5.6f, 10}, 190);
    site.Put(Floodlight(), {-26, 12}, 120);
    // The road passes through about {-8, -32}, so the fences stay open from x = -16 to x = 2.
    site.Run(WireFence, {{-16, -33}, {-32, -33}});
    site.Run(WireFence, {{2, -33}, {20, -33}});
    site.Plant(Poplar(), {{-28, 18}, {-28, 23}, {27, 14}, {27, 20}, {27, 26}});
    site.Plant(Oak(), {{-10, 28}, {14, 29}}, 0.9f);
    site.Craters({{8, -16}, {-15, -19}, {1, -1}});
    site.WheelTracks({{0, -30}, {0, -12}, {1, 2}, {1, 16}});
    // Leads from the first hangar to the strip and then along it, as a taxiing plane would.
    site.WheelTracks({{-16, 6}, {-14, -6}, {-26, -17}, {-60, -19}});
    site.PutTaskProp(Burning(LightPlane(Paints::Teal)), {12, -15}, 60);
    site.PutTaskProp(CamouflageNet({8, 7}, Drab), {16, 3});
    site.PutTaskProp(Flagpole(Paints::EnemyFlag), {-2, 19});
    site.Guard({-4.5f, -9.2f}, 180, {{-5, 8.6f}});
    site.Guard({5.7f, -3.8f}, 180, {{8.4f, 3}});
    site.Guard({2.5f, 24.5f, OfficeHeight}, 180, {{-1, 24.5f, OfficeHeight}});
    site.Guard({-3.6f, 14}, 90);
    site.Patrol({{0.5f, -11}, {0.5f, 4}, {1, 15}});
    site.Patrol({{-22, -6}, {-16, 0}, {-8, 4}, {-7.5f, -7}});
    site.Patrol({{22, -5}, {20, 5}, {11, 5}, {10, -5}});
    site.Action({17, 12}, 180);
    site.Action({16, 4.5f}, 200);
    site.Action({-20, 10}, 170);
    // The view starts just outside the gap in the fence, where the road comes in.
    site.SeenFrom({-9, -34}, {1, 0, 3});
}

}  // namespace

// Call this after LayRoads: AddAirfield takes the last entry in the list of roads, so the list
// must not be empty, and a road added in between would be repainted in place of the right one.
void AddOutlands(Layout& layout) {
    AddCamp(layout);
    AddBrickworks(layout);
    AddAirfield(layout);
}

}  // namespace Content::Maps::Orlava
