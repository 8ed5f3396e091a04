/// Karst Depot: a walled goods yard in a quarry, for deathmatch. Three lanes run from south to north: the railway and
/// its containers in the west, the open yard in the middle, and the warehouses in the east. A catwalk crosses the yard.
#include "content/maps/kit/kit.h"
#include "content/maps/layout/site.h"
#include "content/maps/places/blueprints.h"
#include "engine/mesh/noise.h"

namespace Content::Maps {
namespace {

constexpr float HalfYard = 58;   ///< from the middle to each wall (m)
constexpr float HalfArea = 128;  ///< in m; the map on the screen shows the quarry around the walls too
/// In m. Both teams deploy in one area. It is the whole yard, so that two soldiers seldom start near each other.
constexpr Vec3 SpawnSize{2 * HalfYard - 2, 1, 2 * HalfYard - 2};
constexpr Color Orange = Color::Hex(0xB9703A);
constexpr Color Green = Color::Hex(0x56765A);

// Gives the height of the untouched ground, before the yard, the railway and the roads are
// levelled into it. Two benches of rock climb by 20 and then 22 m around the yard, and ridges rise
// behind them. Distances along z count for 0.85, so the quarry is longer from south to north than
// it is wide.
float Relief(Vec2 place) {
    const float outward = glm::length(place * Vec2(1, 0.85f)) + 22 * Noise(place / 70.0f, 1);
    const float benches = 20 * SmoothStep(106, 126, outward) + 22 * SmoothStep(138, 162, outward);
    // Opens a pass to the north and south along x = -20, where the outer roads run. Within 14 m of
    // that line the factor is 0 and the benches vanish; from 110 m on they have their full height.
    // Beyond an `outward` of 240 the pass itself begins to rise, up to half the height, which
    // closes the view along it.
    const float pass = SmoothStep(14, 110, std::abs(place.x + 20));
    return (benches + 120 * Ridges(place, 190, 2) * SmoothStep(150, 340, outward)) *
               Lerp(0.5f * SmoothStep(240, 380, outward), 1, pass) +
           3.5f * FractalNoise(place / 24.0f, 2, 3);
}

// Returns the weights of the four layers in the order in which Quarry lists them: grass, gravel,
// soil and rock. They add up to 1, which a change must preserve: with `rock` at 0.25 and `green`
// at 0.4 they are 0.3, 0.45, 0 and 0.25. Soil gets no weight here.
Vec4 Cover(const GroundSpot& spot) {
    const float rock = SmoothStep(0.45f, 0.75f, spot.steepness);
    // The distance from the middle shifts the balance, so that gravel prevails in the yard and
    // grass outside. At 60 m it adds nothing and the noise must exceed 0.05 for a first trace of
    // green; at 130 m it adds 1, and a noise of -0.25 is enough for full grass.
    const float green = SmoothStep(
        -0.5f, 0.2f, FractalNoise(spot.place / 14.0f, 3, 4) + InverseLerp(60, 130, glm::length(spot.place)) - 0.55f);
    return {green * (1 - rock), (1 - green) * (1 - rock), 0, rock};
}

LandStyle Quarry() {
    return {.halfWidth = 384,
            .relief = Relief,
            .layers = {{{GroundTexture(GroundKind::Grass, Color::Hex(0x737D4C)), 2, Color::Hex(0xA5AA66)},
                        {GroundTexture(GroundKind::Gravel, Color::Hex(0x887F6C)), 0.12f, Color::Hex(0xA5A070), 0.3f},
                        {GroundTexture(GroundKind::Soil, Color::Hex(0x68655E))},
                        {CliffTexture(Color::Hex(0x968F80))}}},
            .cover = Cover,
            .tint =
                [](const GroundSpot& spot) {
                    // The noise runs through 5 m of height as fast as through 40 m along x, so the
                    // shades form nearly level bands, like strata in the quarry's faces.
                    return Colors::White.Shaded(1 + 0.1f * Noise(Vec2(spot.height / 5, spot.place.x / 40), 5));
                },
            .steepestWalked = 0.5f};  // enough for the level yard, because nobody gets over its walls
}

void AddWalls(Site& site) {
    // The first corner is repeated at the end to close the ring. The wall has no openings: the
    // gates are set in front of it, and the road and the railway go on behind it.
    site.Run(BlastWall,
             {{-HalfYard, -HalfYard},
              {-HalfYard, HalfYard},
              {HalfYard, HalfYard},
              {HalfYard, -HalfYard},
              {-HalfYard, -HalfYard}},
             6);
    // One prop serves for all four gates. Its left half is modelled and then mirrored, which
    // leaves a slit of 8 cm between the leaves. A single collider spans both leaves and the posts,
    // so the gate is a solid barrier.
    Prop gate;
    gate.Far(Block({-5, 0, 0}, {-0.04f, 4, 0.2f}, Green)
                 .Add(Block({-5.7f, 0, -0.3f}, {-5, 4.8f, 0.5f}, Paints::Brick))
                 .Mirror());
    gate.Middle(Bar({-4.9f, 0.2f, 0.22f}, {-0.2f, 3.8f, 0.22f}, 0.14f, Green.Shaded(0.75f))
                    .Add(Plate({-5, 1.7f}, {-0.1f, 2.1f}, 0.32f, Paints::Yellow))
                    .Mirror());
    gate.Collide({-5.7f, 0, -0.3f}, {5.7f, 4, 0.3f}, Surface::Metal);
    for (const float side : {-1.0f, 1.0f}) {
        // The gate's front, with its bars and yellow stripe, faces +z. That is already inward at
        // the south wall, and the north wall needs half a turn.
        const float inward = side > 0 ? 180 : 0;
        site.Put(gate, {0, side * (HalfYard - 0.7f)}, inward);
        // The second pair stands where the rails at x -46 meet the walls.
        site.Put(gate, {-46, side * (HalfYard - 0.7f)}, inward);
        site.Put(Watchtower(), {side * 63, side * 63});
    }
    // A floor below the yard, for soldiers who are not in play.
    site.Put(Prop().Collide({-3, -21, -3}, {3, -20, 3}, Surface::Concrete), {});
}

void AddRailway(Site& site) {
    site.Paint(Ground::Dry, {-50, -58}, {-42, 58});
    // The rails go on far beyond the walls, over the strip that LayOutKarstDepot levels between
    // the same two points. Change both together, or the track will no longer follow level ground.
    site.Run(Rails, {{-46, -200}, {-46, 200}}, 8);
    site.Put(Wagon(Paints::Rust), {-46, 10});
    site.Put(Wagon(Green), {-46, 25});
    site.Put(Wagon(Paints::Blue), {-46, -11});
    site.Put(Wagon(Paints::Rust), {-46, -38});
    site.Put(GantryCrane(24), {-39, 36});
    // The height at which a second layer of containers rests on the first.
    const float upper = ContainerSize.y;
    site.Put(Container(Paints::Ochre), {-34, 5});
    site.Put(Container(Paints::Blue), {-25, 7}, 90);
    site.Put(Container(Paints::Chalk.Shaded(0.85f)), {-25, 7.4f, upper}, 90);
    site.Put(OpenContainer(Orange), {-36, 16}, 90);
    site.Put(Container(Green), {-33.4f, 16}, 90);
    site.Put(Container(Paints::Teal), {-25, 26}, 90);
    site.Put(Container(Paints::Ochre), {-25, 32.2f}, 90);
    // Straddles the joint between the two containers below: z 29 is about midway between 26 and
    // 32.2.
    site.Put(Container(Orange), {-25, 29, upper}, 90);
    site.Put(Container(Paints::Blue), {-36, 30}, 12);
    site.Put(OpenContainer(Green), {-33, 45});
    site.Put(Container(Paints::Teal), {-37, -5.5f});
    site.Put(OpenContainer(Paints::Ochre), {-26, -8}, 90);
    site.Put(Container(Orange), {-33, -18}, 80);
    site.Put(Container(Paints::Blue), {-25, -27}, 90);
    site.Put(Container(Green), {-27.5f, -27}, 90);
    site.Put(Container(Paints::Ochre), {-26.2f, -27, upper}, 92);
    site.Put(Container(Paints::Chalk.Shaded(0.85f)), {-37, -36}, -8);
    site.Put(Office(), {-30, -46});
    site.Put(Forklift(), {-30, 22}, 200);
    site.Put(Pallet(Paints::Chalk), {-40.5f, 22}, 10);
    site.Put(Pallet(Paints::Khaki), {-40, -25}, -15);
    site.Put(Pipes(), {-53, -22}, 90);
    site.Put(Logs(), {-53.5f, 16}, 90);
    site.Put(CableDrum(), {-52, 4.5f}, 30);
    site.Put(CableDrum(), {-41, 42}, 100);
    site.Put(Barrels(Paints::Blue), {-52, -5}, 10);
    site.Put(Crate(), {-31, -12}, 20);
    site.Put(Skip(Paints::Yellow), {-52, 48}, 60);
    site.Put(Floodlight(), {-41, 3.5f}, 120);
    site.Put(Floodlight(), {-41, -30}, 60);
}

void AddYard(Site& site) {
    site.Paint(Ground::Track, {-7, -58}, {7, 58}, 0.5f);
    site.Paint(Ground::Track, {-56, -3}, {56, 3}, 0.5f);
    // Paints the dashed middle line of the main street: 14 dashes of 3 m with gaps of 5 m, from z
    // -52 to 52. They are thin props without a collider, so nobody trips over them.
    for (float z = -52; z <= 52; z += 8) {
        site.Put(Prop().Middle(Standing({0.2f, 0.025f, 3}, Paints::Chalk.Shaded(0.85f))), {0, z});
    }
    // The catwalk, with a landing and stairs at each end.
    constexpr float Deck = 4.2f;
    // Three spans of 10 m make one deck from x -15 to 15. The landings are 2.4 m wide and centered
    // at 16.2, so that their inner edge meets the deck at exactly 15.
    for (const float x : {-10.0f, 0.0f, 10.0f}) {
        site.Put(Catwalk(10, Deck), {x, 20});
    }
    // The landing is modelled for the west end, with railings on its north and west edges; the
    // east stays open to the deck and the south to the stairs. Half a turn makes it fit the east
    // end, where the stairs lead north instead. The prop is built anew for each end, because
    // adding the stairs changes it.
    for (const float side : {-1.0f, 1.0f}) {
        Prop landing = Trestle(2.2f, 2.2f, Deck, 2, 0.2f, Paints::Blue);
        landing.Slab(Range::Far, {-1.2f, Deck - 0.15f, -1.2f}, {1.2f, Deck, 1.2f}, Paints::Steel, Surface::Metal);
        landing.Add(Railing({-1.2f, Deck, 1.2f}, {1.2f, Deck, 1.2f}))
            .Add(Railing({-1.2f, Deck, -1.2f}, {-1.2f, Deck, 1.2f}));
        // The stairs start a full run away from the landing's edge, so that their top step arrives
        // at the deck whatever its height is.
        site.Put(landing.Add(SteelStairs(2, Deck), {0, 0, -1.2f - StairRun(Deck)}), {side * 16.2f, 20},
                 side > 0 ? 180 : 0);
    }
    site.Put(Paving({20, 14}), {0, -24});
    site.Put(Shelter({18, 11}, Paints::Ochre), {0, -24});
    site.Put(Truck(Paints::Olive, Load::Tank), {-4.5f, -24}, 4);
    site.Put(Generator(), {4, -26}, 90);
    site.Put(Barrels(Paints::Ochre), {4.5f, -21});
    site.Put(Truck(Paints::Blue), {4, 36}, 160);
    site.Put(Wreck(Pickup(Paints::Chalk)), {-4, 11}, 50);
    site.Put(Office(), {-13, 45}, 90);
    site.Put(WaterTower(), {13, 49});
    site.Put(StorageTank(4.5f, 8, Paints::Chalk.Shaded(0.9f)), {14, -47});
    site.Put(Shed(Paints::Teal), {-12, -46}, 90);
    site.Put(Container(Green), {11, 4.5f});
    site.Put(Container(Orange), {-11, -4.5f});
    site.Put(CrateStack(), {-14, 4}, 10);
    site.Put(CrateStack(), {15, -4}, -5);
    site.Put(ConcreteBarrier(3), {2.5f, 5}, 12);
    site.Put(ConcreteBarrier(3), {-1.5f, -6}, -10);
    site.Put(ConcreteBarrier(3), {5, -12}, 20);
    site.Put(ConcreteBarrier(3), {-3, 28}, -15);
    site.Put(SandbagNest(), {0, 48}, 180);
    site.Put(SandbagNest(), {0, -42});
    site.Put(Pipes(), {-14, -16}, 70);
    site.Put(Pallet(Paints::Chalk), {8, 15}, 30);
    site.Put(Skip(Green), {-12, 30}, 10);
    // These crates mark the ammunition zone that LayOutKarstDepot enters at the same spot. Move
    // the crates, the sign and the zone together.
    site.Put(AmmunitionCrates(), {14, -15}, 80);
    site.Put(Signboard(Service::Ammunition), {14, -17.2f}, 90);
    site.Put(Tyres(), {-9, -35});
    site.Put(Container(Paints::Ochre), {-11, 13}, 75);
    site.Put(OpenContainer(Paints::Teal), {13, -32}, 90);
    site.Put(Container(Paints::Blue), {12, 34}, 100);
    site.Put(CrateStack(), {-15, -27}, 80);
    site.Put(CrateStack(), {3, 12}, -20);
    site.Run(Bastion, {{20, 5}, {20, 12}});
    site.Run(Bastion, {{-20, -5}, {-20, -13}});
    site.Put(StreetLamp(), {7.5f, -8}, -90);
    site.Put(StreetLamp(), {-7.5f, 8}, 90);
    site.Put(StreetLamp(), {7.5f, 42}, -90);
    site.Put(StreetLamp(), {-7.5f, -38}, 90);
}

/// Puts up blocks that keep the cross street from being one long line of fire. Soldiers pass them on alternate sides.
void AddRoadBlocks(Site& site) {
    // From west to east the blocks are shifted south, north, south, north, south and north of the
    // street's middle, by about 1 m each. Moving one to the other side would open a straight view
    // past its neighbours.
    site.Put(Container(Paints::Ochre), {-30, -1.1f}, 90);
    site.Run(Bastion, {{-18.5f, -2}, {-18.5f, 3.6f}});
    site.Put(Container(Paints::Teal), {-6, -1.1f}, 90);
    site.Put(Container(Paints::Blue), {6, 1.1f}, 90);
    site.Run(Bastion, {{18.5f, -3.6f}, {18.5f, 2}});
    site.Put(Container(Orange), {31, 1.1f}, 90);
}

void AddWarehouses(Site& site) {
    // The two floors end at z 6 and z -6, which leaves a strip of 12 m for the cross street.
    site.Put(Paving({32, 36}), {38, 24});
    site.Put(Paving({32, 32}), {38, -22});
    site.Put(Warehouse(Color::Hex(0x7F949B), "A1"), {37, 20}, 90);
    site.Put(Warehouse(Color::Hex(0xB0A489), "B2"), {38, -15});
    site.Put(Office(), {34, 46}, 180);
    site.Put(Silo(), {52, 51});
    site.Put(Silo(), {46, 52});
    site.Put(Smokestack(26), {53, -52});
    site.Put(Container(Paints::Ochre), {50, 12}, 90);
    site.Put(OpenContainer(Paints::Blue), {51, 29}, 90);
    site.Put(Truck(Paints::Ochre, Load::Crates), {31, -31}, 80);
    site.Put(Forklift(), {26, 14}, 60);
    site.Put(Container(Paints::Teal), {40, -44}, 20);
    site.Run(Pipeline, {{19, -47}, {31, -52}, {50, -52}}, 6);
    site.Put(Pallet(Paints::Khaki), {26, 28}, 5);
    site.Put(Pallet(Paints::Chalk), {46, -29}, -20);
    site.Put(Crate(), {24, 4.5f}, 30);
    site.Put(Crate(), {47, 20}, 10);
    site.Put(Barrels(Paints::Yellow), {38, 4.5f});
    site.Put(Barrels(Paints::Olive), {38, -4.8f});
    site.Put(CrateStack(), {42, 38}, 15);
    site.Put(CableDrum(), {22, -22}, 40);
    site.Put(Skip(Paints::Blue), {54, -20}, 90);
    site.Put(Floodlight(), {22, -6}, 60);
    site.Put(Floodlight(), {46, 41}, -120);
}

/// Adds stacks and fences that divide the lanes and the open ground into bays, so that no place is seen from
/// everywhere.
void AddScreens(Site& site) {
    site.Put(Container(Paints::Rust), {-54.5f, -13});
    site.Put(Container(Paints::Teal), {-54.5f, 33});
    site.Put(Container(Green), {-20, -38}, 20);
    site.Put(Container(Paints::Yellow), {-21, -54.3f}, 90);
    site.Put(Container(Paints::Blue), {24, -40}, 75);
    site.Put(Container(Orange), {54.3f, -33});
    site.Put(Container(Paints::Chalk.Shaded(0.85f)), {22.5f, 43}, 80);
    site.Put(Container(Paints::Ochre), {-22, 53.5f}, 90);
    site.Put(Container(Paints::Yellow), {24, 22}, 5);
    site.Put(CrateStack(), {-19, 22}, 10);
    site.Put(CrateStack(), {-40, -48}, 80);
    // Each inner list is the corners of one separate fence. Those that start at 57.6 or -57.6
    // touch the outer wall and close a bay on that side. Gaps between fences in one line are
    // passages, such as the 7 m between z -19 and -26 at x 22.
    const std::vector<std::vector<Spot>> fences{{{-20, -17}, {-20, -31}, {-23, -33}},
                                                {{-20, 7}, {-20, 18}},
                                                {{-20, 28}, {-20, 38}, {-9, 38}},
                                                {{22, -9}, {22, -19}},
                                                {{22, -26}, {22, -34}},
                                                {{22, 27}, {22, 37}},
                                                {{-39, -29}, {-31, -29}, {-31, -23}},
                                                {{-17, -33}, {-5, -33}},
                                                {{5, -16}, {12, -17.5f}},
                                                {{5, 25}, {13, 25}},
                                                {{34, -35}, {34, -47}},
                                                {{-6.5f, -57.6f}, {-6.5f, -48}},
                                                {{8, 57.6f}, {8, 48}},
                                                {{-57.6f, -43}, {-49, -43}},
                                                {{-36, 57.6f}, {-36, 49}},
                                                {{-57.6f, 8}, {-51, 8}},
                                                {{57.6f, 36}, {48, 36}},
                                                {{44, -34}, {44, -25.5f}},
                                                {{-15, -11}, {-5, -14}},
                                                {{-38, -13}, {-33, -9.5f}},
                                                {{-15, 24}, {-6, 27}}};
    for (const std::vector<Spot>& corners : fences) {
        site.Run(SheetFence, corners);
    }
}

void AddLitter(Site& site) {
    const std::array litter = {EmptyPallets(),       Drums(Paints::Blue),  Rubble(Paints::Concrete, 1), Tyres(),
                               Sacks(Paints::Khaki), Drums(Paints::Ochre), Rubble(Paints::Brick, 2)};
    const std::vector<Spot> spots{{-38, -2.8f}, {-30.5f, 7.5f}, {-39, -14}, {-22, -3.4f}, {-31, 27}, {-41, 14},
                                  {-31, -31},   {-9, 6},        {9, 7},     {-9, -12},    {10, -11}, {-9.5f, 24},
                                  {8, 28},      {-8, -41},      {9, -38},   {17, 12},     {-17, 9},  {27, 4},
                                  {44, 3.5f},   {25, -8.5f},    {28, 34},   {47, 34},     {36, -27}, {49, -25},
                                  {32, -42},    {-52, 22},      {-52, -30}, {-36, 39},    {-19, 42}, {7, 45}};
    for (std::size_t index = 0; index < spots.size(); ++index) {
        // Goes through the seven kinds of litter in turn, so the eighth spot gets empty pallets
        // again. The yaw comes from the position: x -38 gives -874 degrees, which is the same as
        // 206. A spot inserted in the middle changes the kind of litter at all spots after it.
        site.Put(litter[index % litter.size()], spots[index], spots[index].x * 23);
    }
    for (const Spot spot :
         {Spot{0.4f, 4}, {4.8f, 5.4f}, {-3.6f, -6.4f}, {3, -12.8f}, {-1, 27}, {29, 15.5f}, {-43, 2}}) {
        site.Put(TrafficCone(), spot, spot.x * 23);
    }
    site.Craters({{-2, 8}, {-30, -38}, {28, -44}, {-28, 40}});
    site.WheelTracks({{-40, -44}, {-42, -22}, {-40, -2}, {-40, 20}, {-42, 32}, {-40, 46}});
    site.WheelTracks({{3, -36}, {15, -39}, {18, -28}, {18, -14}, {24, -3}});
    site.WheelTracks({{4, 8}, {16, 15}, {19, 30}, {12, 42}, {3, 44}});
    site.WheelTracks({{-3, -36}, {-14, -41}, {-24, -41}, {-40, -42}});
}

}  // namespace

Blueprint LayOutKarstDepot() {
    Layout layout(Quarry(), HalfArea, 4);
    // The level ground reaches 4 m beyond the walls. Its height is fixed at 0 because the spawn
    // area below is entered at height 0 and does not ask the terrain.
    layout.land.Level({{}, Vec2(HalfYard + 4), 0, 4}, 16, 0.0f);
    // The same height as the yard's, so that the rails run straight through the walls without a
    // slope.
    layout.land.Level(Patch::Stroke({-46, -200}, {-46, 200}, 5), 12, 0.0f);
    layout.land.AddRoad({{0, -54}, {0, 0}, {0, 54}}, 7);
    layout.land.AddRoad({{-40, -1}, {-20, 0}, {20, 0}, {52, 1}}, 6);
    // The outer roads start just inside the gates and bend west into the pass that Relief leaves
    // open around x -20.
    layout.land.AddRoad({{0, -56}, {-4, -110}, {-20, -170}, {-24, -260}}, 7);
    layout.land.AddRoad({{0, 56}, {-4, 110}, {-20, 170}, {-24, 260}}, 7);
    layout.rockTint = Color::Hex(0xC2BCAE);
    layout.earth = Color::Hex(0x68655E);
    layout.wetness = 0.3f;
    // Has its origin in the middle of the map, so its spots are also the map's coordinates. The
    // ground is shaped before this point, and the props are put on the result.
    Site site(layout, {});
    AddWalls(site);
    AddRailway(site);
    AddYard(site);
    AddRoadBlocks(site);
    AddWarehouses(site);
    AddScreens(site);
    AddLitter(site);
    site.Plant(Birch(), {{-54, 36}, {-55, -46}, {21, 53}, {-19, -54}, {55, -38}});
    site.Plant(
        Bush(),
        {{-55, 26}, {-55, -32}, {-21, 55}, {8, 55}, {55, 3}, {24, -55}, {-8, -55}, {55, 43}, {-19, 36}, {19, -34}},
        0.8f);
    // The edges are given in falling order: the result is 1 up to a steepness of 0.4, 0.5 at 0.55,
    // and 0 from 0.7 on.
    const auto gentle = [](const GroundSpot& spot) { return SmoothStep(0.7f, 0.4f, spot.steepness); };
    layout.Scatter(Pine(), 55,
                   [&](const GroundSpot& spot) { return gentle(spot) * (0.45f + Noise(spot.place / 50.0f, 6)); });
    // Birches keep to the low ground and pines may also grow on the benches. The crags below are
    // limited to heights under 6 m, where the ground begins to rise.
    layout.Scatter(Birch(), 14, [&](const GroundSpot& spot) { return spot.height < 8 ? gentle(spot) : 0; });
    layout.Scatter(Crag(), 16, [&](const GroundSpot& spot) {
        return spot.height < 6 ? SmoothStep(0.1f, 0.3f, spot.steepness) : 0;
    });

    MapSites& sites = layout.blueprint.sites;
    sites.spawnAreas.push_back({{}, SpawnSize});
    // Without this zone, a soldier who stays alive for long runs out of ammunition.
    sites.ammunitionZones.push_back(site.VolumeAt({14, -15}, {5, 3, 5}));
    sites.overview = site.View({9, -14, 9}, {-14, 30, 7});
    layout.blueprint.pictureHour = 14.5f;
    // Finish consumes the layout, and `sites` refers into it, so everything has to be entered
    // before this line.
    return std::move(layout).Finish();
}

}  // namespace Content::Maps
