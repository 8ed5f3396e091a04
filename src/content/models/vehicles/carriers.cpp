/*
 * Builds wheeled and tracked troop carriers from a table of designs, as a mesh with seats, a gun
 * and collision solids. Carrier picks a design by id and lets helpers add to one Blueprint. The
 * hull is a skin stretched over cross-sections, and nearly everything else is placed from three of
 * them: the tail, the bow and the shoulder, where the full height ends. The gun must be added
 * before the turret's solid and before its pitch limit is set, as both refer to the newest
 * station.
 */
#include "content/models/vehicles/families.h"
#include "content/models/vehicles/parts.h"
#include "rules/catalogue.h"

/// Armoured boxes that carry a squad, on three or four axles or on tracks.
namespace Content::Vehicles {
namespace {

/// A cross-section of the hull above the running gear. Pairs are (half the width, height).
struct Rib {
    // Ribs are listed with growing z. Tail, Bow and AddBow depend on that order.
    float z;
    Vec2 foot;
    // The widest point of the section. The sides lean inwards from here to the roof.
    Vec2 waist;
    Vec2 roof;
};

struct CarrierDesign {
    int id;
    Color paint;
    std::vector<Rib> ribs;      ///< from the tail on
    std::vector<float> wheels;  ///< z of the axles, or of a track's road wheels, from the front
    float wheelRadius;
    // Replaces the axles with tracks and leaves out the signal lamps.
    bool isTracked = false;
    // Read only for tracked vehicles.
    bool hasSkirts = false;
    // The tracks start 3 cm outside this.
    float tub;  ///< half the width of the hull between the wheels
    Mount gun;
    Vec2 gunPlace;   ///< (x, z)
    Vec2 driver;     ///< (x, z) of his hatch
    // With 0, stowage boxes and seams take the place of the plates.
    int sidePlates;  ///< number of plates bolted to each side
    // A board lies on the bow's slope in place of the vents and the bar.
    bool hasTrimVane = false;
};

// NOLINTNEXTLINE(readability-function-size): it is a table.
const std::array<CarrierDesign, 6>& Designs() {
    static const std::array<CarrierDesign, 6> designs{{
        {.id = 19,
         .paint = {0.4f, 0.42f, 0.33f, 1},
         .ribs{{-3.5f, {1.2f, 1.16f}, {1.4f, 1.4f}, {1.2f, 2.24f}},
               {1.35f, {1.2f, 1.16f}, {1.4f, 1.4f}, {1.2f, 2.24f}},
               {2.55f, {1.14f, 1.14f}, {1.32f, 1.34f}, {1.12f, 1.74f}},
               {3.45f, {0.95f, 1.0f}, {1.08f, 1.14f}, {1.02f, 1.24f}}},
         .wheels{2.3f, 0.95f, -0.75f, -2.1f},
         .wheelRadius = 0.55f,
         .tub = 0.92f,
         .gun = Mount::RemoteGun,
         .gunPlace{-0.2f, 0.1f},
         .driver{-0.6f, 1.45f},
         .sidePlates = 6},
        {.id = 20,
         .paint = {0.35f, 0.39f, 0.28f, 1},
         .ribs{{-3.7f, {0.95f, 1.02f}, {1.1f, 1.2f}, {0.85f, 1.7f}},
               {-2.6f, {1.18f, 1.08f}, {1.38f, 1.28f}, {1.0f, 1.98f}},
               {1.7f, {1.18f, 1.08f}, {1.38f, 1.28f}, {0.98f, 1.98f}},
               {2.75f, {1.1f, 1.1f}, {1.2f, 1.26f}, {0.86f, 1.62f}},
               {3.7f, {0.5f, 1.16f}, {0.56f, 1.28f}, {0.5f, 1.36f}}},
         .wheels{2.2f, 1.0f, -0.95f, -2.15f},
         .wheelRadius = 0.51f,
         .tub = 0.9f,
         .gun = Mount::LightCannon,
         .gunPlace{0, 0.35f},
         .driver{-0.45f, 1.7f},
         .sidePlates = 0,
         .hasTrimVane = true},
        {.id = 28,
         .paint = {0.52f, 0.5f, 0.38f, 1},
         .ribs{{-3.35f, {1.22f, 1.24f}, {1.44f, 1.52f}, {1.28f, 2.3f}},
               {1.2f, {1.22f, 1.24f}, {1.44f, 1.52f}, {1.28f, 2.3f}},
               {2.1f, {1.2f, 1.24f}, {1.38f, 1.48f}, {1.2f, 2.06f}},
               {3.25f, {1.0f, 0.9f}, {1.14f, 1.02f}, {1.08f, 1.12f}}},
         .wheels{2.05f, 0.1f, -1.6f},
         .wheelRadius = 0.6f,
         .tub = 0.92f,
         .gun = Mount::LightCannon,
         .gunPlace{0.05f, -0.55f},
         .driver{-0.62f, 1.5f},
         .sidePlates = 4},
        {.id = 26,
         .paint = {0.56f, 0.51f, 0.4f, 1},
         .ribs{{-3.2f, {1.3f, 1.08f}, {1.56f, 1.3f}, {1.36f, 2.1f}},
               {0.9f, {1.3f, 1.08f}, {1.56f, 1.3f}, {1.36f, 2.1f}},
               {1.55f, {1.3f, 1.08f}, {1.56f, 1.3f}, {1.3f, 1.86f}},
               {3.2f, {1.1f, 1.0f}, {1.3f, 1.08f}, {1.26f, 1.16f}}},
         .wheels{2.25f, 1.4f, 0.55f, -0.3f, -1.15f, -2.0f},
         .wheelRadius = 0.33f,
         .isTracked = true,
         .hasSkirts = true,
         .tub = 0.98f,
         .gun = Mount::LightCannon,
         .gunPlace{0.1f, -0.1f},
         .driver{-0.7f, 1.15f},
         .sidePlates = 5},
        {.id = 29,
         .paint = {0.39f, 0.42f, 0.31f, 1},
         .ribs{{-2.45f, {1.26f, 1.0f}, {1.34f, 1.12f}, {1.3f, 1.98f}},
               {1.5f, {1.26f, 1.0f}, {1.34f, 1.12f}, {1.3f, 1.98f}},
               {2.4f, {1.2f, 0.86f}, {1.3f, 1.0f}, {1.28f, 1.1f}}},
         .wheels{1.5f, 0.78f, 0.06f, -0.66f, -1.38f},
         .wheelRadius = 0.31f,
         .isTracked = true,
         .tub = 0.86f,
         .gun = Mount::ShieldedGun,
         .gunPlace{0.1f, 0.1f},
         .driver{-0.7f, 0.95f},
         .sidePlates = 0,
         .hasTrimVane = true},
        {.id = 32,
         .paint = {0.37f, 0.4f, 0.27f, 1},
         .ribs{{-3.3f, {1.28f, 0.98f}, {1.5f, 1.14f}, {1.3f, 1.82f}},
               {0.8f, {1.28f, 0.98f}, {1.5f, 1.14f}, {1.28f, 1.82f}},
               {3.3f, {1.15f, 0.98f}, {1.36f, 1.06f}, {1.3f, 1.12f}}},
         .wheels{2.2f, 1.35f, 0.5f, -0.35f, -1.2f, -2.05f},
         .wheelRadius = 0.32f,
         .isTracked = true,
         .tub = 0.94f,
         .gun = Mount::LightCannon,
         .gunPlace{0.1f, -0.65f},
         .driver{-0.66f, 1.0f},
         .sidePlates = 0},
    }};
    return designs;
}

const Rib& Tail(const CarrierDesign& design) {
    return design.ribs.front();
}
const Rib& Bow(const CarrierDesign& design) {
    return design.ribs.back();
}
/// The foremost rib at the hull's full height.
const Rib& Shoulder(const CarrierDesign& design) {
    // Compares the height first and z second, so among equally high ribs the foremost wins. With
    // roofs of 2.24 at z = -3.5 and z = 1.35 the result is the rib at 1.35. This needs exactly
    // equal heights: a rear rib even slightly higher would be chosen, and the roof's fittings
    // would move back with it.
    return *std::ranges::max_element(design.ribs, {}, [](const Rib& rib) { return std::pair(rib.roof.y, rib.z); });
}

void AddHull(Blueprint& carrier, const CarrierDesign& design) {
    std::vector<Path> sections;
    Outline profile;
    for (const Rib& rib : design.ribs) {
        // Symmetric adds the other half of the section, so the table holds one side only.
        sections.push_back(Section(Symmetric({rib.foot, rib.waist, rib.roof}), Along::Z, {0, 0, rib.z}));
        profile.emplace_back(rib.z, rib.roof.y);
    }
    carrier.Add(Loft(sections).Flat());

    constexpr float Belly = 0.44f;
    const float tail = Tail(design).z;
    const float bow = Bow(design).z;
    const float nose = Bow(design).foot.y;
    // Outline (z, y) of the narrow lower hull between the wheels. It slopes up at both ends, and
    // its upper corners lie above the foot of the first and last rib, so the two bodies overlap
    // without a gap.
    const Outline tub{{tail + 0.12f, Tail(design).foot.y - 0.2f},
                      {tail + 0.75f, Belly},
                      {bow - 0.85f, Belly},
                      {bow - 0.04f, nose + 0.04f},
                      {bow - 0.4f, nose + 0.3f},
                      {tail + 0.05f, Tail(design).foot.y + 0.05f}};
    carrier.Add(Slab(tub, 2 * design.tub, 0.03f));
    // The profile has followed the roof from tail to bow. These two points lead back along the
    // underside and close it for the solid.
    profile.emplace_back(bow - 0.85f, Belly);
    profile.emplace_back(tail, Belly + 0.3f);
    // One solid as wide as the waist, less 5 cm on each side. It also fills the space above and
    // between the wheels.
    carrier.Block(profile, 2 * Shoulder(design).waist.x - 0.1f);
}

void AddRunningGear(Blueprint& carrier, const CarrierDesign& design) {
    const float half = Shoulder(design).waist.x;
    if (!design.isTracked) {
        // With four axles the tyres have 10 sides, with three they have 14. That makes 80 sides on
        // eight wheels and 84 on six, so both cost about the same.
        const WheelStyle tyre{
            .radius = design.wheelRadius, .width = 0.36f, .rim = 0.5f, .sides = design.wheels.size() > 3 ? 10 : 14};
        for (std::size_t axle = 0; axle < design.wheels.size(); ++axle) {
            AddAxle(carrier, {.z = design.wheels[axle],
                              .track = half - 0.22f,
                              .steers = axle < design.wheels.size() / 2,
                              .wheel = tyre});
        }
        return;
    }
    // Leaves 3 cm free on both sides of the track. A half width of 1.56 and a tub of 0.98 give a
    // track 0.52 wide with its middle at 1.27, which fills 1.01 to 1.53.
    const float width = half - design.tub - 0.06f;
    AddTracks(carrier, {.middle = design.tub + 0.03f + width / 2,
                        .width = width,
                        .wheels = design.wheels,
                        .wheelRadius = design.wheelRadius,
                        .idler{design.wheels.front() + 0.68f, 0.62f},
                        .sprocket{design.wheels.back() - 0.7f, 0.62f},
                        .gearRadius = 0.26f});
    if (design.hasSkirts) {
        // The four plates together reach 0.35 in front of the first road wheel and 0.55 behind the
        // last. For wheels from 2.25 to -2.0 a plate is about 1.29 long, and the row runs from z =
        // 2.6 to -2.55.
        const float length = (design.wheels.front() - design.wheels.back() + 0.9f) / 4;
        for (int plate = 0; plate < 4; ++plate) {
            const float z = design.wheels.front() + 0.35f - length * static_cast<float>(plate);
            carrier.Add(SidePlates({{z - length + 0.02f, 0.6f},
                                    {z - 0.02f, plate == 0 ? 0.74f : 0.6f},
                                    {z - 0.02f, 1.24f},
                                    {z - length + 0.02f, 1.24f}},
                                   half - 0.02f, half + 0.04f));
        }
    }
}

/// A ramp with a door in it, lamps and cans.
void AddTail(Blueprint& carrier, const CarrierDesign& design) {
    const Rib& tail = Tail(design);
    const float out = tail.z;
    // The ramp is 5 cm thick, so the parts mounted on it below are placed at least 5 cm behind the
    // tail.
    carrier.Add(Tiles({Vec3(-0.8f, tail.foot.y + 0.02f, out),
                       {0.8f, tail.foot.y + 0.02f, out},
                       {0.72f, tail.roof.y - 0.1f, out},
                       {-0.72f, tail.roof.y - 0.1f, out}},
                      1, 1, 0.05f));
    carrier.Add(Vents({0.3f, tail.foot.y + 0.5f, out - 0.05f}, {0.03f, 0.2f}, 1, {}, Along::Z, -1));
    carrier.Add(VisionBlock({0.2f, 0.12f, 0.03f}).Rotate({0, 180, 0}).Move({-0.2f, tail.roof.y - 0.26f, out - 0.06f}));
    const float lamps = tail.roof.x - 0.16f;
    AddLamps(carrier, Lamp::Brake, {lamps, tail.waist.y + 0.3f, out}, {0.1f, 0.13f}, -1);
    if (!design.isTracked) {
        AddLamps(carrier, Lamp::Signal, {lamps, tail.waist.y + 0.12f, out}, {0.1f, 0.1f}, -1);
    }
    carrier.Add(
        JerryCan().Move({tail.roof.x + 0.02f, tail.waist.y - 0.02f, out - 0.1f}).Mirror().Paint(Plain(0x5A5B42)));
    AddBadgePatch(carrier, {0.45f, tail.foot.y + 0.3f, out - 0.05f}, 0.26f, -Axis::Forward);
}

void AddBow(Blueprint& carrier, const CarrierDesign& design) {
    const Rib& bow = Bow(design);
    // The rib behind the bow, so a design needs at least two. The line between their roofs is the
    // sloping front plate.
    const Rib& brow = design.ribs[design.ribs.size() - 2];
    const Vec3 foot(0, bow.roof.y, bow.z);
    const Vec3 top(0, brow.roof.y, brow.z);
    // For a bow roof at (3.45, 1.24) and a brow at (2.55, 1.74), as (z, y), this is atan(0.5 /
    // 0.9), about 29 degrees.
    const float slope = Degrees(std::atan2(top.y - foot.y, foot.z - top.z));
    // Finds a point on the front plate. `share` runs from 0 at the bow to 1 at the brow, `x` goes
    // sideways, and `lift` is measured at right angles to the plate, not straight up.
    const auto onBow = [&](float share, float x, float lift) {
        return glm::mix(foot, top, share) + Euler(slope, 0, 0) * Vec3(x, lift, 0);
    };
    const float lampX = bow.roof.x - 0.13f;
    carrier.Add(BoxBetween({lampX - 0.11f, bow.roof.y - 0.02f, bow.z - 0.26f},
                           {lampX + 0.11f, bow.roof.y + 0.2f, bow.z - 0.06f}, 0.02f)
                    .Mirror());
    AddLamps(carrier, Lamp::Head, {lampX, bow.roof.y + 0.09f, bow.z - 0.06f}, Vec2(0.14f));
    if (!design.isTracked) {
        AddLamps(carrier, Lamp::Signal, {lampX - 0.2f, bow.roof.y + 0.09f, bow.z - 0.06f}, Vec2(0.07f));
    }
    carrier.Add(TowHook().Move({bow.foot.x * 0.6f, bow.foot.y + 0.07f, bow.z - 0.03f}).Mirror());
    if (design.hasTrimVane) {
        // The sum of the two half widths is the plate's mean full width. A bow of 0.5 and a brow
        // of 0.86 give 1.36, and a board 0.96 wide leaves about 0.2 free on either side.
        carrier.Add(Box({bow.roof.x + brow.roof.x - 0.4f, 0.045f, 0.62f}, 0.015f)
                        .Rotate({slope, 0, 0})
                        .Move(onBow(0.42f, 0, 0.035f)));
    } else {
        // The first move shifts the row of slats back so that it lies roughly about its origin. It
        // must come before the rotation, or the shift would no longer follow the slope.
        carrier.Add(Vents({0, 0, 0}, {0.56f, 0.05f}, 5, {0, 0, 0.09f}, Along::Y)
                        .Move({0, 0, -0.2f})
                        .Rotate({slope, 0, 0})
                        .Move(onBow(0.55f, 0.4f, 0)));
        carrier.Add(Tube({onBow(0.08f, 0.7f, 0.03f), onBow(0.3f, 0.55f, 0.03f), onBow(0.3f, -0.55f, 0.03f),
                          onBow(0.08f, -0.7f, 0.03f)},
                         0.02f, 4)
                        .Paint(Steel));
    }
}

/// The driver's vision block as he sees it: a lid in the hull's paint with a worn edge, and daylight in the eyepiece.
Shape BackOfBlock(Vec3 size) {
    constexpr float Rim = 0.01f;
    constexpr float Worn = 0.004f;
    // Holds these faces 1.5 mm off the block. In the same plane the two surfaces would flicker.
    constexpr float Lift = 0.0015f;
    const Vec3 half = size / 2.0f;
    const float side = half.x - Rim;
    const auto lid = [&](float from, float to, Color color) {
        const float top = half.y + Lift;
        return Polygon({{-side, top, from}, {-side, top, to}, {side, top, to}, {side, top, from}}).Paint(color);
    };
    // The eyepiece is on the block's rear face, towards the driver, who sits behind it and looks
    // along +z.
    const float back = -half.z - Lift;
    return lid(Rim - half.z, half.z - Rim, Patterned)
        .Add(lid(-half.z, Worn - half.z, Steel))
        .Add(Polygon({{-side, -half.y, back},
                      {-side, half.y - Rim, back},
                      {side, half.y - Rim, back},
                      {side, -half.y, back}})
                 .Paint(Plain(0x7F9CA0)));
}

/// Adds the driver's hatch with its vision blocks, two hatches over the squad, and the mast.
void AddRoof(Blueprint& carrier, const CarrierDesign& design) {
    const Rib& shoulder = Shoulder(design);
    const float roof = shoulder.roof.y;
    // The second number of `driver` is a z, although the vector calls it y.
    const float hatch = design.driver.y;
    carrier.Add(Hatch({0.54f, 0.5f}).Move({design.driver.x, roof, hatch - 0.28f}));
    // The blocks are 0.17 wide and 0.2 apart, which leaves 3 cm between them. They stand in front
    // of the hatch, where the driver looks out.
    for (const float x : {-0.2f, 0.0f, 0.2f}) {
        constexpr Vec3 Block{0.17f, 0.1f, 0.07f};
        const Vec3 place(design.driver.x + x, roof + 0.04f, hatch + 0.06f);
        // Both shapes are built about the same origin, so they must be joined before the move.
        carrier.Add(VisionBlock(Block).Add(BackOfBlock(Block)).Move(place));
    }
    carrier.Add(Hatch({0.6f, 0.85f}).Move({0.42f, roof, Tail(design).z + 0.85f}).Mirror());
    AddMast(carrier, {-shoulder.roof.x + 0.12f, roof, Tail(design).z + 0.3f}, 1.3f);
}

/// Plates, boxes, tools and an exhaust.
void AddSides(Blueprint& carrier, const CarrierDesign& design) {
    const Rib& shoulder = Shoulder(design);
    const float roof = shoulder.roof.y;
    const float half = shoulder.waist.x;
    // First rib of the stretch with the full section. The design with five ribs tapers at the
    // tail, so its second rib is used and the plates do not hang beyond the narrowing hull.
    const Rib& back = design.ribs[design.ribs.size() > 4 ? 1 : 0];
    // Finds a point on the right side's sloping wall at a given height. With a waist of (1.4, 1.4)
    // and a roof of (1.2, 2.24), a height of 1.82 is halfway up and gives x = 1.3. It holds only
    // between `back` and the shoulder, where the section hardly changes.
    const auto side = [&](float z, float height) {
        const float share = InverseLerp(shoulder.waist.y, roof, height);
        return Vec3(glm::mix(shoulder.waist.x, shoulder.roof.x, share), height, z);
    };
    const float low = shoulder.waist.y + 0.05f;
    const float high = roof - 0.06f;
    if (design.sidePlates > 0) {
        carrier.Add(Tiles({side(back.z + 0.05f, low), side(shoulder.z - 0.05f, low), side(shoulder.z - 0.05f, high),
                           side(back.z + 0.05f, high)},
                          design.sidePlates, 1, 0.045f)
                        .Mirror());
    } else {
        const float box = low + 0.12f;
        carrier.Add(BoxBetween({half - 0.16f, box, back.z + 0.3f}, {half + 0.02f, box + 0.26f, back.z + 1.2f}, 0.025f)
                        .Mirror());
        carrier.Add(Seams({{-0.35f, low + 0.1f}, {0.35f, low + 0.1f}}, half - 0.02f));
    }
    carrier.Add(Shovel(1).Move(side(0.1f, low + 0.16f) + Vec3(0.07f, 0, 0)));
    carrier.Add(Roll(side(back.z + 0.5f, high + 0.04f) + Vec3(0.02f, 0, 0),
                     side(back.z + 1.9f, high + 0.04f) + Vec3(0.02f, 0, 0), 0.11f));
    carrier.Add(Rod(side(shoulder.z - 0.9f, high - 0.08f), side(shoulder.z - 0.1f, high - 0.08f), 0.09f, 7)
                    .Move({0.07f, 0, 0})
                    .Paint(Iron));
    // Lies 5 cm behind the pipe's rear end and must move together with it.
    carrier.places.exhausts = {{side(shoulder.z - 0.95f, high - 0.08f) + Vec3(0.1f, 0, 0), Euler(-20, 120, 0)}};

    // The wall's direction turned by 90 degrees, so that the patch lies flat on the slope. A wall
    // that goes 0.2 inwards over a height of 0.84 gives (0.84, 0.2), or (0.97, 0.23) at length 1.
    const Vec3 outward = glm::normalize(Vec3(roof - shoulder.waist.y, shoulder.waist.x - shoulder.roof.x, 0));
    const float plate = design.sidePlates > 0 ? 0.045f : 0;
    // Where plates are bolted on, the patch is lifted by their thickness. Otherwise they would
    // cover it.
    const Vec3 patch = side(shoulder.z - 0.45f, glm::mix(low, high, 0.45f)) + outward * plate;
    AddFlagPatch(carrier, patch, 0.22f, outward);
    // Both the place and the normal are mirrored. With the old normal the left patch would face
    // into the hull.
    AddFlagPatch(carrier, patch * Vec3(-1, 1, 1), 0.22f, outward * Vec3(-1, 1, 1));
}

/// Adds the seats. The whole crew sits under armour and sees through vision blocks. Those of the squad look to the
/// sides.
void AddCrew(Blueprint& carrier, const CarrierDesign& design, int seats) {
    // Just above the belly of the tub, which AddHull puts at 0.44.
    constexpr float Floor = 0.46f;
    const Rib& shoulder = Shoulder(design);
    const float roof = shoulder.roof.y;
    const float beside = shoulder.waist.x + 0.75f;
    const float behind = Tail(design).z - 0.75f;
    const SeatPlace driver{.posture = Posture::Driving,
                           .pose{{design.driver.x, Floor, design.driver.y - 0.3f}},
                           .exit{-beside, 0, design.driver.y},
                           .sight = Pose{{design.driver.x, roof + 0.27f, design.driver.y - 0.3f}}};
    AddSteeringWheel(carrier, driver, 0.18f);
    carrier.places.seats.push_back(driver);
    const float bench = Tail(design).z + 0.55f;
    // `seats` counts the driver but not the gunner. If nobody else is left, the loop does not run.
    const int squad = seats - 1;
    for (int seat = 0; seat < squad; ++seat) {
        // Seats are filled in pairs from the tail forwards, the even one on the right and the odd
        // one on the left. Seat 5 belongs to the third pair, on the left, 1.16 in front of the
        // first.
        const float side = seat % 2 == 0 ? 1 : -1;
        const int pair = seat / 2;
        const auto row = static_cast<float>(pair);
        const float z = bench + 0.58f * row;
        // The first two pairs leave through the rear, at 0.45 and 1.15 from the middle so that
        // they do not land on one another. The others get out beside the hull.
        const Vec3 exit = seat < 4 ? Vec3(side * (0.45f + 0.7f * row), 0, behind) : Vec3(side * beside, 0, z - 0.6f);
        // Seat 0 looks forward from the side of the roof opposite the driver's hatch, although the
        // body sits on the rear bench.
        const Vec3 eye = seat == 0 ? Vec3(-design.driver.x, roof + 0.27f, design.driver.y)
                                   : Vec3(side * (shoulder.roof.x - 0.4f), roof + 0.24f, z);
        // Body and sight are separate. The body is turned a quarter towards one side, and the
        // sight, except for seat 0, exactly the opposite way.
        carrier.places.seats.push_back({.pose{{side * 0.62f, Floor, z}, Euler(0, -90 * side, 0)},
                                        .exit = exit,
                                        .sight = Pose{eye, Euler(0, seat == 0 ? 0 : 90 * side, 0)}});
    }
}

}  // namespace

Blueprint Carrier(const VehicleItem& vehicle) {
    const auto found = std::ranges::find(Designs(), vehicle.id, &CarrierDesign::id);
    const CarrierDesign& design = found == Designs().end() ? Designs().front() : *found;
    const float roof = Shoulder(design).roof.y;
    Blueprint carrier(design.paint);
    AddHull(carrier, design);
    AddRunningGear(carrier, design);
    AddTail(carrier, design);
    AddBow(carrier, design);
    AddRoof(carrier, design);
    AddSides(carrier, design);
    const Vec3 ring(design.gunPlace.x, roof, design.gunPlace.y);
    const bool isOpen = design.gun == Mount::ShieldedGun;
    // At a shielded gun the gunner stands 0.95 below the roof and slightly behind the ring, with
    // his upper body outside. Otherwise he sits enclosed near the hull's floor.
    AddGun(carrier, design.gun, ring,
           {.posture = isOpen ? Posture::Standing : Posture::Sitting,
            .pose{{ring.x, isOpen ? roof - 0.95f : 0.48f, ring.z - (isOpen ? 0.2f : 0)}},
            .exit{Shoulder(design).waist.x + 0.75f, 0, ring.z},
            .isEnclosed = !isOpen});
    // Any lower, the gun would shoot through the long roof.
    carrier.places.stations.back().lowestPitch = -5;
    if (design.gun == Mount::LightCannon) {
        // The solid starts 3 cm above the roof and turns with the gun. It must follow AddGun,
        // whose station it is tied to.
        carrier.BlockTurret(ring + Vec3(-0.8f, 0.03f, -0.9f), ring + Vec3(0.8f, 0.62f, 0.9f));
    }
    // One place is taken off for the gunner, because every carrier here has a gun.
    AddCrew(carrier, design, vehicle.passanger - 1);
    carrier.places.engine = {0.4f, roof, Shoulder(design).z};
    return carrier;
}

}  // namespace Content::Vehicles
