/// Port Selmin: a low, wet coast with the sea to the east. Causeways cross a marsh to the harbour, and the old town and
/// the lighthouse keep to the only high ground.
#include "content/maps/places/port_selmin.h"

#include "content/maps/kit/kit.h"
#include "content/maps/places/base.h"
#include "content/maps/places/blueprints.h"
#include "engine/mesh/noise.h"

namespace Content::Maps {
namespace {

using namespace PortSelmin;

constexpr Vec2 BaseCenter{-120, -170};
constexpr Plot Tollhouse{{-122, -72}, 0, 17};

/// Distance in m from the shore; negative at sea.
float Inland(Vec2 place) {
    // Here shore is the x of the coastline at this y, so the distance is measured along x and not
    // to the nearest point of the coast. Without noise the line lies at x = 168; Headland pushes
    // it out to 243, and Fishers draws it in to 152.
    const float shore = 168 + 75 * SmoothStep(95, 0, std::abs(place.y - Headland.center.y)) -
                        16 * SmoothStep(110, 0, std::abs(place.y - Fishers.center.y));
    // Far up and down the map the coast bends seaward, by the full 110 m from 700 m on. At
    // Harbour's centre, (135, 0), none of the bends reach, which leaves 168 - 135 = 33 m plus
    // noise.
    return shore + 16 * FractalNoise(place / 70.0f, 2, 1) + 110 * SmoothStep(260, 700, std::abs(place.y)) - place.x;
}

float Marsh(Vec2 place) {
    // The larger mound counts, not the sum, so the marsh is no stronger where the two overlap. The
    // result runs from 0 to 1: Relief blends heights with it, and AddPlants uses it as a density.
    return SmoothStep(0.05f, 0.3f, std::max(Mound(place, {20, -110}, 165), Mound(place, {20, -300}, 170)));
}

float Relief(Vec2 place) {
    const float inland = Inland(place);
    // Without noise this gives 1.4 m at the shore and 5.9 m from 130 m inland on.
    const float rolling = (4.5f + 6 * FractalNoise(place / 110.0f, 3, 2)) * SmoothStep(0, 130, inland) + 1.4f;
    // Shrinking y stretches the ring of fells: they begin 300 m out along x, but about 353 m out
    // along y.
    const float outward = glm::length((place - Vec2(120, -40)) * Vec2(1, 0.85f));
    const float fells = (25 + 135 * Ridges(place, 340, 3)) * SmoothStep(300, 760, outward) * SmoothStep(0, 150, inland);
    // The marsh floor hovers about the sea level of 0. Noise below about -0.12 makes a pool, and
    // no pool is deeper than 0.6 m.
    const float pools = std::max(0.2f + 1.7f * FractalNoise(place / 34.0f, 2, 4), -0.6f);
    // Full marsh replaces the rolling ground, the fells and the town's hill alike, so whatever is
    // added to the dry side leaves it flat.
    const float dry = Lerp(rolling + fells + 14 * Mound(place, OldTown.center, 150), pools, Marsh(place));
    // The seabed of -7 m climbs to the dry height between 55 m offshore and 22 m inland. Where
    // inland is 0 and dry is 1.4, the blend is about 0.8 and the ground about -0.27 m, so the
    // visible waterline lies a little further inland.
    const float land = Lerp(-7, dry, SmoothStep(-55, 22, inland));
    // Cutting the mound off at 0.4 gives Headland a level top, 13 m higher than the land around.
    // The whole rise happens within 20 m of the shoreline, which makes the seaward side steep.
    const float cliffs = 13 * SmoothStep(0, 0.4f, Mound(place, Headland.center, 125)) * SmoothStep(-4, 16, inland);
    // The islands are added after the blend with the seabed. So far out the blend yields a flat -7
    // m, and anything mixed into the dry height would vanish.
    const float islands = 75 * Mound(place, {610, -170}, 150) + 46 * Mound(place, {560, 230}, 110) +
                          24 * Mound(place + 22 * Noise(place / 37.0f, 11), {370, 40}, 56);
    return land + cliffs + islands * (0.5f + 0.7f * Ridges(place, 110, 5));
}

// Returns the weights of the four layers in Coast, in the same order; they add up to 1. Rock takes
// its share first, and the other three divide what is left.
Vec4 Cover(const GroundSpot& spot) {
    // On the fells, grass and stone alternate in bands along the ledges. Otherwise, they would form ovals.
    const float ledges =
        SmoothStep(30, 50, spot.height) * Noise(Vec2(spot.height / 5, (spot.place.x + spot.place.y) / 55), 10);
    const float rock =
        SmoothStep(0.5f, 0.75f, spot.steepness + 0.16f * ledges + 0.16f * FractalNoise(spot.place / 17.0f, 2, 6));
    const float sand = SmoothStep(40, 22, Inland(spot.place)) * SmoothStep(3, 1.6f, spot.height);
    // Mud gets only what sand leaves, so the grass weight can't turn negative. At height 0 and 31
    // m inland, sand is 0.5, mud is 1 * (1 - 0.5) = 0.5 and grass is 0.
    const float mud = SmoothStep(0.3f, 0, spot.height) * (1 - sand);
    return {Vec3(1 - sand - mud, sand, mud) * (1 - rock), rock};
}

Color Tint(const GroundSpot& spot) {
    const float heather = SmoothStep(-0.1f, 0.45f, FractalNoise(spot.place / 55.0f, 3, 7));
    const Color moor = Lerp(Color{0.94f, 1, 0.98f}, Color{1.1f, 1.02f, 0.94f}, heather);
    // Wet ground is darker: the factor is 0.78 at sea level, 0.89 at 0.35 m and 1 at 0.7 m.
    return moor.Shaded(Lerp(0.78f, 1, spot.height / 0.7f));
}

LandStyle Coast() {
    return {.relief = Relief,
            .layers = {{{GroundTexture(GroundKind::Grass, Color::Hex(0x5E6E48)), 2.3f, Color::Hex(0x929B66), 0.5f},
                        {GroundTexture(GroundKind::Sand, Color::Hex(0xA39A7E)), 0.1f, Color::Hex(0xB0AD7C), 0.6f},
                        {GroundTexture(GroundKind::Gravel, Color::Hex(0x736E64))},
                        {CliffTexture(Color::Hex(0x6B6D6B))}}},
            .cover = Cover,
            .tint = Tint};
}

/// Builds the camp in a paved goods yard of the port.
void AddBase(Layout& layout, const Base& base) {
    base.Build(layout);
    // Positions from here on are offsets in m from the base's centre, not places on the map.
    Site site(layout, {base.center});
    site.Put(Paving({6, 48}, 2), {0, 5});
    site.Put(Container(Paints::Ochre), {19, -1}, 90);
    site.Put(Container(Paints::Teal), {21.6f, -1}, 90);
    // The third coordinate is the height. This container rests across the two before it, so it
    // must move with them.
    site.Put(Container(Paints::Blue), {20, -0.6f, ContainerSize.y}, 84);
    site.Put(Container(Paints::Blue), {-12, 26.5f});
    site.Put(Container(Paints::Yellow), {-11.4f, 26.5f, ContainerSize.y}, -4);
    site.Put(StreetLamp(), {3.8f, -2}, -90);
    site.Put(StreetLamp(), {-3.8f, 13}, 90);
    site.Put(WaterTower(), {-25, 23});
    site.Put(Radar(), {27, 0}, -140);
    site.Put(Watchtower(), {9.5f, 26.5f}, -90);
    site.Put(ConcreteBarrier(3), {-5, -5.5f}, 65);
    site.Put(TrafficCone(), {-3.4f, -7.4f});
    site.Put(TrafficCone(), {-3.3f, -2}, 20);
    site.Put(TrafficCone(), {3.4f, -4}, 50);
    site.Put(Drums(Paints::Yellow), {5, -5.2f});
    site.Put(EmptyPallets(), {7, -5}, 20);
    site.Put(NoticeBoard(), {10.5f, -6}, -150);
    site.Put(CableDrum(), {-9, -8}, 30);
    site.Put(Fingerpost(), {6, -7.5f}, 10);
    site.Put(Flagpole(Paints::OwnFlag), {-5, 10});
    site.Put(Stranded(Boat(9, Paints::Teal), -12), {-25, 13}, 20);
    site.Put(Stranded(Boat(5, Paints::Ochre), 14), {17, -19}, 60);
    site.Plant(Birch(), {{-7, 22.5f}, {15.5f, -6}});
}

void AddPlants(Layout& layout) {
    // The two densities can't overlap: firm starts at a height of 1 m, and boggy ends at 0.9 m.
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
    // Pines keep away from the coast and thin out between 60 and 110 m of height, which leaves the
    // tops of the fells bare.
    layout.Scatter(Pine(), 45, [&](const GroundSpot& spot) {
        return firm(spot) * SmoothStep(0, 0.35f, Noise(spot.place / 110.0f, 8)) *
               SmoothStep(90, 260, Inland(spot.place)) * SmoothStep(110, 60, spot.height);
    });
    layout.Scatter(Birch(), 26, [&](const GroundSpot& spot) {
        return firm(spot) * SmoothStep(30, 12, spot.height) * (0.4f + Noise(spot.place / 50.0f, 9));
    });
    layout.Scatter(Weeds(), 160, firm);
    // Junipers take the coastal belt, fading out over much the same distance from the shore as the
    // pines fade in.
    layout.Scatter(Juniper(), 7,
                   [&](const GroundSpot& spot) { return firm(spot) * SmoothStep(260, 120, Inland(spot.place)); });
    layout.Scatter(Bush(), 38,
                   [&](const GroundSpot& spot) { return firm(spot) * (0.5f + Noise(spot.place / 30.0f, 10)); });
    layout.Scatter(Stones(), 50, [](const GroundSpot& spot) { return spot.height > 0 ? 1 : 0; });
    // Boulders gather along the shore and in the shallows. Elsewhere they have at most 0.12 of
    // that density.
    layout.Scatter(Boulder(), 30, [&](const GroundSpot& spot) {
        return spot.height > -1 && Inland(spot.place) < 14 ? 1 : 0.12f * firm(spot);
    });
    // Crags need steep ground near the waterline. The limit on y admits the cliffs of Headland, at
    // y = 138, and excludes the harbour, at y = 0.
    layout.Scatter(Crag(), 40, [](const GroundSpot& spot) {
        return spot.height > -4 && spot.height < 3
                   ? SmoothStep(0.25f, 0.5f, spot.steepness) * SmoothStep(60, 80, spot.place.y)
                   : 0;
    });
}

// DressRoads picks branches by index: 0 leads through Wrecks to Harbour, 1 to Fishers, 2 to
// OldTown and 3 to Headland. Keep this order in AddRoads.
struct Roads {
    Route highway;
    std::array<Route, 4> branches;
};

Roads AddRoads(Land& land, const Base& base) {
    // The marsh floor varies around 0.2 m, so this height lifts the roads clear of the pools.
    constexpr float Causeway = 1;  // m above the sea
    // Points before and behind a plot's centre on its own z axis lead the road straight through,
    // whatever the plot's yaw. Props there must leave that line free.
    const Route highway = land.AddRoad(base.RoadTo({Tollhouse.center,
                                                    FuelDepot.At(0, -36),
                                                    FuelDepot.center,
                                                    FuelDepot.At(0, 36),
                                                    {-150, 140},
                                                    {-110, 270},
                                                    {-40, 390},
                                                    {-20, 525}}),
                                       7, Causeway);
    const std::array branches = {
        land.AddRoad(base.RoadTo(Base::Turn::Right, {{-70, -110},
                                                     Wrecks.At(0, -42),
                                                     Wrecks.center,
                                                     Wrecks.At(0, 36),
                                                     {70, -14},
                                                     Harbour.At(0, -42),
                                                     Harbour.At(0, 10)}),
                     6.5f, Causeway),
        land.AddRoad({{-70, -114}, {-20, -150}, {30, -180}, Fishers.At(0, -42), Fishers.At(0, 14)}, 6, Causeway),
        land.AddRoad({FuelDepot.At(0, -42), {-85, -12}, {-45, 35}, OldTown.At(0, -48), OldTown.At(0, 4)}, 6, Causeway),
        land.AddRoad({OldTown.At(6, 5), OldTown.At(42, 4), {85, 108}, Headland.At(0, -42), Headland.center}, 5,
                     Causeway)};
    // Starts at a waypoint of the harbour branch, so the two roads meet. Move both points
    // together.
    land.AddRoad({{70, -14}, {40, 30}, OldTown.At(0, -56)}, 6, Causeway);
    // This road passes outside the old town, whose lanes are too narrow for lorries.
    land.AddRoad({{60, -2}, {52, 34}, {64, 74}, {92, 108}, Headland.At(0, -42)}, 6, Causeway);
    // The first two points lie nearly on the road to Fishers, so this one parts from it gradually
    // instead of at a sharp corner. The shipyard's road leaves the highway in the same way.
    land.AddRoad({{-48, -128}, {-12, -154}, {5, -190}, {8, -240}, Saltworks.At(0, -42), Saltworks.At(0, 16)}, 6,
                 Causeway);
    land.AddRoad({{-127, 220}, {-106, 262}, {-62, 286}, {-10, 292}, {50, 292}, Shipyard.At(0, -42), Shipyard.At(0, 14)},
                 6, Causeway);
    land.AddRoad(
        base.RoadTo(
            Base::Turn::Left,
            {{-185, -98}, {-240, -92}, {-300, -74}, {-350, -72}, {-384, -40}, WindFarm.At(0, -40), WindFarm.At(0, 12)}),
        6, Causeway);
    return {highway, branches};
}

void DressRoads(Layout& layout, const Roads& roads) {
    const auto& [highway, branches] = roads;
    layout.PowerLine(highway, 7.5f);
    for (const Route& road : branches) {
        layout.PowerLine(road, -6.5f);
        // The fence stands 5 m from the middle of the road, on the other side from the poles. The
        // widest branch is 6.5 m, so at least 1.75 m stays free beside it.
        layout.Run(RailFence,
                   {Beside(road, 0.22f, 5).place, Beside(road, 0.27f, 5).place, Beside(road, 0.32f, 5).place});
    }
    layout.Place(RoadSign("SELMIN", Paints::Blue), Beside(branches[2], 0.5f, -5).place,
                 Beside(branches[2], 0.5f, -5).yaw);
    layout.Place(RoadSign("PORT 1", Paints::Blue), Beside(branches[0], 0.1f, 5).place,
                 Beside(branches[0], 0.1f, 5).yaw);
    layout.FurnishRoads(
        {Prop().Add(ConcreteBarrier(3)).Add(TrafficCone(), {2.2f, 0, 0.5f}),
         Prop().Add(Stranded(Boat(4.4f, Paints::Teal), 16), {}, 75),
         Prop().Add(FieldWall(5)).Add(Rubble(Paints::Stone, 2), {-3.2f, 0, 0.3f}),
         Prop().Add(CableDrum(), {}, 30).Add(EmptyPallets(), {1.9f, 0, 0.5f}),
         Prop().Add(Wreck(Pickup(Paints::Blue)), {}, 70).Add(Drums(Paints::Ochre), {3, 0, 1}), NetRack()},
        26);
    layout.Line(Willow(), highway, 26, -9, 2);
    layout.Line(Bush(), branches[2], 5, 7, 1);
    layout.Place(Stranded(Boat(5, Paints::Ochre), 18), Beside(branches[1], 0.6f, 12).place, 30);
    layout.Place(Windmill(), Beside(branches[2], 0.4f, 26).place, 200);
}

}  // namespace

// The order matters: plots are levelled before anything is built on them, and DressRoads needs the
// routes that AddRoads returns.
Blueprint LayOutPortSelmin() {
    constexpr float DrowningDepth = 1.9f;  // m
    Layout layout(Coast(), 512, 3);
    layout.rockTint = Color::Hex(0xB4B8BA);
    layout.earth = Color::Hex(0x827C71);
    layout.litter = {EmptyPallets(), Sacks(Paints::Chalk.Shaded(0.8f)), Rubble(Paints::Brick, 3),
                     Jerrycans(Paints::Ochre)};
    layout.wetness = 0.45f;
    layout.blueprint.water = {0, Color::Hex(0x3A4A3F), {Vec2(-2500), Vec2(2500)}};
    // The box is 20 m high and centred at -11.9 m, so its top is at -1.9 m, exactly the drowning
    // depth, and the seabed at -7 m lies inside it.
    layout.blueprint.sites.fallingZones.push_back({{0, -DrowningDepth - 10, 0}, {2000, 20, 2000}});
    Land& land = layout.land;
    const Base base{
        .name = "PORT SELMIN",
        .center = BaseCenter,
        .canvas = Color::Hex(0x626C5C),
        .paint = Color::Hex(0x667068),
        .wall = BlastWall,
        .aidPost{-11, 16},
        .armoury{10, 1},
        .workshop{-16, 1},
        .vehiclePark{23.5f, 15},
    };
    base.Level(land);
    for (const Plot& plot : {Tollhouse, FuelDepot, OldTown}) {
        land.Level(plot.Disc(), 36);
    }
    land.Level(Headland.Disc(), 12);
    // The low plots get a fixed height above the sea. Left to the relief, those in the marsh could
    // end up among pools as low as -0.6 m.
    land.Level(Fishers.Disc(), 14, 1.2f);
    land.Level(Wrecks.Disc(), 12, 0.8f);
    land.Level(Saltworks.Disc(), 14, 0.9f);
    land.Level(Patch::Disc(Shipyard.At(0, -6), 32), 14, 1.6f);
    land.Level(WindFarm.Disc(), 36);
    land.Level({Harbour.At(0, -8), {38, 28}, Harbour.yaw}, 24, QuayHeight);
    // Digs the harbour basin to -5 m in front of the quay, where the ship lies. It must follow the
    // levelling of the yard, which would otherwise raise ground here again.
    land.Level({Harbour.At(0, QuayEdge + 34), {34, 30}, Harbour.yaw}, 3, -5.0f, Land::Use::Wild);

    const Roads roads = AddRoads(land, base);

    AddBase(layout, base);
    AddTasks(layout);
    AddOutlands(layout);
    // The highway runs through the middle of this plot, so the buildings stand 11 m to either
    // side.
    Site toll(layout, Tollhouse);
    toll.Put(Cottage(12), {-11, 2}, 90);
    toll.Put(Ruin(Paints::Stone, 10), {11, 0}, -90);
    toll.Put(Wreck(Truck(Grey, Load::Hoops)), {7, -11}, 20);
    toll.Run(FieldWall, {{-6, -14}, {-6, -5}, {-15, -5}});
    toll.Plant(Willow(), {{-11, 12}});
    DressRoads(layout, roads);
    AddPlants(layout);
    // The camera hangs 11 m above the water, well beyond the quay's edge. The y of a place on the
    // map is z in the world.
    layout.blueprint.sites.overview = {{Harbour.At(62, 88).x, 11, Harbour.At(62, 88).y}, Euler(-1, -40, 0)};
    layout.blueprint.pictureHour = 8;
    layout.blueprint.pictureClouds = {.coverage = 0.6f, .attenuation = 0.7f};
    // Finish consumes the layout, so neither it nor the land reference may be used afterwards.
    return std::move(layout).Finish();
}

}  // namespace Content::Maps
