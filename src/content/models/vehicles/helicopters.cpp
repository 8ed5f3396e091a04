/*
 * Builds the Blueprint of a transport helicopter. One id has a builder of its own, with two large
 * rotors and fixed dimensions; other ids take a table row and go through Cabin. Cabin fits out one
 * craft step by step, from the hull to the seats, and adds door guns if the vehicle is armed. The
 * number of people aboard decides how riders are seated. The tail has to come before the trim,
 * which reads the tail's root from the craft. In both builders the main rotor ends up first in the
 * list and the rear one second.
 */
#include "content/models/vehicles/families.h"
#include "content/models/vehicles/rotorcraft.h"
#include "rules/catalogue.h"

/// Helicopters that carry people: five with a cabin under one rotor, and one with two rotors.
namespace Content::Vehicles {
namespace {

enum class Gear { Skids, Wheels };

// Ribs run from nose to tail, and bay i lies between ribs i and i + 1. The helpers index ribs up
// to [5] and cowl points up to [2], so a row needs at least six ribs and three points.
struct CabinDesign {
    int id;
    Color paint;
    Fuselage fuselage;
    float floor;  ///< m above the ground
    float pilotZ;
    float halfWidth;  ///< of the cabin
    Outline cowl;     ///< the engine's housing from the side, (z, y)
    float cowlWidth;
    RotorPlace rotor;
    float chord;
    Vec3 boomEnd;
    Vec2 boomRoot;    ///< radii
    float tailRotor;  ///< radius
    int tailBlades;
    Gear gear;
    // Only the door guns read this, so a row for a craft without them can leave it at 0.
    float doorZ = 0;  ///< the middle of the sliding doors
};

constexpr std::string_view Metal = "mmmmmmm";

// NOLINTNEXTLINE(readability-function-size): it is a table.
const std::array<CabinDesign, 5>& Designs() {
    // Rows are found by id and not by position. Id 4 has no row because Helicopter handles it
    // separately, and the first row is also the fallback for unknown ids.
    static const std::array<CabinDesign, 5> designs{{
        {.id = 0,
         .paint{0.36f, 0.4f, 0.29f, 1},
         .fuselage{.ribs{{3.3f, 1.02f, {0.3f, 0.22f}},
                         {2.95f, 1.1f, {0.64f, 0.4f}},
                         {2.2f, 1.38f, {0.96f, 0.8f}},
                         {1.25f, 1.48f, {1.14f, 0.94f}},
                         {0.1f, 1.5f, {1.18f, 0.97f}},
                         {-1.2f, 1.5f, {1.16f, 0.96f}},
                         {-2.1f, 1.7f, {0.8f, 0.7f}},
                         {-3.0f, 1.92f, {0.44f, 0.42f}}},
                   .bays{Metal, "mgmgggg", "mmmgggm", "mmmwwmm", "mmmwwmm", Metal, Metal},
                   .lastCabinBay = 4},
         .floor = 0.78f,
         .pilotZ = 1.5f,
         .halfWidth = 1.1f,
         .cowl{{0.7f, 2.36f}, {0.45f, 2.78f}, {-1.7f, 2.82f}, {-2.7f, 2.3f}, {-2.4f, 2.0f}},
         .cowlWidth = 1.1f,
         .rotor{{0, 3.3f, -0.3f}, 6.7f, 2},
         .chord = 0.55f,
         .boomEnd{0, 2.3f, -7.4f},
         .boomRoot{0.42f, 0.4f},
         .tailRotor = 1.05f,
         .tailBlades = 2,
         .gear = Gear::Skids,
         .doorZ = -0.5f},
        {.id = 1,
         .paint{0.27f, 0.3f, 0.27f, 1},
         .fuselage{.ribs{{4.2f, 0.94f, {0.34f, 0.22f}, 0.5f},
                         {3.7f, 0.97f, {0.78f, 0.37f}, 0.5f},
                         {2.8f, 1.3f, {1.08f, 0.78f}, 0.5f},
                         {1.8f, 1.4f, {1.2f, 0.92f}, 0.55f},
                         {0.5f, 1.42f, {1.22f, 0.94f}, 0.55f},
                         {-1.2f, 1.42f, {1.22f, 0.94f}, 0.55f},
                         {-2.6f, 1.5f, {1.05f, 0.84f}, 0.5f},
                         {-3.9f, 1.7f, {0.55f, 0.58f}, 0.4f}},
                   .bays{Metal, "mgmgggg", "mmmgggm", "mmmwwmm", "mooommm", "mmmmwmm", Metal},
                   .lastCabinBay = 5},
         .floor = 0.66f,
         .pilotZ = 2.1f,
         .halfWidth = 1.16f,
         .cowl{{1.5f, 2.28f}, {1.1f, 2.74f}, {-1.8f, 2.82f}, {-3.4f, 2.2f}, {-2.9f, 1.95f}},
         .cowlWidth = 1.9f,
         .rotor{{0, 3.25f, 0.1f}, 7.2f, 4},
         .chord = 0.52f,
         .boomEnd{0, 1.9f, -8.4f},
         .boomRoot{0.53f, 0.56f},
         .tailRotor = 1.35f,
         .tailBlades = 4,
         .gear = Gear::Wheels,
         .doorZ = -0.35f},
        {.id = 2,
         .paint{0.2f, 0.22f, 0.24f, 1},
         .fuselage{.ribs{{2.1f, 1.24f, {0.36f, 0.4f}, 0.1f},
                         {1.75f, 1.28f, {0.62f, 0.66f}, 0.1f},
                         {1.1f, 1.36f, {0.78f, 0.86f}, 0.15f},
                         {0.3f, 1.42f, {0.82f, 0.92f}, 0.2f},
                         {-0.6f, 1.46f, {0.8f, 0.88f}, 0.2f},
                         {-1.3f, 1.6f, {0.56f, 0.64f}, 0.15f},
                         {-1.9f, 1.75f, {0.26f, 0.3f}, 0.1f}},
                   .bays{"mggmggg", "mggmggg", "mmooogm", "mmooomm", Metal, Metal},
                   .lastCabinBay = 3},
         .floor = 0.74f,
         .pilotZ = 0.7f,
         .halfWidth = 0.78f,
         .cowl{{0.1f, 2.2f}, {-0.1f, 2.44f}, {-0.9f, 2.44f}, {-1.5f, 2.05f}, {-1.2f, 1.9f}},
         .cowlWidth = 0.7f,
         .rotor{{0, 2.78f, -0.25f}, 4.3f, 5},
         .chord = 0.2f,
         .boomEnd{0, 1.95f, -4.9f},
         .boomRoot{0.25f, 0.27f},
         .tailRotor = 0.66f,
         .tailBlades = 2,
         .gear = Gear::Skids},
        {.id = 3,
         .paint{0.42f, 0.44f, 0.36f, 1},
         .fuselage{.ribs{{4.0f, 0.98f, {0.22f, 0.2f}},
                         {3.5f, 1.05f, {0.56f, 0.36f}},
                         {2.5f, 1.36f, {0.98f, 0.8f}},
                         {1.5f, 1.46f, {1.14f, 0.93f}},
                         {0.3f, 1.48f, {1.18f, 0.96f}},
                         {-1.1f, 1.48f, {1.16f, 0.95f}},
                         {-2.2f, 1.7f, {0.78f, 0.68f}},
                         {-3.2f, 1.92f, {0.46f, 0.42f}}},
                   .bays{Metal, "mmmmggg", "mmmgggm", "mmmwwmm", "mooommm", Metal, Metal},
                   .lastCabinBay = 4},
         .floor = 0.76f,
         .pilotZ = 1.75f,
         .halfWidth = 1.1f,
         .cowl{{0.9f, 2.34f}, {0.6f, 2.86f}, {-1.4f, 2.96f}, {-2.9f, 2.5f}, {-2.4f, 2.0f}},
         .cowlWidth = 1.5f,
         .rotor{{0, 3.42f, -0.2f}, 6.9f, 4},
         .chord = 0.5f,
         .boomEnd{0, 2.25f, -7.9f},
         .boomRoot{0.44f, 0.4f},
         .tailRotor = 1.2f,
         .tailBlades = 4,
         .gear = Gear::Skids,
         .doorZ = 0.05f},
        {.id = 5,
         .paint{0.44f, 0.46f, 0.4f, 1},
         .fuselage{.ribs{{4.7f, 1.4f, {0.52f, 0.5f}, 0.25f},
                         {4.3f, 1.46f, {0.86f, 0.82f}, 0.3f},
                         {3.4f, 1.56f, {1.14f, 1.02f}, 0.4f},
                         {2.2f, 1.62f, {1.2f, 1.07f}, 0.45f},
                         {0.8f, 1.62f, {1.2f, 1.07f}, 0.45f},
                         {-0.8f, 1.62f, {1.2f, 1.07f}, 0.45f},
                         {-2.4f, 1.66f, {1.16f, 1.02f}, 0.45f},
                         {-4.1f, 2.02f, {0.62f, 0.6f}, 0.3f}},
                   .bays{"mgmgggg", "mmmgggm", "mmmmwmm", "mmmmwmm", "mmmmwmm", "mmmmwmm", Metal},
                   .lastCabinBay = 5},
         .floor = 0.76f,
         .pilotZ = 3.0f,
         .halfWidth = 1.14f,
         .cowl{{2.7f, 2.6f}, {2.3f, 3.1f}, {-1.2f, 3.2f}, {-3.2f, 2.5f}, {-2.8f, 2.2f}},
         .cowlWidth = 1.5f,
         .rotor{{0, 3.65f, 0.4f}, 7.9f, 5},
         .chord = 0.5f,
         .boomEnd{0, 2.5f, -9.1f},
         .boomRoot{0.6f, 0.58f},
         .tailRotor = 1.5f,
         .tailBlades = 3,
         .gear = Gear::Wheels,
         .doorZ = 0.2f},
    }};
    return designs;
}

// at.y is ignored, since seats stand on the cabin floor. The exit is on the ground on the seat's
// own side, 1.15 m beyond the wall: for id 0, 1.1 + 1.15 = 2.25 m from the middle. A seat at x 0
// exits to the right.
SeatPlace Seat(const CabinDesign& design, Vec3 at, float yaw = 0) {
    const float side = at.x < 0 ? -1 : 1;
    return {.pose{{at.x, design.floor, at.z}, Euler(0, yaw, 0)}, .exit{side * (design.halfWidth + 1.15f), 0, at.z}};
}

// The tail rotor's radius also scales the fin and tailplane. The fin of id 0 rises about 1.15 *
// 1.05 = 1.21 m above the boom's end, and that of id 5 about 1.73 m. A change to the radius
// therefore reshapes the whole tail.
void AddTail(Blueprint& craft, const CabinDesign& design) {
    const Rib& root = design.fuselage.ribs.back();
    const Vec3 end = design.boomEnd;
    craft.tailRoot = {0, root.y, root.z};
    const float scale = design.tailRotor;
    craft.tail = TailBoom(craft.tailRoot, design.boomRoot, end, design.boomRoot * 0.42f);
    craft.tail.Add(Slab({{end.z + 0.75f, end.y},
                         {end.z - 0.25f, end.y + 1.15f * scale},
                         {end.z - 0.7f, end.y + 1.18f * scale},
                         {end.z - 0.25f, end.y - 0.12f}},
                        0.13f, 0.03f));
    craft.tail.Add(
        Extrude(
            {{0.1f, end.z + 1.7f}, {1.05f * scale, end.z + 1.5f}, {1.05f * scale, end.z + 1.15f}, {0.1f, end.z + 1.1f}},
            Along::Y, 0.07f)
            .Mirror()
            .Move({0, end.y + 0.02f, 0}));
    craft.tail.Add(
        Tube({{0, end.y - 0.08f, end.z + 0.3f}, {0, end.y - 0.55f, end.z - 0.2f}, {0, end.y - 0.6f, end.z - 0.5f}},
             0.03f, 4)
            .Paint(Iron));
    craft.places.tailLamps = {{-1.08f * scale, end.y + 0.02f, end.z + 1.32f},
                              {1.08f * scale, end.y + 0.02f, end.z + 1.32f},
                              {0, end.y + 1.2f * scale, end.z - 0.48f}};
    // The hub is one radius above the boom's end, so the disc's lowest point is level with that
    // end whatever the size: for id 0, 3.35 - 1.05 = 2.3. The square root makes the last value
    // grow more slowly than the radius: a radius of 1.5 gives 0.245, and 0.66 gives 0.162.
    AddTailRotor(craft,
                 {.hub{0.24f, end.y + 1.0f * scale, end.z - 0.38f},
                  .radius = design.tailRotor,
                  .blades = design.tailBlades,
                  .isUpright = true},
                 0.2f * std::sqrt(scale));
    const Vec3 middle = (craft.tailRoot + end) / 2.0f;
    craft.places.tail = SolidPlace{middle, ColliderShape::Box({0.6f, 0.7f, craft.tailRoot.z - end.z})};
}

/// Adds the landing gear. Its wheels must not fold beside open doors, because they would rise in front of the gunners.
void AddGear(Blueprint& craft, const CabinDesign& design, bool folds) {
    // The fourth rib gives the height of the belly to which the gear is fixed: for id 1, 1.4 -
    // 0.92 = 0.48 m.
    const Rib& middle = design.fuselage.ribs[3];
    const float belly = middle.y - middle.radii.y;
    if (design.gear == Gear::Skids) {
        craft.Add(Skids(design.halfWidth + 0.12f, -1.5f * design.halfWidth, design.pilotZ + 0.85f, belly));
        return;
    }
    const float front = design.pilotZ + 0.35f;
    // An empty optional means that the legs have no folded pose and stay down. The main wheels
    // stand 0.25 m outside the cabin wall, and the nose pair close to the middle.
    AddLandingWheels(craft, {design.halfWidth + 0.25f, 0, 0.2f}, {design.halfWidth - 0.05f, belly + 0.5f, -0.1f}, 0.33f,
                     folds ? std::optional(Pose{{-0.12f, -0.3f, 0}, Euler(0, 0, -90)}) : std::nullopt);
    AddLandingWheels(craft, {0.13f, 0, front}, {0.05f, belly + 0.1f, front - 0.2f}, 0.24f,
                     folds ? std::optional(Pose{{0, 0.055f, 0}, Euler(0, 0, 90)}) : std::nullopt);
}

// Outline points are (z, y), so the .x of front and back is a place along the craft. They are the
// two ends of the cowl's top edge, and the intakes, vents and pipes are measured from them so that
// they follow the shape of the row.
void AddCowl(Blueprint& craft, const CabinDesign& design) {
    craft.Add(Slab(design.cowl, design.cowlWidth, 0.12f));
    const Vec2 front = design.cowl[1];
    const Vec2 back = design.cowl[2];
    const float side = design.cowlWidth / 2;
    // Intakes beside the mast, and exhausts that turn outward.
    craft.Add(Vents({side, (front.y + design.cowl[0].y) / 2 + 0.06f, front.x - 0.3f}, {0.34f, 0.24f}, 1, {}, Along::X)
                  .Mirror());
    craft.Add(Vents({side, back.y - 0.2f, back.x + 0.7f}, {0.5f, 0.05f}, 3, {0, -0.09f, 0}, Along::X).Mirror());
    const Vec3 pipe(side * 0.62f, back.y - 0.26f, back.x - 0.15f);
    craft.Add(Cone(pipe, pipe + Vec3(0.16f, 0.08f, -0.6f), 0.17f, 0.19f, 8).Mirror().Paint(Iron));
    craft.places.exhausts = {{pipe + Vec3(0.18f, 0.1f, -0.65f), Euler(-10, 170, 0)}};
    craft.places.engine = {0, back.y, back.x + 0.5f};
}

/// Lamps, aerials and markings.
void AddTrim(Blueprint& craft, const CabinDesign& design) {
    const Rib& nose = design.fuselage.ribs.front();
    const Rib& wide = design.fuselage.ribs[4];
    craft.Add(Cylinder(0.13f, 0.1f, 8).Move({0, nose.y - nose.radii.y - 0.02f, nose.z - 0.25f}).Paint(Plain(0xC4C8C2)));
    const float probe = nose.y - nose.radii.y * 0.85f;  // below the glass
    craft.Add(Rod({0.12f, probe, nose.z - 0.05f}, {0.12f, probe, nose.z + 0.45f}, 0.012f, 4).Paint(Steel));
    // Green on the right and red on the left, as is the rule for aircraft lights. At 0.97 of the
    // rib's half-width, the boxes are sunk a little into the hull.
    craft.Add(Box({0.07f, 0.07f, 0.14f})
                  .Move({wide.radii.x * 0.97f, wide.y - 0.5f, design.pilotZ - 0.95f})
                  .Paint(Plain(0x2E8A4A)));
    craft.Add(Box({0.07f, 0.07f, 0.14f})
                  .Move({-wide.radii.x * 0.97f, wide.y - 0.5f, design.pilotZ - 0.95f})
                  .Paint(Plain(0xA32A20)));
    const Vec3 root = craft.tailRoot;
    const Vec3 end = design.boomEnd;
    const float share = 0.3f;
    // The boom's half-width at the patch, plus 12 mm so that the patch lies on top of the skin.
    // The 0.42 must match the taper in AddTail. At 30% of the way the factor is 1 - 0.58 * 0.3 =
    // 0.826, which for id 0 gives 0.42 * 0.826 + 0.012 = 0.359 m.
    const float side = design.boomRoot.x * Lerp(1, 0.42f, share) + 0.012f;
    const Vec3 patch = glm::mix(root, end, share) + Vec3(side, 0, 0);
    AddFlagPatch(craft, patch, 0.3f, {1, 0, -0.05f});
    AddFlagPatch(craft, patch * Vec3(-1, 1, 1), 0.3f, {-1, 0, -0.05f});
    const Rib& doors = design.fuselage.ribs[5];
    AddBadgePatch(craft, {doors.radii.x * 0.99f, doors.y - 0.32f, doors.z + 0.15f}, 0.34f, {1, -0.12f, 0});
}

// Puts one gun in the door on either side. The value of side is the sign of x and, times 90, the
// yaw that points outward. For id 0 the ring is 0.9 m from the middle at y 0.78 + 0.52 = 1.3, and
// the gunner 0.38 m from the middle.
void AddDoorGuns(Blueprint& craft, const CabinDesign& design) {
    for (const float side : {-1.0f, 1.0f}) {
        const Vec3 ring(side * (design.halfWidth - 0.2f), design.floor + 0.52f, design.doorZ);
        // The gun pivots where the gunner's hands are, so that it can turn without hitting him.
        const Vec3 gunner(side * (design.halfWidth - 0.72f), design.floor, design.doorZ);
        AddGun(craft, Mount::LightGun, ring,
               {.pose{gunner, Euler(0, 90 * side, 0)},
                .exit{side * (design.halfWidth + 1.15f), 0, design.doorZ},
                .isEnclosed = false},
               90 * side);
        // The post is drawn relative to the ring, so its lower end, at floor - ring.y = -0.52,
        // lands on the floor after the move.
        craft.Add(
            BoxBetween(Vec3(-0.04f, design.floor - ring.y, -0.04f), {0.04f, 0.02f, 0.04f}).Move(ring).Paint(Iron));
        craft.Add(BoxBetween({-0.17f, 0.3f, -0.19f}, {0.17f, 0.38f, 0.19f}, 0.02f).Move(gunner).Paint(Leather));
        craft.Add(BoxBetween({-0.05f, 0, -0.05f}, {0.05f, 0.3f, 0.05f}).Move(gunner).Paint(Iron));
        // AddGun has just appended this station, so back() is the gun of this pass. It has to be
        // adjusted before another station is added.
        StationPlace& gun = craft.places.stations.back();
        // The gun's camera is moved out, because the top of the door would block its view. The gun can point down to
        // the ground, but not into the cabin.
        gun.sight += Vec3(0, -0.05f, 0.45f);
        gun.lowestPitch = -50;
        gun.widestTurn = 60;
    }
}

Blueprint Cabin(const VehicleItem& vehicle, const CabinDesign& design) {
    Blueprint craft(design.paint);
    AddFuselage(craft, design.fuselage);
    // The rib behind the last cabin bay, where the cabin ends: for id 0 that is ribs[5], at z
    // -1.2. The floor and the rear row of seats are measured from it.
    const float back = design.fuselage.ribs[design.fuselage.lastCabinBay + 1].z;
    craft.Add(BoxBetween({-design.halfWidth * 0.84f, design.floor - 0.05f, back + 0.05f},
                         {design.halfWidth * 0.84f, design.floor, design.pilotZ + 0.6f})
                  .Paint(Lining));
    AddCowl(craft, design);
    AddTail(craft, design);
    // The mast starts 0.1 m below the cowl's top edge, so that its foot is hidden.
    AddMainRotor(craft, design.rotor, design.chord, Vec3(0, design.cowl[1].y - 0.1f, design.rotor.hub.z));
    // AddTail has already added the tail rotor, so the main rotor is last at this point. Turning
    // the lists by one place brings it to the front. Both must be turned alike, so that an index
    // means the same rotor in either.
    std::rotate(craft.rotors.begin(), craft.rotors.end() - 1, craft.rotors.end());
    std::rotate(craft.places.rotors.begin(), craft.places.rotors.end() - 1, craft.places.rotors.end());
    AddGear(craft, design, !vehicle.IsArmed());
    AddTrim(craft, design);

    const float abreast = design.halfWidth * 0.46f;
    SeatPlace pilot = Seat(design, {-abreast, 0, design.pilotZ});
    pilot.posture = Posture::Driving;
    AddFlightControls(craft, design.fuselage, pilot, design.halfWidth * 0.7f);
    AddDeck(craft, design.fuselage, pilot, design.halfWidth * 0.7f);
    AddSeat(craft, pilot);
    AddSeat(craft, Seat(design, {abreast, 0, design.pilotZ}));
    const int guns = vehicle.IsArmed() ? 2 : 0;
    // The count includes the crew. With 10 people, an armed craft has 10 - 2 - 2 = 6 riders and an
    // unarmed one 8. At zero or below, the loop adds nobody.
    const int riders = vehicle.passanger - 2 - guns;
    const bool isSmall = design.halfWidth < 1;
    for (int rider = 0; rider < riders; ++rider) {
        if (isSmall) {
            // Riders sit on the doors' sills, with their feet on the skids.
            const float side = rider % 2 == 0 ? -1 : 1;
            // Even riders go left and odd ones right, facing outward. The first two sit at z 0,
            // later ones 0.55 m further back.
            SeatPlace sill = Seat(design, {side * 0.62f, 0, rider < 2 ? 0 : -0.55f}, 90 * side);
            sill.isEnclosed = false;
            AddSeat(craft, sill);
        } else if (riders > 6) {
            // More than six riders sit along the walls in pairs and face inward. With id 5, rider
            // 5 is on the right in row 2, at z 3 - 1.35 - 1.24 = 0.41.
            const float side = rider % 2 == 0 ? -1 : 1;
            const int row = rider / 2;
            AddSeat(craft, Seat(design, {side * 0.72f, 0, design.pilotZ - 1.35f - 0.62f * static_cast<float>(row)},
                                -90 * side));
        } else {
            // Riders sit in two rows that face each other, or both face forward when no gunner stands between them.
            const int perRow = (riders + 1) / 2;
            // Centres a full row on x 0. perRow rounds up, so five riders split into 3 and 2: the
            // first row is at -0.6, 0 and 0.6, the second at -0.6 and 0. Inside the loop riders is
            // at least 1, so perRow can't be 0 here.
            const float x = (static_cast<float>(rider % perRow) - static_cast<float>(perRow - 1) / 2) * 0.6f;
            const bool isFirst = rider < perRow;
            if (guns > 0) {
                AddSeat(craft,
                        Seat(design, {x, 0, isFirst ? design.pilotZ - 1 : back + 0.5f}, isFirst ? 180.0f : 0.0f));
            } else {
                AddSeat(craft, Seat(design, {x, 0, design.pilotZ - (isFirst ? 1.25f : 2)}));
            }
        }
    }
    if (guns > 0) {
        AddDoorGuns(craft, design);
    }

    // The tops are taken from nose to tail and the undersides on the way back, so that the outline
    // runs once round the hull without crossing itself.
    Outline profile;
    for (const Rib& rib : design.fuselage.ribs) {
        profile.emplace_back(rib.z, rib.y + rib.radii.y);
    }
    for (auto rib = design.fuselage.ribs.rbegin(); rib != design.fuselage.ribs.rend(); ++rib) {
        profile.emplace_back(rib->z, rib->y - rib->radii.y);
    }
    craft.Block(profile, 2 * design.halfWidth);
    const float footHalf = design.halfWidth + 0.2f;
    craft.Block({-footHalf, 0, -1.2f}, {footHalf, 0.5f, design.pilotZ + 0.5f});
    return craft;
}

/// Adds the ramp, the hatch above it, and in front of them the wall that closes the cabin.
void AddTandemStern(Blueprint& craft, float floor) {
    // The ramp rises from y 0.98 to 1.55 toward the rear and narrows by 5 cm on either side. The
    // numbers here are fixed to suit the hull in Tandem, so a change to its rear ribs has to be
    // carried over by hand.
    craft.Add(Tiles({Vec3(-0.95f, 0.98f, -3.98f), {0.95f, 0.98f, -3.98f}, {0.9f, 1.55f, -6.1f}, {-0.9f, 1.55f, -6.1f}},
                    1, 1, 0.03f));
    constexpr float CabinEnd = -3.54f;
    craft.Add(Tiles({Vec3(1.05f, floor + 0.02f, CabinEnd),
                     {-1.05f, floor + 0.02f, CabinEnd},
                     {-1.05f, 2.6f, CabinEnd},
                     {1.05f, 2.6f, CabinEnd}},
                    3, 2, 0.04f)
                  .Paint(Lining));
    // This is 2 cm behind the hull's last rib, so that the hatch isn't buried in the hull. The
    // bars stand out 3 cm further.
    constexpr float Stern = -6.22f;
    craft.Add(
        ClosedDoor({Vec3(0.84f, 1.7f, Stern), {0.84f, 2.56f, Stern}, {-0.84f, 2.56f, Stern}, {-0.84f, 1.7f, Stern}}));
    craft.Add(BoxBetween({0.25f, 1.78f, Stern - 0.03f}, {0.33f, 2.44f, Stern}).Mirror());
}

/// A long box under two rotors that turn in opposite directions. The rear one counts as the tail rotor.
Blueprint Tandem(const VehicleItem& vehicle) {
    // These constants take the place of a table row. AddTail isn't called, so this function leaves
    // craft.tail, tailRoot and places.tail unset.
    constexpr float Floor = 0.74f;
    constexpr float HalfWidth = 1.4f;
    Blueprint craft({0.38f, 0.41f, 0.33f, 1});
    const Fuselage fuselage{.ribs{{6.3f, 1.3f, {0.42f, 0.4f}, 0.3f},
                                  {5.8f, 1.42f, {0.95f, 0.78f}, 0.4f},
                                  {4.7f, 1.68f, {1.3f, 1.08f}, 0.5f},
                                  {3.3f, 1.76f, {1.42f, 1.18f}, 0.6f},
                                  {1.2f, 1.76f, {1.42f, 1.18f}, 0.6f},
                                  {-1.2f, 1.76f, {1.42f, 1.18f}, 0.6f},
                                  {-3.6f, 1.8f, {1.42f, 1.16f}, 0.6f},
                                  {-6.2f, 2.3f, {1.2f, 0.76f}, 0.5f}},
                            .bays{"mmmgggg", "mgmgggg", "mmmgggm", "mmmmwmm", "mmmmwmm", "mmmmwmm", Metal},
                            .lastCabinBay = 5};
    AddFuselage(craft, fuselage);
    craft.Add(BoxBetween({-1.15f, Floor - 0.05f, -3.5f}, {1.15f, Floor, 5.0f}).Paint(Lining));
    // The pylons: a low one over the cockpit, and a tall one with the engines beside it.
    craft.Add(Slab({{5.2f, 2.6f}, {4.7f, 3.35f}, {3.3f, 3.35f}, {2.2f, 2.9f}}, 1.05f, 0.14f));
    craft.Add(Slab({{-2.6f, 2.86f}, {-4.2f, 4.1f}, {-5.9f, 4.25f}, {-6.6f, 3.6f}, {-6.5f, 2.6f}}, 0.95f, 0.14f));
    // The dark discs lie 1 to 2 cm beyond the engine's ends, so that they don't share a plane with
    // the end faces.
    craft.Add(Rod({0.98f, 3.05f, -6.3f}, {0.98f, 3.05f, -4.3f}, 0.36f, 9)
                  .Add(Facing(Polygon(Section(EllipseOutline(Vec2(0.3f), 9), Along::Z, {0.98f, 3.05f, -4.28f})),
                              Axis::Forward)
                           .Paint(Shade))
                  .Add(Facing(Polygon(Section(EllipseOutline(Vec2(0.27f), 9), Along::Z, {0.98f, 3.05f, -6.31f})),
                              -Axis::Forward)
                           .Paint(Shade))
                  .Mirror());
    // Tanks along the sides.
    craft.Add(
        Slab({{-3.9f, 0.75f}, {-3.5f, 1.25f}, {3.2f, 1.25f}, {3.6f, 0.8f}, {3.2f, 0.55f}, {-3.5f, 0.55f}}, 0.5f, 0.1f)
            .Move({HalfWidth + 0.08f, 0, 0})
            .Mirror());
    AddTandemStern(craft, Floor);
    // The wheels fold into the tanks along the sides.
    for (const float z : {3.1f, -3.0f}) {
        AddLandingWheels(craft, {HalfWidth + 0.15f, 0, z}, {HalfWidth + 0.05f, 0.75f, z}, 0.32f,
                         Pose{{}, Euler(z > 0 ? 112 : -112, 0, 0)});
    }
    // The hubs are 9.3 m apart but the radii add up to 13.2 m, so the discs overlap by 3.9 m. The
    // rear hub is 0.9 m higher to keep the blades apart.
    const RotorPlace front{{0, 3.85f, 4.1f}, 6.6f, 3};
    RotorPlace rear{{0, 4.75f, -5.2f}, 6.6f, 3};
    // The front rotor goes in first, which gives the order that Cabin reaches by turning its
    // lists. Both masts start inside their pylons: the front one at 3.2 m, below a top edge at
    // 3.35 m.
    AddMainRotor(craft, front, 0.6f, Vec3(0, 3.2f, front.hub.z));
    AddMainRotor(craft, rear, 0.6f, Vec3(0, 4, rear.hub.z));

    const auto seat = [&](float x, float z, float yaw) {
        const float side = x < 0 ? -1 : 1;
        return SeatPlace{.pose{{x, Floor, z}, Euler(0, yaw, 0)}, .exit{side * 2.6f, 0, z}};
    };
    SeatPlace pilot = seat(-0.56f, 4.15f, 0);
    pilot.posture = Posture::Driving;
    AddFlightControls(craft, fuselage, pilot, 0.85f);
    AddDeck(craft, fuselage, pilot, 0.85f);
    AddSeat(craft, pilot);
    AddSeat(craft, seat(0.56f, 4.15f, 0));
    // Riders fill both walls in pairs and face inward. Rider 5 is on the right in row 2, at z 2.2
    // - 1.9 = 0.3. Only the two pilots are subtracted, since this craft gets no door guns.
    for (int rider = 0; rider < vehicle.passanger - 2; ++rider) {
        const float side = rider % 2 == 0 ? -1 : 1;
        const int row = rider / 2;
        AddSeat(craft, seat(side * 0.95f, 2.2f - 0.95f * static_cast<float>(row), -90 * side));
    }
    AddFlagPatch(craft, {0.49f, 3.6f, -5.3f}, 0.42f, Axis::Right);
    AddFlagPatch(craft, {-0.49f, 3.6f, -5.3f}, 0.42f, -Axis::Right);
    AddBadgePatch(craft, {HalfWidth + 0.03f, 1.5f, 2.6f}, 0.4f, Axis::Right);
    // The hull's block is 2 * HalfWidth wide. The next one covers the tall rear pylon, and the
    // last the wheels and the tanks, which reach 1.48 + 0.25 = 1.73 m from the middle.
    craft.Block({{6.3f, 1.1f}, {5.4f, 2.5f}, {-2.4f, 2.95f}, {-6.3f, 2.9f}, {-6.2f, 1.7f}, {-3.6f, 0.6f}, {5.5f, 0.6f}},
                2.8f);
    craft.Block({-0.5f, 2.9f, -6.6f}, {0.5f, 4.2f, -3.8f});
    craft.Block({-1.8f, 0, -3.4f}, {1.8f, 0.6f, 3.5f});
    craft.places.tailLamps = {{-1.37f, 3.05f, -5.9f}, {1.37f, 3.05f, -5.9f}, {0, 3.7f, -6.65f}};
    craft.places.exhausts = {{{0.98f, 3.05f, -6.4f}, Euler(0, 180, 0)}};
    craft.places.engine = {0, 3.6f, -5};
    return craft;
}

}  // namespace

// Id 4 has to be caught before the search, because it has no row and would otherwise be built from
// the first one.
Blueprint Helicopter(const VehicleItem& vehicle) {
    constexpr int TandemId = 4;
    if (vehicle.id == TandemId) {
        return Tandem(vehicle);
    }
    const auto found = std::ranges::find(Designs(), vehicle.id, &CabinDesign::id);
    return Cabin(vehicle, found == Designs().end() ? Designs().front() : *found);
}

}  // namespace Content::Vehicles
