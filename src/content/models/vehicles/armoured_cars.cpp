/*
 * Turns one row of measurements into the mesh, seats, wheels and collision solids of a light
 * armoured car. ArmouredCar picks the row by the vehicle's id and passes one Blueprint through
 * helpers for the sides, nose, rear, cab, crew, roof and solids. The helpers share nothing but
 * that Blueprint and the constant row. They meet at common measurements such as belt, scuttle and
 * cabBack, so changing one of these moves the visible shape, the crew and the solids together. In
 * this space x points right, y up and z forward, with the ground at y = 0.
 */
#include "content/models/vehicles/families.h"
#include "content/models/vehicles/instruments.h"
#include "content/models/vehicles/parts.h"
#include "rules/catalogue.h"

/// Light armoured cars: two axles, a bonnet, thick little windows, and behind the cab a boot, a bed or nothing.
namespace Content::Vehicles {
namespace {

// Decides what AddRear builds behind the cab, and how AddCab divides the sides into windows and
// doors. A Cabin gets no separate part at the rear, because its cab runs almost to the tail.
enum class Rear { Boot, Bed, Cabin };

// The outlines need tail < cabBack < scuttle < nose, which the rows of the table keep. Whatever
// lies behind the vehicle's origin has a negative z.
struct CarDesign {
    int id;
    Color paint;
    float halfWidth;
    float nose;     ///< z
    float bonnet;   ///< height above the ground at the nose (m)
    float scuttle;  ///< z of the windscreen's foot
    float belt;     ///< m above the ground
    float roof;
    // Metres by which the windscreen's top lies behind its foot, not an angle. A scuttle of 0.98
    // with a rake of 0.34 puts the top at z = 0.64.
    float windscreenRake;
    float cabBack;
    // Metres by which the top of the cab's back wall lies in front of its foot. With cabBack -1.2
    // and a rake of 0.3 the top is at z = -0.9.
    float rearRake;
    float tail;
    Rear rear;
    float deck;  ///< height above the ground of the boot, or of the bed's sides (m)
    // Must stay above 0, and rearAxle below it, because AddSides lets an axle steer if its z is
    // positive.
    float frontAxle;
    float rearAxle;
    float wheelRadius;
    Mount gun = Mount::RemoteGun;  ///< only on vehicles that have a gun in the catalogue
};

// The rows may stand in any order, except that the first also serves vehicles whose id is not
// listed.
constexpr std::array<CarDesign, 6> Designs{{
    {.id = 2,
     .paint{0.47f, 0.46f, 0.36f, 1},
     .halfWidth = 1.04f,
     .nose = 2.5f,
     .bonnet = 1.12f,
     .scuttle = 0.98f,
     .belt = 1.42f,
     .roof = 2.1f,
     .windscreenRake = 0.34f,
     .cabBack = -1.2f,
     .rearRake = 0.3f,
     .tail = -2.3f,
     .rear = Rear::Boot,
     .deck = 1.36f,
     .frontAxle = 1.72f,
     .rearAxle = -1.45f,
     .wheelRadius = 0.47f},
    {.id = 5,
     .paint{0.38f, 0.41f, 0.32f, 1},
     .halfWidth = 1.1f,
     .nose = 2.35f,
     .bonnet = 1.24f,
     .scuttle = 1.25f,
     .belt = 1.5f,
     .roof = 2.24f,
     .windscreenRake = 0.24f,
     .cabBack = -2.45f,
     .rearRake = 0.1f,
     .tail = -2.5f,
     .rear = Rear::Cabin,
     .deck = 1.5f,
     .frontAxle = 1.62f,
     .rearAxle = -1.6f,
     .wheelRadius = 0.5f},
    {.id = 15,
     .paint{0.55f, 0.5f, 0.39f, 1},
     .halfWidth = 1.08f,
     .nose = 2.55f,
     .bonnet = 0.98f,
     .scuttle = 0.95f,
     .belt = 1.36f,
     .roof = 2.0f,
     .windscreenRake = 0.6f,
     .cabBack = -1.35f,
     .rearRake = 0.55f,
     .tail = -2.3f,
     .rear = Rear::Boot,
     .deck = 1.42f,
     .frontAxle = 1.75f,
     .rearAxle = -1.5f,
     .wheelRadius = 0.5f},
    {.id = 16,
     .paint{0.58f, 0.53f, 0.42f, 1},
     .halfWidth = 1.2f,
     .nose = 2.9f,
     .bonnet = 1.5f,
     .scuttle = 1.35f,
     .belt = 1.68f,
     .roof = 2.4f,
     .windscreenRake = 0.16f,
     .cabBack = -0.75f,
     .rearRake = 0.05f,
     .tail = -3.0f,
     .rear = Rear::Bed,
     .deck = 1.5f,
     .frontAxle = 2.0f,
     .rearAxle = -1.9f,
     .wheelRadius = 0.6f,
     .gun = Mount::ShieldedGun},
    {.id = 27,
     .paint{0.4f, 0.43f, 0.35f, 1},
     .halfWidth = 1.06f,
     .nose = 2.35f,
     .bonnet = 1.16f,
     .scuttle = 1.3f,
     .belt = 1.4f,
     .roof = 2.08f,
     .windscreenRake = 0.55f,
     .cabBack = -1.9f,
     .rearRake = 0.4f,
     .tail = -2.4f,
     .rear = Rear::Boot,
     .deck = 1.2f,
     .frontAxle = 1.6f,
     .rearAxle = -1.5f,
     .wheelRadius = 0.49f},
    {.id = 41,
     .paint{0.6f, 0.54f, 0.4f, 1},
     .halfWidth = 1.12f,
     .nose = 2.5f,
     .bonnet = 1.3f,
     .scuttle = 1.42f,
     .belt = 1.5f,
     .roof = 2.2f,
     .windscreenRake = 0.2f,
     .cabBack = -0.72f,
     .rearRake = 0.12f,
     .tail = -2.75f,
     .rear = Rear::Bed,
     .deck = 1.34f,
     .frontAxle = 1.72f,
     .rearAxle = -1.85f,
     .wheelRadius = 0.54f},
}};

// Height of the lower edge of the side plates between the wheels.
constexpr float Sill = 0.6f;
// Top of the cab's floor plate, on which the feet of the rear seats rest. It equals Sill now, but
// the two are used separately.
constexpr float Floor = 0.6f;

void AddSides(Blueprint& car, const CarDesign& design) {
    const float wide = design.halfWidth;
    // The arch is 24% larger than the wheel. A radius of 0.47 gives an arch of about 0.58, so 11
    // cm stay free around the tyre.
    const float arch = design.wheelRadius * 1.24f;
    // Height of the side behind the cab. A long cabin keeps the belt's height to the tail; the
    // others step to the deck.
    const float back = design.rear == Rear::Cabin ? design.belt : design.deck;
    Outline side = Underside(design.tail + 0.03f, design.nose - 0.12f, Sill,
                             {{design.rearAxle, design.wheelRadius}, {design.frontAxle, design.wheelRadius}}, arch);
    // Underside supplies the lower edge with its two arches. These points close the outline over
    // the top, from the nose along the bonnet and the belt to the tail, so their order must not
    // change.
    std::ranges::copy(std::array{Vec2(design.nose, Sill + 0.2f), Vec2(design.nose - 0.06f, design.bonnet - 0.06f),
                                 Vec2(design.scuttle, design.belt), Vec2(design.cabBack, design.belt),
                                 Vec2(design.cabBack - 0.04f, back), Vec2(design.tail, back)},
                      std::back_inserter(side));
    car.Add(SidePlates(side, wide - 0.1f, wide, 0.025f));
    for (const float axle : {design.frontAxle, design.rearAxle}) {
        // The lining starts 3 cm below the sill and ends 5 cm inside the side's outer face, so
        // that it overlaps the plate around the arch.
        car.Add(ArchLining({axle, design.wheelRadius}, arch, Sill - 0.03f, wide - 0.44f, wide - 0.05f));
        AddAxle(car, {.z = axle,
                      .track = wide - 0.2f,
                      .steers = axle > 0,
                      .wheel{.radius = design.wheelRadius, .width = 0.32f, .rim = 0.52f}});
    }
    car.Add(BoxBetween({0.1f - wide, 0.52f, design.tail + 0.06f}, {wide - 0.1f, Floor, design.scuttle}).Paint(Lining));
}

/// A bonnet with a bulge, and a blunt nose behind a bar.
void AddNose(Blueprint& car, const CarDesign& design) {
    const float wide = design.halfWidth;
    // The side plates reach 0.1 inwards on both sides, which leaves a gap of 2 * wide - 0.2. The
    // slab is 1 cm wider than that, so its edges sink 5 mm into the plates and no slit shows.
    car.Add(Slab({{design.scuttle - 0.02f, Sill},
                  {design.scuttle - 0.02f, design.belt + 0.01f},
                  {design.nose - 0.14f, design.bonnet},
                  {design.nose - 0.01f, design.bonnet - 0.12f},
                  {design.nose, Sill + 0.14f},
                  {design.nose - 0.12f, Sill}},
                 2 * wide - 0.19f, 0.02f));
    // Angle at which the bonnet falls towards the nose. For a belt of 1.42, a bonnet of 1.12, a
    // nose of 2.5 and a scuttle of 0.98 it is atan(0.30 / 1.38), about 12 degrees. A positive turn
    // about x lowers the front.
    const float slope = Degrees(std::atan2(design.belt - design.bonnet, design.nose - 0.14f - design.scuttle));
    // Middle of the bonnet's sloping top line. The bulge and the vents are built flat about the
    // origin, so they must be rotated first and then moved here.
    const Vec3 middle(0, (design.belt + design.bonnet) / 2, (design.scuttle + design.nose - 0.14f) / 2);
    const float length = design.nose - design.scuttle;
    car.Add(Box({wide, 0.06f, length * 0.66f}, 0.025f).Rotate({slope, 0, 0}).Move(middle + Vec3(0, 0.025f, 0)));
    car.Add(
        Vents({0, 0.062f, 0}, {wide * 0.62f, 0.035f}, 4, {0, 0, 0.08f}, Along::Y).Rotate({slope, 0, 0}).Move(middle));
    // Middle height of the blunt front, between its lower edge at Sill + 0.14 and the bonnet. With
    // a bonnet of 1.12 it is 0.93. The grille and lamps are placed from it, so they follow a
    // higher or lower nose.
    const float face = (Sill + 0.14f + design.bonnet) / 2;
    car.Add(Vents({0, face - 0.06f, design.nose}, {wide * 0.86f, 0.04f}, 4, {0, 0.07f, 0}, Along::Z));
    AddLamps(car, Lamp::Head, {wide - 0.26f, face + 0.03f, design.nose}, {0.2f, 0.14f});
    AddLamps(car, Lamp::Signal, {wide - 0.26f, face - 0.1f, design.nose}, {0.2f, 0.05f});
    car.Add(Slab({{design.nose - 0.1f, 0.5f},
                  {design.nose + 0.08f, 0.52f},
                  {design.nose + 0.14f, 0.74f},
                  {design.nose - 0.04f, 0.78f}},
                 2 * wide - 0.04f, 0.03f)
                .Paint(Iron));
    car.Add(TowHook().Move({0.45f, 0.63f, design.nose + 0.11f}).Mirror());
    // The bar rises from the bumper, crosses just below the bonnet's edge and comes down on the
    // other side. It stays 8 to 10 cm in front of the nose, clear of the grille and lamps.
    car.Add(Tube({{wide - 0.45f, 0.7f, design.nose + 0.1f},
                  {wide - 0.5f, design.bonnet - 0.02f, design.nose + 0.08f},
                  {0.5f - wide, design.bonnet - 0.02f, design.nose + 0.08f},
                  {0.45f - wide, 0.7f, design.nose + 0.1f}},
                 0.028f, 4)
                .Paint(Iron));
}

void AddRear(Blueprint& car, const CarDesign& design) {
    const float wide = design.halfWidth;
    // The wall that closes the cab below its rear window. It is needed for every kind of rear,
    // since the boot and the bed both start at it.
    car.Add(
        BoxBetween({0.1f - wide, Floor, design.cabBack}, {wide - 0.1f, design.belt + 0.02f, design.cabBack + 0.08f}));
    if (design.rear == Rear::Boot) {
        car.Add(Slab({{design.tail, Sill + 0.1f},
                      {design.tail, design.deck - 0.04f},
                      {design.tail + 0.08f, design.deck},
                      {design.cabBack + 0.01f, design.deck + 0.02f},
                      {design.cabBack + 0.01f, Sill},
                      {design.tail + 0.2f, Sill}},
                     2 * wide - 0.19f, 0.02f));
    } else if (design.rear == Rear::Bed) {
        // The bed's floor lies 0.36 below the top of its sides. A deck of 1.5 gives a floor at
        // 1.14, and the cargo below is placed from that height.
        const float bed = design.deck - 0.36f;
        car.Add(BoxBetween({0.1f - wide, bed - 0.08f, design.tail}, {wide - 0.1f, bed, design.cabBack})
                    .Add(BoxBetween({0.1f - wide, Sill + 0.1f, design.tail},
                                    {wide - 0.1f, design.deck - 0.03f, design.tail + 0.07f})));
        car.Add(
            Box({0.62f, 0.4f, 0.5f}, 0.03f).Move({-0.4f, bed + 0.2f, design.cabBack - 0.42f}).Paint(Plain(0x4E5440)));
        car.Add(Roll({0.1f, bed + 0.17f, design.tail + 0.5f}, {0.1f, bed + 0.17f, design.cabBack - 0.25f}, 0.17f));
        car.Add(
            JerryCan().Move({wide - 0.3f, bed, design.tail + 0.4f}).Repeat(2, {0, 0, 0.37f}).Paint(Plain(0x5A5B42)));
    }
    // The second height keeps the tyre's lower edge at 0.52 or above when the deck is low. A deck
    // of 1.2 with a radius of 0.49 would give a centre at 0.86, so 1.01 is used instead.
    car.Add(SpareWheel({.radius = design.wheelRadius, .width = 0.26f, .rim = 0.52f})
                .Move({0.2f, std::max(design.deck - 0.34f, design.wheelRadius + 0.52f), design.tail - 0.15f}));
    AddLamps(car, Lamp::Brake, {wide - 0.13f, 0.98f, design.tail}, {0.1f, 0.14f}, -1);
    AddLamps(car, Lamp::Signal, {wide - 0.13f, 0.83f, design.tail}, {0.1f, 0.09f}, -1);
    car.Add(BoxBetween({0.04f - wide, 0.48f, design.tail - 0.08f}, {wide - 0.04f, 0.64f, design.tail + 0.02f}, 0.02f)
                .Paint(Iron));
}

void AddCab(Blueprint& car, const CarDesign& design) {
    const float length = design.scuttle - design.cabBack;
    std::vector<Rect> sides;
    // Where the rear side window begins, as a fraction of the cab's length from the back. The more
    // the back wall leans, the further forward it starts: a rake of 0.3 on a length of 2.18 gives
    // about 0.13, and 0.55 on 2.3 gives 0.19.
    const float start = design.rearRake / length * 0.6f + 0.05f;
    if (design.rear == Rear::Cabin) {
        sides = {{{0.06f, 0.2f}, {0.3f, 0.8f}}, {{0.39f, 0.14f}, {0.6f, 0.84f}}, {{0.68f, 0.14f}, {0.92f, 0.84f}}};
    } else {
        sides = {{{start, 0.14f}, {0.44f, 0.82f}}, {{0.54f, 0.12f}, {0.9f, 0.82f}}};
    }
    AddCabin(car, {.halfWidth = design.halfWidth,
                   .lean = 0.14f,
                   .belt = design.belt,
                   .roof = design.roof,
                   .back = design.cabBack,
                   .front = design.scuttle,
                   .backRake = design.rearRake,
                   .frontRake = design.windscreenRake,
                   .sides = sides,
                   .windscreen{{{0.08f, 0.1f}, {0.48f, 0.88f}}, {{0.52f, 0.1f}, {0.92f, 0.88f}}},
                   .rear{{{0.36f, 0.3f}, {0.64f, 0.74f}}},
                   .thickness = 0.08f});

    // Each side has two doors. In a long cabin the squad sits behind them.
    const float door = length / (design.rear == Rear::Cabin ? 2.9f : 2.12f);
    for (int index = 0; index < 2; ++index) {
        const float front = design.scuttle - 0.1f - door * static_cast<float>(index);
        const float back = front - door + 0.06f;
        // In a short cab the rear door ends above the wheel arch. The arch's top is at 2.24 radii,
        // one for the hub's height and 1.24 for the arch, so 2.3 radii just clears it. If the arch
        // factor in AddSides grows, this must grow too.
        const float foot = index == 0 || design.rear == Rear::Cabin ? Sill + 0.08f : design.wheelRadius * 2.3f;
        // An armoured door is a plate on top of the side's plate.
        car.Add(Tiles({Vec3(design.halfWidth, foot, back - 0.03f),
                       {design.halfWidth, foot, front},
                       {design.halfWidth, design.belt - 0.01f, front},
                       {design.halfWidth, design.belt - 0.01f, back - 0.03f}},
                      1, 1, 0.03f)
                    .Mirror());
        // The handle sits near the door's rear edge and is placed from `back`, so it moves with
        // the door.
        car.Add(BoxBetween({design.halfWidth, design.belt - 0.14f, back + 0.07f},
                           {design.halfWidth + 0.06f, design.belt - 0.1f, back + 0.24f})
                    .Paint(Iron)
                    .Mirror());
    }
    car.Add(Mirrors({design.halfWidth - 0.02f, design.belt + 0.02f, design.scuttle - 0.04f},
                    {design.halfWidth + 0.2f, design.belt + 0.18f, design.scuttle + 0.02f}, {0.16f, 0.25f}));
    // The step ends at whichever lies further forward: half a metre in front of the cab's back, or
    // 1.35 wheel radii in front of the rear axle. The latter keeps it out of the arch, which
    // reaches 1.24 radii.
    car.Add(BoxBetween({design.halfWidth - 0.16f, 0.44f,
                        std::max(design.cabBack + 0.5f, design.rearAxle + design.wheelRadius * 1.35f)},
                       {design.halfWidth + 0.03f, 0.49f, design.scuttle - 0.25f})
                .Paint(Iron)
                .Mirror());
    // The rake is added because the roof begins that far in front of the back wall's foot. Without
    // it the mast could stand behind the roof.
    AddMast(car, {0.2f - design.halfWidth, design.roof + 0.06f, design.cabBack + design.rearRake + 0.15f}, 1.2f);
}

/// z of the hips.
float FirstRow(const CarDesign& design) {
    return design.scuttle - 0.78f;
}
float SecondRow(const CarDesign& design) {
    return FirstRow(design) - 0.86f;
}

void AddCrew(Blueprint& car, const CarDesign& design, int seats) {
    constexpr float SightLine = 0.26f;  // m above the belt
    const float front = FirstRow(design);
    // Raises the front seats where the belt is high, so that the eyes come at least SightLine
    // above it. A belt of 1.68 needs eyes at 1.94. The seats never sink below Floor.
    const float cabFloor = std::max(Floor, design.belt + SightLine - SeatedBody::Eyes.y);
    const float beside = design.halfWidth + 0.65f;
    const SeatPlace driver{.posture = Posture::Driving, .pose{{-0.48f, cabFloor, front}}, .exit{-beside, 0, front}};
    AddSteeringWheel(car, driver, 0.17f);
    AddSeat(car, driver);
    AddSeat(car, {.pose{{0.48f, cabFloor, front}}, .exit{beside, 0, front}});
    const float second = SecondRow(design);
    // The two front seats exist whatever the count. Seat 2 goes to the left and seat 3 to the
    // right of the second row. The place depends only on whether the number is even, so the row
    // has room for no more than these two.
    for (int seat = 2; seat < seats; ++seat) {
        const float side = seat % 2 == 0 ? -1 : 1;
        AddSeat(car, {.pose{{side * 0.5f, Floor, second}}, .exit{side * beside, 0, second - 0.1f}});
    }
    // Must equal the lower edge of the windscreen's panes in AddCab, or the dashboard would no
    // longer meet the glass.
    constexpr float GlassFoot = 0.1f;  // lower edge of the glass, as a fraction of the wall's height
    // The last argument is the point (z, y) at the foot of the glass. With a scuttle of 0.98, a
    // rake of 0.34, a belt of 1.42 and a roof of 2.1 it is (0.946, 1.488).
    AddDashboard(car, driver, Dashboard::Armoured, design.halfWidth - 0.1f,
                 {design.scuttle - GlassFoot * design.windscreenRake, Lerp(design.belt, design.roof, GlassFoot)});
}

void AddRoofGun(Blueprint& car, const CarDesign& design) {
    const bool isOpen = design.gun == Mount::ShieldedGun;
    const Vec3 ring(0, design.roof + 0.09f, SecondRow(design) + 0.3f);
    // Behind a shield the gunner stands with his feet 0.9 below the roof, so that his upper body
    // is outside. For a remote gun he sits on the floor's level in the middle of the second row,
    // as ring.z - 0.3 is again SecondRow.
    AddGun(car, design.gun, ring,
           {.posture = isOpen ? Posture::Standing : Posture::Sitting,
            .pose{{0, isOpen ? design.roof - 0.9f : Floor, ring.z - (isOpen ? 0.2f : 0.3f)}},
            .exit{design.halfWidth + 0.65f, 0, SecondRow(design) - 0.1f},
            .isEnclosed = !isOpen});
}

void AddSolids(Blueprint& car, const CarDesign& design) {
    // These outlines are convex pieces in (z, y). The whole car is not convex, because the
    // windscreen rises from the bonnet, so the nose, floor, cab and rear need solids of their own.
    car.Block({{design.scuttle, Sill},
               {design.scuttle, design.belt},
               {design.nose, design.bonnet},
               {design.nose + 0.12f, 0.5f}},
              2 * design.halfWidth);
    car.Block({-design.halfWidth, 0.5f, design.tail}, {design.halfWidth, 0.64f, design.scuttle});
    // The cab's armour protects the crew up to the roof.
    car.Block({{design.cabBack, 0.64f},
               {design.cabBack, design.belt},
               {design.cabBack + design.rearRake, design.roof + 0.08f},
               {design.scuttle - design.windscreenRake, design.roof + 0.08f},
               {design.scuttle, design.belt},
               {design.scuttle, 0.64f}},
              2 * design.halfWidth - 0.1f);
    // A bed is solid up to the top of its sides too, so nothing can fall into it. A long cabin
    // needs no block here, since the cab's solid covers it.
    if (design.rear != Rear::Cabin) {
        car.Block({-design.halfWidth, 0.64f, design.tail}, {design.halfWidth, design.deck, design.cabBack});
    }
}

}  // namespace

Blueprint ArmouredCar(const VehicleItem& vehicle) {
    const auto found = std::ranges::find(Designs, vehicle.id, &CarDesign::id);
    const CarDesign& design = found == Designs.end() ? Designs.front() : *found;
    const float wide = design.halfWidth;
    Blueprint car(design.paint);
    AddSides(car, design);
    AddNose(car, design);
    AddRear(car, design);
    AddCab(car, design);

    // An armed vehicle's count includes the gunner, whose seat AddRoofGun describes. Leaving out
    // the subtraction would give him two seats.
    AddCrew(car, design, vehicle.passanger - static_cast<int>(vehicle.IsArmed()));
    if (vehicle.IsArmed()) {
        AddRoofGun(car, design);
    } else {
        car.Add(Hatch({0.7f, 0.7f}).Move({0, design.roof + 0.09f, SecondRow(design) + 0.2f}));
    }
    const float patch = design.belt - 0.36f;
    const float patchZ = design.scuttle - 0.42f;
    // The 3 cm are the thickness of the door plate. Without them the patch would lie inside the
    // door.
    AddFlagPatch(car, {wide + 0.03f, patch, patchZ}, 0.18f, Axis::Right);
    AddFlagPatch(car, {-wide - 0.03f, patch, patchZ}, 0.18f, -Axis::Right);
    AddBadgePatch(car, {-wide + 0.42f, 1.02f, design.tail}, 0.26f, -Axis::Forward);

    AddSolids(car, design);
    car.places.exhausts = {{{wide - 0.3f, 0.5f, design.tail - 0.1f}, Euler(0, 180, 0)}};
    car.places.engine = {0, design.bonnet + 0.05f, design.nose - 0.6f};
    return car;
}

}  // namespace Content::Vehicles
