#include "content/models/vehicles/families.h"
#include "content/models/vehicles/parts.h"
#include "rules/catalogue.h"

/// Tanks: low, wide and heavy. They differ in the turret, the skirts and the wheels.
namespace Content::Vehicles {
namespace {

/// The distance from the hull at which the crew gets out (m): less than halfway to a tank in the next parking place.
constexpr float ExitGap = 0.55f;

enum class Skirts { None, Plates, Blocks };
enum class Stowage { Basket, Boxes, Drums };

/// Plates or bricks on both sides of the turret, along one edge of its outline from above.
struct Cladding {
    int corner;
    int columns;
    int rows;
    float thickness;
};

struct TankDesign {
    int id;
    Color paint;
    int wheels;        ///< on each side
    float halfLength;  ///< m, of the hull
    float deck;        ///< m above the ground
    float width;
    Skirts skirts;
    float ringZ;
    Outline turret;  ///< right half of the outline from above: (x, z) from the ring's middle, front first
    float turretHeight;
    Vec2 roof;               ///< size of the turret's top, as a fraction of its size at the waist
    float waist;             ///< height above the deck where the turret is widest (m)
    bool isCast = false;     ///< round, not welded of plates
    float barrel;            ///< m beyond the turret's front
    float extractor;         ///< position of the fume extractor, as a fraction of the barrel's length; 0 for none
    float cupola;            ///< x of the commander's cupola
    float periscope = 0.2f;  ///< how far the gunner's sight stands above the roof (m)
    Stowage stowage = Stowage::Basket;
    std::vector<Cladding> cladding;
};

// NOLINTNEXTLINE(readability-function-size): it is a table.
const std::array<TankDesign, 7>& Designs() {
    static const std::array<TankDesign, 7> designs{{
        {.id = 33,
         .paint = {0.6f, 0.54f, 0.42f, 1},
         .wheels = 7,
         .halfLength = 3.75f,
         .deck = 1.42f,
         .width = 3.52f,
         .skirts = Skirts::Blocks,
         .ringZ = 0.05f,
         .turret{{0.36f, 1.72f}, {1.2f, 1.32f}, {1.62f, 0.35f}, {1.6f, -1.5f}, {1.36f, -2.25f}},
         .turretHeight = 0.84f,
         .roof{0.8f, 0.9f},
         .waist = 0.24f,
         .barrel = 4.3f,
         .extractor = 0.52f,
         .cupola = 0.62f,
         .cladding{{1, 2, 1, 0.035f}, {2, 3, 1, 0.035f}}},
        {.id = 34,
         .paint = {0.34f, 0.38f, 0.3f, 1},
         .wheels = 7,
         .halfLength = 3.7f,
         .deck = 1.46f,
         .width = 3.5f,
         .skirts = Skirts::Plates,
         .ringZ = 0.1f,
         .turret{{0.42f, 1.45f}, {0.9f, 2.05f}, {1.46f, 0.55f}, {1.46f, -1.45f}, {1.3f, -2.15f}},
         .turretHeight = 0.74f,
         .roof{0.88f, 0.74f},
         .waist = 0.36f,
         .barrel = 5.0f,
         .extractor = 0.42f,
         .cupola = 0.5f,
         .stowage = Stowage::Boxes},
        {.id = 35,
         .paint = {0.42f, 0.42f, 0.31f, 1},
         .wheels = 6,
         .halfLength = 3.4f,
         .deck = 1.54f,
         .width = 3.44f,
         .skirts = Skirts::None,
         .ringZ = 0.15f,
         .turret{{0.3f, 1.75f}, {0.78f, 1.2f}, {1.16f, 0.35f}, {1.1f, -0.75f}, {0.6f, -1.7f}},
         .turretHeight = 0.98f,
         .roof{0.56f, 0.7f},
         .waist = 0.34f,
         .isCast = true,
         .barrel = 3.7f,
         .extractor = 0.74f,
         .cupola = 0.3f},
        {.id = 36,
         .paint = {0.5f, 0.5f, 0.4f, 1},
         .wheels = 7,
         .halfLength = 3.72f,
         .deck = 1.4f,
         .width = 3.52f,
         .skirts = Skirts::Blocks,
         .ringZ = -0.3f,
         .turret{{0.5f, 2.0f}, {1.1f, 1.75f}, {1.68f, 0.9f}, {1.68f, -1.95f}, {1.4f, -2.25f}},
         .turretHeight = 0.94f,
         .roof{0.7f, 0.86f},
         .waist = 0.12f,
         .barrel = 4.1f,
         .extractor = 0.36f,
         .cupola = 0.6f,
         .periscope = 0.55f,
         .cladding{{1, 2, 1, 0.05f}, {2, 4, 1, 0.05f}}},
        {.id = 37,
         .paint = {0.36f, 0.39f, 0.27f, 1},
         .wheels = 6,
         .halfLength = 3.35f,
         .deck = 1.26f,
         .width = 3.4f,
         .skirts = Skirts::Plates,
         .ringZ = 0.2f,
         .turret{{0.3f, 1.3f}, {0.85f, 1.05f}, {1.25f, 0.15f}, {1.02f, -0.85f}, {0.4f, -1.3f}},
         .turretHeight = 0.66f,
         .roof{0.6f, 0.64f},
         .waist = 0.16f,
         .isCast = true,
         .barrel = 4.7f,
         .extractor = 0.6f,
         .cupola = 0.46f,
         .stowage = Stowage::Drums,
         .cladding{{0, 2, 2, 0.14f}, {1, 3, 2, 0.14f}}},
        {.id = 38,
         .paint = {0.44f, 0.45f, 0.36f, 1},
         .wheels = 6,
         .halfLength = 3.35f,
         .deck = 1.5f,
         .width = 3.46f,
         .skirts = Skirts::Blocks,
         .ringZ = 0.25f,
         .turret{{0.42f, 1.35f}, {1.22f, 1.28f}, {1.46f, 0.95f}, {1.46f, -2.2f}, {1.3f, -2.45f}},
         .turretHeight = 0.82f,
         .roof{0.96f, 0.97f},
         .waist = 0.3f,
         .barrel = 4.5f,
         .extractor = 0,
         .cupola = 0.55f,
         .stowage = Stowage::Boxes,
         .cladding{{2, 4, 1, 0.03f}}},
        {.id = 39,
         .paint = {0.46f, 0.45f, 0.33f, 1},
         .wheels = 6,
         .halfLength = 3.5f,
         .deck = 1.5f,
         .width = 3.4f,
         .skirts = Skirts::None,
         .ringZ = -1.2f,
         .turret{{0.7f, 1.75f}, {1.38f, 1.55f}, {1.6f, 0.9f}, {1.6f, -1.75f}, {1.45f, -2.0f}},
         .turretHeight = 1.4f,
         .roof{0.84f, 0.93f},
         .waist = 0.4f,
         .barrel = 6.5f,
         .extractor = 0.34f,
         .cupola = 0.75f,
         .cladding{{2, 3, 1, 0.03f}}},
    }};
    return designs;
}

constexpr int Howitzer = 39;
constexpr float TrackWidth = 0.62f;
constexpr float Belly = 0.46f;
constexpr float Fender = 1.08f;  ///< m above the ground

/// Adds the engine deck, which the player's camera and the crews of other vehicles often see.
void AddEngineDeck(Blueprint& tank, const TankDesign& design) {
    const float end = design.halfLength;
    const float deck = design.deck + 0.035f;
    const float half = design.width / 2;
    if (design.stowage == Stowage::Boxes) {
        // Two fans below round grilles.
        Shape fan = Cylinder(0.44f, 0.05f, 12)
                        .Add(Cylinder(0.36f, 0.06f, 10).Paint(Shade))
                        .Add(Box({0.76f, 0.07f, 0.05f}).Repeat(3, {0, 0, 0.2f}).Move({0, 0, -0.2f}));
        tank.Add(fan.Move({0.62f, deck, -end + 0.75f}).Mirror());
    } else {
        for (const float x : {-0.56f, 0.56f}) {
            tank.Add(Vents({x, deck + 0.002f, -end + 0.35f}, {0.92f, 0.07f}, 6, {0, -0.0006f, 0.15f}, Along::Y));
        }
    }
    tank.Add(Tiles({Vec3(half - 0.14f, deck - 0.02f, -end + 0.25f),
                    {half - 0.14f, deck - 0.02f, -end + 1.7f},
                    {half - 0.56f, deck - 0.02f, -end + 1.7f},
                    {half - 0.56f, deck - 0.02f, -end + 0.25f}},
                   2, 1, 0.05f)
                 .Mirror());

    // The exhaust's louvres between tail lamps, hooks and a telephone for those who follow on foot.
    const float back = -end + 0.02f;
    tank.Add(Vents({0, 0.99f, back}, {1.3f, 0.05f}, 4, {0, 0.085f, 0}, Along::Z, -1));
    tank.Add(BoxBetween({0.78f, 1.0f, back - 0.05f}, {0.96f, 1.08f, back + 0.05f}).Mirror().Paint(Plain(0x84201B)));
    tank.Add(BoxBetween({0.72f, 1.12f, back - 0.1f}, {0.98f, 1.34f, back + 0.05f}, 0.02f));
    tank.Add(TowHook().Rotate({0, 180, 0}).Move({0.75f, 0.8f, back + 0.06f}).Mirror());
    tank.Add(Box({0.24f, 0.2f, 0.06f}).Repeat(3, {0.28f, 0, 0}).Move({-0.98f, 1.24f, back - 0.02f}).Paint(Iron));
    if (design.stowage == Stowage::Drums) {
        const float height = design.deck - 0.02f;
        tank.Add(Rod({0.2f, height, -end - 0.12f}, {1.3f, height, -end - 0.12f}, 0.24f, 9).Mirror());
    }
}

void AddRunningGear(Blueprint& tank, const TankDesign& design) {
    const float end = design.halfLength;
    const float half = design.width / 2;
    TrackStyle tracks{.middle = half - 0.08f - TrackWidth / 2, .width = TrackWidth};
    const float first = end - 1.12f;
    const float spacing = (2 * end - 2.35f) / static_cast<float>(design.wheels - 1);
    for (int wheel = 0; wheel < design.wheels; ++wheel) {
        tracks.wheels.push_back(first - spacing * static_cast<float>(wheel));
    }
    tracks.wheelRadius = std::min(spacing * 0.47f, 0.36f);
    tracks.idler = {end - 0.42f, 0.68f};
    tracks.sprocket = {-end + 0.48f, 0.68f};
    tracks.gearRadius = 0.29f;
    AddTracks(tank, tracks);
}

void AddSkirts(Blueprint& tank, const TankDesign& design) {
    if (design.skirts == Skirts::None) {
        return;
    }
    const float end = design.halfLength;
    const float half = design.width / 2;
    const bool isHeavy = design.skirts == Skirts::Blocks;
    const int plates = isHeavy ? 6 : 5;
    const float front = end - 0.75f;
    const float length = (2 * end - 1.45f) / static_cast<float>(plates);
    for (int plate = 0; plate < plates; ++plate) {
        const float z = front - length * static_cast<float>(plate);
        const float thickness = isHeavy && plate < 3 ? 0.11f : 0.05f;
        const float foot = plate == plates - 1 ? 0.78f : 0.6f;
        tank.Add(SidePlates({{z - length + 0.02f, foot},
                             {z - 0.02f, plate == 0 ? 0.7f : 0.6f},
                             {z - 0.02f, Fender + 0.12f},
                             {z - length + 0.02f, Fender + 0.12f}},
                            half - 0.05f, half - 0.05f + thickness));
    }
}

/// A point in the middle of the glacis, the plate that slopes from the deck down to the bow. `share` is how far up it
/// lies.
Vec3 GlacisPoint(const TankDesign& design, float share) {
    const Vec3 foot(0, 1.02f, design.halfLength - 0.2f);
    const Vec3 top(0, design.deck, design.halfLength - 1.75f);
    return glm::mix(foot, top, share);
}

void AddGlacis(Blueprint& tank, const TankDesign& design) {
    const float end = design.halfLength;
    const float deck = design.deck;
    const float tub = design.width / 2 - TrackWidth - 0.1f;
    // The driver's hatch, and lamps in their guards.
    const float lid = end - 2.15f;
    tank.Add(Hatch({0.62f, 0.5f}).Move({0, deck, lid}));
    for (const float x : {-0.2f, 0.0f, 0.2f}) {
        tank.Add(VisionBlock({0.16f, 0.09f, 0.06f}).Move({x, deck + 0.04f, lid + 0.33f}));
    }
    const float lampZ = end - 0.75f;
    tank.Add(BoxBetween({tub - 0.28f, 1.12f, lampZ - 0.12f}, {tub - 0.02f, 1.34f, lampZ}, 0.02f).Mirror());
    AddLamps(tank, Lamp::Head, {tub - 0.15f, 1.23f, lampZ}, Vec2(0.15f));
    tank.Add(TowHook().Move({0.75f, 0.74f, end - 0.28f}).Mirror());
    // Spare links and a tow cable on the glacis, beside and behind the driver's hatch. In front of the hatch, the links
    // would look like two black slabs.
    const Vec3 fall = GlacisPoint(design, 0) - GlacisPoint(design, 1);
    const float slope = Degrees(std::atan2(-fall.y, fall.z));
    const Vec3 normal = Euler(slope, 0, 0) * Axis::Up;
    const auto onGlacis = [&](float share, float x) {
        return GlacisPoint(design, share) + normal * 0.03f + Vec3(x, 0, 0);
    };
    tank.Add(Box({0.25f, 0.06f, 0.2f})
                 .Rotate({slope, 0, 0})
                 .Repeat(2, {0.27f, 0, 0})
                 .Move(onGlacis(0.87f, 0.6f))
                 .Mirror()
                 .Paint(Iron));
    tank.Add(Tube({onGlacis(0.12f, 0.8f), onGlacis(0.6f, 0.84f), onGlacis(0.98f, 0.72f), onGlacis(0.98f, -0.72f),
                   onGlacis(0.6f, -0.84f), onGlacis(0.12f, -0.8f)},
                  0.022f, 4)
                 .Paint(Steel));
}

void AddHull(Blueprint& tank, const TankDesign& design) {
    const float end = design.halfLength;
    const float deck = design.deck;
    const float half = design.width / 2;
    const float tub = half - TrackWidth - 0.1f;
    const Outline side{{-end + 0.45f, Belly}, {end - 0.85f, Belly},         {end - 0.08f, 0.86f}, {end - 0.2f, 1.02f},
                       {end - 1.75f, deck},   {-end + 0.04f, deck + 0.04f}, {-end, 0.92f}};
    tank.Add(Slab(side, 2 * tub, 0.03f));
    tank.Block(side, design.width - 0.1f);

    // The sponsons over the tracks, with mudguards in front and behind.
    const Outline sponson{
        {-end + 0.1f, Fender}, {end - 1.0f, Fender}, {end - 1.72f, deck - 0.01f}, {-end + 0.08f, deck + 0.02f}};
    tank.Add(SidePlates(sponson, tub - 0.05f, half - 0.06f, 0.025f));
    tank.Add(SidePlates({{end - 1.1f, Fender},
                         {end - 0.3f, Fender},
                         {end + 0.06f, 0.86f},
                         {end + 0.08f, 0.89f},
                         {end - 0.27f, Fender + 0.04f},
                         {end - 1.1f, Fender + 0.04f}},
                        tub + 0.02f, half - 0.04f));
    tank.Add(
        SidePlates({{-end + 0.2f, Fender}, {-end - 0.02f, 0.8f}, {-end - 0.05f, 0.81f}, {-end + 0.14f, Fender + 0.03f}},
                   tub + 0.02f, half - 0.04f));
}

/// Hatches and sights, about the ring's middle.
Shape TurretRoof(const TankDesign& design) {
    const float height = design.turretHeight;
    Shape roof = Cupola(0.33f).Move({design.cupola, height - 0.01f, -0.35f});
    roof.Add(Hatch({0.56f, 0.56f}).Move({-design.cupola, height, -0.3f}));
    roof.Add(BoxBetween({design.cupola - 0.3f, height - 0.05f, 0.28f}, {design.cupola + 0.12f, height + 0.27f, 0.68f},
                        0.03f));
    roof.Add(VisionBlock({0.26f, 0.18f, 0.02f}).Move({design.cupola - 0.09f, height + 0.14f, 0.685f}));
    const float periscope = design.periscope;
    roof.Add(Cylinder(0.12f, periscope, 8)
                 .Move({-design.cupola, height + periscope / 2 - 0.02f, 0.42f})
                 .Add(Box({0.3f, 0.26f, 0.26f}, 0.03f).Move({-design.cupola, height + periscope, 0.42f}))
                 .Add(VisionBlock({0.18f, 0.14f, 0.02f}).Move({-design.cupola, height + periscope, 0.555f})));
    roof.Add(SmokeLaunchers(3).Move({design.turret[2].x - 0.14f, height * 0.6f, 0.35f}).Mirror());
    return roof;
}

Shape TurretCladding(const TankDesign& design) {
    Shape plates;
    for (const Cladding& cladding : design.cladding) {
        const Vec2 from = design.turret[cladding.corner];
        const Vec2 to = design.turret[cladding.corner + 1];
        const auto atWaist = [&](Vec2 at) { return Vec3(at.x, design.waist, at.y); };
        const auto atRoof = [&](Vec2 at) {
            return Vec3(at.x * design.roof.x, design.turretHeight, at.y * design.roof.y - 0.06f);
        };
        plates.Add(Tiles({atWaist(to), atWaist(from), atRoof(from), atRoof(to)}, cladding.columns, cladding.rows,
                         cladding.thickness)
                       .Mirror());
    }
    return plates;
}

/// What hangs on the turret's back and sides.
Shape TurretStowage(const TankDesign& design) {
    Shape stowage;
    const Vec2 tail = design.turret.back();
    if (design.stowage == Stowage::Boxes) {
        const float side = design.turret[3].x;
        stowage.Add(
            BoxBetween({-tail.x * 0.85f, 0.14f, tail.y - 0.42f}, {tail.x * 0.85f, 0.6f, tail.y + 0.05f}, 0.03f));
        if (design.cladding.empty()) {
            stowage.Add(
                BoxBetween({side - 0.1f, 0.2f, tail.y + 0.3f}, {side + 0.1f, 0.52f, tail.y + 1.1f}, 0.025f).Mirror());
        }
        stowage.Add(Roll({-0.8f, 0.68f, tail.y - 0.2f}, {0.8f, 0.68f, tail.y - 0.2f}, 0.1f));
    }
    if (design.stowage == Stowage::Basket) {
        const float back = tail.y - 0.5f;
        const float x = tail.x * 0.86f;
        stowage.Add(Tube({{x, 0.2f, tail.y}, {x, 0.2f, back}, {-x, 0.2f, back}, {-x, 0.2f, tail.y}}, 0.02f, 4)
                        .Repeat(2, {0, 0.42f, 0})
                        .Paint(Iron));
        stowage.Add(
            BoxBetween({-x, 0.2f, back}, {0.03f - x, 0.62f, back + 0.03f}).Repeat(3, {x - 0.016f, 0, 0}).Paint(Iron));
        stowage.Add(BoxBetween({-x + 0.05f, 0.16f, back + 0.03f}, {x - 0.05f, 0.2f, tail.y}).Paint(Iron));
        stowage.Add(Roll({-x + 0.15f, 0.38f, back + 0.24f}, {x - 0.55f, 0.38f, back + 0.24f}, 0.17f));
        stowage.Add(Box({0.4f, 0.34f, 0.36f}, 0.03f).Move({x - 0.28f, 0.38f, back + 0.25f}).Paint(Plain(0x4E5440)));
    }
    return stowage;
}

/// Adds the mantlet, which fills the turret's front, and the barrel with its sleeves and a fume extractor.
void AddMainGun(Blueprint& tank, const TankDesign& design, const Station& bones) {
    const StationPlace station = tank.places.stations.back();
    const Vec3 trunnion = station.cradle;
    const bool isHowitzer = station.mount == Mount::Howitzer;
    const float reach = station.muzzle.z - trunnion.z;
    tank.Add(Slab({{-0.1f, -0.26f}, {0.42f, -0.2f}, {0.56f, 0}, {0.42f, 0.22f}, {-0.1f, 0.3f}}, 0.74f, 0.04f)
                 .Add(Barrel({{0.03f, 0.4f}, {0.03f, 0.62f}}, 5).Move({-0.25f, 0.06f, 0}).Paint(Shade))
                 .Move(trunnion),
             bones.cradle);
    std::vector<Vec2> profile{{0.14f, 0.45f}, {0.125f, 0.9f}};
    if (design.extractor > 0) {
        const float middle = reach * design.extractor;
        std::ranges::copy(std::array{Vec2(0.108f, middle - 0.36f), Vec2(0.155f, middle - 0.3f),
                                     Vec2(0.155f, middle + 0.3f), Vec2(0.105f, middle + 0.36f)},
                          std::back_inserter(profile));
    }
    // The muzzle ends in a collar or, on a howitzer, in a large brake.
    const float collar = isHowitzer ? 0.17f : 0.105f;
    const float brake = isHowitzer ? 0.5f : 0.16f;
    std::ranges::copy(std::array{Vec2(0.085f, reach - brake), Vec2(collar, reach - brake + 0.02f), Vec2(collar, reach)},
                      std::back_inserter(profile));
    Shape barrel = Barrel(profile, 10);
    if (isHowitzer) {
        barrel.Add(BoxBetween({collar - 0.02f, -0.07f, reach - 0.4f}, {collar + 0.012f, 0.07f, reach - 0.28f})
                       .Repeat(2, {0, 0, 0.18f})
                       .Mirror()
                       .Paint(Shade));
    }
    barrel.Add(
        Facing(Polygon(Section(EllipseOutline(Vec2(0.065f), 8), Along::Z, {0, 0, reach + 0.004f})), Axis::Forward)
            .Paint(Shade));
    tank.Add(barrel.Move(trunnion), bones.barrel);
    AddDistantBarrel(tank, station, bones, 0.12f, Patterned);
}

void AddTurret(Blueprint& tank, const TankDesign& design) {
    const Vec3 ring(0, design.deck, design.ringZ);
    const float front = design.turret.front().y;
    const float height = design.turretHeight;
    const bool isHowitzer = design.id == Howitzer;
    const SeatPlace gunner{.pose{{0.45f, 0.5f, design.ringZ}}, .exit{design.width / 2 + ExitGap, 0, 0}};
    const Vec3 trunnion = ring + Vec3(0, height * 0.5f, front - 0.3f);
    const Station bones = AddStation(tank, {.mount = isHowitzer ? Mount::Howitzer : Mount::MainGun,
                                            .ring = ring,
                                            .cradle = trunnion,
                                            .muzzle = ring + Vec3(0, height * 0.5f, front + design.barrel),
                                            .sight = ring + Vec3(design.cupola - 0.1f, height + 0.33f, 0.72f),
                                            .seat = gunner,
                                            .lowestPitch = -7,
                                            .highestPitch = isHowitzer ? 65.0f : 20.0f});

    const Outline plan = Symmetric(design.turret);
    Shape turret = Loft({Section(Placed(plan, {}, {0.9f, 0.94f}), Along::Y, {0, 0.05f, 0}),
                         Section(plan, Along::Y, {0, design.waist, 0}),
                         Section(Placed(plan, {0, -0.06f}, design.roof), Along::Y, {0, height, 0})});
    turret = design.isCast ? turret.Smooth(50) : turret.Flat();
    turret.Add(Cylinder(1.02f, 0.08f, 12).Move({0, 0.03f, 0}).Paint(Shade));
    turret.Add(TurretRoof(design)).Add(TurretCladding(design)).Add(TurretStowage(design));
    tank.Add(turret.Move(ring), bones.ring);
    const float side = design.turret[2].x * 0.9f;
    tank.BlockTurret(ring + Vec3(-side, 0.05f, design.turret.back().y), ring + Vec3(side, height, front - 0.3f));
    AddMainGun(tank, design, bones);
}

/// The driver's periscope on the glacis. It is low, so that the turret's back can turn over it.
Vec3 DriversPeriscope(const TankDesign& design) {
    constexpr float Height = 0.13f;  // m above the plate
    return GlacisPoint(design, 0.6f) + Vec3(0, Height, 0);
}

/// Adds what the driver sees when he looks out of his hatch. All of it lies low, so that he still sees the road.
void AddLookout(Blueprint& tank, const TankDesign& design) {
    constexpr float Rim = 0.46f;  // m from his eyes
    const Vec3 fall = GlacisPoint(design, 0) - GlacisPoint(design, 1);
    const float edge = 0.6f * glm::length(fall);  // distance down the plate to the bow (m)
    // In the lookout's space, y stands up from the plate, and z runs down it to the bow.
    Shape lookout = Cylinder(Rim + 0.1f, 0.024f, 28, 0.008f);
    lookout.Add(Cylinder(0.014f, 0.012f, 6).Move({0, 0.018f, Rim + 0.066f}).RepeatAround(24).Paint(Steel));
    lookout.Add(Torus(Rim, 0.017f, 32, 6).Move({0, 0.016f, 0}).Paint(Rubber));
    lookout.Add(
        Facing(Polygon(Section(EllipseOutline(Vec2(Rim), 28), Along::Y, {0, 0.014f, 0})), Axis::Up).Paint(Shade));
    // The lid stands open behind him.
    lookout.Add(Box({0.7f, 0.6f, 0.04f}, 0.015f).Move({0, 0.3f, -Rim - 0.1f}));

    // The periscopes that he uses with the hatch closed, below their covers.
    Shape periscope = Box({0.15f, 0.045f, 0.07f}, 0.01f).Move({0, 0.022f, 0});
    periscope.Add(Box({0.17f, 0.01f, 0.085f}).Move({0, 0.048f, 0.002f}));
    periscope.Add(Box({0.1f, 0.018f, 0.012f}).Move({0, 0.024f, -0.034f}).Paint(Shade));
    for (const float side : {-1.0f, 0.0f, 1.0f}) {
        lookout.Add(
            Shape(periscope).Rotate({0, 18 * side, 0}).Move({0.21f * side, 0, Rim + 0.17f - 0.03f * std::abs(side)}));
    }

    // Lamps in their guards at the bow, with a cable to each, and a spade between them.
    const Vec3 lamp(0.52f, 0.04f, edge - 0.12f);
    Shape lamps = Cone(lamp - Vec3(0, 0, 0.045f), lamp + Vec3(0, 0, 0.02f), 0.018f, 0.036f, 10);
    lamps.Add(Rod(lamp + Vec3(0, 0, 0.02f), lamp + Vec3(0, 0, 0.035f), 0.04f, 10).Paint(Iron));
    lamps.Add(Tube({lamp + Vec3(-0.065f, -0.04f, -0.02f), lamp + Vec3(-0.06f, 0.03f, 0), lamp + Vec3(-0.04f, 0.048f, 0),
                    lamp + Vec3(0.04f, 0.048f, 0), lamp + Vec3(0.06f, 0.03f, 0), lamp + Vec3(0.065f, -0.04f, -0.02f)},
                   0.006f, 5)
                  .Paint(Iron));
    lamps.Add(Tube({lamp - Vec3(0, 0, 0.045f), lamp - Vec3(0, 0.032f, 0.09f), Vec3(0.5f, 0.01f, Rim - 0.1f)}, 0.005f, 4)
                  .Paint(Rubber));
    lookout.Add(lamps.Mirror());
    lookout.Add(Shovel(0.62f).Rotate({0, 84, 0}).Move({0.02f, 0.016f, edge - 0.1f}));

    const float slope = Degrees(std::atan2(-fall.y, fall.z));
    tank.lookouts.push_back(lookout.Apply(Compose(GlacisPoint(design, 0.6f), Euler(slope, 0, 0))));
}

}  // namespace

Blueprint Tank(const VehicleItem& vehicle) {
    const auto found = std::ranges::find(Designs(), vehicle.id, &TankDesign::id);
    const TankDesign& design = found == Designs().end() ? Designs().front() : *found;
    const float half = design.width / 2;
    const float deck = design.deck;
    Blueprint tank(design.paint);
    AddHull(tank, design);
    AddRunningGear(tank, design);
    AddSkirts(tank, design);
    AddGlacis(tank, design);
    AddEngineDeck(tank, design);
    AddTurret(tank, design);
    AddLookout(tank, design);

    // The crew sits in the turret's basket, where there is room above their heads.
    const float side = half + ExitGap;
    const SeatPlace driver{.posture = Posture::Driving,
                           .pose{{0, 0.5f, design.ringZ + 0.35f}},
                           .exit{-side, 0, 1.5f},
                           .sight = Pose{DriversPeriscope(design)}};
    AddSteeringWheel(tank, driver, 0.17f);
    tank.places.seats.push_back(driver);
    const Vec3 cupola(design.cupola, deck + design.turretHeight + 0.5f, design.ringZ - 0.35f);
    tank.places.seats.push_back({.pose{{-0.5f, 0.5f, design.ringZ}}, .exit{-side, 0, 0}, .sight = Pose{cupola}});

    AddMast(tank, {-half + 0.35f, deck, -design.halfLength + 0.5f}, 1.9f);
    // The flags are on the skirts or, without any, on the sponsons.
    const bool hasSkirts = design.skirts != Skirts::None;
    const float beside = hasSkirts ? half + (design.skirts == Skirts::Blocks ? 0.06f : 0) : half - 0.06f;
    const float height = hasSkirts ? Fender - 0.18f : (Fender + deck) / 2;
    AddFlagPatch(tank, {beside, height, 1.1f}, 0.22f, Axis::Right);
    AddFlagPatch(tank, {-beside, height, 1.1f}, 0.22f, -Axis::Right);
    AddBadgePatch(tank, {0, 1.2f, -design.halfLength + 0.02f}, 0.26f, -Axis::Forward);
    tank.places.exhausts = {{{0.5f, 1.15f, -design.halfLength - 0.05f}, Euler(-15, 180, 0)}};
    tank.places.engine = {0, deck + 0.1f, -design.halfLength + 1};
    return tank;
}

}  // namespace Content::Vehicles
