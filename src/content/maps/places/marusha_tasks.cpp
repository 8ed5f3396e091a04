/*
 * Furnishes six plots of the map with buildings, cover, ground paint, guards and patrol routes.
 * AddTasks runs one builder per plot, and each opens a TaskLocation on the shared layout with its
 * plot and the task's kind, grade and name, then adds pieces to it call by call. Spots are counted
 * from the plot, so a location moves as a whole when its entry in the header changes. Inside a
 * builder the numbers depend on each other by hand: guards, actions and routes repeat or offset
 * the spots of walls and props placed earlier, so these have to be edited together.
 */
#include "content/maps/kit/kit.h"
#include "content/maps/places/marusha.h"

namespace Content::Maps::Marusha {
namespace {

// Keeps a lane open round x = 0. The patrol at x = 1 walks it from y = -6 to 16, past the gate at
// y = -3, so new props belong beside the lane.
void AddCheckpoint(Layout& layout) {
    TaskLocation site(layout, Checkpoint, {TaskKind::Area, TaskGrade::Bronze, "taskMarushaCheckpoint"});
    site.Paint(Ground::Track, {-14, -6}, {15, 14}, 3);
    site.Put(BoomGate(), {-4.4f, -3});
    site.Put(Bunker(), {-10, 1}, 180);
    site.Put(MudHouse(1), {13, 12}, -90);
    site.Put(MudHut(2), {-13, 17}, 100);
    site.Put(Watchtower(), {9, -2}, 180);
    site.Put(SandbagNest(), {7, -9}, 180);
    site.Put(Sandbags(3.2f), {-7, -8});
    // The two barriers in front of the gate stand on opposite sides, so whoever comes from -y
    // meets the one at x = 5 first and the one at x = -4.8 five units later.
    site.Put(ConcreteBarrier(3), {-4.8f, -14}, 15);
    site.Put(ConcreteBarrier(3), {5, -19}, -20);
    site.Put(ConcreteBarrier(3), {5, 20}, 10);
    site.Put(Wreck(Pickup(Paints::Chalk)), {-8, -23}, 35);
    site.Put(Barrels(Paints::Blue), {-6.5f, 10}, 80);
    site.Put(Crate(), {6.5f, 7}, 15);
    site.Put(Floodlight(), {-5.5f, 5}, 130);
    site.Put(RoadSign("MARUSHA", Paints::Blue), {5, -27});
    site.Run(LowMudWall, {{-15, -4}, {-24, -1}, {-25, 9}});
    site.Run(LowMudWall, {{14, -5}, {22, -3}, {23, 4}});
    site.Run(LowMudWall, {{13, -20}, {20, -17}});
    site.Plant(Poplar(), {{20, 19}, {22, 15}, {17, 22}});
    site.Plant(Juniper(), {{-20, 13}, {-19, -13}});
    site.Plant(Boulder(), {{-15, -18}, {24, -11}});
    site.Craters({{2.6f, -15}, {-12, -11}});
    // The last spot is also that of the pickup below, {-7, 22}, so the tracks end where it is
    // parked. Move both or the tracks lead to nothing.
    site.WheelTracks({{0, 2}, {-3, 10}, {-6, 16}, {-7, 22}});
    site.Put(TrafficCone(), {-2.8f, -5});
    site.Put(TrafficCone(), {3, -4});
    site.PutTaskProp(Pickup(Sand), {-7, 22}, 10);
    site.PutTaskProp(Flagpole(Paints::EnemyFlag), {-5.5f, -1.5f});
    site.PutTaskProp(Campfire(), {-15, 10});
    site.Guard({7, -9}, 180, {{6.5f, 8.4f}});
    // Stands on the watchtower at {9, -2}: same spot, lifted by the tower's height.
    site.Guard({9, -2, WatchtowerHeight}, 180);
    site.Guard({-7, -6.8f}, 180, {{-8.5f, 0}});
    site.Patrol({{1, -6}, {1, 16}, {-3, 12}});
    site.Patrol({{18, 2}, {19, 10}, {10, 21}, {4, 12}});
    // Turns read as headings with 0 along +y and 90 along +x. The fire at {-15, 10} is offset
    // {-1.5, 1} from here, which gives about -56, so -60 faces it.
    site.Action({-13.5f, 9}, -60);
}

// Three runs of rampart make one box from {-20, -16} to {20, 20} with three holes: the gate, 9
// wide round x = 0, the breach from y = -2 to 5 and the postern from y = 7 to 10. Towers, rubble
// and patrols repeat these numbers, so a change to the walls must be carried into them.
void AddFort(Layout& layout) {
    TaskLocation site(layout, Fort, {TaskKind::Area, TaskGrade::Gold, "taskMarushaFort", 1});
    site.Paint(Ground::Track, {-19, -15}, {19, 19});
    // The gate faces the road; the west wall is breached, and a postern opens to the east.
    site.Run(Rampart, {{-4.5f, -16}, {-20, -16}, {-20, -2}}, 5);
    site.Run(Rampart, {{-20, 5}, {-20, 20}, {20, 20}, {20, 10}}, 5);
    site.Run(Rampart, {{20, 7}, {20, -16}, {4.5f, -16}}, 5);
    // The element type of the list is deduced from the first entry, the only one that names Spot;
    // the bare braces after it then convert. Without that name there is nothing to deduce from.
    for (const Spot corner : {Spot{-20, -16}, {20, -16}, {20, 20}}) {
        site.Put(MudTower(7.5f), corner);
    }
    // The fourth corner stays out of the loop because its tower takes 12 where the other three
    // take 7.5.
    site.Put(MudTower(12), {-20, 20});
    site.Put(MudTower(6), {-5.6f, -16});
    site.Put(MudTower(6), {5.6f, -16});
    site.Plant(Boulder(), {{-24, 4}, {-12, -25}, {14, -27}, {27, 1}}, 0.8f);
    site.Put(TallMudHouse(2), {1, 14.5f}, 180);
    site.Put(TerraceHouse(0), {-12.5f, -9.5f}, 0);
    site.Put(MudHut(1), {15, -8}, -90);
    site.Put(Well(), {2, 1});
    site.Put(SandbagNest(), {0, -8}, 180);
    site.Put(Sandbags(3.2f), {-15, 2}, 90);
    site.Put(Sandbags(3.2f), {-7, -22}, 10);
    site.Put(Sandbags(3.2f), {8, -22}, -10);
    site.Put(AmmunitionCrates(), {10, 4}, 30);
    site.Put(Barrels(Paints::Olive), {-7, 7}, -20);
    site.Put(CrateStack(), {14, 17});
    site.Put(Cart(), {-13, 10}, 60);
    site.Put(RadioMast(18), {-11, 16});
    site.Plant(Juniper(), {{16, 1}});
    site.Craters({{3, -26}, {-7, 1}, {9, 9}});
    site.WheelTracks({{0, -18}, {4, -9}, {6, 1}, {11, 11}});
    // Fills the breach: y = 1.5 is the middle of the gap from -2 to 5, and the second pile lies 2
    // further in.
    site.Put(Rubble(Paints::Mud, 5), {-20, 1.5f});
    site.Put(Rubble(Paints::Mud, 6), {-18, -0.6f});
    site.PutTaskProp(CamouflageNet({8, 7}, Sand), {12.5f, 13});
    site.PutTaskProp(Mortar(), {-4, 2}, 170);
    site.PutTaskProp(Flagpole(Paints::EnemyFlag), {6, -10});
    site.PutTaskProp(Campfire(), {7, -3});
    site.Guard({0, -8}, 180, {{2, 2.6f}});
    site.Guard({-7, -20.8f}, 180);
    site.Guard({8, -20.8f}, 180);
    site.Guard({-11, -11, TerraceHeight}, 180, {{-14, -7.5f, TerraceHeight}});
    // Watches the breach from inside, 1.2 behind the sandbags at {-15, 2}, hence -90 where the
    // guards in front of the gate use 180.
    site.Guard({-13.8f, 2}, -90);
    site.Guard({1, 13}, 180, {{4, 12.5f}});
    site.Patrol({{-5, -3}, {-10, 4}, {-3, 8}, {7, 7}, {10, -2}});
    // The return to {24, 8.5} lines the route up with the middle of the postern. A straight leg
    // from {24, 14} to {16, 8.5} would meet the wall line x = 20 at y = 11.25, where the rampart
    // stands.
    site.Patrol({{24, -10}, {24, 14}, {24, 8.5f}, {16, 8.5f}});
    site.Patrol({{-24, -10}, {-27, 10}, {-25, -19}, {0, -27}});
    site.Action({6, -4.2f}, 40);
    site.Action({12, 12}, 200);
    site.Action({-4, 3.6f}, 180);

    // The first spot lies straight out from the gate, 38 away and so beyond the 33 in the plot's
    // entry.
    site.SeenFrom({0, -38}, {0, 0, 5});
}

// The houses nearest x = 0 form a street: those on the -x side turn 90 and those on the +x side
// about -90, so they face each other. The first footpath crosses it near y = 2.5.
void AddBazaar(Layout& layout) {
    TaskLocation site(layout, Bazaar, {TaskKind::Residential, TaskGrade::Silver, "taskMarushaBazaar"});
    site.Paint(Ground::Track, {-13, -6}, {13, 16}, 2);
    site.Footpath({{-36, 4}, {-10, 3}, {12, 2}, {36, 0}}, 3);
    site.Footpath({{-6, -19}, {-20, -19}, {-23, 2}});
    site.Put(MudHouse(0), {-10.5f, -27}, 90);
    site.Put(TerraceHouse(3), {9.5f, -24}, -90);
    site.Put(TallMudHouse(1), {-10, -11.5f}, 90);
    site.Put(MudHut(2), {9, -11}, -92);
    site.Put(TallMudHouse(4), {19, 9.5f}, -90);
    site.Put(TerraceHouse(2), {-19, 13}, 90);
    site.Put(Shrine(), {-9.5f, 24});
    site.Put(MudTower(13), {-17, 29});
    site.Put(MudHouse(5), {11, 24}, -100);
    site.Put(MudHut(3), {24, -8}, 0);
    site.Put(MudHut(0), {-30, -6}, 20);
    site.Run(MudWall, {{-14, -32}, {-24, -30}, {-26, -22}});
    site.Run(MudWall, {{13.5f, -28}, {24, -25}, {28, -15}});
    site.Run(MudWall, {{23, 15}, {25, 26}, {16, 30}});
    site.Run(LowMudWall, {{-25, 18}, {-33, 17}, {-34, 8}});
    site.Run(LowMudWall, {{13, -16}, {20, -16}});
    site.Put(Well(), {-6.5f, 7});
    site.Put(Stall(0), {6.5f, -2}, -90);
    site.Put(Stall(1), {7, 8}, -80);
    site.Put(Stall(2), {7.5f, 13.5f}, -100);
    site.Put(Stall(3), {-7, -2.5f}, 60);
    site.Put(Stall(4), {-8, 15}, 130);
    site.Put(Cart(), {-5.2f, -19}, 100);
    site.Put(Pickup(Paints::Teal), {5, -33}, 8);
    site.Put(Barrels(Paints::Blue), {4.8f, -16.5f}, 90);
    site.Put(Woodpile(), {-18, -6});
    site.Put(Crate(), {12, 0.5f}, 25);
    site.Put(Laundry(0), {19, -21}, 20);
    site.Put(Laundry(2), {-19, -25}, 80);
    site.PlantBeds({6, 4}, {-29, 12});
    site.Put(Carpets(0), {-5.6f, -7.6f}, 75);
    site.Put(Carpets(3), {5.2f, -20.5f}, -70);
    site.Put(Carpets(1), {12, 15}, -130);
    // Hangs across the street between the houses at {-10, -11.5} and {9, -11}, with 4.9 as its
    // height. Its length and turn are fitted by hand, so moving either house means fitting them
    // again, and the next line follows the same rule.
    site.Put(Bunting(14.4f, 2), {-0.2f, -10.6f, 4.9f}, -4);
    site.Put(Bunting(13.8f, 2), {-0.6f, -25, 5}, 6);
    site.Put(Pots(1), {-5, -14.5f});
    site.Put(Pots(2), {5.4f, 1});
    site.Put(Bench(), {-9.5f, 10.5f}, 130);
    site.Put(StreetLamp(), {4.2f, 3}, -90);
    site.Put(StreetLamp(), {-4.4f, -22}, 90);
    // Plant takes a list of spots, so a single tree still needs two pairs of braces, the outer for
    // the list and the inner for the spot.
    site.Plant(Oak(), {{-12, 7.5f}}, 0.8f);
    site.Plant(FruitTree(), {{23, -18}, {-21, -13}, {20, 21}, {-28, 22}});
    site.Plant(Poplar(), {{30, 6}, {32, 10}, {30, 15}, {-8, 37}, {-25, 30}, {-31, -17}});
    site.PutTaskProp(Pickup(Sand), {1.5f, 19}, 160);
    site.PutTaskProp(AmmunitionCrates(), {-3.5f, 12}, 70);
    site.Guard({8, -26, TerraceHeight}, 200, {{8, -22, TerraceHeight}});
    site.Guard({-17.5f, 12, TerraceHeight}, 110);
    // Posts the guard 1.8 beyond the well at {-6.5, 7}, with a second spot 1.4 behind the stall at
    // {7, 8}.
    site.Guard({-6.5f, 8.8f}, 180, {{8.4f, 8}});
    site.Guard({-9.5f, 24}, 180);
    site.Patrol({{0, -20}, {0, 8}, {-2, -4}});
    // The first three spots follow the second footpath from its far end, round the back of the
    // tall house at {-10, -11.5}.
    site.Patrol({{-22, 2}, {-20, -18}, {-8, -19.5f}, {0, 2}});
    site.Patrol({{14, 2}, {30, 0}, {18, -4}, {17, -13}});
    site.Action({8.2f, -2}, -90);
    site.Action({-9, -11.5f}, 90);
    site.Action({4, 17}, -60);
}

// The task string says Orchard although the plot and this function say Farm; keep that in mind
// when searching for either.
void AddFarm(Layout& layout) {
    TaskLocation site(layout, Farm, {TaskKind::Residential, TaskGrade::Bronze, "taskMarushaOrchard"});
    // Goes through the layout because the disc comes from the plot itself, and runs before the
    // path and the yard are drawn.
    layout.land.Paint(Farm.Disc(), Ground::Lush, 6);
    site.Footpath({{0, -40}, {0, 0}}, 6);
    site.Paint(Ground::Track, {-12, -2}, {12, 20});
    // The yard wall has three openings: 7 wide at the front round x = 0, where the footpath
    // enters, y = 7 to 10 at x = -15, and y = 10 to 13 at x = 15.
    site.Run(MudWall, {{-3.5f, -3}, {-15, -3}, {-15, 7}});
    site.Run(MudWall, {{-15, 10}, {-15, 24}, {15, 24}, {15, 13}});
    site.Run(MudWall, {{15, 10}, {15, -3}, {3.5f, -3}});
    site.Put(TallMudHouse(3), {-6, 19}, 180);
    site.Put(TerraceHouse(1), {9.5f, 2.5f}, -90);
    site.Put(MudHut(0), {9, 20}, 180);
    site.Put(Well(), {-1, 8});
    site.Put(Cart(), {-9, 2}, 25);
    site.Put(HayBales(), {-10, 11}, 80);
    site.Put(Woodpile(), {6, 13.5f});
    site.Put(Laundry(1), {-8, 6}, 10);
    site.Put(Haystack(), {21, 4});
    site.Put(Haystack(), {24, 10});
    site.PlantBeds({9, 6}, {-23, 6}, 90);
    site.Put(Tractor(), {7, -8}, -70);
    site.Run(LowMudWall, {{-5, -28}, {-5, -20}});
    site.Run(LowMudWall, {{-5, -16}, {-5, -9}, {-12, -9}});
    site.Run(LowMudWall, {{5.5f, -26}, {5.5f, -15}, {16, -13}});
    site.Grove(FruitTree(), {-22, -25}, {-9, -12}, 6);
    site.Grove(FruitTree(), {10, -25}, {23, -18}, 6);
    site.Plant(Poplar(), {{-18, 26}, {-12, 28}, {-6, 28}, {18, 25}, {20, 20}});
    site.PutTaskProp(Campfire(), {2, 12});
    site.PutTaskProp(CrateStack(), {-12, 14.5f}, 90);
    site.Guard({8, 0.5f, TerraceHeight}, 190);
    site.Guard({-2, -1}, 180, {{-1, 9.8f}});
    // Passes between the low wall at y = -9 and the yard wall at y = -3, then enters at y = 8.5,
    // the middle of the gap from 7 to 10.
    site.Patrol({{-7, -6}, {-19, -6}, {-18, 8.5f}, {-6, 8.5f}, {0, 0}});
    // The leg from {18, 11.5} to {2, 5} meets the wall line x = 15 at about y = 10.3, inside the
    // gap from 10 to 13.
    site.Patrol({{3, -12}, {19, -8}, {18, 11.5f}, {2, 5}});
    site.Action({1, 11}, 40);
    site.Action({-9, 3.6f}, 200);
}

// The vehicles stand 5 to 6 to either side of x = 0, which leaves the middle free for the patrol
// from {0, -18} to {0, 26}.
void AddConvoy(Layout& layout) {
    TaskLocation site(layout, Convoy, {TaskKind::Patrol, TaskGrade::Silver, "taskMarushaConvoy", 1});
    site.Put(TankWreck(Sand), {-5.5f, -12}, -25);
    site.Put(Wreck(Truck(Sand, Load::Tank)), {6, 14}, 30);
    site.Put(Truck(Sand, Load::Crates), {-5, 21}, -8);
    site.Put(Wreck(Pickup(Sand)), {6, -21}, 70);
    site.Put(Ruin(Paints::Mud, 1), {-16, 5}, 90);
    site.Put(Crate(), {-2.5f, 14}, 35);
    site.Put(Crate(), {-8.5f, 15}, 10);
    site.Put(AmmunitionCrates(), {-5, 2}, -30);
    site.Put(Barrels(Paints::Ochre), {8, 7}, 50);
    site.Put(Pallet(Paints::Khaki), {3.5f, -10}, 20);
    site.Put(Tyres(), {4, -15});
    site.Put(MudHut(1), {18, -1}, -100);
    site.Put(RoadSign("KESH 14", Paints::Teal), {5, -30});
    site.Run(FieldWall, {{13, -14}, {16, -7}});
    site.Run(FieldWall, {{-13, -20}, {-18, -14}});
    site.Plant(Crag(), {{27, 4}, {23, 16}, {-26, -8}, {-24, 21}, {30, -14}});
    site.Plant(Boulder(), {{16, 7}, {14, 22}, {-12, -6}, {17, -22}, {-12, 26}, {-10, -28}});
    site.Plant(Juniper(), {{18, 10}, {-20, 14}, {21, -18}});
    site.Plant(DeadTree(), {{11, -3}});
    site.Craters({{-1, -14}, {2, 5}, {-3, -25}, {9, -6}});
    site.PutTaskProp(Burning(Truck(Sand, Load::Hoops)), {5, -1}, -15);
    site.Patrol({{0, -18}, {0, 8}, {0, 26}});
    site.Patrol({{-10, -17}, {-10, -2}, {-10, 11}, {-1, 6}});
    site.Patrol({{10, -12}, {12, 2}, {11, 19}, {1, 20}});
    site.Patrol({{-17, 13}, {-21, 2}, {-16, -9}});
    // Starts on the inner side of the field wall that runs from {13, -14} to {16, -7}; the second
    // spot is 1.5 behind the pallet at {3.5, -10}.
    site.Guard({13.3f, -9.5f}, 160, {{3.5f, -8.5f}});
    site.Guard({-16, 5}, 120);
    site.Action({-4, 15.6f}, 0);
    site.Action({-4.5f, 3.4f}, 180);
    site.Action({7, 8.5f}, 120);
}

void AddRuins(Layout& layout) {
    TaskLocation site(layout, Ruins, {TaskKind::Patrol, TaskGrade::Gold, "taskMarushaRuins", 1});
    site.Footpath({{0, 0}, {-4, 10}, {-2, 26}}, 3);
    site.Footpath({{-22, -2}, {0, 1}, {22, 5}});
    // The second arguments run from 2 to 6 without a repeat, and the convoy's ruin has 1.
    site.Put(Ruin(Paints::Mud, 2), {-9, -14}, 85);
    site.Put(Ruin(Paints::Stone, 3), {10, -9}, -100);
    site.Put(Ruin(Paints::Mud, 4), {-14, 8}, 170);
    site.Put(Ruin(Paints::Mud, 5), {15, 14}, 200);
    site.Put(Ruin(Paints::Stone, 6), {-11, 22}, 20);
    site.Put(MudTower(9), {5, 22}, 15);
    site.Put(MudHut(2), {-5, 31}, 170);
    site.Put(Shrine(), {17, 25}, 20);
    site.Run(MudWall, {{-14, -2}, {-8, -1}});
    site.Run(MudWall, {{-21, 19}, {-20, 26}});
    site.Run(MudWall, {{12, 8}, {20, 7}});
    site.Put(TerraceHouse(2), {22, -3}, -80);
    site.Put(Well(), {4, 5});
    site.Put(Graves(), {-22, -9}, 20);
    site.Put(SandbagNest(), {5, -19}, 170);
    site.Put(Sandbags(3.2f), {-5, -4}, -15);
    site.Put(AmmunitionCrates(), {5, 13}, 10);
    site.Run(FieldWall, {{-17, -19}, {-24, -15}, {-27, -7}});
    site.Run(FieldWall, {{13, -21}, {20, -16}});
    site.Run(FieldWall, {{-5, -29}, {-6, -23}});
    site.Plant(DeadTree(), {{-19, -4}, {9, 9}, {8, -26}});
    site.Plant(Juniper(), {{-22, 15}, {22, 20}, {-14, -24}});
    site.Plant(Thornbush(), {{-6, -9}, {14, -3}, {-9, 13}, {7, -14}, {-4, 20}}, 1.4f);
    site.Craters({{-2, -10}, {7, -1}, {-8, 17}});
    // Each pile takes the paint of the ruin it lies beside and sits 5.4 nearer the middle in x:
    // -3.6 against -9 here, and 4.6 against 10 for the stone one. Repaint a ruin and its rubble
    // must match.
    site.Put(Rubble(Paints::Mud, 5), {-3.6f, -12});
    site.Put(Rubble(Paints::Stone, 6), {4.6f, -7});
    site.PutTaskProp(FieldGun(), {-1, 12}, 170);
    site.PutTaskProp(Tent(Sand), {-22, 3}, 10);
    site.PutTaskProp(Campfire(), {10, 3});
    site.Patrol({{0, -14}, {0, 2}, {-7, 3}, {-4, -8}});
    site.Patrol({{-16, -7}, {-17, 1}, {-7, 14}, {-3, 24}});
    site.Patrol({{16, -13}, {15, 3}, {9, 17}, {1, 17}});
    // Between {-12, -21} and {0, -24} the route is at y = -22.5 when x = -6, just past the end of
    // the field wall at {-6, -23}. Lengthening that wall would block it.
    site.Patrol({{-15, -17}, {-12, -21}, {0, -24}, {12, -17}});
    site.Patrol({{-19, 13}, {-17, 27}, {0, 26}, {10, 23}});
    site.Guard({5, -19}, 170);
    site.Guard({20.5f, -4, TerraceHeight}, 220);
    site.Guard({-5, -2.8f}, 180, {{4, 6.8f}});
    // Uses the very spot of the stone ruin, as the last action does with the mud ruin at {-9,
    // -14}, so both belong inside the shells.
    site.Guard({10, -9}, 190);
    site.Action({1.5f, 12}, -90);
    site.Action({9, 2}, 50);
    site.Action({-9, -14}, 120);
}

}  // namespace

// Follows the order of the plots in the header. The builders share nothing but the layout, so a
// new location needs its own plot, its own builder and a call here.
void AddTasks(Layout& layout) {
    AddCheckpoint(layout);
    AddFort(layout);
    AddBazaar(layout);
    AddFarm(layout);
    AddConvoy(layout);
    AddRuins(layout);
}

}  // namespace Content::Maps::Marusha
