/*
 * Fills six levelled plots with buildings, props, guards and patrols, and supplies the small
 * homestead that the village and the croft share. Each builder opens a TaskLocation and works in
 * the plot's own frame, {x, z} from its middle with an optional height, so a whole place turns
 * with its plot. Scenery goes down first, then the people, whose spots are picked to suit it:
 * behind sandbags, on roofs, beside fires. Moving a prop therefore often means moving a guard or
 * an action too. The roads arrive along x = 0 from negative z, and the gaps in walls and fences
 * are left for them.
 */
#include "content/maps/kit/kit.h"
#include "content/maps/places/orlava.h"

namespace Content::Maps::Orlava {
namespace {

// Joins two log piles, 1.8 m apart, into one prop, so that a single yaw turns both about the
// first.
Prop TimberStack() {
    return Prop().Add(Logs()).Add(Logs(), {0, 0, 1.8f});
}

void AddSawmill(Layout& layout) {
    TaskLocation site(layout, Sawmill, {TaskKind::Area, TaskGrade::Bronze, "taskOrlavaSawmill"});
    site.Paint(Ground::Track, {-15, -12}, {16, 14}, 4);
    site.Put(Barn(Weathered), {-2, 16}, 180);
    site.Put(Smokestack(15), {7.5f, 19});
    // Turned by 90, the roof spans x = -18 to -10 and z = -6 to 6, which covers the logs and the
    // generator put down next.
    site.Put(Shelter({12, 8}, Paints::Rust), {-14, 0}, 90);
    site.Put(Logs(), {-15, 0}, 90);
    site.Put(Generator(), {-12, 3.5f}, 90);
    site.Put(Cottage(4), {18, 1}, -90);
    site.Put(Shed(Umber), {-12, -18}, 70);
    site.Put(TimberStack(), {9, -14}, 10);
    site.Put(TimberStack(), {-22, 12}, 60);
    site.Put(Logs(), {-5, -7}, -25);
    site.Put(Logs(), {17, 15}, -40);
    site.Put(Woodpile(), {13.5f, -6}, 80);
    site.Put(Woodpile(), {-5.5f, -22}, 80);
    site.Put(Pallet(Paints::Plank), {4, 6}, 15);
    site.Put(Truck(Paints::Teal, Load::Crates), {8, -3}, -20);
    site.Put(Floodlight(), {-8, 8}, 140);
    site.Run(RailFence, {{5, -26}, {20, -21}, {27, -8}});
    site.Run(RailFence, {{-5, -27}, {-19, -23}});
    site.Plant(Pine(), {{-25, -10}, {-28, 2}, {-14, 26}, {14, 27}, {26, 12}, {3, 29}, {22, -14}});
    site.WheelTracks({{0, -10}, {3, -2}, {8, 4}, {12, 12}});
    site.WheelTracks({{0, -4}, {-2, 4}, {-2, 12}});
    site.PutTaskProp(Pickup(Drab), {-2, 2}, 150);
    site.PutTaskProp(Campfire(), {10, 9});
    site.PutTaskProp(Flagpole(Paints::EnemyFlag), {12, 5});
    site.Guard({-5.5f, -5.2f}, 180, {{-13, -1}});
    // The timber stack at {9, -14} has its second pile near z = -12.2, so this guard stands about
    // 1.7 m behind it.
    site.Guard({9, -10.5f}, 190);
    site.Patrol({{1, -16}, {2, 2}, {-8, 5}, {-9, -12}});
    // This round goes about both the barn and the smokestack.
    site.Patrol({{-12, 10}, {-11, 23}, {11, 23}, {12, 12}});
    site.Action({-2, 15}, 180);
    site.Action({8.8f, 8.5f}, 70);
}

void AddRadar(Layout& layout) {
    TaskLocation site(layout, RadarHill, {TaskKind::Area, TaskGrade::Gold, "taskOrlavaRadar", 1});
    site.Paint(Ground::Track, {-11, -12}, {12, 12}, 3);
    // The three runs form a square of about 44 by 42 m with three openings: x = -4 to 4 for the
    // road, z = -2 to 4 in the west and z = 7 to 12 in the east. Patrols and guards below rely on
    // these openings.
    site.Run(WireFence, {{-4, -21}, {-22, -21}, {-22, -2}});
    site.Run(WireFence, {{-22, 4}, {-22, 21}, {22, 21}, {22, 12}});
    site.Run(WireFence, {{22, 7}, {22, -21}, {4, -21}});
    site.Put(BoomGate(), {-4, -20});
    site.Put(Radar(), {2, 8}, 200);
    site.Put(RadioMast(26), {-16, 16});
    site.Put(Bunker(), {-11, -13}, 180);
    site.Put(Office(), {14, 3}, -90);
    site.Put(Watchtower(), {17, -16}, 180);
    site.Put(Container(Drab), {-6, 17});
    site.Put(OpenContainer(Drab), {-14, 4}, 20);
    site.Put(Generator(), {7, 15}, 10);
    site.Put(SandbagNest(), {7, -15}, 180);
    site.Put(Sandbags(3.2f), {-2, -5});
    site.Put(Sandbags(3.2f), {-17, -3}, 90);
    site.Put(ConcreteBarrier(3), {-5, -26}, 20);
    site.Put(ConcreteBarrier(3), {6, -28}, -15);
    site.Put(Barrels(Drab), {6, -3}, 70);
    // The camouflage net below hangs over this same spot, and an action at {-6, 7.6} faces the
    // crates.
    site.Put(AmmunitionCrates(), {-6, 6}, -20);
    site.Put(TankTrap(), {-11, -25}, 20);
    site.Put(TankTrap(), {12, -25}, 50);
    site.Put(Floodlight(), {4.5f, -9}, -120);
    site.Craters({{-3, -24}, {6, 4}});
    site.WheelTracks({{0, -10}, {2, -2}, {7, 6}, {12, 14}});
    site.PutTaskProp(Truck(Drab), {15, 16}, 95);
    site.PutTaskProp(CamouflageNet({7, 6}, Drab), {-6, 6});
    site.PutTaskProp(Flagpole(Paints::EnemyFlag), {-5, -9});
    // Shares x and z with the watchtower and takes its height, so it has to move with the tower.
    site.Guard({17, -16, WatchtowerHeight}, 200);
    site.Guard({7, -15}, 180, {{6.8f, -1.8f}});
    site.Guard({-9.5f, -14}, 180, {{-12.5f, -14}});
    site.Guard({12.5f, 1, OfficeHeight}, 220, {{15.5f, 1, OfficeHeight}});
    site.Guard({-2, -3.8f}, 180);
    // Looks along -x over the sandbags at {-17, -3}, towards the western opening in the fence.
    site.Guard({-15.8f, -3}, -90);
    site.Patrol({{0, -16}, {2, 0}, {-9, 0}, {-19, 1}});
    site.Patrol({{-19, 9}, {-9, 12}, {6, 12}, {19, 11}});
    // Walks outside the eastern fence and comes in through its opening: on the way from {25, 9.5}
    // to {8, 11} it crosses x = 22 at about z = 9.8. The third point brings it back to the
    // opening; without it the walk would cut through the fence.
    site.Patrol({{25, 9}, {25, -12}, {25, 9.5f}, {8, 11}});
    site.Patrol({{-25, -12}, {-25, 12}});
    site.Action({-6, 7.6f}, 180);
    site.Action({13.5f, 3}, -90);

    site.SeenFrom({0, -33}, {0, 0, 4});
}

void AddVillage(Layout& layout) {
    TaskLocation site(layout, Village, {TaskKind::Residential, TaskGrade::Silver, "taskOrlavaVillage"});
    site.Paint(Ground::Track, {-10, -1}, {9, 13}, 2);
    // The highway is the village street, and the sign of x picks the side of it. Among these
    // seeds, 1, 3 and 5 give garden beds, 0 and 2 give laundry.
    AddHolding(site, Cottage(0), {-11, -29}, 0);
    AddHolding(site, Cottage(1), {11, -25}, 1);
    AddHolding(site, TownHouse(2), {-11.5f, -12}, 3);
    AddHolding(site, TownHouse(3), {11.5f, -9}, 2);
    AddHolding(site, Cottage(7), {11, 28}, 5);
    site.Put(Chapel(), {-11, 23}, 160);
    site.Put(Graves(), {-23, 21}, 70);
    site.Put(TownHouse(6), {19, 14}, -110);
    site.Put(Barn(Umber), {-24, 5}, 90);
    site.Put(Shed(Weathered), {28, -5}, -30);
    site.Run(FieldWall, {{-16, 14}, {-28, 16}, {-28, 27}});
    site.Run(FieldWall, {{5.5f, -19}, {5.5f, -15}, {12, -16}});
    site.Run(FieldWall, {{-5.5f, -21}, {-5.5f, -17}});
    site.Put(Well(), {-6, 4});
    site.Put(Stall(3), {6.5f, 12}, -110);
    site.Put(Cart(), {-14, 0}, 20);
    site.Put(Tractor(), {4.8f, -33}, 10);
    site.Put(Woodpile(), {-15, -20});
    site.Put(HayBales(), {-16, 9}, 60);
    site.Put(Barrels(Paints::Blue), {9, -1}, 10);
    site.Put(StreetLamp(), {4.4f, -2}, -90);
    site.Put(StreetLamp(), {-4.4f, -22}, 90);
    // Hangs across the street between the town houses at z = -12 and z = -9, with its middle
    // halfway at -10.5. They are 23 m apart in x and 3 m in z, a slant of about 7.4 degrees, which
    // the yaw of -8 follows.
    site.Put(Bunting(15.4f), {0, -10.5f, 5.2f}, -8);
    site.Put(Bench(), {-9, 9.5f}, 120);
    site.Plant(Oak(), {{-11, 8}, {30, 16}, {-30, -14}}, 1.1f);
    site.Plant(Birch(), {{-20, 32}, {-4, 36}, {22, -31}, {25, -16}});
    site.Plant(Bush(), {{-9, -35}, {9, -31}, {15, 21}, {-17, -5}, {16, -17}});
    site.Craters({{-6, -42}});
    site.PutTaskProp(Tank(Drab), {2, 19}, 170);
    site.PutTaskProp(Sandbags(3.2f), {-2.5f, -6}, 5);
    // The first spot is 1.2 m behind the sandbags at z = -6, the second 1.8 m behind the well.
    site.Guard({-2.5f, -4.8f}, 180, {{-6, 5.8f}});
    site.Guard({7.5f, -14.3f}, 190);
    site.Guard({-10.3f, 21}, 160);
    site.Guard({-23, 5}, 90);
    site.Patrol({{0, -20}, {1, 8}, {-2, 12}});
    // Leads round the back of the western houses and returns to the street between two of them.
    site.Patrol({{-17, 2}, {-23, -9}, {-23, -20}, {-8, -19}, {0, -14}});
    site.Patrol({{10, 4}, {24, 2}, {23, -12}, {22, -20}});
    site.Action({7.8f, 12.6f}, -110);
    site.Action({-11, -12}, 90);
    site.Action({11, -9}, -90);
}

void AddMillFarm(Layout& layout) {
    TaskLocation site(layout, MillFarm, {TaskKind::Residential, TaskGrade::Bronze, "taskOrlavaFarm"});
    site.Paint(Ground::Track, {-9, -9}, {10, 11}, 3);
    // A small patch of field; the two round bales lie on it, and the stone wall closes two of its
    // sides.
    site.Paint(Ground::Dry, {-27, -27}, {-7, -15});
    site.Put(Windmill(), {-5, 22}, 190);
    site.Put(TownHouse(1), {-14, 0}, 90);
    site.Put(Barn(Umber), {15, 3}, -90);
    site.Put(Silo(), {15, 14});
    site.Put(Shed(Weathered), {9, -15}, -60);
    site.Put(Tractor(), {4, 9}, 220);
    site.Put(Well(), {-4, -3});
    site.Put(HayBales(), {6, -5}, 20);
    site.Put(HayBales(), {-6, 10}, -30);
    site.Put(Cart(), {4, 17}, 10);
    site.Put(Woodpile(), {-14, -6.5f});
    site.PlantBeds({6, 5}, {-23, 2}, 90);
    site.Put(Laundry(4), {-16, 10}, 15);
    site.Put(Haystack(), {24, -9});
    site.Put(Haystack(), {19, -15});
    site.Put(RoundBale(), {-12, -20}, 30);
    site.Put(RoundBale(), {-19, -23}, 80);
    site.Run(FieldWall, {{-4.5f, -24}, {-4.5f, -12}, {-13, -12}});
    site.Run(RailFence, {{4.5f, -30}, {4.5f, -20}, {16, -23}, {28, -14}});
    site.Plant(Oak(), {{-21, -10}});
    site.Grove(FruitTree(), {-24, 14}, {-13, 21}, 5.5f);
    site.PutTaskProp(Pickup(Drab), {-1, 5}, 200);
    site.PutTaskProp(Campfire(), {-2, 14});
    // The first spot lies 1.2 m behind the field wall at z = -12, the second behind the well.
    site.Guard({-7, -10.8f}, 180, {{-4, -1.2f}});
    site.Patrol({{1, -12}, {2, 1}, {7, 12}, {8, 23}});
    site.Patrol({{-18, -9}, {-27, -4}, {-27, 8}, {-10, 7}});
    site.Action({-13, 0}, 90);
    site.Action({-3.2f, 13.5f}, 70);
    site.Action({6.5f, -3.6f}, 200);
    site.SeenFrom({0, -36}, {0, 0, 4});
}

void AddHalt(Layout& layout) {
    TaskLocation site(layout, Halt, {TaskKind::Patrol, TaskGrade::Silver, "taskOrlavaHalt", 1});
    site.Paint(Ground::Track, {-16, -12}, {16, 1}, 2);
    site.Paint(Ground::Rock, {-141, 4}, {190, 8}, 0.6f);
    site.Paint(Ground::Rock, {-30, 10}, {30, 14}, 0.6f);
    // The railway crosses the highway at x = 0 and runs far outside the plot. It needs the strip
    // that LayOutOrlava levels at the same z = 6, and the tunnel mouth placed there near its
    // western end.
    site.Run(Rails, {{-142.5f, 6}, {190, 6}}, 6.95f);
    site.Run(Rails, {{-30, 12}, {30, 12}}, 8);
    site.Put(Paving({26, 4}), {-14, 1.5f});
    site.Put(TownHouse(8), {-14, -4.5f}, 180);
    site.Put(Awning({7, 3}, Paints::Teal), {-14, 1});
    site.Put(WaterTower(), {16, -2});
    // The wagons take their z from the tracks, 12 for the siding and 6 for the main line, and stay
    // off x = 0, where the road crosses.
    site.Put(Wagon(Paints::Rust), {-12, 12}, 90);
    site.Put(Wagon(Drab), {12, 6}, 90);
    site.Put(Wagon(Umber), {24.5f, 6}, 90);
    site.Put(Wreck(Wagon(Paints::Blue)), {10.3f, 18}, 68);
    site.Put(Shed(Paints::Teal), {12, -15}, -90);
    site.Put(BoomGate(), {-4.2f, 2.5f});
    site.Put(Logs(), {-15, 21}, 10);
    site.Put(Pipes(), {21, -10}, 60);
    site.Put(Pallet(Paints::Chalk), {6.5f, -4}, 15);
    site.Put(Crate(), {-6, -8}, 30);
    site.Put(Barrels(Paints::Ochre), {-22, 1});
    site.Put(CableDrum(), {-23, -7}, 20);
    site.Put(ConcreteBarrier(3), {-5.5f, -18}, 15);
    site.Put(StreetLamp(), {4.5f, 1}, -90);
    site.Run(FieldWall, {{5, -28}, {5, -21}});
    site.Run(FieldWall, {{-11, -15}, {-22, -15}});
    site.Plant(Birch(), {{-26, -13}, {19, -20}, {-5, 26}, {-24, 22}, {22, 22}});
    site.PutTaskProp(Truck(Drab, Load::Crates), {-3, 19}, 20);
    site.PutTaskProp(AmmunitionCrates(), {2, 9}, 5);
    site.Patrol({{0, -14}, {0, 7}, {-18, 7}});
    site.Patrol({{26, 2}, {9, 2}, {9, -9}, {24, -5}});
    site.Patrol({{-22, 16}, {-7, 16}, {2, 13}, {20, 11}});
    site.Patrol({{-26, 4}, {-26, -10}, {-9, -12}});
    // Both spots lie 1.4 m behind cover: the pallet at z = -4 and the crate at z = -8.
    site.Guard({6.5f, -2.6f}, 180, {{-6, -6.6f}});
    site.Guard({-14, -5}, 180);
    site.Action({-15, 2}, 0);
    site.Action({2, 10.4f}, 180);
    site.Action({-6, 22}, 120);
}

void AddBattery(Layout& layout) {
    TaskLocation site(layout, Battery, {TaskKind::Patrol, TaskGrade::Gold, "taskOrlavaBattery", 1});
    // The road ends at the middle of the plot, and from there two footpaths fork to the back.
    site.Footpath({{0, 0}, {-10, 5}, {-16, 15}}, 3);
    site.Footpath({{0, 0}, {8, 8}, {10, 20}}, 3);
    // All parts of a gun pit are placed from its spot: the pit at {-11, -4} gets its front
    // sandbags at {-11, -8} and its net at {-11, -1.5}. The type of the list is deduced from the
    // first entry, so that one has to name Spot.
    for (const Spot pit : {Spot{-11, -4}, {10, -2}}) {
        site.Paint(Ground::Track, {pit.x - 3, pit.z - 3}, {pit.x + 3, pit.z + 4});
        site.Put(Sandbags(4), {pit.x, pit.z - 4});
        site.Put(Sandbags(3.2f), {pit.x - 4.2f, pit.z - 2}, 60);
        site.Put(Sandbags(3.2f), {pit.x + 4.2f, pit.z - 2}, -60);
        // The gun looks along -z over the front sandbags; the pit stays open at the back.
        site.PutTaskProp(FieldGun(), pit, 180);
        site.PutTaskProp(CamouflageNet({9, 7}, Drab), {pit.x, pit.z + 2.5f});
    }
    site.Craters({{-2, -20}, {5, -6}, {-3, -12}, {19, -2}});
    site.Put(Shed(Paints::Timber), {-2, 21}, 170);
    site.Put(Watchtower(), {20, 8}, 200);
    site.Put(Ruin(Paints::Stone, 7), {-20, 10}, 110);
    site.Put(Logs(), {-7, -19}, 20);
    site.Put(Logs(), {14, -16}, -30);
    site.Put(Woodpile(), {3, 19}, 70);
    site.Put(AmmunitionCrates(), {-2, 7}, 15);
    site.Plant(Pine(), {{-6, -27},
                        {7, -23},
                        {-17, -16},
                        {-23, -7},
                        {22, -9},
                        {6.5f, -11},
                        {-9, 13},
                        {15, 15},
                        {-12, 26},
                        {8, 27},
                        {26, 2},
                        {-27, 3},
                        {20, 23},
                        {-15, -26}});
    site.Plant(Boulder(), {{19, -20}, {-20, -21}, {-18, 21}, {26, 15}});
    site.Plant(Bush(), {{-5, -13}, {8, -18}, {-19, -1}, {17, -6}, {6, 14}});
    site.PutTaskProp(Tent(Drab), {12, 20}, 20);
    site.PutTaskProp(Campfire(), {1, 13});
    site.Patrol({{0, -12}, {0, 2}, {-6, 10}});
    site.Patrol({{-13, -13}, {-20, -11}, {-24, 1}, {-14, 5}});
    site.Patrol({{10, -12}, {19, -12}, {24, -4}, {16, 4}});
    site.Patrol({{-14, 17}, {-7, 27}, {4, 25}, {6, 10}});
    site.Patrol({{-11, -23}, {0, -24}, {13, -23}});
    // These two guards stand 1.3 m behind the front sandbags of the pits. Their numbers are
    // written out, so they don't follow when a pit is moved in the loop above.
    site.Guard({-11.5f, -6.7f}, 180, {{-14, -4}});
    site.Guard({10.5f, -4.7f}, 180, {{13, -2}});
    site.Guard({20, 8, WatchtowerHeight}, 210);
    site.Guard({-20, 10}, 150);
    site.Action({0, 12}, 40);
    site.Action({-2, 8.4f}, 180);
    site.Action({12, 20}, 200);
}

}  // namespace

// Expects the street on x = 0. The sign of spot.x mirrors the whole holding, and 0 counts as the
// positive side. A house at x = -11 gets a yaw of 90 and looks along +x to the street, with its
// bench at x = -7 and its garden at x = -19.
void AddHolding(Site& site, const Prop& house, Spot spot, int seed) {
    const float side = spot.x < 0 ? -1 : 1;
    site.Put(house, spot, -90 * side);
    site.Footpath({{0, spot.z}, spot}, 1.6f);
    site.Put(Bench(), {spot.x - side * 4, spot.z + 2.7f}, 90);
    const Spot behind{spot.x + side * 8, spot.z + 1};
    // Odd seeds plant beds; even ones hang laundry and hand the seed on to it.
    if (seed % 2) {
        site.PlantBeds({5, 4}, behind, 90);
    } else {
        site.Put(Laundry(seed), behind, 90);
    }
    // The fence starts 1.5 m beside the footpath to leave the way to the door open, follows the
    // street 5.2 m from its middle, then turns in to the house. The flowers stand 0.8 m behind it.
    site.Run(PicketFence, {{side * 5.2f, spot.z + 1.5f}, {side * 5.2f, spot.z + 6}, {spot.x, spot.z + 6.2f}});
    site.Plant(Flowers(), {{side * 6, spot.z + 3}, {side * 6, spot.z + 4.5f}, {side * 6, spot.z - 3}}, 1.2f);
    site.Plant(FruitTree(), {{spot.x + side * 8, spot.z - 4.5f}});
}

void AddTasks(Layout& layout) {
    AddSawmill(layout);
    AddRadar(layout);
    AddVillage(layout);
    AddMillFarm(layout);
    AddHalt(layout);
    AddBattery(layout);
}

}  // namespace Content::Maps::Orlava
