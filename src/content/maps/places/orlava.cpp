/// Orlava: a bowl of hedged fields around a mill pond, under hills of pine.
#include "content/maps/blueprints.h"
#include "content/maps/kit/kit.h"
#include "content/maps/places/base.h"
#include "engine/mesh/noise.h"

namespace Content::Maps {
namespace {

constexpr Vec2 BaseCenter{-20, -190};
constexpr Plot Sawmill{{-195, -60}, -65, 34};
constexpr Plot RadarHill{{-150, 150}, -40, 32};
constexpr Plot Village{{10, 30}, 5, 43};
constexpr Plot MillFarm{{160, -85}, 60, 35};
constexpr Plot Halt{{45, 185}, 0, 34};
constexpr Plot Battery{{225, 90}, 55, 33};
constexpr Plot Croft{{-10, -85}, 5, 19};
constexpr std::array Plots = {Croft, Sawmill, RadarHill, Village, MillFarm, Halt, Battery};
constexpr Patch Pond{{95, -5}, {4, 16}, 25, 20};
constexpr float PondLevel = 14;  ///< m
constexpr Color Drab = Color::Hex(0x56603F);
constexpr Color OxBlood = Color::Hex(0x8A4A3C);
constexpr Color Weathered = Color::Hex(0x857760);

/// 1 in the woods, and 0 on the farmland.
float Woods(Vec2 place) {
    const float outward =
        glm::length((place - Vec2(10, -50)) * Vec2(1, 0.8f)) + 90 * FractalNoise(place / 130.0f, 2, 1);
    return std::max({SmoothStep(215, 250, outward), SmoothStep(0.1f, 0.3f, Mound(place, Battery.center, 120)),
                     SmoothStep(0.1f, 0.3f, Mound(place, Sawmill.At(0, 40), 90))});
}

float Relief(Vec2 place) {
    const float outward = glm::length(place) + 60 * Noise(place / 260.0f, 2);
    const float rolling =
        9 * FractalNoise(place / 150.0f, 3, 3) + 14 * SmoothStep(60, 300, glm::distance(place, Pond.center));
    const float hills = (60 + 55 * FractalNoise(place / 210.0f, 3, 4)) * SmoothStep(230, 520, outward);
    const float peaks = 150 * Ridges(place, 360, 5) * SmoothStep(500, 760, outward);
    return 17 + rolling + hills + peaks + 22 * Mound(place, RadarHill.center, 150) +
           8 * Mound(place, MillFarm.center, 90);
}

Vec4 Cover(const GroundSpot& spot) {
    const float rock = SmoothStep(0.7f, 0.95f, spot.steepness + 0.15f * Noise(spot.place / 19.0f, 6));
    const float bare =
        0.6f * Woods(spot.place) * SmoothStep(0, 0.5f, Noise(spot.place / 13.0f, 7)) * SmoothStep(70, 50, spot.height);
    return {(1 - bare) * (1 - rock), 0, bare * (1 - rock), rock};
}

Color Tint(const GroundSpot& spot) {
    const Color meadow =
        Lerp(Color{0.9f, 0.98f, 0.95f}, Color{1.16f, 1.07f, 0.92f}, 0.5f + FractalNoise(spot.place / 45.0f, 3, 8));
    return Lerp(meadow, Color{0.8f, 0.85f, 0.88f},
                Woods(spot.place) * SmoothStep(25, 70, glm::distance(spot.place, Battery.center)) *
                    SmoothStep(190, 140, spot.height));
}

LandStyle Farmland() {
    return {.relief = Relief,
            .layers = {{{GroundTexture(GroundKind::Grass, Color::Hex(0x62773F)), 2.8f, Color::Hex(0x92A556)},
                        {GroundTexture(GroundKind::Grass, Color::Hex(0xAC9550)), 4, Color::Hex(0xDCC378), 0.75f},
                        {GroundTexture(GroundKind::Soil, Color::Hex(0x8B785B))},
                        {GroundTexture(GroundKind::Rock, Color::Hex(0x7E7C74))}}},
            .cover = Cover,
            .tint = Tint};
}

Prop TimberStack() {
    return Prop().Add(Logs()).Add(Logs(), {0, 0, 1.8f});
}

void AddSawmill(Layout& layout) {
    TaskLocation site(layout, Sawmill, {TaskKind::Area, TaskGrade::Bronze, "taskOrlavaSawmill"});
    site.Paint(Ground::Track, {-15, -12}, {16, 14}, 4);
    site.Put(Barn(Weathered), {-2, 16}, 180);
    site.Put(Smokestack(15), {7.5f, 19});
    site.Put(Shelter({12, 8}, Paints::Rust), {-14, 0}, 90);
    site.Put(Logs(), {-15, 0}, 90);
    site.Put(Generator(), {-12, 3.5f}, 90);
    site.Put(Cottage(4), {18, 1}, -90);
    site.Put(Shed(OxBlood), {-12, -18}, 70);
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
    site.Bring(Pickup(Drab), {-2, 2}, 150);
    site.Bring(Campfire(), {10, 9});
    site.Bring(Flagpole(Paints::Red), {12, 5});
    site.Guard({-5.5f, -5.2f}, 180, {{-13, -1}});
    site.Guard({9, -10.5f}, 190);
    site.Patrol({{1, -16}, {2, 2}, {-8, 5}, {-9, -12}});
    site.Patrol({{-12, 10}, {-11, 23}, {11, 23}, {12, 12}});
    site.Action({-2, 15}, 180);
    site.Action({8.8f, 8.5f}, 70);
    site.Action({17.5f, 1}, -90);
}

void AddRadar(Layout& layout) {
    TaskLocation site(layout, RadarHill, {TaskKind::Area, TaskGrade::Gold, "taskOrlavaRadar", 1});
    site.Paint(Ground::Track, {-11, -12}, {12, 12}, 3);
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
    site.Put(AmmunitionCrates(), {-6, 6}, -20);
    site.Put(TankTrap(), {-11, -25}, 20);
    site.Put(TankTrap(), {12, -25}, 50);
    site.Put(Floodlight(), {4.5f, -9}, -120);
    site.Bring(Truck(Drab), {15, 16}, 95);
    site.Bring(CamouflageNet({7, 6}, Drab), {-6, 6});
    site.Bring(Flagpole(Paints::Red), {-5, -9});
    site.Guard({17, -16, WatchtowerHeight}, 200);
    site.Guard({7, -15}, 180, {{6.8f, -1.8f}});
    site.Guard({-9.5f, -14}, 180, {{-12.5f, -14}});
    site.Guard({12.5f, 1, OfficeHeight}, 220, {{15.5f, 1, OfficeHeight}});
    site.Guard({-2, -3.8f}, 180);
    site.Guard({-15.8f, -3}, -90);
    site.Patrol({{0, -16}, {2, 0}, {-9, 0}, {-19, 1}});
    site.Patrol({{-19, 9}, {-9, 12}, {6, 12}, {19, 11}});
    site.Patrol({{25, 9}, {25, -12}, {25, 9.5f}, {8, 11}});
    site.Patrol({{-25, -12}, {-25, 12}});
    site.Action({-6, 7.6f}, 180);
    site.Action({13.5f, 3}, -90);

    site.SeenFrom({0, -33}, {0, 0, 4});
}

/// A house with its back garden, fence and woodpile. It stands beside a street along z, on the side of `side`.
void AddHolding(Site& site, const Prop& house, Spot spot, int seed) {
    const float side = spot.x < 0 ? -1 : 1;
    site.Put(house, spot, -90 * side);
    site.Footpath({{0, spot.z}, spot}, 1.6f);
    site.Put(Bench(), {spot.x - side * 4, spot.z + 2.7f}, 90);
    site.Put(seed % 2 ? Garden({5, 4}) : Laundry(seed), {spot.x + side * 8, spot.z + 1}, 90);
    site.Run(PicketFence, {{side * 5.2f, spot.z + 1.5f}, {side * 5.2f, spot.z + 6}, {spot.x, spot.z + 6.2f}});
    site.Plant(Flowers(), {{side * 6, spot.z + 3}, {side * 6, spot.z + 4.5f}, {side * 6, spot.z - 3}}, 1.2f);
    site.Plant(FruitTree(), {{spot.x + side * 8, spot.z - 4.5f}});
}

void AddVillage(Layout& layout) {
    TaskLocation site(layout, Village, {TaskKind::Residential, TaskGrade::Silver, "taskOrlavaVillage"});
    site.Paint(Ground::Track, {-10, -1}, {9, 13}, 2);
    AddHolding(site, Cottage(0), {-11, -29}, 0);
    AddHolding(site, Cottage(1), {11, -25}, 1);
    AddHolding(site, TownHouse(2), {-11.5f, -12}, 3);
    AddHolding(site, TownHouse(3), {11.5f, -9}, 2);
    AddHolding(site, Cottage(7), {11, 28}, 5);
    site.Put(Chapel(), {-11, 23}, 160);
    site.Put(Graves(), {-23, 21}, 70);
    site.Put(TownHouse(6), {19, 14}, -110);
    site.Put(Barn(OxBlood), {-24, 5}, 90);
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
    site.Put(Bunting(15.4f), {0, -10.5f, 5.2f}, -8);
    site.Put(Bench(), {-9, 9.5f}, 120);
    site.Plant(Oak(), {{-11, 8}, {30, 16}, {-30, -14}}, 1.1f);
    site.Plant(Birch(), {{-20, 32}, {-4, 36}, {22, -31}, {25, -16}});
    site.Plant(Bush(), {{-9, -35}, {9, -31}, {15, 21}, {-17, -5}, {16, -17}});
    site.Bring(Tank(Drab), {2, 19}, 170);
    site.Bring(Sandbags(3.2f), {-2.5f, -6}, 5);
    site.Guard({-2.5f, -4.8f}, 180, {{-6, 5.8f}});
    site.Guard({7.5f, -14.3f}, 190);
    site.Guard({-10.3f, 21}, 160);
    site.Guard({-23, 5}, 90);
    site.Patrol({{0, -20}, {1, 8}, {-2, 12}});
    site.Patrol({{-17, 2}, {-23, -9}, {-23, -20}, {-8, -19}, {0, -14}});
    site.Patrol({{10, 4}, {24, 2}, {23, -12}, {22, -20}});
    site.Action({7.8f, 12.6f}, -110);
    site.Action({-11, -12}, 90);
    site.Action({11, -9}, -90);
}

void AddMillFarm(Layout& layout) {
    TaskLocation site(layout, MillFarm, {TaskKind::Residential, TaskGrade::Bronze, "taskOrlavaFarm"});
    site.Paint(Ground::Track, {-9, -9}, {10, 11}, 3);
    site.Paint(Ground::Dry, {-27, -27}, {-7, -15});
    site.Put(Windmill(), {-5, 22}, 190);
    site.Put(TownHouse(1), {-14, 0}, 90);
    site.Put(Barn(OxBlood), {15, 3}, -90);
    site.Put(Silo(), {15, 14});
    site.Put(Shed(Weathered), {9, -15}, -60);
    site.Put(Tractor(), {4, 9}, 220);
    site.Put(Well(), {-4, -3});
    site.Put(HayBales(), {6, -5}, 20);
    site.Put(HayBales(), {-6, 10}, -30);
    site.Put(Cart(), {4, 17}, 10);
    site.Put(Woodpile(), {-14, -6.5f});
    site.Put(Garden({6, 5}), {-23, 2}, 90);
    site.Put(Laundry(4), {-16, 10}, 15);
    site.Put(Haystack(), {24, -9});
    site.Put(Haystack(), {19, -15});
    site.Put(RoundBale(), {-12, -20}, 30);
    site.Put(RoundBale(), {-19, -23}, 80);
    site.Run(FieldWall, {{-4.5f, -24}, {-4.5f, -12}, {-13, -12}});
    site.Run(RailFence, {{4.5f, -30}, {4.5f, -20}, {16, -23}, {28, -14}});
    site.Plant(Oak(), {{-21, -10}});
    site.Grove(FruitTree(), {-24, 14}, {-13, 21}, 5.5f);
    site.Bring(Pickup(Drab), {-1, 5}, 200);
    site.Bring(Campfire(), {-2, 14});
    site.Guard({-7, -10.8f}, 180, {{-4, -1.2f}});
    site.Guard({14, 3}, -90);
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
    site.Paint(Ground::Rock, {-190, 4}, {190, 8}, 0.6f);
    site.Paint(Ground::Rock, {-30, 10}, {30, 14}, 0.6f);
    site.Run(Rails, {{-190, 6}, {190, 6}}, 8);
    site.Run(Rails, {{-30, 12}, {30, 12}}, 8);
    site.Put(Paving({26, 4}), {-14, 1.5f});
    site.Put(TownHouse(8), {-14, -4.5f}, 180);
    site.Put(Awning({7, 3}, Paints::Teal), {-14, 1});
    site.Put(WaterTower(), {16, -2});
    site.Put(Wagon(Paints::Rust), {-12, 12}, 90);
    site.Put(Wagon(Drab), {12, 6}, 90);
    site.Put(Wagon(OxBlood), {24.5f, 6}, 90);
    site.Put(Wreck(Wagon(Paints::Blue)), {9, 18}, 68);
    site.Put(Shed(Paints::Teal), {12, -15}, -90);
    site.Put(BoomGate(), {-4.2f, 2.5f});
    site.Put(Logs(), {-15, 21}, 10);
    site.Put(Pipes(), {21, -10}, 60);
    site.Put(Pallet(Paints::Chalk), {6.5f, -4}, 15);
    site.Put(Crate(), {-6, -8}, 30);
    site.Put(Barrels(Paints::Red), {-22, 1});
    site.Put(CableDrum(), {-23, -7}, 20);
    site.Put(ConcreteBarrier(3), {-5.5f, -18}, 15);
    site.Put(StreetLamp(), {4.5f, 1}, -90);
    site.Run(FieldWall, {{5, -28}, {5, -21}});
    site.Run(FieldWall, {{-11, -15}, {-22, -15}});
    site.Plant(Birch(), {{-26, -13}, {19, -20}, {-5, 26}, {-24, 22}, {22, 22}});
    site.Bring(Truck(Drab, Load::Crates), {-3, 19}, 20);
    site.Bring(AmmunitionCrates(), {2, 9}, 5);
    site.Patrol({{0, -14}, {0, 7}, {-18, 7}});
    site.Patrol({{26, 2}, {9, 2}, {9, -9}, {24, -5}});
    site.Patrol({{-22, 16}, {-7, 16}, {2, 13}, {20, 11}});
    site.Patrol({{-26, 4}, {-26, -10}, {-9, -12}});
    site.Guard({6.5f, -2.6f}, 180, {{-6, -6.6f}});
    site.Guard({-14, -5}, 180);
    site.Action({-15, 2}, 0);
    site.Action({2, 10.4f}, 180);
    site.Action({-6, 22}, 120);
}

void AddBattery(Layout& layout) {
    TaskLocation site(layout, Battery, {TaskKind::Patrol, TaskGrade::Gold, "taskOrlavaBattery", 1});
    site.Footpath({{0, 0}, {-10, 5}, {-16, 15}}, 3);
    site.Footpath({{0, 0}, {8, 8}, {10, 20}}, 3);
    for (const Spot pit : {Spot{-11, -4}, {10, -2}}) {
        site.Paint(Ground::Track, {pit.x - 3, pit.z - 3}, {pit.x + 3, pit.z + 4});
        site.Put(Sandbags(4), {pit.x, pit.z - 4});
        site.Put(Sandbags(3.2f), {pit.x - 4.2f, pit.z - 2}, 60);
        site.Put(Sandbags(3.2f), {pit.x + 4.2f, pit.z - 2}, -60);
        site.Bring(FieldGun(), pit, 180);
        site.Bring(CamouflageNet({9, 7}, Drab), {pit.x, pit.z + 2.5f});
    }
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
    site.Bring(Tent(Drab), {12, 20}, 20);
    site.Bring(Campfire(), {1, 13});
    site.Patrol({{0, -12}, {0, 2}, {-6, 10}});
    site.Patrol({{-13, -13}, {-20, -11}, {-24, 1}, {-14, 5}});
    site.Patrol({{10, -12}, {19, -12}, {24, -4}, {16, 4}});
    site.Patrol({{-14, 17}, {-7, 27}, {4, 25}, {6, 10}});
    site.Patrol({{-11, -23}, {0, -24}, {13, -23}});
    site.Guard({-11.5f, -6.7f}, 180, {{-14, -4}});
    site.Guard({10.5f, -4.7f}, 180, {{13, -2}});
    site.Guard({20, 8, WatchtowerHeight}, 210);
    site.Guard({-20, 10}, 150);
    site.Action({0, 12}, 40);
    site.Action({-2, 8.4f}, 180);
    site.Action({12, 20}, 200);
}

/// Paints the fields, which the roads then cut through, and answers where they lie.
std::vector<Patch> SowFields(Layout& layout) {
    constexpr Vec2 Pitch{52, 66};
    constexpr Plot Grid{{}, 14};
    std::vector<Patch> fields;
    for (float row = -5; row <= 4; ++row) {
        for (float column = -5; column <= 5; ++column) {
            const Patch field{Grid.At(column * Pitch.x + 17 * std::fmod(row, 2.0f), row * Pitch.y), Pitch / 2.0f - 5.0f,
                              Grid.yaw, 1};
            const auto isNear = [&](const Plot& plot) { return field.DistanceTo(plot.center) < plot.radius - 4; };
            if (Woods(field.center) > 0.3f || std::ranges::any_of(Plots, isNear) || isNear({Pond.center, 0, 42}) ||
                isNear({BaseCenter + Vec2(18, 0), 0, 56})) {
                continue;
            }
            const std::size_t crop = fields.size() % 5;
            if (crop == 2) {
                layout.land.Paint(field, Ground::Track, 0.4f);
                layout.land.Tint(field, {0.8f, 0.76f, 0.74f});
            } else if (crop == 4) {
                layout.land.Tint(field, {1.18f, 1.16f, 0.9f});
            } else {
                layout.land.Paint(field, Ground::Dry, 0.4f);
            }
            fields.push_back(field);
        }
    }
    return fields;
}

void HedgeFields(Layout& layout, const std::vector<Patch>& fields) {
    for (const Patch& field : fields) {
        const Plot axes{field.center, field.yaw};
        const Vec2 edge = field.halfSize + 4.5f;
        layout.Line(Bush(), {axes.At(-edge.x, -edge.y), axes.At(-edge.x, edge.y)}, 3.2f);
        layout.Line(layout.random.Chance(0.4f) ? Poplar() : Oak(), {axes.At(-edge.x, edge.y), axes.At(edge.x, edge.y)},
                    17, 0, 2);
        for (int bale = layout.random.Int(-3, 5); bale > 0; --bale) {
            const Vec2 place = field.center + layout.random.InsideCircle() * field.halfSize.x;
            if (layout.land.IsFree(place)) {
                layout.Place(RoundBale(), place, layout.random.Float(0, 180));
            }
        }
    }
    for (const Patch& field : fields) {
        layout.land.Reserve(field);
    }
}

void AddCountryside(Layout& layout) {
    Site croft(layout, Croft);
    AddHolding(croft, Cottage(9), {-11, 0}, 1);
    croft.Put(Barn(Weathered), {13, 4}, -90);
    croft.Put(Haystack(), {10, -9});
    croft.Put(Cart(), {6.5f, 12}, 80);
    croft.Plant(Oak(), {{-9, 13}});
    const Plot shore{Pond.center, Pond.yaw};
    layout.Place(Jetty(8), {{shore.At(-22, 0).x, PondLevel + 0.45f, shore.At(-22, 0).y}, Euler(0, Pond.yaw, 0)});
    layout.Place(Boat(4.2f, Paints::Teal),
                 {{shore.At(-18, 4).x, PondLevel - 0.25f, shore.At(-18, 4).y}, Euler(0, 80, 0)});
}

void AddPlants(Layout& layout) {
    const auto atPond = [](const GroundSpot& spot, float low, float high) {
        return Pond.DistanceTo(spot.place) < 40 && spot.height > PondLevel + low && spot.height < PondLevel + high
                   ? 1.0f
                   : 0.0f;
    };
    const auto dry = [&](const GroundSpot& spot) {
        return (1 - atPond(spot, -9, 0.2f)) * SmoothStep(0.9f, 0.65f, spot.steepness) *
               SmoothStep(175, 130, spot.height);
    };
    layout.Scatter(Pine(), 62, [&](const GroundSpot& spot) {
        return dry(spot) * Woods(spot.place) * (0.75f + Noise(spot.place / 60.0f, 9)) *
               Lerp(1, 0.4f, InverseLerp(330, 560, glm::length(spot.place)));
    });
    layout.Scatter(Birch(), 30, [&](const GroundSpot& spot) {
        return dry(spot) * (0.01f + 3 * Woods(spot.place) * (1 - Woods(spot.place)));
    });
    layout.Scatter(Bush(), 14, dry);
    layout.Scatter(Flowers(), 170, [&](const GroundSpot& spot) { return dry(spot) * (1 - Woods(spot.place)); });
    layout.Scatter(Reeds(), 500, [&](const GroundSpot& spot) { return atPond(spot, -0.4f, 0.3f); });
    layout.Scatter(Willow(), 26, [&](const GroundSpot& spot) { return atPond(spot, 0.3f, 2); });
    layout.Scatter(Stones(), 30, dry);
    layout.Scatter(Boulder(), 5, [&](const GroundSpot& spot) { return dry(spot) * (0.1f + Woods(spot.place)); });
}

}  // namespace

Blueprint LayOutOrlava() {
    Layout layout(Farmland(), 512, 2);
    layout.rockTint = Color::Hex(0xC8C6BC);
    Land& land = layout.land;
    land.Level({Pond.center, Pond.halfSize, Pond.yaw, 32}, 40, PondLevel + 0.8f, Land::Use::Wild);
    land.Level({Pond.center, Pond.halfSize, Pond.yaw, 13}, 14, PondLevel - 1, Land::Use::Wild);
    layout.blueprint.water = {PondLevel, Color::Hex(0x3E5A56), {Pond.center - 48.0f, Pond.center + 48.0f}};
    const Base base{BaseCenter, Color::Hex(0x69714C), Color::Hex(0x66704E), Bastion};
    base.Level(land);
    land.Level(Patch::Stroke(Halt.At(-190, 6), Halt.At(190, 6), 5), 26);
    for (const Plot& plot : Plots) {
        land.Level(plot.Disc(), 40);
    }
    const std::vector<Patch> fields = SowFields(layout);
    const Route highway = land.AddRoad(base.RoadTo({Croft.At(0, -16),
                                                    Croft.At(0, 18),
                                                    Village.At(0, -44),
                                                    Village.center,
                                                    Village.At(0, 42),
                                                    Halt.At(0, -44),
                                                    Halt.center,
                                                    Halt.At(0, 36),
                                                    {20, 310},
                                                    {60, 420},
                                                    {40, 520}}),
                                       6.5f);
    const Vec2 crossroads = BaseCenter + Vec2(0, 58);
    const std::array lanes = {
        land.AddRoad({crossroads, {-70, -122}, Sawmill.At(0, -60), Sawmill.center}, 6),
        land.AddRoad({crossroads, {35, -128}, MillFarm.At(0, -60), MillFarm.center}, 6),
        land.AddRoad({Village.At(0, 6),
                      Village.At(-10, -3),
                      Village.At(-45, -4),
                      {-85, 62},
                      RadarHill.At(0, -55),
                      RadarHill.At(0, -8)},
                     5),
        land.AddRoad({Village.At(0, 4), Village.At(42, 4), {100, 52}, Battery.At(0, -55), Battery.center}, 5)};
    land.AddRoad({MillFarm.At(0, -50), {135, -45}, {165, 5}, Battery.At(0, -55)}, 5);
    land.AddRoad({Sawmill.At(0, -55), {-120, -20}, {-85, 62}}, 5);

    base.Build(layout);
    AddSawmill(layout);
    AddRadar(layout);
    AddVillage(layout);
    AddMillFarm(layout);
    AddHalt(layout);
    AddBattery(layout);
    AddCountryside(layout);
    layout.PowerLine(highway, 7);
    for (const Route& lane : lanes) {
        layout.Run(RailFence, {Beside(lane, 0.4f, 6).place, Beside(lane, 0.47f, 6).place, Beside(lane, 0.54f, 6).place,
                               Beside(lane, 0.6f, 6).place});
        layout.Place(RoadSign(Paints::Blue), Beside(lane, 0.36f, 5).place, Beside(lane, 0.36f, 5).yaw);
    }
    layout.Line(Poplar(), lanes[1], 11, -7);
    layout.Line(Birch(), lanes[0], 14, -8, 2);
    layout.Place(Wreck(Tank(Drab)), Beside(highway, 0.19f, -9).place, 140);
    HedgeFields(layout, fields);
    AddPlants(layout);
    layout.blueprint.sites.overview = Site(layout, Village).View({-36, -66, 13}, {0, 8, 10});
    return std::move(layout).Finish();
}

}  // namespace Content::Maps
