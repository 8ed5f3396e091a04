/*
 * Furnishes six task locations, each in the local frame of its own plot, so that turning or moving
 * a Plot carries its contents along. A builder lays out the ground, buildings and clutter, and
 * adds the task props, guards, patrols and action spots, whose positions depend on those buildings
 * and props. Most things go through the TaskLocation. Quays, jetties and boats go through Float
 * instead, because their height is counted from the sea and not from the ground. Roads enter the
 * plots from -z along x = 0, so large props belong to either side of that line.
 */
#include "content/maps/kit/kit.h"
#include "content/maps/places/port_selmin.h"

namespace Content::Maps::PortSelmin {
namespace {

constexpr Color Tarred = Color::Hex(0x55504A);

// Local +z points out to sea. The yard fills the plot up to the quay, and the road enters between
// the fences on the far side.
void AddHarbour(Layout& layout) {
    TaskLocation site(layout, Harbour, {TaskKind::Area, TaskGrade::Gold, "taskSelminHarbour", 1});
    site.Paint(Ground::Track, {-32, -24}, {32, 24}, 2);
    // Ten sections of 8 m make a quay 80 m long, from x = -40 to 40. QuayHeight is also the height
    // to which the yard is levelled, so the two surfaces meet without a step.
    for (float x = -36; x <= 36; x += 8) {
        Float(layout, Quay(8), Harbour, {x, QuayEdge, QuayHeight}, 0);
    }
    Float(layout, HarbourCrane(), Harbour, {-12, 25, QuayHeight}, 20);
    Float(layout, HarbourCrane(), Harbour, {20, 25, QuayHeight}, -35);
    // A height of 0 sets the ship at its waterline. Its yaw of 90 turns it along the quay, with
    // its middle 7.5 m beyond the edge.
    Float(layout, Coaster(), Harbour, {2, QuayEdge + 7.5f, 0}, 90);
    Float(layout, Boat(12, Paints::Ochre), Harbour, {-33, 50, -0.7f}, 20);
    site.Put(Warehouse(Color::Hex(0x788C92), "07"), {-20, -2}, 90);
    site.Put(Office(), {12, -18}, -90);
    site.Put(Container(Paints::Ochre), {10, -4}, 90);
    site.Put(Container(Paints::Blue), {12.6f, -4}, 90);
    // Rests on the two containers before it, which stand side by side at x = 10 and 12.6. Shifting
    // one of them alone would leave it without support.
    site.Put(Container(Paints::Teal), {11.2f, -3.6f, ContainerSize.y}, 90);
    site.Put(OpenContainer(Orange), {20, -3}, 90);
    site.Put(Container(Grey), {27, 4});
    site.Put(Container(Paints::Ochre), {27, 4, ContainerSize.y}, 4);
    site.Put(Container(Paints::Blue), {14, 10}, 10);
    site.Put(OpenContainer(Paints::Teal), {-7, 14}, -15);
    site.Put(Forklift(), {-8, -12}, 120);
    site.Put(Pallet(Paints::Chalk), {-6, 3}, 10);
    site.Put(Pallet(Paints::Khaki), {5.5f, -10}, -20);
    site.Put(Crate(), {3, 8}, 20);
    site.Put(CrateStack(), {-20, 15});
    site.Put(Barrels(Paints::Yellow), {7, 16}, -10);
    site.Put(Pipes(), {24, 13}, 20);
    site.Put(CableDrum(), {24, -12}, 30);
    site.Put(ConcreteBarrier(3), {-5.5f, -22}, 10);
    site.Put(SandbagNest(), {6, -26}, 180);
    site.Put(BoomGate(), {-4.4f, -27});
    // The fences leave the entrance open from x = -5 to 10. The boom gate bars the road there, and
    // the sandbag nest fills part of the rest.
    site.Run(WireFence, {{-5, -27}, {-28, -27}});
    site.Run(WireFence, {{10, -27}, {24, -27}});
    site.Put(Floodlight(), {6, 2}, -100);
    site.Put(Floodlight(), {-11, -18}, 70);
    site.Craters({{-4, -8}});
    site.WheelTracks({{0, -16}, {3, -4}, {10, 6}, {22, 10}});
    site.WheelTracks({{0, -6}, {-4, 6}, {-16, 12}});
    site.PutTaskProp(Truck(Grey, Load::Crates), {-1, 14}, 170);
    site.PutTaskProp(Flagpole(Paints::EnemyFlag), {6.5f, -15});
    // The guard stands in the sandbag nest and faces the road. The further spot lies behind the
    // pallet at (5.5, -10).
    site.Guard({6, -26}, 180, {{5.5f, -8.6f}});
    // On the office's roof, whereas the action spot at nearly the same place has no height and so
    // is on the ground floor.
    site.Guard({10.5f, -20, OfficeHeight}, 200, {{10.5f, -16, OfficeHeight}});
    site.Guard({-5.5f, -20.8f}, 180);
    site.Guard({-6, 4.4f}, 180, {{3, 9.4f}});
    site.Guard({-16, -8}, 90);

    site.Patrol({{0, -16}, {0, 5}, {8, 5}, {16, 3}, {16, -10}});
    site.Patrol({{-26, 18}, {-4, 18}, {14, 18}, {28, 17}});
    site.Patrol({{-30, -18}, {-30, 13}, {-12, 12}, {-11, -4}});
    site.Patrol({{20, -10}, {20, 3}, {20, 8}, {31, 0}, {29, -14}});
    site.Action({-20, 3}, 0);
    site.Action({11.5f, -18}, -90);
    site.Action({2, 12}, -90);

    site.SeenFrom({0, -42}, {0, 0, 5});
}

// The highway runs right through this depot. Everything permanent is therefore centred at least
// 4.5 m from x = 0, while half the road's width is 3.5 m.
void AddFuelDepot(Layout& layout) {
    TaskLocation site(layout, FuelDepot, {TaskKind::Area, TaskGrade::Bronze, "taskSelminFuel"});
    site.Paint(Ground::Track, {-22, -14}, {20, 20}, 3);
    site.Put(StorageTank(6, 9, Color::Hex(0xBDBDB2)), {-15, 12});
    site.Put(StorageTank(4.5f, 7, Color::Hex(0xA9B0AC)), {-16, -4});
    site.Put(StorageTank(4.5f, 11, Color::Hex(0xB8B09C)), {13, 17});
    site.Put(Paving({11, 12}), {12, -3});
    // Shares its centre with the paving, so the roof covers the filling area and the tanker parked
    // there.
    site.Put(Shelter({9, 10}, Paints::Teal), {12, -3});
    site.Put(Truck(Paints::Ochre, Load::Tank), {13, -3}, 176);
    site.Put(Office(), {-11, -19}, 90);
    site.Put(Smokestack(20), {23, 8});
    // The pipeline is broken between z = 3 and 7, which leaves a way through to the tanks and the
    // campfire behind it.
    site.Run(Pipeline, {{-7.5f, -3}, {-7.5f, 3}});
    site.Run(Pipeline, {{-7.5f, 7}, {-7.5f, 14}});
    site.Run(Pipeline, {{7, 8}, {20, 8}});
    site.Put(Barrels(Paints::Ochre), {6, -12}, 10);
    site.Put(Barrels(Paints::Blue), {5.5f, 4}, 80);
    site.Put(Barrels(Paints::Yellow), {-5, 19}, -20);
    site.Put(Generator(), {-5.5f, -8}, 30);
    site.Put(Skip(Orange), {20, -14}, 40);
    site.Put(ConcreteBarrier(3), {6, -21}, -10);
    site.Put(Tyres(), {8, -15});
    site.Put(Pallet(Paints::Khaki), {-4.5f, -13.5f}, 15);
    site.Put(Crate(), {4.6f, -5.5f}, 20);
    site.Put(Floodlight(), {-5, 5}, 90);
    site.Run(WireFence, {{5, -26}, {22, -21}, {28, -5}});
    site.Run(WireFence, {{-18, -22}, {-26, -10}, {-26, 14}});
    site.WheelTracks({{0, -20}, {8, -12}, {12, -2}, {3, 12}});
    site.PutTaskProp(Pickup(Grey), {2.5f, 13}, 190);
    site.PutTaskProp(Campfire(), {-22, 3});
    site.Guard({4.6f, -4.2f}, 180);
    // Both spots use barrels as cover, the first 1.2 m behind those at (6, -12).
    site.Guard({6, -10.8f}, 180, {{6.6f, 4}});
    site.Patrol({{0, -16}, {0, 8}, {-2, 22}});
    site.Patrol({{19, -9}, {19, 4}, {8, 2}, {9, -9}});
    site.Action({-20.6f, 3}, -90);
    site.Action({-5, -6.5f}, 180);
}

void AddFishers(Layout& layout) {
    TaskLocation site(layout, Fishers, {TaskKind::Residential, TaskGrade::Bronze, "taskSelminFishers"});
    // The dry ground reaches far beyond the plot's radius of 32 m, down the beach to where the
    // jetty begins.
    site.Paint(Ground::Dry, {-26, 12}, {26, 50}, 4);
    site.Footpath({{-22, 3}, {0, 4}, {22, 2}}, 3);
    site.Put(Cottage(2), {-11, -16}, 90);
    site.Put(Cottage(0), {11, -10}, -85);
    site.Put(Shed(Paints::Ochre), {-9, -3}, 100);
    site.Put(Shed(Paints::Yellow.Shaded(0.85f)), {-10, 12}, 140);
    site.Put(Shed(Paints::Blue), {-19, 9}, 170);
    site.Put(Barn(Tarred), {15, 13}, 200);
    site.Put(NetRack(), {-17, -5}, 30);
    site.Put(NetRack(), {6, -21}, 80);
    site.Put(NetRack(), {-6, 22}, -10);
    site.Put(Laundry(1), {19, -8}, 70);
    site.Put(Stranded(Boat(4.5f, Paints::Teal), 14), {5.5f, -1}, 40);
    site.Put(Stranded(Boat(5, Paints::Ochre), -12), {-14, 22}, -20);
    site.Put(Stall(1), {-4.8f, 6}, 110);
    site.Put(Crate(), {4, 9}, 25);
    site.Put(Barrels(Paints::Blue), {-5, -9}, 80);
    site.Put(Woodpile(), {12, -16});
    site.Put(Pallet(Paints::Teal), {7, 22}, 15);
    site.Put(StreetLamp(), {4, 4}, -90);
    site.Run(FieldWall, {{-5, -28}, {-5, -22}, {-16, -23}});
    site.Run(FieldWall, {{12, -23}, {22, -17}});
    site.Plant(Willow(), {{-22, -15}, {24, -3}});
    // Seven sections, at z = 34 to 70, make a jetty of 42 m. The step must stay equal to the
    // section's length, or the deck gets gaps or overlaps.
    for (float z = 34; z < 72; z += 6) {
        Float(layout, Jetty(6), Fishers, {0, z, 1.25f}, 90);
    }
    // The first boat lies close enough for soldiers to step aboard and back.
    Float(layout, Boat(11, Paints::Blue), Fishers, {3.45f, 64, -0.7f}, 0);
    // This boat lies well away from the jetty, so it is only part of the view.
    Float(layout, Boat(9, Orange), Fishers, {-14, 72, -0.6f}, -50);
    site.PutTaskProp(AmmunitionCrates(), {1, 17}, 20);
    site.PutTaskProp(Campfire(), {-16, 16});
    site.Guard({-6, -8.8f}, 160, {{4, 10.4f}});
    site.Patrol({{0, -14}, {0, 12}, {-2, 26}});
    site.Patrol({{-22, 2}, {-12, 3}, {10, 3}, {20, -1}});
    site.Action({-14.6f, 16}, -90);
    site.Action({10.5f, -10}, -90);
    // The crates are 0.5 m towards -x and 1.4 m towards -z, which gives a yaw of about 200.
    site.Action({1.5f, 18.4f}, 200);
}

void AddOldTown(Layout& layout) {
    TaskLocation site(layout, OldTown, {TaskKind::Residential, TaskGrade::Silver, "taskSelminOldTown"});
    site.Paint(Ground::Track, {-15, -32}, {15, 18}, 2);
    // The square covers z = -2 to 16. The street's paving, added further down, covers z = -36 to
    // -2, so the two meet in one line.
    site.Put(Paving({24, 18}, 1.5f, Paints::Stone.Shaded(0.85f)), {0, 7});
    // Two rows of houses make a narrow street, with an alley through each row.
    site.Put(TownHouse(2), {-8.5f, -27}, 90);
    site.Put(TownHouse(3), {-8.2f, -16.8f}, 90);
    site.Put(Cottage(5), {-8.5f, -4.6f}, 90);
    site.Put(Cottage(4), {8, -28}, -90);
    site.Put(TownHouse(1), {8.5f, -15.5f}, -90);
    site.Put(TownHouse(7), {8.8f, -5.3f}, -90);
    site.Put(TownHouse(10), {-17, 10}, 90);
    site.Put(Chapel(), {7, 26}, 185);
    site.Put(TownHouse(8), {-9, 22}, 170);
    site.Put(Ruin(Color::Hex(0xD3BA86), 8), {22, 15}, -80);
    site.Put(Shed(Tarred), {-22, -14}, 80);
    site.Put(Well(), {-3, 8});
    site.Put(Stall(0), {-9, 4}, 80);
    site.Put(Stall(3), {8, 11}, -120);
    site.Put(Wreck(Pickup(Paints::Blue)), {3, -21}, 15);
    site.Put(Barrels(Paints::Teal), {-3.6f, -11}, 85);
    site.Put(Skip(Grey), {16, -12}, 90);
    site.Put(Woodpile(), {-15, -6}, 90);
    site.Put(Laundry(2), {-17, -22}, 60);
    site.PlantBeds({5, 4}, {19, -22});
    site.Put(Bench(), {-8, 14}, 160);
    // Hangs 5.3 m up across the street between the house rows, high enough for patrols to walk
    // beneath it.
    site.Put(Bunting(10), {0, -16, 5.3f}, 6);
    site.Put(StreetLamp(), {4, -9}, -90);
    site.Put(StreetLamp(), {-4, -31}, 90);
    site.Put(StreetLamp(), {-11, 15}, 130);
    site.Run(FieldWall, {{-13, -32}, {-24, -26}, {-28, -17}});
    site.Run(FieldWall, {{12, -32}, {24, -26}, {26, -14}});
    site.Run(FieldWall, {{-27, -7}, {-28, 6}});
    site.Plant(Oak(), {{-20, 22}, {23, -6}, {19, 28}});
    site.Put(Paving({7, 34}, 1.2f, Paints::Stone.Shaded(0.8f)), {0, -19});
    site.PutTaskProp(Sandbags(3.2f), {1.8f, -1}, -5);
    site.PutTaskProp(Mortar(), {3, 9}, 180);
    // The sandbags stand where the street opens into the square, so from behind them this guard
    // looks down its whole length.
    site.Guard({1.8f, 0.2f}, 180, {{-3, 9.8f}});
    // Stands inside the town house at (-8.2, -16.8) and looks out across the street. The guards in
    // the ruin and the chapel likewise share the position of their building.
    site.Guard({-7, -16.8f}, 90, {{-7, -19.5f}});
    site.Guard({22, 15}, 200);
    site.Guard({7, 26}, 180);
    site.Patrol({{-0.5f, -26}, {-0.5f, -4}, {-1, 4}});
    site.Patrol({{-18, -9}, {-21, 0}, {-6, 1.5f}, {-7, 12}});
    site.Patrol({{20, -16}, {18, 0}, {13, 6}, {3, 14}});
    site.Action({3, 10.5f}, 180);
    site.Action({8, -5.3f}, -90);
    site.Action({-10.3f, 4}, 80);
}

void AddHeadland(Layout& layout) {
    TaskLocation site(layout, Headland, {TaskKind::Patrol, TaskGrade::Gold, "taskSelminLighthouse", 1});
    // The road ends at the plot's centre, and from there this path leads on to the foot of the
    // lighthouse.
    site.Footpath({{0, 0}, {2, 16}}, 3);
    site.Footpath({{-18, 8}, {0, 2}, {18, 6}});
    site.Put(Lighthouse(), {2, 21}, 180);
    site.Put(Cottage(5), {-9, 16}, 150);
    site.Put(Bunker(), {19, 11}, 50);
    site.Put(Bunker(), {-16, -10}, 200);
    site.Put(Ruin(Paints::Stone, 9), {12, -9}, -70);
    site.Put(RadioMast(14), {11, 21});
    site.Put(SandbagNest(), {-6, -17}, 175);
    site.Put(Sandbags(3.2f), {4.5f, 8}, 10);
    site.Put(Barrels(Grey), {-5, 3}, 60);
    site.Put(Generator(), {9, 15}, 20);
    site.Put(TankTrap(), {6, -22}, 10);
    site.Put(TankTrap(), {10, -24}, 60);
    site.Run(FieldWall, {{5, -17}, {5, -11}});
    site.Run(FieldWall, {{-12, 0}, {-23, 2}, {-23, 12}});
    // Follows the outer rim behind the lighthouse. The fourth patrol passes between the two at z =
    // 26, so the fence can't come much closer.
    site.Run(RailFence, {{-17, 23}, {-6, 29}, {8, 29}, {20, 21}});
    site.Plant(Boulder(), {{22, -6}, {-13, -23}, {18, -19}, {-25, -5}});
    site.Plant(Juniper(), {{-18, 15}, {24, 0}});
    site.PutTaskProp(FieldGun(), {10, 3}, 100);
    site.PutTaskProp(Tent(Grey), {-16, 7}, 80);
    site.Patrol({{0, -14}, {0, 6}, {2, 14}});
    site.Patrol({{-10, -4}, {-21, -3}, {-22, -15}, {-11, -17}});
    site.Patrol({{19, -1}, {18, -14}, {8, -16}, {7, -2}});
    site.Patrol({{-3, 26}, {7, 26}, {15, 18}, {13, 9}});
    site.Patrol({{-8, 7}, {-15, 12}, {-15, 20}});
    site.Guard({-6, -17}, 175, {{-5.8f, 4}});
    // Stands in the bunker at (-16, -10) with the bunker's own yaw, so he looks out the way it
    // faces. Turn both together.
    site.Guard({-16, -10.5f}, 200);
    site.Guard({12, -9}, 200);
    site.Guard({4.5f, 9.2f}, 180);
    site.Action({19, 11}, 50);
    site.Action({-9, 16}, 150);
    site.Action({9, 5.5f}, 120);
    site.SeenFrom({0, -36}, {0, 0, 6});
}

// The harbour road crosses this plot along x = 0, so the large hulls lie at least 12 m to the
// side.
void AddWrecks(Layout& layout) {
    TaskLocation site(layout, Wrecks, {TaskKind::Patrol, TaskGrade::Silver, "taskSelminWrecks"});
    site.Paint(Ground::Dry, {-18, -12}, {18, 18}, 6);
    // The props are wrapped from the inside out: Boat builds the hull, Wreck turns it into a
    // wreck, and Stranded tips the result. The angles differ in size and sign, so no two hulls
    // lean alike.
    site.Put(Stranded(Wreck(Boat(18, Paints::Blue)), 14), {-13, 6}, -20);
    site.Put(Stranded(Boat(13, Paints::Teal.Shaded(0.85f)), -17), {12, -8}, 205);
    site.Put(Stranded(Wreck(Boat(14, Paints::Ochre)), -10), {12, 17}, 60);
    site.Put(Stranded(Boat(5, Orange), 25), {-8, -18}, 50);
    site.Put(Stranded(Boat(4.5f, Paints::Blue), -20), {22, 4}, -30);
    site.Put(Shed(Tarred), {-18, -13}, 60);
    site.Put(WaterTower(), {-8, 24});
    site.Put(Wreck(Container(Orange)), {-23, 14}, 70);
    site.Put(NetRack(), {7, -21}, 70);
    site.Put(Pipes(), {6.5f, 4}, 70);
    site.Put(Barrels(Paints::Rust), {-5.5f, -8}, 30);
    site.Put(Logs(), {20, -18}, 40);
    site.Put(Crate(), {-5, 14}, 15);
    site.Put(Skip(Paints::Rust), {-22, -3}, 80);
    site.Put(Tyres(), {5, -14});
    site.Put(SandbagNest(), {-12, -7}, 200);
    site.Put(Pallet(Paints::Teal), {5, 11}, 25);
    site.Put(Skip(Orange), {17, 1.5f}, 10);
    site.Plant(DeadTree(), {{-12, -24}, {25, -8}, {4, 27}});
    site.Plant(
        Reeds(),
        {{-14, -20}, {-16, -22}, {13, -21}, {15, -23}, {24, 10}, {26, 12}, {-26, 4}, {-27, 6}, {-14, 21}, {18, -2}});
    site.PutTaskProp(Campfire(), {-5, 1});
    // The net and the ammunition crates share one position, which puts the crates under the net.
    // The action spot at (13.4, 7.4) is set for them, so move all three together.
    site.PutTaskProp(CamouflageNet({7, 6}, Grey), {13, 6});
    site.PutTaskProp(AmmunitionCrates(), {13, 6}, 20);
    site.Patrol({{0, -16}, {0, 8}, {0, 22}});
    site.Patrol({{-11, -11}, {-19, -6}, {-20, 6}, {-17, 20}, {-3, 18}});
    site.Patrol({{5, -17}, {16, -17}, {19, -3}, {10, 1}});
    site.Patrol({{18, 9}, {22, 16}, {16, 25}, {3, 20}});
    // Again both spots are behind cover, the barrels at z = -8 and the crate at z = 14.
    site.Guard({-5, -6.6f}, 180, {{-5, 15.4f}});
    site.Guard({8, 4.6f}, 200);
    site.Action({-3.6f, 1}, -90);
    site.Action({13.4f, 7.4f}, 200);
    site.Action({-18, -13}, 60);
}

}  // namespace

void Float(Layout& layout, const Prop& prop, const Plot& plot, Spot spot, float yaw) {
    // Only x and z are turned into map coordinates by the plot. The height is passed on as it is,
    // with no ground height added, and the yaw is added to the plot's own: at Harbour, whose yaw
    // is 90, the ship's 90 becomes 180.
    const Vec2 place = plot.At(spot.x, spot.z);
    layout.Place(prop, {{place.x, spot.up, place.y}, Euler(0, plot.yaw + yaw, 0)});
}

void AddTasks(Layout& layout) {
    AddHarbour(layout);
    AddFuelDepot(layout);
    AddFishers(layout);
    AddOldTown(layout);
    AddHeadland(layout);
    AddWrecks(layout);
}

}  // namespace Content::Maps::PortSelmin
