/// Marusha: a dry highland valley. A stony river bed winds down its middle, and all that is green keeps close to it.
#include "content/maps/places/marusha.h"

#include "content/maps/kit/kit.h"
#include "content/maps/places/base.h"
#include "content/maps/places/blueprints.h"
#include "engine/mesh/noise.h"

namespace Content::Maps {
namespace {

using namespace Marusha;

constexpr Vec2 BaseCenter{0, -190};
// Relief raises the hill here, Tint greys its cliffs and AddHamlets puts a tower on it.
// SmoothButte works on a fixed point 20 m to the west, which must be moved along with it.
constexpr Vec2 CastleHill{-108, 18};
constexpr Plot Hamlet{{-6, -88}, 0, 20};
constexpr Plot Halt{{-14, 72}, 0, 17};

// The x of the river's middle at a given z, between 44 and 112; at z 0 it is about 84.7. The
// terrain, the moisture and the channel all use this one curve, so the bed stays at the bottom of
// the valley when it changes.
float RiverX(float z) {
    return 78 - 26 * std::sin(z / 110) + 8 * std::sin(z / 37 + 1);
}

/// 1 on the river's banks, and 0 where its water no longer reaches.
float Moisture(Vec2 place) {
    // Without the noise, the banks are fully moist up to 20 m from the river's middle, half at
    // 57.5 m, and dry from 95 m on. The noise moves these limits so that the green has a ragged
    // edge.
    return SmoothStep(95, 20, std::abs(place.x - RiverX(place.y)) + 40 * Noise(place / 60.0f, 7));
}

/// A flat-topped hill: scree below, and two steps of cliff above.
float Butte(Vec2 place, Vec2 center, float height) {
    const float distance = glm::distance(place, center) + 16 * FractalNoise(place / 26.0f, 2, 15);
    // The three shares add up to 1, so the top has the full height. A butte of 30 m gets 12 m of
    // scree between 75 and 25 m from its center, and two cliffs of 9 m each, at 35 to 29 m and at
    // 22 to 17 m. The noise in the distance keeps its outline from being a circle.
    return height * (0.4f * SmoothStep(75, 25, distance) + 0.3f * SmoothStep(35, 29, distance) +
                     0.3f * SmoothStep(22, 17, distance));
}

// Adds up the height of the untouched ground: a valley that rises away from the river and gently
// toward the north, knolls, a ring of mountains, and single hills. Plots, roads and the channel
// are cut into it later.
float Relief(Vec2 place) {
    const float outward = glm::length(place * Vec2(1, 0.78f)) + 50 * Noise(place / 240.0f, 1);
    const float fromRiver = std::abs(place.x - RiverX(place.y));
    const float slopes = 20 * SmoothStep(30, 330, fromRiver) + place.y * 0.018f;
    // The knolls fade out toward the river and are gone within 5 m of its middle, so that they
    // cannot block the bed.
    const float knolls =
        (10 * FractalNoise(place / 105.0f, 3, 2) + 7 * Ridges(place, 90, 8)) * SmoothStep(5, 110, fromRiver);
    const float mountains = (55 + 190 * Ridges(place, 330, 3)) * SmoothStep(270, 690, outward);
    const float hills =
        9 * Mound(place, Fort.center, 110) + Butte(place, CastleHill, 30) + Butte(place, {195, -205}, 22);
    return 20 + slopes + knolls + mountains + hills;
}

// Returns the weights of grass, sand, soil and rock, in the order of the layers in Highland. The
// first three add up to 1, and mixing in the rock keeps that sum.
Vec4 Cover(const GroundSpot& spot) {
    // The mountains are bare, because plants on their ledges would look like green blots.
    const float barren = 0.4f * SmoothStep(75, 115, spot.height);
    // Height counts as extra steepness. Leaving the noise aside, a slope of 0.15 shows no rock in
    // the valley, but above 115 m it counts as 0.55 and is half rock.
    const float steep = SmoothStep(0.42f, 0.68f, spot.steepness + barren + 0.14f * Noise(spot.place / 17.0f, 4));
    // Dry ground is about a fifth green where the noise is 0, while the river's banks reach 1.02
    // and are clamped to full grass.
    const float green = Clamp01(0.8f * Moisture(spot.place) + 0.22f + 0.5f * FractalNoise(spot.place / 30.0f, 3, 5));
    const float bare = 0.62f * SmoothStep(0.15f, 0.55f, FractalNoise(spot.place / 21.0f, 2, 6));
    const Vec3 gentle(green * (1 - bare), (1 - green) * (1 - bare), bare);
    return glm::mix(Vec4(gentle, 0), Vec4(0, 0, 0, 1), steep);
}

// Returns a factor near 1 for each channel, which varies the layers' colors without replacing
// them. The steps build on each other: a cool or warm cast, mottles, the grey of the castle hill,
// and last the reddish tone of high ground.
Color Tint(const GroundSpot& spot) {
    const Color earth =
        Lerp(Color{0.95f, 0.97f, 0.98f}, Color{1.07f, 0.98f, 0.9f}, 0.5f + Noise(spot.place / 90.0f, 10));
    // Only the valley's floor is mottled. Far mountains are drawn so coarsely that mottles would be smears.
    const Color mottled =
        earth.Shaded(1 + 0.13f * FractalNoise(spot.place / 13.0f, 2, 16) * SmoothStep(0.65f, 0.4f, spot.steepness) *
                             SmoothStep(100, 60, spot.height));
    // The castle hill's cliffs are of greyer stone than the sand at their foot.
    const float cliff =
        SmoothStep(0.5f, 0.8f, spot.steepness) * SmoothStep(75, 55, glm::distance(spot.place, CastleHill));
    // The reddish tone goes over the grey one, but hardly touches the castle hill: at a height of
    // 61 m its share is about 13 percent.
    return Lerp(Lerp(mottled, Color{0.9f, 0.92f, 0.95f}, cliff), Color{0.94f, 0.86f, 0.78f},
                SmoothStep(50, 100, spot.height));
}

LandStyle Highland() {
    return {.relief = Relief,
            .layers = {{{GroundTexture(GroundKind::Grass, Color::Hex(0x747648)), 2.2f, Color::Hex(0xB0AA66)},
                        {GroundTexture(GroundKind::Sand, Color::Hex(0x957E55)), 0.8f, Color::Hex(0xCDB97F), 0.45f},
                        {GroundTexture(GroundKind::Soil, Color::Hex(0xAB9B7E))},
                        {CliffTexture(Color::Hex(0x9A7F62))}}},
            .cover = Cover,
            .tint = Tint};
}

/// The houses between the tasks, where nobody fights.
void AddHamlets(Layout& layout) {
    Site hamlet(layout, Hamlet);
    hamlet.Put(MudHouse(3), {-12, -3}, 90);
    hamlet.Put(MudHut(1), {11, 6}, -95);
    hamlet.Run(MudWall, {{-9, 2}, {-8, 12}, {-18, 13}});
    hamlet.Run(LowMudWall, {{7, -14}, {7, -2}});
    hamlet.Put(Haystack(), {13, -7});
    hamlet.Put(Cart(), {-7, -11}, 70);
    hamlet.Put(Laundry(3), {-14, 6}, 30);
    hamlet.Plant(Poplar(), {{16, 12}, {12, 14}, {-18, 9}});
    hamlet.Grove(FruitTree(), {20, -14}, {33, 5}, 6);

    Site halt(layout, Halt);
    halt.Put(Shrine(), {-12, 2}, 10);
    halt.Put(Graves(), {-12, -9});
    halt.Put(Stall(2), {7.5f, 6}, -90);
    halt.Plant(Oak(), {{11, 11}}, 0.9f);
    halt.Put(MudHut(4), {13, -5}, -80);
    halt.Put(Well(), {-6.5f, 11});
    halt.Run(LowMudWall, {{-6, -34}, {-6, -16}, {-20, -15}});
    halt.Run(FieldWall, {{7, -28}, {7, -14}, {22, -14}, {22, -28}});
    halt.Put(Haystack(), {14, -22});
    halt.Grove(FruitTree(), {10, 24}, {23, 43}, 6);
    halt.Plant(Poplar(), {{-8, -20}, {-8, -26}, {-9, -32}, {-11, 33}, {-12, 39}});
    // These two stand on the buttes that Relief raises, and so take the map's coordinates instead
    // of those of a plot.
    layout.Place(MudTower(10), CastleHill, 20);
    layout.Place(RadioMast(24), {195, -205}, 0);
}

// Dresses one road with a wreck, a sign and two walls. Beside takes a share of the road's length
// and a distance from it, whose sign selects the side. The seed moves the wreck along the road and
// chooses its kind: odd gives a pickup, even a truck.
void AddWayside(Layout& layout, const Route& road, std::string_view destination, int seed) {
    const Wayside wreck = Beside(road, Vary(seed, 0, 0.3f, 0.45f), 8);
    layout.Place(Wreck(seed % 2 ? Pickup(Paints::Blue) : Truck(Sand, Load::Hoops)), wreck.place, wreck.yaw + 30);
    const Wayside sign = Beside(road, 0.2f, 5);
    layout.Place(RoadSign(destination, Paints::Teal), sign.place, sign.yaw);
    // Follows the road on the side opposite the sign, from 16 to 30 percent of its length, and
    // then turns away from it to suggest the corner of a field.
    layout.Run(FieldWall, {Beside(road, 0.16f, -7).place, Beside(road, 0.23f, -7).place, Beside(road, 0.3f, -8).place,
                           Beside(road, 0.31f, -24).place});
    layout.Run(LowMudWall, {Beside(road, 0.5f, 7).place, Beside(road, 0.56f, 7).place, Beside(road, 0.57f, 20).place});
}

/// Builds the camp around an old caravan halt with a tower and a well.
void AddBase(Layout& layout, const Base& base) {
    // The common camp comes first. What follows fills the space that this map's choice of lots
    // leaves free, so changing a lot means checking these spots too.
    base.Build(layout);
    Site site(layout, {base.center});
    site.Put(MudTower(9), {-10.5f, 27});
    site.Put(TerraceHouse(1), {22, -2}, -90);
    site.Put(Watchtower(), {9.5f, 26.5f}, -90);
    site.Put(Well(), {-13, -7});
    site.Put(StringOfLights(11), {0, -3}, 6);
    site.Put(Awning({4, 3}, ClothColor(0)), {-8, -5.5f}, 90);
    site.Put(MessTable(), {-8, -5.5f}, 80);
    site.Put(Pots(2), {-6.2f, -3.2f});
    site.Put(NoticeBoard(), {6.2f, -4.4f}, -150);
    site.Put(Jerrycans(Paints::Olive), {4.2f, -5}, 30);
    site.Put(Drums(Paints::Blue), {8.2f, -5.6f});
    site.Put(Fingerpost(), {-6.6f, -1.6f}, 10);
    site.Put(Flagpole(Paints::OwnFlag), {-4.4f, 13});
    site.Put(WindPump(), {-26.5f, -3.5f}, 60);
    site.Run(KerbStones, {{-3.6f, -8}, {-3.4f, 2}});
    // The gap between z 2 and 4 lets the aid post's duckboards through, which come from the lot at
    // z 3 and end at x -4.
    site.Run(KerbStones, {{-3.4f, 4}, {-3.4f, 11}});
    site.Run(KerbStones, {{3.5f, -3}, {3.4f, 9}});
    site.Plant(Juniper(), {{-15, -4}, {15, -6}});
    site.Plant(Poplar(), {{-17, 5}, {-28, 26}, {-25, 27}, {29, 1}});
    site.Plant(Thornbush(), {{5, -2}, {-5.5f, 7}, {12, -7}, {-10.5f, -9}});
}

void AddPlants(Layout& layout, const Route& river) {
    // Adds a limit of height to that of steepness: growth thins out from 90 m and ends at 170 m,
    // which keeps the mountains bare.
    const auto gentle = [](const GroundSpot& spot) {
        return SmoothStep(0.7f, 0.4f, spot.steepness) * SmoothStep(170, 90, spot.height);
    };
    // The sign of the offset selects the bank. Poplars and weeds stand on one, willows and bushes
    // on the other, and the stones lie in the bed itself.
    layout.Line(Poplar(), river, 13, 17, 5);
    layout.Line(Willow(), river, 36, -17, 5);
    layout.Line(Bush(), river, 9, -12, 4);
    layout.Line(DryWeeds(), river, 4, 7, 3);
    layout.Line(Stones(), river, 1.2f, 0, 6);
    // The small constant leaves a few junipers everywhere on gentle ground, and the noise gathers
    // the others in groves.
    layout.Scatter(Juniper(), 30, [&](const GroundSpot& spot) {
        return gentle(spot) * (0.07f + SmoothStep(0.1f, 0.5f, Noise(spot.place / 70.0f, 12)));
    });
    layout.Scatter(DryWeeds(), 170, gentle);
    layout.Scatter(Thornbush(), 110,
                   [&](const GroundSpot& spot) { return gentle(spot) * (0.5f + Noise(spot.place / 25.0f, 13)); });
    layout.Scatter(DeadTree(), 0.6f, gentle);
    layout.Scatter(Stones(), 110, gentle);
    layout.Scatter(Boulder(), 24, [](const GroundSpot& spot) {
        return 0.1f + spot.steepness * SmoothStep(0, 0.4f, Noise(spot.place / 45.0f, 14)) * 2;
    });
    // The two ramps overlap in a window: crags are likeliest at a steepness from 0.4 to 0.5, and
    // there are none below 0.25 or above 0.7.
    layout.Scatter(Crag(), 3, [](const GroundSpot& spot) {
        return SmoothStep(0.25f, 0.4f, spot.steepness) * SmoothStep(0.7f, 0.5f, spot.steepness) *
               SmoothStep(130, 70, spot.height);
    });
}

/// Cuts off a pointed bump on the lower ledge of the castle hill. Call this last, because whatever is placed at random
/// depends on the ground.
void SmoothButte(Layout& layout) {
    const Patch peak = Patch::Disc({-128, 20}, 0.5f);
    constexpr float Ledge = 61.1f;  // m
    layout.land.Level(peak, 0.5f, Ledge, Land::Use::Wild);
    // The ground has changed since AddPlants scattered weeds and stones over it, so both are
    // removed around the cut, out to ten times its radius.
    for (const Species* species : {&DryWeeds(), &Stones()}) {
        layout.Uproot(*species, Patch::Disc(peak.center, 5));
    }
}

/// Puts stones and thorns under the low side of the quarry's crag, which would otherwise seem to hang in the air.
void PropUpCrag(Layout& layout) {
    const Random kept = layout.random;  // restored below, so that whatever is placed at random later stays where it is
    // The spots are in the quarry's own axes, so the stones follow the crag if the plot is moved
    // or turned.
    for (const Vec2& place : {Vec2(-30.2f, 0.6f), Vec2(-29.4f, -1.4f), Vec2(-29.3f, -3.6f), Vec2(-30.4f, -5.6f)}) {
        layout.Plant(Stones(), Quarry.At(place.x, place.y), 3.2f);
    }
    layout.Plant(Thornbush(), Quarry.At(-29, -0.4f), 1.1f);
    layout.Plant(Thornbush(), Quarry.At(-29.4f, -5), 0.9f);
    layout.random = kept;
}

// The main road and the branches that DressRoads furnishes. It picks branches by index, so their
// order matters: farm, convoy, fort, ruins.
struct Roads {
    Route highway;
    std::array<Route, 4> branches;
};

Roads AddRoads(Land& land, const Base& base) {
    // The road enters and leaves a plot through two points on the plot's own axis, such as
    // Hamlet.At(0, -18) and Hamlet.At(0, 18), which keeps it straight between the houses.
    const Route highway = land.AddRoad(base.RoadTo({Hamlet.At(0, -18),
                                                    Hamlet.At(0, 18),
                                                    Checkpoint.At(0, -28),
                                                    Checkpoint.At(0, 28),
                                                    Halt.center,
                                                    Bazaar.At(0, -42),
                                                    Bazaar.center,
                                                    Bazaar.At(0, 42),
                                                    {10, 290},
                                                    {-10, 400},
                                                    {30, 520}}),
                                       7);
    const std::array branches = {
        land.AddRoad(base.RoadTo(Base::Turn::Left, {{-55, -127}, {-90, -120}, Farm.At(0, -45), Farm.At(0, -4)}), 6),
        land.AddRoad(base.RoadTo(Base::Turn::Right, {{55, -127},
                                                     {90, -124},
                                                     Convoy.At(0, -40),
                                                     Convoy.center,
                                                     Convoy.At(0, 40),
                                                     {262, -40},
                                                     {245, 20},
                                                     {160, 4},
                                                     {90, -6},
                                                     {48, 6},
                                                     {25, 32}}),
                     6),
        land.AddRoad({Checkpoint.At(0, 45), {25, 32}, {70, 36}, Fort.At(0, -62), Fort.At(0, -16)}, 6),
        land.AddRoad({Halt.At(0, 24), {-60, 92}, {-105, 78}, Ruins.At(0, -45), Ruins.center}, 6)};
    // The results of these last four links are not kept, so they get no power lines, waysides or
    // rows of plants. Each begins at or near a point of a road laid above: the one to the quarry
    // leaves the farm's branch at x -62, and the one to the heights starts at the convoy branch's
    // point (262, -40).
    land.AddRoad({Farm.At(0, -45), {-150, -35}, {-185, 10}, {-165, 55}, Ruins.At(0, -45)}, 5);
    land.AddRoad({{-62, -126}, {-98, -124}, {-150, -146}, {-220, -188}, Quarry.At(0, -45), Quarry.At(0, 8)}, 6);
    land.AddRoad({Bazaar.At(0, 36), {-27, 226}, {-50, 254}, Abbey.At(0, -46), Abbey.At(0, -19)}, 6);
    land.AddRoad({{262, -40}, {255, -6}, {263, 30}, Heights.At(0, -30), Heights.center}, 6);
    return {highway, branches};
}

void DressRoads(Layout& layout, const Roads& roads) {
    const auto& [highway, branches] = roads;
    layout.PowerLine(highway, 7.5f);
    layout.PowerLine(branches[0], 7);
    // The seeds 0 and 2 give trucks and 3 gives a pickup. The convoy's branch, at index 1, gets no
    // wayside.
    AddWayside(layout, branches[0], "ALUCHA", 0);
    AddWayside(layout, branches[2], "TORKAL", 2);
    AddWayside(layout, branches[3], "SHAHRI", 3);
    layout.FurnishRoads(
        {Prop().Add(LowMudWall(4)).Add(Rubble(Paints::Mud, 1), {2.8f, 0, 0.4f}).Add(Pots(1), {-1, 0, 0.8f}),
         Prop().Add(Wreck(Pickup(Paints::Teal)), {}, 70).Add(Tyres(), {3, 0, 1}),
         Prop().Add(Cart(), {}, 20).Add(Sacks(Paints::Khaki), {2, 0, 0.8f}),
         Prop().Add(Sandbags(3.2f)).Add(Drums(Paints::Olive), {2.4f, 0, 0}),
         Prop().Add(FieldWall(5)).Add(Rubble(Paints::Stone, 2), {-3.2f, 0, 0.3f}),
         Prop().Add(TankTrap()).Add(TankTrap(), {2.2f, 0, -0.6f}, 40)},
        26);
    for (const Route& road : branches) {
        layout.Line(Juniper(), road, 31, 11, 4);
        layout.Line(Boulder(), road, 43, -11, 4);
        layout.Line(Thornbush(), road, 5, -6, 1);
    }
    layout.Line(Thornbush(), highway, 5, -6.5f, 1);
}

}  // namespace

Blueprint LayOutMarusha() {
    Layout layout(Highland(), 512, 1);
    layout.rockTint = Color{1, 0.82f, 0.62f};
    layout.plantTint = Color{1.04f, 1, 0.86f};
    layout.earth = Color::Hex(0xAB9B7E);
    layout.weeds = &DryWeeds();
    layout.litter = {Sacks(Paints::Khaki), Rubble(Paints::Mud, 3), Jerrycans(Paints::Yellow), Rubble(Paints::Stone, 4)};
    Land& land = layout.land;
    Route course;
    // Samples the river's curve at 27 points. They reach 8 m beyond the map's edge at 512, so that
    // the channel does not end in sight of it.
    for (float z = -520; z <= 520; z += 40) {
        course.emplace_back(RiverX(z), z);
    }
    const Route river = land.AddChannel(course, 9, 2.2f);
    land.Paint(river, 11, Ground::Rock, 3);
    // Lots on one side must not overlap. In the west the aid post covers z -1 to 7 and the
    // workshop 10 to 24. In the east the armoury ends at z 6.5, and the vehicle park's spawner,
    // which stands in front of its lot at about (11.5, 10.5), begins at 8.75.
    const Base base{
        .name = "MARUSHA",
        .center = BaseCenter,
        .canvas = Color::Hex(0xA3936C),
        .paint = Color::Hex(0x968A68),
        .wall = Bastion,
        .aidPost{-11, 3},
        .armoury{9.5f, 2},
        .workshop{-17, 17},
        .vehiclePark{23.5f, 15},
    };
    base.Level(land);
    // Heights is missing from this list because it gets a fixed height of its own below.
    for (const Plot& plot : {Hamlet, Halt, Checkpoint, Fort, Bazaar, Farm, Convoy, Ruins, Quarry, Abbey}) {
        land.Level(plot.Disc(), 36);
    }
    // Raise a shelf of rock, and cut the quarry into it.
    const float pit = land.HeightAt(Quarry.center);
    land.Level({Quarry.At(-6, 58), {52, 16}, Quarry.yaw, 12}, 34, pit + 7.2f, Land::Use::Wild);
    land.Level({Quarry.At(-50, 14), {4, 24}, Quarry.yaw, 8}, 24, pit + 7.2f, Land::Use::Wild);
    // The floor has to come last. It takes the height read before the shelf was raised, so the
    // shelf cannot leave it lifted.
    land.Level({Quarry.At(0, -3), {16, 15}, Quarry.yaw, 14}, 8, pit);
    constexpr float Terrace = 46;  // height in m, low enough for a road to climb to
    land.Level(Heights.Disc(), 56, Terrace);

    // Roads follow the finished plots and precede the props, so that whatever is placed afterwards
    // stands on the final ground.
    const Roads roads = AddRoads(land, base);

    AddBase(layout, base);
    AddTasks(layout);
    AddOutlands(layout);
    AddHamlets(layout);
    DressRoads(layout, roads);
    AddPlants(layout, river);
    // These two come after all planting: the first removes plants that are already there, and the
    // second leaves the random sequence as it found it.
    SmoothButte(layout);
    PropUpCrag(layout);
    layout.blueprint.sites.overview = Site(layout, Bazaar).View({-30, -66, 9}, {4, 10, 15});
    return std::move(layout).Finish();
}

}  // namespace Content::Maps
