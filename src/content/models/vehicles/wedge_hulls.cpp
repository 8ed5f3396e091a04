/*
 * Builds the blueprint of a small armoured car from one of three sets of measures, chosen by the
 * vehicle's id. WedgeHull starts a Blueprint in the design's paint and passes it by reference
 * through the steps for lower hull, front slope, cabin, crew and gun, which add shapes, lamps and
 * seats to it. The steps share nothing but that car, the design and the constants below, so they
 * have to agree on heights and z planes: the lower hull ends at Belt, where the cabin starts.
 * Simpler solids for collisions and the places for smoke come last.
 */
#include "content/models/vehicles/families.h"
#include "content/models/vehicles/instruments.h"
#include "content/models/vehicles/parts.h"
#include "rules/catalogue.h"

/// Small armoured hulls whose front is one long slope from the bumper to the roof.
namespace Content::Vehicles {
namespace {

// The measures in which the designs differ. The outlines are drawn through these z values in
// order, so they need tail < back < front < Nose.
struct WedgeDesign {
    int id;
    Color paint;
    float back;   ///< z of the cabin's end
    float tail;   ///< z
    float roof;   ///< m above the ground
    float front;  ///< z where the glass begins
    Mount gun;
    float gunZ;
};

// The first entry also serves for an id that is not listed. The cabins, from back to front, are
// 2.6, 3.8 and 2.9 m long.
constexpr std::array<WedgeDesign, 3> Designs{{
    {.id = 3,
     .paint{0.4f, 0.43f, 0.33f, 1},
     .back = -1.35f,
     .tail = -1.95f,
     .roof = 1.98f,
     .front = 1.25f,
     .gun = Mount::RemoteGun,
     .gunZ = -0.55f},
    {.id = 6,
     .paint{0.5f, 0.48f, 0.37f, 1},
     .back = -2.5f,
     .tail = -2.9f,
     .roof = 2.14f,
     .front = 1.3f,
     .gun = Mount::RemoteGun,
     .gunZ = -0.9f},
    {.id = 7,
     .paint{0.34f, 0.39f, 0.31f, 1},
     .back = -1.7f,
     .tail = -2.55f,
     .roof = 1.92f,
     .front = 1.2f,
     .gun = Mount::LightCannon,
     .gunZ = -0.62f},
}};

constexpr float HalfWidth = 1.12f;
constexpr float Sill = 0.62f;
constexpr float Floor = 0.5f;
constexpr float Belt = 1.36f;
constexpr float Nose = 2.3f;
constexpr float FrontAxle = 1.5f;
// This is 0.12 m more than the tyre's radius, which leaves a gap of that size around the wheel.
constexpr float ArchRadius = 0.64f;
constexpr WheelStyle Tyre{.radius = 0.52f, .width = 0.33f, .rim = 0.52f};

// Keeps the rear arch clear of the tail: with a radius of 0.64 m it ends 0.18 m ahead of it, while
// the underside starts 0.1 m ahead.
float RearAxle(const WedgeDesign& design) {
    return design.tail + 0.82f;
}

// Makes the body below the belt from two side plates, with a nose slab and a tail slab between
// them. The space between the slabs, from back + 0.02 to front - 0.04, stays open for the crew.
void AddHull(Blueprint& car, const WedgeDesign& design) {
    Outline side = Underside(design.tail + 0.1f, Nose - 0.12f, Sill,
                             {{RearAxle(design), Tyre.radius}, {FrontAxle, Tyre.radius}}, ArchRadius);
    // These points go on from the front end of the underside, over the belt and down to the tail.
    // In another order the outline would cross itself.
    std::ranges::copy(std::array{Vec2(Nose, 0.78f), Vec2(design.front, Belt), Vec2(design.back, Belt),
                                 Vec2(design.tail, Belt - 0.16f), Vec2(design.tail, 0.9f)},
                      std::back_inserter(side));
    car.Add(SidePlates(side, HalfWidth - 0.1f, HalfWidth, 0.03f));
    for (const float axle : {FrontAxle, RearAxle(design)}) {
        car.Add(ArchLining({axle, Tyre.radius}, ArchRadius, Sill - 0.03f, 0.66f, HalfWidth - 0.05f));
        // The sign of z decides which axle steers, so the rear one has to stay behind the origin;
        // it is at -1.13, -2.08 and -1.73 in the three designs. The front axle goes first because
        // the places list wheels from the front.
        AddAxle(car, {.z = axle, .track = HalfWidth - 0.2f, .steers = axle > 0, .wheel = Tyre});
    }
    // Comes to 2.05 m, so each slab reaches 5 mm past the inner faces of the side plates, which
    // are 1.02 m from the middle, and no slit shows.
    const float inner = 2 * HalfWidth - 0.19f;
    car.Add(Slab({{design.front - 0.04f, Sill},
                  {design.front - 0.04f, Belt + 0.01f},
                  {design.front, Belt + 0.01f},
                  {Nose, 0.79f},
                  {Nose - 0.12f, Sill}},
                 inner, 0.02f));
    car.Add(Slab({{design.tail, 0.9f},
                  {design.tail, Belt - 0.17f},
                  {design.back + 0.02f, Belt + 0.01f},
                  {design.back + 0.02f, Sill},
                  {design.tail + 0.14f, Sill}},
                 inner, 0.02f));
    // The top of this plate is at Floor, the height at which the seats' poses stand.
    car.Add(BoxBetween({0.1f - HalfWidth, Floor - 0.06f, design.back}, {HalfWidth - 0.1f, Floor, design.front})
                .Paint(Lining));
    // A keel that turns a blast aside.
    car.Add(Extrude(Symmetric({{0.12f, 0.4f}, {0.62f, Sill}}), Along::Z, Nose - design.tail - 0.5f)
                .Move({0, 0, (Nose + design.tail) / 2})
                .Paint(Patterned.Shaded(0.7f)));
}

// Dresses the front slope, whose angle follows from the design, so that its parts stay on the
// surface when the glass moves.
void AddFace(Blueprint& car, const WedgeDesign& design) {
    const Vec3 foot(0, 0.79f, Nose);
    const Vec3 top(0, Belt, design.front);
    // Positive, because a positive turn about x tips +z downward. For design 3 it is atan(0.57 /
    // 1.05), about 28.5 degrees.
    const float slope = Degrees(std::atan2(top.y - foot.y, foot.z - top.z));
    // Gives a point on the slope: share runs from 0 at the nose to 1 at the glass, x goes
    // sideways, and lift is measured at right angles to the surface. For design 3, a share of 0.5
    // is at y 1.075 and z 1.775 before x and lift are added.
    const auto onFace = [&](float share, float x, float lift) {
        return glm::mix(foot, top, share) + Euler(slope, 0, 0) * Vec3(x, lift, 0);
    };
    // Turned about the origin first and moved afterwards; the other way round, the turn would
    // swing the vents off the slope.
    car.Add(Vents({0, 0, -0.16f}, {0.86f, 0.05f}, 5, {0, 0, 0.08f}, Along::Y)
                .Rotate({slope, 0, 0})
                .Move(onFace(0.45f, 0, 0.002f)));
    car.Add(Box({0.5f, 0.05f, 0.42f}, 0.02f).Rotate({slope, 0, 0}).Move(onFace(0.5f, 0.72f, 0.01f)).Mirror());
    const float lamps = HalfWidth - 0.3f;
    // The front of this housing is at Nose + 0.02, the plane in which the lamps lie, so the two
    // have to move together.
    car.Add(BoxBetween({lamps - 0.15f, 0.72f, Nose - 0.26f}, {lamps + 0.15f, 0.98f, Nose + 0.02f}, 0.03f).Mirror());
    AddLamps(car, Lamp::Head, {lamps, 0.88f, Nose + 0.02f}, {0.2f, 0.11f});
    AddLamps(car, Lamp::Signal, {lamps, 0.77f, Nose + 0.02f}, {0.2f, 0.05f});
    car.Add(Slab({{Nose - 0.14f, 0.5f}, {Nose + 0.08f, 0.52f}, {Nose + 0.1f, 0.7f}, {Nose - 0.1f, 0.74f}},
                 2 * HalfWidth - 0.3f, 0.03f)
                .Paint(Iron));
    car.Add(TowHook().Move({0.42f, 0.6f, Nose + 0.07f}).Mirror());
}

void AddUpperHull(Blueprint& car, const WedgeDesign& design) {
    const float length = design.front - design.back;
    const bool isScout = design.gun == Mount::LightCannon;
    const bool isLong = length > 3;
    // Counted from the cabin's back, the panes come beside the seats of AddCrew. In design 6 the
    // rows at z 0.32, -0.53 and -1.38 are at shares 0.74, 0.52 and 0.29, and each has its pane.
    std::vector<Rect> sides{{{0.47f, 0.18f}, {0.68f, 0.7f}}};
    if (isLong) {
        sides = {{{0.2f, 0.24f}, {0.33f, 0.64f}}, {{0.4f, 0.24f}, {0.53f, 0.64f}}, {{0.62f, 0.18f}, {0.78f, 0.7f}}};
    } else if (!isScout) {
        sides.insert(sides.begin(), {{0.24f, 0.24f}, {0.38f, 0.66f}});
    }
    const float glassTop = isScout ? 0.88f : 0.8f;  // the scout's low roof needs taller glass to show the horizon
    AddCabin(car, {.halfWidth = HalfWidth,
                   .lean = 0.3f,
                   .belt = Belt,
                   .roof = design.roof,
                   .back = design.back,
                   .front = design.front,
                   .backRake = 0.34f,
                   .frontRake = 0.66f,
                   .sides = sides,
                   .windscreen{{{0.14f, 0.14f}, {0.46f, glassTop}}, {{0.54f, 0.14f}, {0.86f, glassTop}}},
                   .thickness = 0.08f});
    // The middle of the front door, 7 cm behind the front seats.
    const float door = design.front - 1.05f;
    car.Add(Tiles({Vec3(HalfWidth, 0.7f, door - 0.42f),
                   {HalfWidth, 0.7f, door + 0.42f},
                   {HalfWidth, Belt - 0.02f, door + 0.42f},
                   {HalfWidth, Belt - 0.02f, door - 0.42f}},
                  1, 1, 0.04f)
                .Mirror());
    car.Add(BoxBetween({HalfWidth, Belt - 0.18f, door - 0.32f}, {HalfWidth + 0.065f, Belt - 0.14f, door - 0.16f})
                .Mirror()
                .Paint(Iron));
    car.Add(Mirrors({HalfWidth - 0.04f, Belt, design.front - 0.12f},
                    {HalfWidth + 0.16f, Belt + 0.2f, design.front - 0.06f}, {0.15f, 0.24f}));
    if (!isScout) {
        car.Add(SmokeLaunchers(3).Move({HalfWidth - 0.22f, design.roof - 0.2f, design.back + 0.9f}).Mirror());
    }

    // The tail: a box, a wheel and lamps.
    car.Add(SpareWheel({.radius = 0.5f, .width = 0.27f, .rim = 0.52f}).Move({0.34f, 1.1f, design.tail - 0.15f}));
    car.Add(BoxBetween({-0.85f, 0.84f, design.tail - 0.2f}, {-0.3f, 1.16f, design.tail + 0.02f}, 0.03f));
    AddLamps(car, Lamp::Brake, {HalfWidth - 0.13f, 0.94f, design.tail}, {0.1f, 0.1f}, -1);
    AddLamps(car, Lamp::Signal, {HalfWidth - 0.13f, 1.06f, design.tail}, {0.1f, 0.08f}, -1);
    AddMast(car, {0.3f - HalfWidth, Belt - 0.05f, design.tail + 0.2f}, 1.9f);
    // Lies 0.04 m outside the hull, which is the thickness given to the door plate, and within the
    // door's outline.
    const Vec3 patch(HalfWidth + 0.04f, 1.0f, door + 0.1f);
    AddFlagPatch(car, patch, 0.18f, Axis::Right);
    AddFlagPatch(car, patch * Vec3(-1, 1, 1), 0.18f, -Axis::Right);
    // On the back of the box added above, whose face is at tail - 0.2.
    AddBadgePatch(car, {-0.58f, 1.0f, design.tail - 0.2f}, 0.22f, -Axis::Forward);
}

// Places the seats in pairs from the front, driver first. The count leaves out the gunner, and
// driver and neighbour are added even if it is below 2. The rows have to fit the cabin: design 3
// has room for one behind the front seats.
void AddCrew(Blueprint& car, const WedgeDesign& design, int seats) {
    const float front = design.front - 0.98f;
    const float beside = HalfWidth + 0.7f;
    const SeatPlace driver{.posture = Posture::Driving, .pose{{-0.42f, Floor, front}}, .exit{-beside, 0, front}};
    AddSteeringWheel(car, driver, 0.19f);
    AddSeat(car, driver);
    AddSeat(car, {.pose{{0.42f, Floor, front}}, .exit{beside, 0, front}});
    for (int seat = 2; seat < seats; ++seat) {
        // Even numbers sit at the left: seats 2 and 3 make row 1, 0.85 m behind the front seats,
        // and seat 4 starts row 2.
        const float side = seat % 2 == 0 ? -1 : 1;
        const int row = seat / 2;
        const float z = front - 0.85f * static_cast<float>(row);
        AddSeat(car, {.pose{{side * 0.42f, Floor, z}}, .exit{side * beside, 0, z - 0.1f}});
    }
    // The height uses the share 0.14 at which the windscreen panes of AddUpperHull begin, so the
    // dashboard ends at the lower edge of the glass.
    AddDashboard(car, driver, Dashboard::Armoured, 0.96f, {design.front - 0.09f, Lerp(Belt, design.roof, 0.14f)});
}

}  // namespace

Blueprint WedgeHull(const VehicleItem& vehicle) {
    const auto found = std::ranges::find(Designs, vehicle.id, &WedgeDesign::id);
    const WedgeDesign& design = found == Designs.end() ? Designs.front() : *found;
    Blueprint car(design.paint);
    AddHull(car, design);
    AddFace(car, design);
    AddUpperHull(car, design);
    // One less than the vehicle carries, because the gunner's seat goes to AddGun with the gun.
    AddCrew(car, design, vehicle.passanger - 1);
    const Vec3 ring(0, design.roof + 0.09f, design.gunZ);
    AddGun(car, design.gun, ring, {.pose{{0, Floor, design.gunZ}}, .exit{HalfWidth + 0.7f, 0, design.back}});
    if (design.gun == Mount::LightCannon) {
        car.BlockTurret(ring + Vec3(-0.8f, 0.03f, -0.9f), ring + Vec3(0.8f, 0.62f, 0.9f));
    }

    // Follows the side view, but fills the wheel arches and reaches forward to the bumper.
    car.Block({{design.tail, 0.5f},
               {design.tail, Belt - 0.16f},
               {design.back, Belt},
               {design.front, Belt},
               {Nose + 0.1f, 0.78f},
               {Nose, 0.5f}},
              2 * HalfWidth);
    // The offsets 0.34 and 0.66 repeat the cabin's backRake and frontRake, and have to change with
    // them. The top is at the height of the gun's ring.
    car.Block({{design.back, Belt},
               {design.back + 0.34f, design.roof + 0.09f},
               {design.front - 0.66f, design.roof + 0.09f},
               {design.front, Belt}},
              2 * HalfWidth - 0.3f);
    // Turned half round, because smoke leaves along +z and has to go backward.
    car.places.exhausts = {{{HalfWidth - 0.3f, 0.55f, design.tail - 0.05f}, Euler(0, 180, 0)}};
    car.places.engine = {0, 1.1f, 1.8f};
    return car;
}

}  // namespace Content::Vehicles
