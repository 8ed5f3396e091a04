/// Port Selmin: a low, wet coast with the sea to the east. Causeways cross a marsh to the harbour, and the old town and
/// the lighthouse keep to the only high ground.
#include "content/maps/blueprints.h"
#include "content/maps/kit/kit.h"
#include "content/maps/places/base.h"
#include "engine/mesh/noise.h"

namespace Content::Maps {
namespace {

constexpr Vec2 BaseCenter{-120, -170};
constexpr Plot Harbour{{135, 0}, 90, 36};
constexpr Plot FuelDepot{{-135, 15}, -10, 33};
constexpr Plot Fishers{{118, -185}, 90, 32};
constexpr Plot OldTown{{-5, 125}, 20, 40};
constexpr Plot Headland{{178, 138}, 70, 31};
constexpr Plot Wrecks{{18, -72}, 55, 33};
constexpr Plot Tollhouse{{-122, -72}, 0, 17};
constexpr float QuayHeight = 2.2f;  ///< m; the sea is at 0
constexpr float QuayEdge = 30;      ///< m along the harbour's z
constexpr Color Grey = Color::Hex(0x59625C);
constexpr Color Tarred = Color::Hex(0x55504A);
constexpr Color Orange = Color::Hex(0xB0683A);

/// m from the shore; negative at sea.
float Inland(Vec2 place) {
    const float shore = 168 + 75 * SmoothStep(95, 0, std::abs(place.y - Headland.center.y)) -
                        16 * SmoothStep(110, 0, std::abs(place.y - Fishers.center.y));
    return shore + 16 * FractalNoise(place / 70.0f, 2, 1) + 110 * SmoothStep(260, 700, std::abs(place.y)) - place.x;
}

float Marsh(Vec2 place) {
    return SmoothStep(0.05f, 0.3f, std::max(Mound(place, {20, -110}, 165), Mound(place, {20, -300}, 170)));
}

float Relief(Vec2 place) {
    const float inland = Inland(place);
    const float rolling = (4.5f + 6 * FractalNoise(place / 110.0f, 3, 2)) * SmoothStep(0, 130, inland) + 1.4f;
    const float outward = glm::length((place - Vec2(120, -40)) * Vec2(1, 0.85f));
    const float fells = (25 + 135 * Ridges(place, 340, 3)) * SmoothStep(300, 760, outward) * SmoothStep(0, 150, inland);
    const float pools = std::max(0.2f + 1.7f * FractalNoise(place / 34.0f, 2, 4), -0.6f);
    const float dry = Lerp(rolling + fells + 14 * Mound(place, OldTown.center, 150), pools, Marsh(place));
    const float land = Lerp(-7, dry, SmoothStep(-55, 22, inland));
    const float cliffs = 13 * SmoothStep(0, 0.4f, Mound(place, Headland.center, 125)) * SmoothStep(-4, 16, inland);
    const float islands = 75 * Mound(place, {610, -170}, 150) + 46 * Mound(place, {560, 230}, 110) +
                          24 * Mound(place + 22 * Noise(place / 37.0f, 11), {370, 40}, 56);
    return land + cliffs + islands * (0.5f + 0.7f * Ridges(place, 110, 5));
}

Vec4 Cover(const GroundSpot& spot) {
    const float rock = SmoothStep(0.5f, 0.75f, spot.steepness + 0.12f * Noise(spot.place / 15.0f, 6));
    const float sand = SmoothStep(40, 22, Inland(spot.place)) * SmoothStep(3, 1.6f, spot.height);
    const float mud = SmoothStep(0.3f, 0, spot.height) * (1 - sand);
    return {Vec3(1 - sand - mud, sand, mud) * (1 - rock), rock};
}

Color Tint(const GroundSpot& spot) {
    const float heather = SmoothStep(-0.1f, 0.45f, FractalNoise(spot.place / 55.0f, 3, 7));
    const Color moor = Lerp(Color{0.94f, 1, 0.98f}, Color{1.1f, 1.02f, 0.94f}, heather);
    return moor.Shaded(Lerp(0.78f, 1, spot.height / 0.7f));
}

LandStyle Coast() {
    return {.relief = Relief,
            .layers = {{{GroundTexture(GroundKind::Grass, Color::Hex(0x5E6E48)), 2.6f, Color::Hex(0x929B66), 0.5f},
                        {GroundTexture(GroundKind::Sand, Color::Hex(0xA39A7E)), 0.1f, Color::Hex(0xB0AD7C), 0.6f},
                        {GroundTexture(GroundKind::Gravel, Color::Hex(0x736E64))},
                        {GroundTexture(GroundKind::Rock, Color::Hex(0x6C6E6E))}}},
            .cover = Cover,
            .tint = Tint};
}

/// Puts something at a height above the sea, whatever lies beneath it.
void Float(Layout& layout, const Prop& prop, const Plot& plot, Spot spot, float yaw) {
    const Vec2 place = plot.At(spot.x, spot.z);
    layout.Place(prop, {{place.x, spot.up, place.y}, Euler(0, plot.yaw + yaw, 0)});
}

/// A boat that has fallen over on dry land.
Prop Stranded(const Prop& boat, float heel) {
    return Prop().Add(boat, Pose{{0, -0.25f, 0}, Euler(-3, 0, heel)});
}

void AddHarbour(Layout& layout) {
    TaskLocation site(layout, Harbour, {TaskKind::Area, TaskGrade::Gold, "taskSelminHarbour", 1});
    site.Paint(Ground::Track, {-32, -24}, {32, 24}, 2);
    for (float x = -36; x <= 36; x += 8) {
        Float(layout, Quay(8), Harbour, {x, QuayEdge, QuayHeight}, 0);
    }
    Float(layout, HarbourCrane(), Harbour, {-12, 25, QuayHeight}, 20);
    Float(layout, HarbourCrane(), Harbour, {20, 25, QuayHeight}, -35);
    Float(layout, Coaster(), Harbour, {2, QuayEdge + 7.5f, 0}, 90);
    Float(layout, Boat(12, Paints::Red), Harbour, {-33, 50, -0.7f}, 20);
    site.Put(Warehouse(Color::Hex(0x788C92)), {-20, -2}, 90);
    site.Put(Office(), {12, -18}, -90);
    site.Put(Container(Paints::Red), {10, -4}, 90);
    site.Put(Container(Paints::Blue), {12.6f, -4}, 90);
    site.Put(Container(Paints::Teal), {11.2f, -3.6f, ContainerSize.y}, 90);
    site.Put(OpenContainer(Orange), {20, -3}, 90);
    site.Put(Container(Grey), {27, 4});
    site.Put(Container(Paints::Red), {27, 4, ContainerSize.y}, 4);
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
    site.Run(WireFence, {{-5, -27}, {-28, -27}});
    site.Run(WireFence, {{10, -27}, {24, -27}});
    site.Put(Floodlight(), {6, 2}, -100);
    site.Put(Floodlight(), {-11, -18}, 70);
    site.Bring(Truck(Grey, Load::Crates), {-1, 14}, 170);
    site.Bring(Flagpole(Paints::Red), {6.5f, -15});
    site.Guard({6, -26}, 180, {{5.5f, -8.6f}});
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

void AddFuelDepot(Layout& layout) {
    TaskLocation site(layout, FuelDepot, {TaskKind::Area, TaskGrade::Bronze, "taskSelminFuel"});
    site.Paint(Ground::Track, {-22, -14}, {20, 20}, 3);
    site.Put(StorageTank(6, 9, Color::Hex(0xBDBDB2)), {-15, 12});
    site.Put(StorageTank(4.5f, 7, Color::Hex(0xA9B0AC)), {-16, -4});
    site.Put(StorageTank(4.5f, 11, Color::Hex(0xB8B09C)), {13, 17});
    site.Put(Paving({11, 12}), {12, -3});
    site.Put(Shelter({9, 10}, Paints::Teal), {12, -3});
    site.Put(Truck(Paints::Red, Load::Tank), {13, -3}, 176);
    site.Put(Office(), {-11, -19}, 90);
    site.Put(Smokestack(20), {23, 8});
    site.Run(Pipeline, {{-7.5f, -3}, {-7.5f, 3}});
    site.Run(Pipeline, {{-7.5f, 7}, {-7.5f, 14}});
    site.Run(Pipeline, {{7, 8}, {20, 8}});
    site.Put(Barrels(Paints::Red), {6, -12}, 10);
    site.Put(Barrels(Paints::Blue), {5.5f, 4}, 80);
    site.Put(Barrels(Paints::Yellow), {-5, 19}, -20);
    site.Put(Generator(), {-5.5f, -8}, 30);
    site.Put(Skip(Orange), {20, -14}, 40);
    site.Put(ConcreteBarrier(3), {6, -21}, -10);
    site.Put(Tyres(), {8, -15});
    site.Put(Floodlight(), {-5, 5}, 90);
    site.Run(WireFence, {{5, -26}, {22, -21}, {28, -5}});
    site.Run(WireFence, {{-18, -22}, {-26, -10}, {-26, 14}});
    site.Bring(Pickup(Grey), {2.5f, 13}, 190);
    site.Bring(Campfire(), {-22, 3});
    site.Guard({-9.5f, -20.5f, OfficeHeight}, 150);
    site.Guard({6, -10.8f}, 180, {{6.6f, 4}});
    site.Patrol({{0, -16}, {0, 8}, {-2, 22}});
    site.Patrol({{19, -9}, {19, 4}, {8, 2}, {9, -9}});
    site.Action({-20.6f, 3}, -90);
    site.Action({-5, -6.5f}, 180);
    site.Action({-10.5f, -19}, 90);
}

void AddFishers(Layout& layout) {
    TaskLocation site(layout, Fishers, {TaskKind::Residential, TaskGrade::Bronze, "taskSelminFishers"});
    site.Paint(Ground::Dry, {-26, 12}, {26, 50}, 4);
    site.Footpath({{-22, 3}, {0, 4}, {22, 2}}, 3);
    site.Put(Cottage(2), {-11, -16}, 90);
    site.Put(Cottage(0), {11, -10}, -85);
    site.Put(Shed(Paints::Red), {-9, -3}, 100);
    site.Put(Shed(Paints::Yellow.Shaded(0.85f)), {-10, 12}, 140);
    site.Put(Shed(Paints::Blue), {-19, 9}, 170);
    site.Put(Barn(Tarred), {15, 13}, 200);
    site.Put(NetRack(), {-17, -5}, 30);
    site.Put(NetRack(), {6, -21}, 80);
    site.Put(NetRack(), {-6, 22}, -10);
    site.Put(Laundry(1), {19, -8}, 70);
    site.Put(Stranded(Boat(4.5f, Paints::Teal), 14), {5.5f, -1}, 40);
    site.Put(Stranded(Boat(5, Paints::Red), -12), {-14, 22}, -20);
    site.Put(Stall(1), {-4.8f, 6}, 110);
    site.Put(Crate(), {4, 9}, 25);
    site.Put(Barrels(Paints::Blue), {-5, -9}, 80);
    site.Put(Woodpile(), {12, -16});
    site.Put(Pallet(Paints::Teal), {7, 22}, 15);
    site.Put(StreetLamp(), {4, 4}, -90);
    site.Run(FieldWall, {{-5, -28}, {-5, -22}, {-16, -23}});
    site.Run(FieldWall, {{12, -23}, {22, -17}});
    site.Plant(Willow(), {{-22, -15}, {24, -3}});
    for (float z = 34; z < 72; z += 6) {
        Float(layout, Jetty(6), Fishers, {0, z, 1.25f}, 90);
    }
    Float(layout, Boat(11, Paints::Blue), Fishers, {4.2f, 64, -0.7f}, 4);
    Float(layout, Boat(9, Orange), Fishers, {-14, 72, -0.6f}, -50);
    site.Bring(AmmunitionCrates(), {1, 17}, 20);
    site.Bring(Campfire(), {-16, 16});
    site.Guard({-6, -8.8f}, 160, {{4, 10.4f}});
    site.Guard({15, 13}, 200);
    site.Patrol({{0, -14}, {0, 12}, {-2, 26}});
    site.Patrol({{-22, 2}, {-12, 3}, {10, 3}, {20, -1}});
    site.Action({-14.6f, 16}, -90);
    site.Action({10.5f, -10}, -90);
    site.Action({1.5f, 18.4f}, 200);
}

void AddOldTown(Layout& layout) {
    TaskLocation site(layout, OldTown, {TaskKind::Residential, TaskGrade::Silver, "taskSelminOldTown"});
    site.Paint(Ground::Track, {-15, -32}, {15, 18}, 2);
    site.Put(Paving({24, 18}, Paints::Stone.Shaded(0.85f)), {0, 7});
    // Two terraces make a narrow street, with an alley through each.
    site.Put(TownHouse(2), {-8.5f, -27}, 90);
    site.Put(TownHouse(3), {-8.2f, -16.8f}, 90);
    site.Put(Cottage(5), {-8.5f, -4.6f}, 90);
    site.Put(Cottage(4), {8, -28}, -90);
    site.Put(TownHouse(1), {8.5f, -15.5f}, -90);
    site.Put(TownHouse(7), {8.8f, -5.3f}, -90);
    site.Put(TownHouse(10), {-17, 10}, 90);
    site.Put(Chapel(), {7, 26}, 185);
    site.Put(TownHouse(8), {-9, 22}, 170);
    site.Put(Ruin(Paints::Brick, 8), {22, 15}, -80);
    site.Put(Shed(Tarred), {-22, -14}, 80);
    site.Put(Well(), {-3, 8});
    site.Put(Stall(0), {-9, 4}, 80);
    site.Put(Stall(3), {8, 11}, -120);
    site.Put(Wreck(Pickup(Paints::Blue)), {3, -21}, 15);
    site.Put(Barrels(Paints::Teal), {-3.6f, -11}, 85);
    site.Put(Skip(Grey), {16, -12}, 90);
    site.Put(Woodpile(), {-15, -6}, 90);
    site.Put(Laundry(2), {-17, -22}, 60);
    site.Put(Garden({5, 4}), {19, -22});
    site.Put(Bench(), {-8, 14}, 160);
    site.Put(Bunting(10), {0, -16, 5.3f}, 6);
    site.Put(StreetLamp(), {4, -9}, -90);
    site.Put(StreetLamp(), {-4, -31}, 90);
    site.Put(StreetLamp(), {-11, 15}, 130);
    site.Run(FieldWall, {{-13, -32}, {-24, -26}, {-28, -17}});
    site.Run(FieldWall, {{12, -32}, {24, -26}, {26, -14}});
    site.Run(FieldWall, {{-27, -7}, {-28, 6}});
    site.Plant(Oak(), {{-20, 22}, {23, -6}, {19, 28}});
    site.Bring(Sandbags(3.2f), {1.8f, -1}, -5);
    site.Bring(Mortar(), {3, 9}, 180);
    site.Guard({1.8f, 0.2f}, 180, {{-3, 9.8f}});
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
    site.Run(RailFence, {{-17, 23}, {-6, 29}, {8, 29}, {20, 21}});
    site.Plant(Boulder(), {{22, -6}, {-13, -23}, {18, -19}, {-25, -5}});
    site.Plant(Juniper(), {{-18, 15}, {24, 0}});
    site.Bring(FieldGun(), {10, 3}, 100);
    site.Bring(Tent(Grey), {-16, 7}, 80);
    site.Patrol({{0, -14}, {0, 6}, {2, 14}});
    site.Patrol({{-10, -4}, {-21, -3}, {-22, -15}, {-11, -17}});
    site.Patrol({{19, -1}, {18, -14}, {8, -16}, {7, -2}});
    site.Patrol({{-3, 26}, {7, 26}, {15, 18}, {13, 9}});
    site.Patrol({{-8, 7}, {-15, 12}, {-15, 20}});
    site.Guard({-6, -17}, 175, {{-5.8f, 4}});
    site.Guard({-16, -10.5f}, 200);
    site.Guard({12, -9}, 200);
    site.Guard({4.5f, 9.2f}, 180);
    site.Action({19, 11}, 50);
    site.Action({-9, 16}, 150);
    site.Action({9, 5.5f}, 120);
    site.SeenFrom({0, -36}, {0, 0, 6});
}

void AddWrecks(Layout& layout) {
    TaskLocation site(layout, Wrecks, {TaskKind::Patrol, TaskGrade::Silver, "taskSelminWrecks"});
    site.Paint(Ground::Dry, {-18, -12}, {18, 18}, 6);
    site.Put(Stranded(Wreck(Boat(18, Paints::Blue)), 14), {-13, 6}, -20);
    site.Put(Stranded(Boat(13, Paints::Teal.Shaded(0.85f)), -17), {12, -8}, 205);
    site.Put(Stranded(Wreck(Boat(14, Paints::Red)), -10), {12, 17}, 60);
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
    site.Plant(DeadTree(), {{-12, -24}, {25, -8}, {4, 27}});
    site.Plant(
        Reeds(),
        {{-14, -20}, {-16, -22}, {13, -21}, {15, -23}, {24, 10}, {26, 12}, {-26, 4}, {-27, 6}, {-14, 21}, {18, -2}});
    site.Bring(Campfire(), {-5, 1});
    site.Bring(CamouflageNet({7, 6}, Grey), {13, 6});
    site.Bring(AmmunitionCrates(), {13, 6}, 20);
    site.Patrol({{0, -16}, {0, 8}, {0, 22}});
    site.Patrol({{-11, -9}, {-19, -6}, {-20, 6}, {-17, 20}, {-3, 18}});
    site.Patrol({{5, -17}, {16, -17}, {19, -3}, {10, 1}});
    site.Patrol({{18, 9}, {22, 16}, {16, 25}, {3, 20}});
    site.Guard({-5, -6.6f}, 180, {{-5, 15.4f}});
    site.Guard({8, 4.6f}, 200);
    site.Action({-3.6f, 1}, -90);
    site.Action({13.4f, 7.4f}, 200);
    site.Action({-18, -13}, 60);
}

void AddPlants(Layout& layout) {
    const auto firm = [](const GroundSpot& spot) {
        return SmoothStep(1, 2.5f, spot.height) * SmoothStep(0.7f, 0.45f, spot.steepness);
    };
    const auto boggy = [](const GroundSpot& spot) {
        return spot.height > -0.35f && spot.height < 0.9f ? Marsh(spot.place) * SmoothStep(15, 40, Inland(spot.place))
                                                          : 0;
    };
    layout.Scatter(Reeds(), 420,
                   [&](const GroundSpot& spot) { return boggy(spot) * SmoothStep(0.6f, 0.1f, spot.height); });
    layout.Scatter(Willow(), 9, boggy);
    layout.Scatter(DeadTree(), 6, boggy);
    layout.Scatter(Pine(), 45, [&](const GroundSpot& spot) {
        return firm(spot) * SmoothStep(0, 0.35f, Noise(spot.place / 110.0f, 8)) *
               SmoothStep(90, 260, Inland(spot.place)) * SmoothStep(110, 60, spot.height);
    });
    layout.Scatter(Birch(), 26, [&](const GroundSpot& spot) {
        return firm(spot) * SmoothStep(30, 12, spot.height) * (0.4f + Noise(spot.place / 50.0f, 9));
    });
    layout.Scatter(Weeds(), 160, firm);
    layout.Scatter(Juniper(), 7,
                   [&](const GroundSpot& spot) { return firm(spot) * SmoothStep(260, 120, Inland(spot.place)); });
    layout.Scatter(Bush(), 38,
                   [&](const GroundSpot& spot) { return firm(spot) * (0.5f + Noise(spot.place / 30.0f, 10)); });
    layout.Scatter(Stones(), 50, [](const GroundSpot& spot) { return spot.height > 0 ? 1 : 0; });
    layout.Scatter(Boulder(), 30, [&](const GroundSpot& spot) {
        return spot.height > -1 && Inland(spot.place) < 14 ? 1 : 0.12f * firm(spot);
    });
    layout.Scatter(Crag(), 40, [](const GroundSpot& spot) {
        return spot.height > -4 && spot.height < 3
                   ? SmoothStep(0.25f, 0.5f, spot.steepness) * SmoothStep(60, 80, spot.place.y)
                   : 0;
    });
}

}  // namespace

Blueprint LayOutPortSelmin() {
    constexpr float Causeway = 1;          // m above the sea
    constexpr float DrowningDepth = 1.9f;  // m
    Layout layout(Coast(), 512, 3);
    layout.rockTint = Color::Hex(0xB4B8BA);
    layout.stainsAreWet = true;
    layout.blueprint.water = {0, Color::Hex(0x39535A), {Vec2(-200, -2500), Vec2(2500)}};
    layout.blueprint.sites.fallingZones.push_back({{0, -DrowningDepth - 10, 0}, {2000, 20, 2000}});
    Land& land = layout.land;
    const Base base{BaseCenter, Color::Hex(0x626C5C), Color::Hex(0x667068), BlastWall};
    base.Level(land);
    for (const Plot& plot : {Tollhouse, FuelDepot, OldTown}) {
        land.Level(plot.Disc(), 36);
    }
    land.Level(Headland.Disc(), 12);
    land.Level(Fishers.Disc(), 14, 1.2f);
    land.Level(Wrecks.Disc(), 12, 0.8f);
    land.Level({Harbour.At(0, -8), {38, 28}, Harbour.yaw}, 24, QuayHeight);
    land.Level({Harbour.At(0, QuayEdge + 34), {34, 30}, Harbour.yaw}, 3, -5.0f, Land::Use::Wild);

    const Route highway = land.AddRoad(base.RoadTo({Tollhouse.center,
                                                    FuelDepot.At(0, -36),
                                                    FuelDepot.center,
                                                    FuelDepot.At(0, 36),
                                                    {-150, 140},
                                                    {-110, 270},
                                                    {-40, 390},
                                                    {-20, 525}}),
                                       7, Causeway);
    const Vec2 crossroads = BaseCenter + Vec2(0, 58);
    const std::array roads = {
        land.AddRoad({crossroads,
                      {-70, -114},
                      Wrecks.At(0, -42),
                      Wrecks.center,
                      Wrecks.At(0, 36),
                      {70, -14},
                      Harbour.At(0, -42),
                      Harbour.At(0, 10)},
                     6.5f, Causeway),
        land.AddRoad({{-70, -114}, {-20, -150}, {30, -180}, Fishers.At(0, -42), Fishers.At(0, 14)}, 6, Causeway),
        land.AddRoad({FuelDepot.At(0, -42), {-85, -12}, {-45, 35}, OldTown.At(0, -48), OldTown.At(0, 4)}, 6, Causeway),
        land.AddRoad({OldTown.At(6, 5), OldTown.At(42, 4), {85, 108}, Headland.At(0, -42), Headland.center}, 5,
                     Causeway)};
    land.AddRoad({{70, -14}, {40, 30}, OldTown.At(0, -56)}, 6, Causeway);

    base.Build(layout);
    AddHarbour(layout);
    AddFuelDepot(layout);
    AddFishers(layout);
    AddOldTown(layout);
    AddHeadland(layout);
    AddWrecks(layout);
    Site toll(layout, Tollhouse);
    toll.Put(Cottage(12), {-11, 2}, 90);
    toll.Put(Ruin(Paints::Stone, 10), {11, 0}, -90);
    toll.Put(Wreck(Truck(Grey)), {7, -11}, 20);
    toll.Run(FieldWall, {{-6, -14}, {-6, -5}, {-15, -5}});
    toll.Plant(Willow(), {{-11, 12}});
    layout.PowerLine(highway, 7.5f);
    for (const Route& road : roads) {
        layout.PowerLine(road, -6.5f);
        layout.Run(RailFence,
                   {Beside(road, 0.22f, 5).place, Beside(road, 0.27f, 5).place, Beside(road, 0.32f, 5).place});
    }
    layout.Line(Willow(), highway, 26, -9, 2);
    layout.Line(Bush(), roads[2], 5, 7, 1);
    layout.Place(Stranded(Boat(5, Paints::Red), 18), Beside(roads[1], 0.45f, 12).place, 30);
    layout.Place(Windmill(), Beside(roads[2], 0.4f, 26).place, 200);
    AddPlants(layout);
    layout.blueprint.sites.overview = {{Harbour.At(62, 88).x, 11, Harbour.At(62, 88).y}, Euler(-1, -40, 0)};
    layout.blueprint.pictureHour = 8;
    layout.blueprint.pictureClouds = {.coverage = 0.6f, .attenuation = 0.7f};
    return std::move(layout).Finish();
}

}  // namespace Content::Maps
