/// The three places beyond Port Selmin's marsh and fells.
#include "content/maps/kit/kit.h"
#include "content/maps/places/port_selmin.h"

namespace Content::Maps::PortSelmin {
namespace {

constexpr Color Salt = Color::Hex(0xE9E7DF);
constexpr Color Silvered = Color::Hex(0x8C8A80);

// The road comes in from -z along x = 0 and divides the pans, which leave a lane 11 m wide between
// x = -5.5 and 5.5. The heaps and buildings stand behind them, towards +z.
void AddSaltworks(Layout& layout) {
    TaskLocation site(layout, Saltworks, {TaskKind::Area, TaskGrade::Bronze, "taskSelminSaltworks"});
    site.Paint(Ground::Dry, {-22, -21}, {22, 1}, 2);
    site.Paint(Ground::Track, {-12, 2}, {14, 24}, 3);
    // Counts on through both rows, so the eight pans get the seeds 0 to 7 and no two share one.
    int seed = 0;
    for (const float z : {-15.5f, -5.5f}) {
        site.Put(SaltPan({13, 8}, seed++), {-12, z});
        site.Put(SaltPan({13, 8}, seed++), {12, z});
        site.Put(SaltPan({8, 8}, seed++), {-24, z});
        site.Put(SaltPan({8, 8}, seed++), {24, z});
    }
    // The pans are 8 m deep, so the rows end at z = -11.5 and start again at z = -9.5. The boards
    // run down the middle of this 2 m gap.
    site.Run(Duckboards, {{-5, -10.5f}, {-27, -10.5f}});
    site.Run(Duckboards, {{5, -10.5f}, {27, -10.5f}});
    site.Put(Heap(4.2f, Salt), {-9, 9});
    site.Put(Heap(3, Salt.Shaded(0.95f)), {-15.5f, 12});
    site.Put(Heap(5.2f, Salt), {6.5f, 21});
    site.Put(Conveyor(12), {14, 21}, 180);
    site.Put(Barn(Silvered), {18, 8}, -90);
    site.Put(Shed(Paints::Teal), {-20, 5}, 110);
    site.Put(WindPump(), {-22, 19}, 150);
    site.Put(WindPump(), {30, -11}, 210);
    site.Put(WindPump(), {-30.5f, -14}, 170);
    site.Put(Pallet(Paints::Chalk), {-4.6f, -10.4f}, 8);
    site.Put(Pallet(Paints::Chalk), {4.8f, -0.2f}, -12);
    site.Put(Pallet(Paints::Chalk), {3.8f, 13}, 20);
    site.Put(Woodpile(), {4.7f, -20.5f}, -6);
    site.Put(Cart(), {-4.4f, 3}, 70);
    site.Put(Barrels(Paints::Blue), {9, 3}, 70);
    site.Put(Crate(), {-2, 18}, 25);
    site.Put(Sacks(Paints::Chalk), {11, 13.6f}, 80);
    site.Put(EmptyPallets(), {10.6f, 0.8f}, 15);
    site.Put(Floodlight(), {4.2f, 7}, -110);
    site.Plant(Reeds(), {{-19, -11}, {18.8f, -1}, {20, -20.5f}, {-17, -21}, {30, 0}, {-29, -3}, {-30, 2}, {8, -21}});
    site.Plant(Willow(), {{-27, 12}, {26, 20}});
    site.WheelTracks({{0, -14}, {0, 0}, {-1, 10}, {-6, 18}});
    site.PutTaskProp(Campfire(), {-12, 18.5f});
    site.PutTaskProp(Flagpole(Paints::EnemyFlag), {4, 3.6f});
    // Guards stand about 1.2 m behind something that covers them, here a pallet at (4.8, -0.2),
    // and the further spot is behind another pallet. A yaw of 180 faces -z, where the road
    // arrives. Whoever moves a pallet must move the guard as well.
    site.Guard({4.8f, 1}, 180, {{3.8f, 14.2f}});
    site.Guard({-4.6f, -9.2f}, 180);
    site.Patrol({{0.5f, -16}, {0.5f, 1}, {0, 14}});
    site.Patrol({{-14, 4}, {-4, 14}, {-8, 21}, {-19, 14}});
    // An action spot faces the thing it belongs to: the campfire is 1.4 m away towards +x, hence a
    // yaw near 90.
    site.Action({-13.4f, 18}, 80);
    site.Action({11, 16.5f}, 200);
}

void AddShipyard(Layout& layout) {
    TaskLocation site(layout, Shipyard, {TaskKind::Area, TaskGrade::Silver, "taskSelminShipyard", 1});
    site.Paint(Ground::Track, {-24, -22}, {24, 24}, 3);
    // The ship, the scaffolds on both its sides, the crane and the rails share the line x = -13,
    // which leads down to the water. Shift them together.
    site.Put(ShipOnStocks(Paints::Blue), {-13, 8}, 180);
    site.Put(Scaffold(), {-18.4f, 5}, 90);
    site.Put(Scaffold(), {-7.8f, 11}, 90);
    site.Put(GantryCrane(16), {-13, 14});
    site.Run(Rails, {{-13, 22}, {-13, 46}}, 8);
    site.Put(Warehouse(Color::Hex(0x8E6F5C), "03"), {15, 9}, 90);
    site.Put(Office(), {13, -17}, -90);
    site.Put(Logs(), {-6, -9}, 14);
    site.Put(Logs(), {-20, -14}, 75);
    site.Put(Pipes(), {5, -5.5f}, 74);
    site.Put(Pallet(Paints::Plank), {-4.6f, -2}, 80);
    site.Put(Crate(), {4, 3}, 20);
    site.Put(Barrels(Paints::Ochre), {4.4f, 12}, 84);
    site.Put(CrateStack(), {4.6f, 23.5f});
    site.Put(CableDrum(), {-12, -10.5f}, 90);
    site.Put(Skip(Orange), {-3.4f, 21}, 15);
    site.Put(Woodpile(), {-15, -19}, 12);
    site.Put(ConcreteBarrier(3), {5, -25}, -12);
    site.Put(SandbagNest(), {-5, -22}, 180);
    site.Put(Stranded(Boat(9, Paints::Ochre), 14), {-23, -4}, 12);
    site.Put(Floodlight(), {-3.6f, 7}, -70);
    site.Put(Floodlight(), {5, -11}, 200);
    // The two fences leave 16 m open between x = -8 and 8 for the road.
    site.Run(SheetFence, {{-8, -28}, {-22, -26}, {-28, -18}});
    site.Run(SheetFence, {{8, -28}, {22, -25}});
    site.Craters({{1, -13}, {-1, 9}});
    site.WheelTracks({{0, -18}, {0, -4}, {0.5f, 8}, {1, 18}});
    // The step equals the length of a section, so the four sections join without gaps. Float keeps
    // the deck level at 1.25 m while the ground falls away below it.
    for (float z = 36; z < 58; z += 6) {
        Float(layout, Jetty(6), Shipyard, {4, z, 1.25f}, 90);
    }
    // Lies 3.45 m from the middle of the jetty, as the first boat at Fishers does. The negative
    // height sinks the hull into the water.
    Float(layout, Boat(11, Paints::Teal), Shipyard, {7.45f, 52, -0.7f}, 0);
    site.PutTaskProp(Truck(Grey, Load::Crates), {0.5f, 16}, 172);
    site.PutTaskProp(Flagpole(Paints::EnemyFlag), {8, -9});
    site.PutTaskProp(Campfire(), {-20, -9});
    site.Guard({-5, -21.8f}, 180, {{-4.6f, -0.6f}});
    // This guard walks 4 m up and down on the roof of the office at (13, -17). Both spots need
    // OfficeHeight, and they depend on where the office stands.
    site.Guard({11.5f, -19, OfficeHeight}, 205, {{11.5f, -15, OfficeHeight}});
    site.Guard({4, 4.4f}, 180, {{5.4f, 12}});
    site.Guard({-6.4f, -7.4f}, 185);
    site.Patrol({{0.5f, -15}, {0.5f, 0}, {1, 11}});
    site.Patrol({{-9.5f, -14}, {-21.5f, -17}, {-25, 6}, {-22, 20}});
    site.Patrol({{-4.6f, 5}, {-4.6f, 16}, {1, 24}, {-8, 23}});
    site.Action({-18.6f, -8}, -100);
    site.Action({15, 3}, 180);
    site.Action({13, -17}, -90);
    // The view is from the road, just outside the plot, towards a point 5 m above the ground.
    site.SeenFrom({2, -44}, {-4, 0, 5});
}

void AddWindFarm(Layout& layout) {
    TaskLocation site(layout, WindFarm, {TaskKind::Area, TaskGrade::Silver, "taskSelminWindFarm"});
    site.Paint(Ground::Track, {-14, -14}, {18, 14}, 3);
    site.Put(WindTurbine(12), {-17, 18}, 200);
    site.Put(WindTurbine(64), {22, 19}, 205);
    // Three more turbines stand along the ridge, in view of the whole coast.
    site.Put(WindTurbine(95), {-66, 34}, 195);
    // The distant turbines stand outside the levelled disc of 34 m, on natural slopes: this one is
    // about 85 m from the centre.
    site.Put(WindTurbine(38), {62, 58}, 210);
    site.Put(WindTurbine(80), {6, 96}, 200);
    site.Put(Office(), {-15, -10}, 90);
    // This fence starts at z = -8 and the next at z = -2, which leaves a gate 6 m wide in the side
    // at x = 8. The last patrol stays inside the enclosure.
    site.Run(WireFence, {{8, -8}, {8, -14}, {26, -14}, {26, 6}});
    site.Run(WireFence, {{8, -2}, {8, 6}, {20, 6}});
    // The three transformers stand in a row within the fence, on the paving that is laid below.
    for (const float z : {-9.0f, -3.0f, 3.0f}) {
        site.Put(Transformer(), {20, z}, -90);
    }
    site.Put(Paving({9, 19}, 3), {19.5f, -3.5f});
    site.Put(Container(Paints::Chalk), {-21, 4}, 80);
    site.Put(OpenContainer(Paints::Teal), {12, 12}, 10);
    site.Put(TurbineBlade(), {-5, 3}, 74);
    site.Put(TurbineBlade(), {1, 20}, -8);
    site.Put(CableDrum(), {4.6f, -11}, 30);
    site.Put(CableDrum(), {6, -13}, 70);
    site.Put(Generator(), {5, 8}, 15);
    site.Put(ConcreteBarrier(3), {-5.5f, -18}, 12);
    site.Put(ConcreteBarrier(3), {5, -23}, -15);
    site.Put(Sandbags(3.2f), {5, -4}, -6);
    site.Put(Crate(), {-9, 12}, 25);
    site.Put(Pipes(), {-11, 22}, 30);
    site.Put(Skip(Orange), {13.5f, -18}, 20);
    site.Put(Floodlight(), {7, 8}, -140);
    // The walls end at x = -10 and 10, so the road can pass between them.
    site.Run(FieldWall, {{-10, -25}, {-22, -22}, {-28, -14}});
    site.Run(FieldWall, {{10, -26}, {22, -22}});
    site.Plant(Boulder(), {{-26, -4}, {28, 11}, {-6, 28}, {12, 27}, {-27, 12}});
    site.Plant(Juniper(), {{-10, -19}, {27, -18}, {6, 28}});
    site.Craters({{1, -8}, {-9, -2}});
    site.WheelTracks({{0, -16}, {1, -2}, {3, 12}, {11, 17}});
    site.PutTaskProp(FieldGun(), {-11, 7}, 190);
    site.PutTaskProp(CamouflageNet({8, 7}, Grey), {-9, 12});
    site.PutTaskProp(Campfire(), {9.5f, 17});
    site.Guard({5, -2.8f}, 180, {{5, 9.4f}});
    // The office is at (-15, -10), so both spots are on its roof, on the side towards the yard.
    site.Guard({-13, -12, OfficeHeight}, 160, {{-13, -8, OfficeHeight}});
    site.Guard({-5.4f, -16.8f}, 180);
    site.Patrol({{0.5f, -14}, {1.5f, 0}, {1, 12}});
    site.Patrol({{-8, -4}, {-9, 4}, {-15, 2}, {-22, 12}, {-10, 16}});
    site.Patrol({{13, -11}, {13, 3}, {10, -5}});
    // The campfire lies 1.5 m towards -x and 1 m towards +z from here, which makes a yaw of about
    // -56, rounded to -60.
    site.Action({11, 16}, -60);
    site.Action({-9, 13.6f}, 180);
    site.Action({-15, -10}, 90);
    site.SeenFrom({0, -44}, {0, 0, 9});
}

}  // namespace

void AddOutlands(Layout& layout) {
    AddSaltworks(layout);
    AddShipyard(layout);
    AddWindFarm(layout);
}

}  // namespace Content::Maps::PortSelmin
