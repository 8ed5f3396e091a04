/*
 * Builds an armoured bus from a row in a table of designs. TallHull looks up the row by the
 * vehicle's id, then adds the keel with its axles, the nose, the cabin, the rear, the crew and, on
 * armed vehicles, a gun, all to one Blueprint. Simple blocks and the places of exhaust and engine
 * come last. The parts are not measured from each other but from the same few numbers: z runs
 * forward, the windscreen's foot and the hull's end set the lengths, and the constants set width
 * and lower heights. A change to one of these moves several parts at once.
 */
#include "content/models/vehicles/families.h"
#include "content/models/vehicles/instruments.h"
#include "content/models/vehicles/parts.h"
#include "rules/catalogue.h"

/// Armoured buses for a squad, high above the road on a keel that deflects the blast of mines.
namespace Content::Vehicles {
namespace {

// The nose also decides the windscreen: Blunt leans it back by 0.6 m, the others by 0.24 m. Blunt
// has no panel or vents on top of the bonnet.
enum class Nose { Long, Sloped, Blunt };

struct TallDesign {
    int id;
    Color paint;
    Nose nose;
    float scuttle;  ///< z of the windscreen's foot
    float back;     ///< z of the hull's end
    float roof;     ///< m above the ground
    // How far the rear wall's top lies in front of its foot (m). Door, ladder, spare wheel, badge
    // and mast all follow it.
    float rearRake;
    int windows;                   ///< number of windows on each side, behind the door
    float windowHeight;            ///< share of the wall
    Mount gun = Mount::RemoteGun;  ///< only on vehicles that have a gun in the catalogue
    // The cabin still ends at `back`, but the vehicle goes on behind it as an open deck. Such a
    // design gets no squad door, and carries its spare wheel on the deck.
    bool hasRearDeck = false;
};

// The first design also serves vehicles whose id is not in the table, so its place matters.
constexpr std::array<TallDesign, 7> Designs{{
    {.id = 4,
     .paint{0.43f, 0.44f, 0.34f, 1},
     .nose = Nose::Long,
     .scuttle = 1.35f,
     .back = -2.95f,
     .roof = 2.72f,
     .rearRake = 0.04f,
     .windows = 3,
     .windowHeight = 0.24f,
     .gun = Mount::ShieldedGun},
    {.id = 8,
     .paint{0.56f, 0.51f, 0.39f, 1},
     .nose = Nose::Sloped,
     .scuttle = 1.6f,
     .back = -3.2f,
     .roof = 2.78f,
     .rearRake = 0.1f,
     .windows = 4,
     .windowHeight = 0.2f},
    {.id = 9,
     .paint{0.37f, 0.41f, 0.33f, 1},
     .nose = Nose::Blunt,
     .scuttle = 2.25f,
     .back = -2.3f,
     .roof = 2.66f,
     .rearRake = 0.5f,
     .windows = 2,
     .windowHeight = 0.26f},
    {.id = 11,
     .paint{0.46f, 0.48f, 0.4f, 1},
     .nose = Nose::Blunt,
     .scuttle = 2.25f,
     .back = -2.9f,
     .roof = 2.98f,
     .rearRake = 0.04f,
     .windows = 1,
     .windowHeight = 0.2f},
    {.id = 12,
     .paint{0.5f, 0.5f, 0.42f, 1},
     .nose = Nose::Sloped,
     .scuttle = 1.6f,
     .back = -3.4f,
     .roof = 3.04f,
     .rearRake = 0.06f,
     .windows = 1,
     .windowHeight = 0.18f},
    {.id = 42,
     .paint{0.4f, 0.42f, 0.37f, 1},
     .nose = Nose::Long,
     .scuttle = 1.15f,
     .back = -2.3f,
     .roof = 2.6f,
     .rearRake = 0.22f,
     .windows = 2,
     .windowHeight = 0.3f,
     .hasRearDeck = true},
    {.id = 43,
     .paint{0.6f, 0.54f, 0.41f, 1},
     .nose = Nose::Long,
     .scuttle = 1.0f,
     .back = -2.65f,
     .roof = 2.82f,
     .rearRake = 0.3f,
     .windows = 2,
     .windowHeight = 0.36f,
     .gun = Mount::ShieldedGun},
}};

constexpr float HalfWidth = 1.2f;
// The upper side of the cabin's floor, on which the seats are placed. It is a little below the
// foot of the walls.
constexpr float Floor = 1.16f;
constexpr float Foot = 1.22f;  ///< the lower edge of the hull's sides
constexpr float Tip = 2.95f;   ///< z of the nose
constexpr float FrontAxle = 1.95f;
constexpr WheelStyle Tyre{.radius = 0.6f, .width = 0.38f, .rim = 0.52f};

// The axle is 1.05 m in front of the hull's end: at -1.25 for a back of -2.3, and at -2.15 with a
// rear deck.
float RearAxle(const TallDesign& design) {
    return (design.hasRearDeck ? -3.2f : design.back) + 1.05f;
}
// The rearmost z of the body, deck included. Use this for what hangs on the rear, and `back` for
// what belongs to the cabin.
float Tail(const TallDesign& design) {
    return design.hasRearDeck ? -3.3f : design.back;
}

void AddKeel(Blueprint& car, const TallDesign& design) {
    const float tail = Tail(design);
    for (const float axle : {FrontAxle, RearAxle(design)}) {
        // Steering goes by the sign of z: the front axle is at 1.95, and the rear axle is behind 0
        // in all designs.
        AddAxle(car, {.z = axle, .track = 0.98f, .steers = axle > 0, .wheel = Tyre});
        // A thin arch over the wheel. The outline goes over the tyre and returns about 0.03 m
        // further out. The tyre's top is at 1.2 m and the arch's underside at 1.24 m, which leaves
        // 0.04 m.
        car.Add(SidePlates({{axle - 0.74f, 0.9f},
                            {axle - 0.5f, 1.24f},
                            {axle + 0.5f, 1.24f},
                            {axle + 0.74f, 0.9f},
                            {axle + 0.77f, 0.92f},
                            {axle + 0.52f, 1.28f},
                            {axle - 0.52f, 1.28f},
                            {axle - 0.77f, 0.92f}},
                           0.74f, HalfWidth + 0.01f));
    }
    const float length = Tip - tail - 0.7f;
    // The cross-section widens from 0.14 m at the bottom to 0.74 m on each side, which gives the
    // keel its V shape.
    car.Add(Extrude(Symmetric({{0.14f, 0.5f}, {0.74f, 0.98f}, {0.74f, Foot}}), Along::Z, length)
                .Move({0, 0, (Tip + tail) / 2 - 0.1f})
                .Paint(Patterned.Shaded(0.75f)));
    // Lockers and steps between the wheels.
    const float front = FrontAxle - 0.82f;
    // The lockers begin 0.82 m from the axles, just clear of the arches, which reach 0.77 m.
    const float back = RearAxle(design) + 0.82f;
    car.Add(Tiles({Vec3(HalfWidth - 0.08f, 0.72f, back),
                   {HalfWidth - 0.08f, 0.72f, front - 0.75f},
                   {HalfWidth - 0.06f, Foot, front - 0.75f},
                   {HalfWidth - 0.06f, Foot, back}},
                  2, 1, 0.04f)
                .Mirror());
    car.Add(BoxBetween({0.7f, 0.72f, back}, {HalfWidth - 0.08f, Foot, front - 0.75f}).Mirror());
    // Two steps in the gap of 0.75 m that the lockers leave behind the front wheel.
    for (const float height : {0.58f, 0.88f}) {
        car.Add(BoxBetween({0.86f, height, front - 0.66f}, {HalfWidth + 0.02f, height + 0.05f, front - 0.1f})
                    .Mirror()
                    .Paint(Iron));
    }
}

void AddNose(Blueprint& car, const TallDesign& design) {
    const float scuttle = design.scuttle;
    const float top = design.nose == Nose::Sloped ? 1.94f : (design.nose == Nose::Long ? 1.9f : 1.8f);
    const float edge = design.nose == Nose::Sloped ? 1.5f : 1.74f;
    const float lip = design.nose == Nose::Blunt ? Tip - 0.12f : Tip - 0.08f;
    // The outline, as (z, y), starts 0.05 m behind the windscreen's foot, so that nose and cabin
    // overlap without a gap.
    car.Add(Slab({{scuttle - 0.05f, Foot - 0.2f},
                  {scuttle - 0.05f, top},
                  {scuttle + 0.02f, top},
                  {lip - 0.12f, edge},
                  {lip, edge - 0.1f},
                  {Tip, 1.1f},
                  {Tip - 0.12f, 0.86f},
                  {FrontAxle + 0.72f, 0.86f},
                  {FrontAxle + 0.5f, Foot}},
                 2 * HalfWidth - 0.16f, 0.04f));
    if (design.nose != Nose::Blunt) {
        // The bonnet's slope from its height at the windscreen and at the front edge. Design 4
        // falls 0.16 m over 1.4 m, about 6.5 degrees; design 8 falls 0.44 m over 1.15 m, about 21
        // degrees.
        const float slope = Degrees(std::atan2(top - edge, lip - 0.12f - scuttle));
        const Vec3 middle(0, (top + edge) / 2, (scuttle + lip - 0.12f) / 2);
        car.Add(
            Box({1.3f, 0.07f, (lip - scuttle) * 0.7f}, 0.03f).Rotate({slope, 0, 0}).Move(middle + Vec3(0, 0.02f, 0)));
        // Built around the origin, then mirrored, tilted and moved, in this order. Moving first
        // would swing the vents around the vehicle's origin.
        car.Add(Vents({0.45f, 0.058f, -0.1f}, {0.3f, 0.04f}, 4, {0, 0, 0.08f}, Along::Y)
                    .Mirror()
                    .Rotate({slope, 0, 0})
                    .Move(middle));
    }
    const float face = Tip + 0.005f;
    // The slats step back by 0.012 m for each 0.082 m upward. That is the slope of the long nose's
    // face, which recedes 0.08 m over 0.54 m.
    car.Add(Vents({0, 1.16f, face - 0.02f}, {1.1f, 0.05f}, 5, {0, 0.082f, -0.012f}, Along::Z));
    car.Add(BoxBetween({0.7f, 1.06f, Tip - 0.2f}, {1.08f, 1.38f, Tip + 0.02f}, 0.03f).Mirror());
    AddLamps(car, Lamp::Head, {0.89f, 1.26f, Tip + 0.02f}, {0.24f, 0.14f});
    AddLamps(car, Lamp::Signal, {0.89f, 1.13f, Tip + 0.02f}, {0.24f, 0.05f});
    car.Add(Slab({{Tip - 0.14f, 0.6f}, {Tip + 0.14f, 0.64f}, {Tip + 0.18f, 0.94f}, {Tip - 0.1f, 0.98f}}, 2 * HalfWidth,
                 0.03f)
                .Paint(Iron));
    car.Add(TowHook().Move({0.5f, 0.78f, Tip + 0.15f}).Mirror());
}

void AddUpperHull(Blueprint& car, const TallDesign& design, bool hasSideWheel) {
    const float height = design.roof - Foot;
    // Windows are given as shares of the wall. In design 4 the wall is 1.5 m high, so the sill is
    // at 0.76 / 1.5 = 0.51, and a window of 0.24 ends at 0.75.
    const float sill = (1.98f - Foot) / height;  // lower edge of the windows, as a share of the wall
    const float length = design.scuttle - design.back;
    // The same two values appear again in AddRear and AddCrew, where the roof bar and the
    // dashboard depend on them. Change them together.
    const float rake = design.nose == Nose::Blunt ? 0.6f : 0.24f;
    // Turns a z into a share of the cabin's length: 0 at the back, 1 at the windscreen's foot.
    const auto along = [&](float z) { return (z - design.back) / length; };

    std::vector<Rect> sides;
    // The rear edge of the front door's window. The other windows fill the space behind it.
    const float door = design.scuttle - rake - 0.95f;
    // A wheel hangs on the side behind the last window.
    const float first = design.back + design.rearRake * 0.5f + (hasSideWheel ? 1.35f : 0.4f);
    // In design 4 with a spare wheel, the space from -1.58 to -0.09 is shared by three windows,
    // 0.5 m each. The step has to stay above 0.16 m, the gap between windows.
    const float step = (door - 0.25f - first) / static_cast<float>(design.windows);
    for (int window = 0; window < design.windows; ++window) {
        const float z = first + step * static_cast<float>(window);
        // The limit of 0.85 m matters for designs with one window, whose step can be almost 2 m.
        sides.push_back({{along(z), sill}, {along(z + std::min(step - 0.16f, 0.85f)), sill + design.windowHeight}});
    }
    // The door's window is at least 0.26 of the wall high, even where the others are lower, as in
    // design 12 with 0.18.
    sides.push_back({{along(door), sill}, {along(door + 0.72f), sill + std::max(design.windowHeight, 0.26f)}});
    AddCabin(car, {.halfWidth = HalfWidth,
                   .lean = 0.12f,
                   .belt = Foot,
                   .roof = design.roof,
                   .back = design.back,
                   .front = design.scuttle,
                   .backRake = design.rearRake,
                   .frontRake = rake,
                   .sides = sides,
                   .windscreen{{{0.08f, sill - 0.02f}, {0.48f, 0.9f}}, {{0.52f, sill - 0.02f}, {0.92f, 0.9f}}},
                   .rear{{{0.36f, sill}, {0.64f, sill + 0.2f}}},
                   .thickness = 0.09f});
    car.Add(
        BoxBetween({0.1f - HalfWidth, Floor - 0.05f, design.back + 0.02f}, {HalfWidth - 0.1f, Floor, design.scuttle})
            .Paint(Lining));
    const float wall = HalfWidth - 0.02f;
    // The panels lean inward by 0.055 m between their lower and upper edges to follow the wall.
    // They end at 1.92 m, below the sill at 1.98 m.
    car.Add(Tiles({Vec3(wall + 0.02f, Foot + 0.06f, door - 0.06f),
                   {wall + 0.02f, Foot + 0.06f, door + 0.8f},
                   {wall - 0.035f, 1.92f, door + 0.8f},
                   {wall - 0.035f, 1.92f, door - 0.06f}},
                  1, 1, 0.035f)
                .Mirror());
    const float plates = design.back + design.rearRake * 0.3f + 0.1f;
    car.Add(Tiles({Vec3(wall + 0.02f, Foot + 0.06f, plates),
                   {wall + 0.02f, Foot + 0.06f, door - 0.12f},
                   {wall - 0.035f, 1.92f, door - 0.12f},
                   {wall - 0.035f, 1.92f, plates}},
                  3, 1, 0.025f)
                .Mirror());
    car.Add(BoxBetween({wall, 1.66f, door + 0.02f}, {wall + 0.05f, 1.7f, door + 0.18f}).Mirror().Paint(Iron));
    // The z of the windscreen's edge at a height of 2.05 m, where the mirror's arm begins. In
    // design 4 it is 1.35 - 0.24 * 0.83 / 1.5 = 1.22.
    const float post = design.scuttle - rake * (2.05f - Foot) / height;
    car.Add(Mirrors({HalfWidth - 0.08f, 2.05f, post - 0.05f}, {HalfWidth + 0.22f, 2.2f, post + 0.08f}, {0.2f, 0.36f}));
    AddFlagPatch(car, {wall + 0.03f, 1.5f, door + 0.42f}, 0.24f, {1, 0.08f, 0});
    AddFlagPatch(car, {-wall - 0.03f, 1.5f, door + 0.42f}, 0.24f, {-1, 0.08f, 0});
}

/// Adds the squad's door, with steps below it. Beside the door is a ladder to the roof or the sign of an ambulance.
void AddSquadDoor(Blueprint& car, const TallDesign& design, bool isAmbulance) {
    const float tail = Tail(design);
    // Puts a point on the sloping rear wall at height y. A positive `inward` moves it into the
    // cabin, a negative one behind the vehicle. In design 9, a height of 1.94 m is halfway up, so
    // z is -2.3 + 0.5 * 0.5 = -2.05.
    const auto onWall = [&](float x, float y, float inward = 0) {
        return Vec3(x, y, tail + design.rearRake * (y - Foot) / (design.roof - Foot)) + Axis::Forward * inward;
    };
    car.Add(
        Tiles({onWall(-0.52f, Foot + 0.05f), onWall(0.52f, Foot + 0.05f), onWall(0.5f, 1.94f), onWall(-0.5f, 1.94f)}, 1,
              1, 0.045f));
    const float lintel = design.roof - 0.16f;
    car.Add(ClosedDoor(
        {onWall(-0.58f, Foot + 0.03f), onWall(0.58f, Foot + 0.03f), onWall(0.55f, lintel), onWall(-0.55f, lintel)}));
    // The door from inside, over a sill.
    constexpr float Inside = 0.1f;
    // The corners run the other way round than those of the outer door, so these faces look into
    // the cabin.
    car.Add(Tiles({onWall(0.52f, Foot + 0.08f, Inside), onWall(-0.52f, Foot + 0.08f, Inside),
                   onWall(-0.5f, 1.92f, Inside), onWall(0.5f, 1.92f, Inside)},
                  1, 2, 0.03f)
                .Add(BoxBetween({-1.1f, Floor - 0.05f, tail + 0.02f}, {1.1f, Foot + 0.04f, tail + 0.12f}))
                .Paint(Lining));
    if (isAmbulance) {
        car.Add(MedicSign(onWall(0.84f, 2.05f, -0.02f), 0.42f, {0, design.rearRake * 0.6f, -1}));
    } else {
        constexpr float OffWall = -0.09f;
        const auto rail = [&](float x) {
            return Beam(onWall(x, Foot + 0.1f, OffWall), onWall(x, design.roof + 0.1f, OffWall), Vec2(0.035f));
        };
        Shape ladder = rail(0.7f).Add(rail(1.0f));
        // Rungs start at 1.52 m and follow every 0.32 m below the roof. A roof at 2.66 m gets
        // four.
        for (float height = Foot + 0.3f; height < design.roof; height += 0.32f) {
            ladder.Add(Beam(onWall(0.7f, height, OffWall), onWall(1.0f, height, OffWall), Vec2(0.03f)));
        }
        car.Add(ladder.Paint(Iron));
    }
    car.Add(BoxBetween({-0.4f, 0.62f, tail - 0.3f}, {0.4f, 0.67f, tail})
                .Add(BoxBetween({-0.4f, 0.92f, tail - 0.18f}, {0.4f, 0.97f, tail}))
                .Paint(Iron));
}

void AddRear(Blueprint& car, const TallDesign& design, bool isAmbulance) {
    const float tail = Tail(design);
    const auto spareWheel = [] { return SpareWheel({.radius = 0.56f, .width = 0.3f, .rim = 0.52f}); };
    if (design.hasRearDeck) {
        car.Add(BoxBetween({-HalfWidth, Foot, tail}, {HalfWidth, 1.62f, design.back + 0.04f}, 0.03f));
        car.Add(BoxBetween({0.5f, 0.95f, tail + 0.02f}, {0.64f, Foot, tail + 0.8f}).Mirror().Paint(Iron));
        car.Add(JerryCan().Move({0.85f, 1.62f, tail + 0.25f}).Repeat(2, {0, 0, 0.37f}).Paint(Plain(0x5A5B42)));
        // The turn about x lays the wheel flat on the deck, whose top is at 1.62 m.
        car.Add(spareWheel().Rotate({90, 0, 0}).Move({-0.5f, 1.8f, tail + 0.55f}));
    } else {
        AddSquadDoor(car, design, isAmbulance);
        if (!isAmbulance) {
            // The turn of -90 degrees undoes the one in SpareWheel, so the outer face looks to the
            // right again. The conditions for this wheel must match `hasSideWheel` in TallHull, or
            // it would cover a window.
            car.Add(spareWheel()
                        .Rotate({0, -90, 0})
                        .Move({HalfWidth + 0.06f, 1.72f, design.back + design.rearRake * 0.4f + 0.7f}));
        }
    }
    car.Add(BoxBetween({-1.12f, 0.92f, tail - 0.02f}, {1.12f, 1.1f, tail + 0.08f}).Paint(Iron));
    AddLamps(car, Lamp::Brake, {0.98f, 1.01f, tail - 0.02f}, {0.14f, 0.1f}, -1);
    AddLamps(car, Lamp::Signal, {0.8f, 1.01f, tail - 0.02f}, {0.14f, 0.1f}, -1);
    AddBadgePatch(car, {-0.82f, 1.5f, tail + design.rearRake * 0.2f}, 0.28f, {0, design.rearRake * 0.6f, -1});
    AddMast(car, {-0.9f, design.roof + 0.06f, design.back + design.rearRake + 0.2f}, 1);
    if (isAmbulance) {
        const float middle = (Foot + design.roof) / 2 + 0.25f;
        car.Add(MedicSign({HalfWidth - 0.055f, middle, -1.35f}, 0.6f, {1, 0.08f, 0}).Mirror());
        car.Add(MedicSign({0, design.roof + 0.1f, -1.2f}, 0.9f, Axis::Up));
        // The z of the windscreen's upper edge. The bar on the roof starts 0.18 m behind it.
        const float front = design.scuttle - (design.nose == Nose::Blunt ? 0.6f : 0.24f);
        car.Add(
            BoxBetween({-0.6f, design.roof + 0.06f, front - 0.34f}, {0.6f, design.roof + 0.2f, front - 0.18f}, 0.02f)
                .Paint(Plain(0x2F5FA8)));
    }
}

// Places everyone but the gunner. `seats` counts the driver and the person beside him, who are
// added in any case; the loop handles the rest.
void AddCrew(Blueprint& car, const TallDesign& design, int seats, int stretchers) {
    const float front = design.scuttle - (design.nose == Nose::Blunt ? 1.12f : 0.92f);
    const float beside = HalfWidth + 0.75f;
    const float behind = Tail(design) - 0.85f;
    const SeatPlace driver{.posture = Posture::Driving, .pose{{-0.55f, Floor, front}}, .exit{-beside, 0, front}};
    AddSteeringWheel(car, driver, 0.21f);
    AddSeat(car, driver);
    AddSeat(car, {.pose{{0.55f, Floor, front}}, .exit{beside, 0, front}});
    const float bench = front - 0.95f;
    for (int seat = 2; seat < seats; ++seat) {
        // The squad sits face to face or, in an ambulance, along one side.
        const float side = stretchers > 0 || seat % 2 == 0 ? -1 : 1;
        // Two facing seats share a row, so seats 2 and 3 are at the bench's start, and 4 and 5 are
        // 0.62 m behind. With stretchers on board, each seat has a row of its own on the left.
        const float z = bench - 0.62f * static_cast<float>(stretchers > 0 ? seat - 2 : (seat - 2) / 2);
        const float row = static_cast<float>(seat - 2);
        // The turn makes each person face the middle. Seats 2 to 4 get out behind the vehicle,
        // side by side at x = -0.7, 0 and 0.7, and later ones beside their own seat, so the exits
        // do not coincide.
        AddSeat(car, {.pose{{side * 0.74f, Floor, z}, Euler(0, -90 * side, 0)},
                      .exit{seat < 5 ? 0.7f * (row - 1) : side * beside, 0, seat < 5 ? behind : z}});
    }
    for (int stretcher = 0; stretcher < stretchers; ++stretcher) {
        // Stretchers hang on the right, one above the other at 0.7 m. Their exits are 1.3 m apart
        // along the vehicle instead, since those are all on the ground.
        AddStretcher(car, {.posture = Posture::Lying,
                           .pose{{0.7f, Floor + 0.45f + 0.7f * static_cast<float>(stretcher), bench - 0.75f}},
                           .exit{beside, 0, bench - 1.3f * static_cast<float>(stretcher)}});
    }
    // The dashboard follows the windscreen's slope.
    const float rake = design.nose == Nose::Blunt ? 0.6f : 0.24f;
    constexpr float GlassFoot = 1.95f;  // m above the ground
    AddDashboard(car, driver, Dashboard::Armoured, 1.06f,
                 {design.scuttle - rake * (GlassFoot - Foot) / (design.roof - Foot), GlassFoot});
}

}  // namespace

Blueprint TallHull(const VehicleItem& vehicle) {
    const auto found = std::ranges::find(Designs, vehicle.id, &TallDesign::id);
    const TallDesign& design = found == Designs.end() ? Designs.front() : *found;
    Blueprint car(design.paint);
    AddKeel(car, design);
    AddNose(car, design);
    // Ambulances have signs on their sides instead of the spare wheel, and designs with a deck
    // carry it there.
    AddUpperHull(car, design, !vehicle.ambulance && !design.hasRearDeck);
    AddRear(car, design, vehicle.ambulance);
    // The gunner is taken off the count because AddGun receives his seat below. Ten places on an
    // armed vehicle leave nine for AddCrew.
    AddCrew(car, design, vehicle.passanger - static_cast<int>(vehicle.IsArmed()), vehicle.stretcher);
    if (vehicle.IsArmed()) {
        // Behind an open shield the gunner stands 0.95 m below the ring, with his upper body
        // outside. For the other mount he sits on the cabin's floor and counts as enclosed.
        const bool isOpen = design.gun == Mount::ShieldedGun;
        const Vec3 ring(0, design.roof + 0.09f, design.scuttle - 2.1f);
        AddGun(car, design.gun, ring,
               {.posture = isOpen ? Posture::Standing : Posture::Sitting,
                .pose{{0, isOpen ? ring.y - 0.95f : Floor, ring.z - (isOpen ? 0.2f : 0)}},
                .exit{HalfWidth + 0.75f, 0, ring.z},
                .isEnclosed = !isOpen});
    }

    const float tail = Tail(design);
    car.Block({{design.scuttle, 0.8f}, {design.scuttle, 1.9f}, {Tip - 0.1f, 1.7f}, {Tip + 0.16f, 0.9f}, {Tip, 0.62f}},
              2 * HalfWidth);
    // The keel's block is 1.6 m wide, narrower than the hull, because the wheels stand on both
    // sides of it. Their inner faces are at about 0.79 m from the middle.
    car.Block({{tail, 0.9f}, {tail, Foot}, {design.scuttle, Foot}, {design.scuttle, 0.6f}, {tail + 0.6f, 0.6f}}, 1.6f);
    car.Block({{design.back, Foot},
               {design.back + design.rearRake, design.roof + 0.1f},
               {design.scuttle - 0.24f, design.roof + 0.1f},
               {design.scuttle, Foot}},
              2 * HalfWidth - 0.08f);
    if (design.hasRearDeck) {
        // The cabin's block ends at `back`, so the deck needs one of its own.
        car.Block({-HalfWidth, Foot, tail}, {HalfWidth, 1.62f, design.back});
    }
    // The exhaust is on the right in front of the rear wheel. The turn of 100 degrees points it
    // outward and slightly backward.
    car.places.exhausts = {{{HalfWidth - 0.3f, 0.62f, RearAxle(design) + 0.85f}, Euler(0, 100, 0)}};
    car.places.engine = {0, 1.8f, 2.3f};
    return car;
}

}  // namespace Content::Vehicles
