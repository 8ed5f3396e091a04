/// Orlava: a bowl of hedged fields around a mill pond, under hills of pine.
#include "content/maps/places/orlava.h"

#include "content/maps/kit/kit.h"
#include "content/maps/places/base.h"
#include "content/maps/places/blueprints.h"
#include "engine/mesh/noise.h"

namespace Content::Maps {
namespace {

using namespace Orlava;

constexpr Vec2 BaseCenter{-20, -190};
constexpr Plot Croft{{-10, -85}, 5, 19};
// Each plot listed here is levelled and kept clear of fields; a place left out gets neither. The
// base is handled apart.
constexpr std::array Plots = {Croft, Sawmill, RadarHill, Village, MillFarm, Halt, Battery, Camp, Brickworks, Airfield};
constexpr Patch Pond{{95, -5}, {4, 16}, 25, 20};
constexpr float PondLevel = 14;  ///< m

/// 1 in the woods, and 0 on the farmland.
float Woods(Vec2 place) {
    // The squeezed z axis makes the open land longer that way: without the noise, woods begin 215
    // m from {10, -50} along x, but about 269 m along z.
    const float outward =
        glm::length((place - Vec2(10, -50)) * Vec2(1, 0.8f)) + 90 * FractalNoise(place / 130.0f, 2, 1);
    // The largest term wins instead of the sum, so the result stays within 0 and 1, which
    // AddPlants needs for 1 - Woods.
    return std::max({SmoothStep(215, 250, outward), SmoothStep(0.1f, 0.3f, Mound(place, Battery.center, 120)),
                     SmoothStep(0.1f, 0.3f, Mound(place, Sawmill.At(0, 40), 90))});
}

// Sums the natural ground from the middle outwards: rolling farmland, hills from about 230 m,
// peaks from about 500 m. LayOutOrlava then levels the pond, base, railway and plots into it.
float Relief(Vec2 place) {
    const float outward = glm::length(place) + 60 * Noise(place / 260.0f, 2);
    // The second term is 0 within 60 m of the pond and 14 m beyond 300 m, so the land sinks
    // towards the water.
    const float rolling =
        9 * FractalNoise(place / 150.0f, 3, 3) + 14 * SmoothStep(60, 300, glm::distance(place, Pond.center));
    const float hills = (60 + 55 * FractalNoise(place / 210.0f, 3, 4)) * SmoothStep(230, 520, outward);
    const float peaks = 150 * Ridges(place, 360, 5) * SmoothStep(500, 760, outward);
    return 17 + rolling + hills + peaks + 22 * Mound(place, RadarHill.center, 150) +
           8 * Mound(place, MillFarm.center, 90);
}

Vec4 Cover(const GroundSpot& spot) {
    // Grass grows into the crags along their ledges. Steep banks on the lower hills keep their turf, because bare ones
    // would look like grey blots among the trees.
    const float ledges = Noise(Vec2(spot.height / 6, (spot.place.x + spot.place.y) / 55), 10);
    // Turf is subtracted from the steepness below. Without the noise, rock starts at 0.76 where
    // turf is 0, but at 1.06 where it is 0.3.
    const float turf = 0.3f * SmoothStep(560, 450, glm::length(spot.place)) +
                       0.75f * SmoothStep(0.05f, 0.25f, Mound(spot.place, Airfield.At(0, 75), 110));
    const float rock =
        SmoothStep(0.76f, 1, spot.steepness - turf + 0.2f * ledges + 0.2f * FractalNoise(spot.place / 21.0f, 2, 6));
    const float bare =
        0.6f * Woods(spot.place) * SmoothStep(0, 0.5f, Noise(spot.place / 13.0f, 7)) * SmoothStep(70, 50, spot.height);
    return {(1 - bare) * (1 - rock), 0, bare * (1 - rock), rock};
}

Color Tint(const GroundSpot& spot) {
    const Color meadow =
        Lerp(Color{0.9f, 0.98f, 0.95f}, Color{1.16f, 1.07f, 0.92f}, 0.5f + FractalNoise(spot.place / 45.0f, 3, 8));
    // The forest tint keeps off the battery's clearing and fades out between 140 and 190 m of
    // height, around where AddPlants stops planting trees.
    return Lerp(meadow, Color{0.8f, 0.85f, 0.88f},
                Woods(spot.place) * SmoothStep(25, 70, glm::distance(spot.place, Battery.center)) *
                    SmoothStep(190, 140, spot.height));
}

LandStyle Farmland() {
    return {
        .relief = Relief,
        .layers = {{{GroundTexture(GroundKind::Grass, Color::Hex(0x62773F)), 1.7f, Color::Hex(0x92A556), 0.44f},
                    {GroundTexture(GroundKind::Grass, Color::Hex(0xAC9550)), 2.6f, Color::Hex(0xCDB266), 0.42f, true},
                    {GroundTexture(GroundKind::Soil, Color::Hex(0x9D8B6C))},
                    {CliffTexture(Color::Hex(0x8F8C84))}}},
        .cover = Cover,
        .tint = Tint};
}

/// Paints the fields, which the roads then cut through, and returns where they lie.
std::vector<Patch> SowFields(Layout& layout) {
    // A field is 42 by 56 m, which leaves 10 m between neighbours in a row for a hedge.
    constexpr Vec2 Pitch{52, 66};
    constexpr Plot Grid{{}, 14};
    std::vector<Patch> fields;
    for (float row = -5; row <= 4; ++row) {
        for (float column = -5; column <= 5; ++column) {
            // std::fmod keeps the sign, so row 3 shifts by 17 m and row -5 by -17 m; even rows
            // stay put.
            const Patch field{Grid.At(column * Pitch.x + 17 * std::fmod(row, 2.0f), row * Pitch.y), Pitch / 2.0f - 5.0f,
                              Grid.yaw, 1};
            const auto isNear = [&](const Plot& plot) { return field.DistanceTo(plot.center) < plot.radius - 4; };
            if (Woods(field.center) > 0.3f || std::ranges::any_of(Plots, isNear) || isNear({Pond.center, 0, 42}) ||
                isNear({BaseCenter + Vec2(18, 0), 0, 56})) {
                continue;
            }
            // The crop depends on the number of fields kept so far, so a new plot that drops one
            // field changes the crops of those after it.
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

// Needs the roads and places on the land first, because the bales ask IsFree. A field gets rows on
// two of its sides; its neighbours supply the others.
void HedgeFields(Layout& layout, const std::vector<Patch>& fields) {
    for (const Patch& field : fields) {
        const Plot axes{field.center, field.yaw};
        const Vec2 edge = field.halfSize + 4.5f;
        layout.Line(Bush(), {axes.At(-edge.x, -edge.y), axes.At(-edge.x, edge.y)}, 3.7f);
        layout.Line(layout.random.Chance(0.4f) ? Poplar() : Oak(), {axes.At(-edge.x, edge.y), axes.At(edge.x, edge.y)},
                    17, 0, 2);
        // A draw of zero or less leaves the field without bales.
        for (int bale = layout.random.Int(-3, 5); bale > 0; --bale) {
            // The radius is the field's shorter half, 21 m, so a bale stays inside however the
            // field is turned.
            const Vec2 place = field.center + layout.random.InsideCircle() * field.halfSize.x;
            if (layout.land.IsFree(place)) {
                layout.Place(RoundBale(), place, layout.random.Float(0, 180));
            }
        }
    }
    // Reserving waits until all bales are down, or the fields would count as taken. It still comes
    // before AddPlants.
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
    // The heights come from the water level and not from the ground beneath: 14.45 m for the
    // jetty, 13.75 m for the boat.
    layout.Place(Jetty(8), {{shore.At(-22, 0).x, PondLevel + 0.45f, shore.At(-22, 0).y}, Euler(0, Pond.yaw, 0)});
    layout.Place(Boat(4.2f, Paints::Teal),
                 {{shore.At(-18, 4).x, PondLevel - 0.25f, shore.At(-18, 4).y}, Euler(0, 80, 0)});
}

/// Builds the camp, a farmyard within a stockade.
void AddBase(Layout& layout, const Base& base) {
    base.Build(layout);
    Site site(layout, {base.center});
    site.Put(Barn(Umber), {-24, -3.2f}, 90);
    site.Put(Watchtower(), {-9.5f, 26.5f}, 90);
    site.Put(Cottage(3), {25, 1}, -90);
    site.Put(HayBales(), {-7, -5.5f}, 20);
    site.Put(Sacks(Paints::Khaki), {-5.2f, -5}, 140);
    site.Put(Woodpile(), {-12, -6}, 10);
    site.Put(StringOfLights(8), {9, -2}, 10);
    site.Put(Floodlight(), {-5, 7}, 140);
    site.Put(MessTable(), {7.4f, -3.6f}, -20);
    site.Put(Jerrycans(Paints::Olive), {4.6f, -4.4f}, -30);
    site.Put(NoticeBoard(), {11, -4}, -160);
    site.Put(Fingerpost(), {-3.9f, 4}, 10);
    site.Put(Flagpole(Paints::OwnFlag), {5, 10});
    site.Put(Logs(), {20, -7}, 5);
    site.Put(Cart(), {15, -19.5f}, 70);
    site.Run(RailFence, {{4.2f, -2}, {4.2f, 2.6f}});
    site.Run(Duckboards, {{-3.2f, -19}, {-3.2f, -9}, {-3, 1}, {-7, 1}});
    site.Plant(Oak(), {{-16, 2}});
    site.Plant(Birch(), {{17, 8}, {15, -4}, {8, 26}, {28, 27}});
    site.Plant(Bush(), {{5.6f, -0.5f}, {-9.5f, -7.5f}, {13, -6}}, 0.6f);
    site.Plant(Flowers(), {{-5, -7}, {4.6f, -2.6f}, {5, 7}, {-5, 6}, {-8, -9}});
}

void AddPlants(Layout& layout) {
    // Gives 1 in a band of heights near the pond: reeds take 13.6 to 14.3 m, willows 14.3 to 16 m.
    // The 40 m limit keeps out other low ground.
    const auto atPond = [](const GroundSpot& spot, float low, float high) {
        return Pond.DistanceTo(spot.place) < 40 && spot.height > PondLevel + low && spot.height < PondLevel + high
                   ? 1.0f
                   : 0.0f;
    };
    // The shared weight of the land plants; it falls to 0 in the pond, past a steepness of 0.9 and
    // above 175 m.
    const auto dry = [&](const GroundSpot& spot) {
        return (1 - atPond(spot, -9, 0.2f)) * SmoothStep(0.9f, 0.65f, spot.steepness) *
               SmoothStep(175, 130, spot.height);
    };
    layout.Scatter(Pine(), 54, [&](const GroundSpot& spot) {
        return dry(spot) * Woods(spot.place) * (0.75f + Noise(spot.place / 60.0f, 9)) *
               Lerp(1, 0.4f, InverseLerp(330, 560, glm::length(spot.place)));
    });
    // Birches mark the edge of the woods: the second factor is 0.76 where Woods is 0.5, but 0.01
    // where it is 0 or 1.
    layout.Scatter(Birch(), 30, [&](const GroundSpot& spot) {
        return dry(spot) * (0.01f + 3 * Woods(spot.place) * (1 - Woods(spot.place)));
    });
    layout.Scatter(Bush(), 10, dry);
    layout.Scatter(Flowers(), 120, [&](const GroundSpot& spot) { return dry(spot) * (1 - Woods(spot.place)); });
    layout.Scatter(Reeds(), 500, [&](const GroundSpot& spot) { return atPond(spot, -0.4f, 0.3f); });
    layout.Scatter(Willow(), 26, [&](const GroundSpot& spot) { return atPond(spot, 0.3f, 2); });
    layout.Scatter(Stones(), 30, dry);
    layout.Scatter(Boulder(), 5, [&](const GroundSpot& spot) { return dry(spot) * (0.1f + Woods(spot.place)); });
}

struct Roads {
    Route highway;
    std::array<Route, 4> lanes;
};

// Roads run through the places along their local x = 0, so the builders of those places keep their
// houses off that line.
Roads LayRoads(Land& land, const Base& base) {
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
    // The order counts: the signs, fence sides and tree rows in LayOutOrlava go by these indexes.
    const std::array lanes = {
        land.AddRoad(base.RoadTo(Base::Turn::Left, {{-75, -122}, Sawmill.At(0, -60), Sawmill.center}), 6),
        land.AddRoad(base.RoadTo(Base::Turn::Right, {{40, -127}, MillFarm.At(0, -60), MillFarm.center}), 6),
        land.AddRoad({Village.At(0, 6),
                      Village.At(-10, -3),
                      Village.At(-45, -4),
                      {-85, 62},
                      RadarHill.At(0, -55),
                      RadarHill.At(0, -8)},
                     5),
        land.AddRoad({Village.At(0, 4), Village.At(42, 4), {100, 52}, Battery.At(0, -55), Battery.center}, 5)};
    land.AddRoad({MillFarm.At(0, -50), {135, -45}, {165, 5}, Battery.At(0, -55)}, 5);
    // Ends on a point of the lane to the radar hill, so both must move together to keep the
    // junction.
    land.AddRoad({Sawmill.At(0, -55), {-120, -20}, {-85, 62}}, 5);
    land.AddRoad({{25, -128}, {60, -126}, {105, -140}, {152, -166}, Camp.At(0, -44), Camp.At(0, -10)}, 6);
    land.AddRoad(
        {{-131, -45}, {-126, -18}, {-145, 6}, {-185, 16}, {-240, 30}, Brickworks.At(0, -40), Brickworks.At(0, 16)}, 6);
    // Must stay the last road, because AddAirfield repaints Roads().back().
    land.AddRoad({Halt.At(0, 20), {49, 224}, {68, 234}, {102, 230}, {122, 238}, Airfield.At(0, -14), Airfield.At(0, 6)},
                 6);
    return {highway, lanes};
}

}  // namespace

// The order matters: the ground is levelled, then painted with fields, cut by roads and built on.
// Hedges and scattered plants come late because they fill what is left free.
Blueprint LayOutOrlava() {
    Layout layout(Farmland(), 512, 2);
    layout.rockTint = Color::Hex(0xC8C6BC);
    layout.earth = Color::Hex(0x9D8B6C);
    layout.litter = {Sacks(Paints::Khaki), EmptyPallets(), Rubble(Paints::Brick, 3)};
    layout.wetness = 0.15f;
    Land& land = layout.land;
    // The first call makes a shelf at 14.8 m, and the second sinks a bed to 13 m into it. The
    // slope between them crosses the water level at 14 m. Swapped, the wider shelf would fill the
    // bed again.
    land.Level({Pond.center, Pond.halfSize, Pond.yaw, 32}, 40, PondLevel + 0.8f, Land::Use::Wild);
    land.Level({Pond.center, Pond.halfSize, Pond.yaw, 13}, 14, PondLevel - 1, Land::Use::Wild);
    // The water is a flat square with sides of 96 m, so it shows wherever the ground inside it
    // lies below 14 m.
    layout.blueprint.water = {PondLevel, Color::Hex(0x3E5A56), {Pond.center - 48.0f, Pond.center + 48.0f}};
    const Base base{
        .name = "ORLAVA",
        .center = BaseCenter,
        .canvas = Color::Hex(0x69714C),
        .paint = Color::Hex(0x66704E),
        .wall = Palisade,
        .aidPost{11, 4},
        .armoury{-9.5f, 1},
        .workshop{18, 19},
        .vehiclePark{-23.5f, 15},
    };
    base.Level(land);
    // This strip carries the rails of AddHalt, which run far beyond that place's own disc.
    land.Level(Patch::Stroke(Halt.At(-190, 6), Halt.At(190, 6), 5), 26);
    // The landing strip takes the height at the middle of the airfield, so that it lies level with
    // the hangars.
    land.Level(Patch::Stroke(Airfield.At(-RunwayReach, RunwayAt), Airfield.At(RunwayReach, RunwayAt), 20), 30,
               land.HeightAt(Airfield.center));
    for (const Plot& plot : Plots) {
        land.Level(plot.Disc(), 40);
    }
    const std::vector<Patch> fields = SowFields(layout);
    const auto [highway, lanes] = LayRoads(land, base);
    AddBase(layout, base);
    AddTasks(layout);
    AddOutlands(layout);
    AddCountryside(layout);
    layout.PowerLine(highway, 7);
    // Holds one name for each lane, in the order of LayRoads.
    constexpr std::array Destinations = {"BOROVA", "MLYNEC", "VYSNA", "HAJEK"};
    for (std::size_t index = 0; index < lanes.size(); ++index) {
        const Route& lane = lanes[index];
        // The second lane has its fence on the left, because the road to the camp leaves it on the right.
        const float fence = index == 1 ? -6 : 6;
        // Four points let the fence follow a bend between 40 and 60 percent of the lane.
        layout.Run(RailFence, {Beside(lane, 0.4f, fence).place, Beside(lane, 0.47f, fence).place,
                               Beside(lane, 0.54f, fence).place, Beside(lane, 0.6f, fence).place});
        layout.Place(RoadSign(Destinations[index], Paints::Blue), Beside(lane, 0.36f, 5).place,
                     Beside(lane, 0.36f, 5).yaw);
    }
    // The poplars stand on the right and the birches on the left, each across the road from that
    // lane's fence.
    layout.Line(Poplar(), lanes[1], 11, 7);
    layout.Line(Birch(), lanes[0], 14, -8, 2);
    layout.Place(TankWreck(Drab), Beside(highway, 0.22f, -10).place, 140);
    layout.FurnishRoads(
        {Prop().Add(RailFence(4), {-2, 0, 0}).Add(RailFence(4), {2, 0, 0}),
         Prop().Add(Logs()).Add(Woodpile(), {1, 0, -1.8f}), Prop().Add(RoundBale()).Add(RoundBale(), {2, 0, -0.5f}, 30),
         Prop().Add(FieldWall(5)).Add(Rubble(Paints::Stone, 2), {-3.2f, 0, 0.3f}),
         Prop().Add(Cart(), {}, 20).Add(Sacks(Paints::Khaki), {2, 0, 0.8f}),
         Prop().Add(Wreck(Pickup(Drab)), {}, 105).Add(Drums(Paints::Olive), {3, 0, 1})},
        38);
    HedgeFields(layout, fields);
    AddPlants(layout);
    // The rails begin at x = -142.5, so they start 2.7 m behind this mouth and seem to come out of
    // the hill.
    layout.Place(TunnelMouth(), Halt.At(-139.8f, 6), 90);
    layout.blueprint.sites.overview = Site(layout, Village).View({-36, -66, 13}, {0, 8, 10});
    // Finish consumes the layout, so nothing may use it afterwards.
    return std::move(layout).Finish();
}

}  // namespace Content::Maps
