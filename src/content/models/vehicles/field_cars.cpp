/*
 * Draws the light field cars from a shared front, tub, pair of axles and pair of front seats, and
 * finishes each with a top of its own. FieldCar finds the row for the vehicle's id and passes one
 * Blueprint through the steps, which add shapes, lamps, seats and blocks to it. Dimensions are in
 * metres, with x to the right, y up and z forward. The shared constants make the pieces meet at
 * the firewall and the belt, while the tail's position varies. The top comes last, because
 * AddPlating moves flag patches that AddTub has placed.
 */
#include "content/models/vehicles/families.h"
#include "content/models/vehicles/instruments.h"
#include "content/models/vehicles/parts.h"
#include "rules/catalogue.h"

/// Square, simple and light cars, of which every player has one from the start.
namespace Content::Vehicles {
namespace {

constexpr float HalfWidth = 0.88f;
constexpr float Sill = 0.56f;
constexpr float Floor = 0.5f;
constexpr float Belt = 1.24f;
constexpr float RoofEdge = 1.88f;
// The plane where AddFront ends and AddTub begins. The cabins and the patrol car's windscreen
// stand on it too, so moving it moves them together.
constexpr float Firewall = 0.62f;
constexpr float Nose = 2.02f;
constexpr float FrontAxle = 1.36f;
constexpr float RearAxle = -1.3f;
// The arch is centred on the axle, whose height is the tyre's radius. It clears the tyre by 0.5 -
// 0.41 = 0.09, and its top lies at 0.91, below the belt.
constexpr float ArchRadius = 0.5f;
constexpr WheelStyle Tyre{.radius = 0.41f, .width = 0.25f, .nuts = 5};

void AddFront(Blueprint& car) {
    // A bonnet with a raised middle between two broad wings, and a nose that leans back.
    const Outline bonnet{{Firewall, 0.62f},    {Firewall, 1.25f},     {1.3f, 1.22f},
                         {Nose - 0.2f, 1.14f}, {Nose - 0.07f, 1.06f}, {Nose, 0.62f}};
    car.Add(Slab(bonnet, 1.3f, 0.04f));
    car.Add(Box({0.62f, 0.05f, 0.9f}, 0.03f).Rotate({3.5f, 0, 0}).Move({0, 1.215f, 1.24f}));
    // The arch runs from back to front. The firewall point therefore goes before it, and the nose
    // points after it lead back over the top to close the outline.
    Outline wing = Arch({FrontAxle, Tyre.radius}, ArchRadius, Sill);
    wing.insert(wing.begin(), {Firewall, Sill});
    wing.insert(wing.end(),
                {{Nose - 0.03f, Sill + 0.1f}, {Nose - 0.08f, 0.96f}, {Nose - 0.22f, 1.04f}, {Firewall, 1.12f}});
    // The wings reach inwards to 0.6, and the bonnet, 1.3 wide, reaches outwards to 0.65. The
    // overlap keeps a gap from showing between them.
    car.Add(SidePlates(wing, 0.6f, HalfWidth, 0.03f));
    car.Add(ArchLining({FrontAxle, Tyre.radius}, ArchRadius, Sill - 0.04f, 0.5f, 0.86f));

    car.Add(Box({0.84f, 0.27f, 0.03f}).Rotate({-9, 0, 0}).Move({0, 0.86f, Nose - 0.03f}).Paint(Shade));
    // Eight slats in steps of 0.1 run from -0.35 to 0.35, so they are centred without a mirror.
    // They are laid out upright and then turned by the same 9 degrees as the panel behind them, or
    // they would cut through it.
    car.Add(Vents({-0.35f, 0, 0.005f}, {0.035f, 0.24f}, 8, {0.1f, 0, 0}, Along::Z)
                .Paint(Patterned.Shaded(0.85f))
                .Rotate({-9, 0, 0})
                .Move({0, 0.86f, Nose - 0.02f}));
    car.Add(Vents({0.74f, 1.095f, 0.8f}, {0.16f, 0.03f}, 3, {0, -0.007f, 0.06f}, Along::Y).Mirror());
    AddLamps(car, Lamp::Head, {0.7f, 0.85f, Nose - 0.035f}, {0.24f, 0.16f});
    AddLamps(car, Lamp::Signal, {0.7f, 0.71f, Nose - 0.035f}, {0.22f, 0.06f});

    // The bumper carries a winch, and a bar that keeps branches off the lamps.
    car.Add(BoxBetween({-0.9f, 0.46f, Nose}, {0.9f, 0.63f, Nose + 0.14f}, 0.03f).Paint(Iron));
    car.Add(TowHook().Move({0.5f, 0.56f, Nose + 0.13f}).Mirror());
    car.Add(Rod({-0.17f, 0.7f, Nose + 0.07f}, {0.17f, 0.7f, Nose + 0.07f}, 0.065f, 8).Paint(Steel));
    car.Add(Tube({{0.42f, 0.62f, Nose + 0.09f},
                  {0.42f, 0.98f, Nose + 0.06f},
                  {0.36f, 1.04f, Nose + 0.05f},
                  {-0.36f, 1.04f, Nose + 0.05f},
                  {-0.42f, 0.98f, Nose + 0.06f},
                  {-0.42f, 0.62f, Nose + 0.09f}},
                 0.026f, 5)
                .Paint(Iron));
}

/// The lower half of the body, behind the bonnet.
void AddTub(Blueprint& car, float tail) {
    // Built like the wing, but from the tail to the firewall. At sill height the arch reaches
    // about 0.48 behind the axle, to z = -1.78. A tail must lie behind that, or the outline would
    // cross itself. The shortest car has -1.9.
    Outline side = Arch({RearAxle, Tyre.radius}, ArchRadius, Sill);
    side.insert(side.begin(), {tail, Sill + 0.06f});
    side.insert(side.end(), {{Firewall, Sill}, {Firewall, Belt}, {tail, Belt}});
    car.Add(SidePlates(side, HalfWidth - 0.06f, HalfWidth, 0.015f));
    car.Add(ArchLining({RearAxle, Tyre.radius}, ArchRadius, Sill - 0.04f, 0.56f, 0.86f));
    car.Add(BoxBetween({-0.83f, 0.5f, tail}, {0.83f, 0.56f, Firewall}).Paint(Lining));
    car.Add(BoxBetween({-0.83f, 0.56f, tail}, {0.83f, Belt, tail + 0.05f}).Paint(Patterned));
    car.Add(BoxBetween({-0.83f, 0.56f, Firewall - 0.05f}, {0.83f, Belt, Firewall}).Paint(Lining));
    car.Add(BoxBetween({0.3f, 0.36f, tail}, {0.42f, 0.52f, Nose}).Paint(Iron).Mirror());

    // Each pair holds the z of a door's rear and front edges. The seam runs down one edge, along
    // the bottom and up the other, and the handle sits just ahead of the rear edge.
    for (const Vec2& door : {Vec2(-0.34f, 0.55f), Vec2(-0.86f, -0.38f)}) {
        car.Add(Seams({{door.x, Belt}, {door.x, 0.62f}, {door.y, 0.62f}, {door.y, Belt}}, HalfWidth));
        car.Add(BoxBetween({HalfWidth, 1.1f, door.x + 0.05f}, {HalfWidth + 0.03f, 1.13f, door.x + 0.19f})
                    .Paint(Iron)
                    .Mirror());
    }

    AddLamps(car, Lamp::Brake, {0.76f, 0.86f, tail}, Vec2(0.1f), -1);
    AddLamps(car, Lamp::Signal, {0.76f, 0.99f, tail}, Vec2(0.1f), -1);
    car.Add(BoxBetween({-0.88f, 0.46f, tail - 0.1f}, {0.88f, 0.58f, tail}, 0.02f).Paint(Iron));
    car.Add(Mirrors({0.86f, 1.2f, 0.62f}, {1.06f, 1.36f, 0.66f}, {0.15f, 0.21f}));
    // Both patches lie right on the tub's side. AddPlating covers that place with plates, and then
    // moves the patches outwards.
    AddFlagPatch(car, {HalfWidth, 0.93f, 0.1f}, 0.16f, Axis::Right);
    AddFlagPatch(car, {-HalfWidth, 0.93f, 0.1f}, 0.16f, -Axis::Right);
    // The raised middle of the bonnet is tilted by 3.5 degrees, whose tangent is 0.061, so this
    // normal lays the badge flat on it. At z = 1.4 the bonnet's surface is at about 1.23, and the
    // badge floats 5 mm above.
    AddBadgePatch(car, {0, 1.235f, 1.4f}, 0.4f, {0, 1, 0.061f});
    car.places.exhausts = {{{0.6f, 0.42f, tail - 0.08f}, Euler(0, 180, 0)}};
    car.places.engine = {0, 1.1f, 1.3f};

    // The blocks are a coarse copy of the body: a wedge for the nose, then the floor, the tail and
    // two thin side walls. The space between the walls stays open for the people inside.
    car.Block({{Firewall, 0.4f}, {Firewall, 1.24f}, {Nose - 0.1f, 1.16f}, {Nose + 0.1f, 0.95f}, {Nose + 0.1f, 0.46f}},
              1.76f);
    car.Block({-0.86f, 0.36f, tail - 0.1f}, {0.86f, 0.56f, Firewall});
    car.Block({-0.86f, 0.56f, tail - 0.1f}, {0.86f, Belt, tail + 0.06f});
    car.Block({-HalfWidth, 0.56f, tail}, {0.08f - HalfWidth, Belt, Firewall}, true);
    car.Block({HalfWidth - 0.08f, 0.56f, tail}, {HalfWidth, Belt, Firewall}, true);
}

/// `glass` is (z, y) of the windscreen's lower edge.
void AddFrontSeats(Blueprint& car, Vec2 glass) {
    // The driver is added before the other seats, because Branches in finish.cpp takes the first
    // seat for the driver's when it keeps the view clear. Each front seat has its exit on its own
    // side, 0.62 beyond the body.
    const SeatPlace driver{.posture = Posture::Driving, .pose{{-0.42f, Floor, -0.14f}}, .exit{-1.5f, 0, 0}};
    AddSteeringWheel(car, driver, 0.19f);
    AddSeat(car, driver);
    AddSeat(car, {.pose{{0.42f, Floor, -0.14f}}, .exit{1.5f, 0, 0}});
    AddDashboard(car, driver, Dashboard::Car, 0.82f, glass);
}

// Panes in shares of the wall's width and height. The gap from 0.485 to 0.515 leaves a post in the
// middle.
const std::vector<Rect> SplitWindscreen{{{0.07f, 0.08f}, {0.485f, 0.9f}}, {{0.515f, 0.08f}, {0.93f, 0.9f}}};

/// A loaded roof rack.
void AddRack(Blueprint& car) {
    constexpr float Height = RoofEdge + 0.2f;
    // The tube goes round three sides, and the beam below closes the front. The rack has fixed
    // positions and ignores the tail, so it fits a roof that reaches back at least to -1.86.
    const Path rim{{0.68f, Height, -0.5f}, {0.68f, Height, -1.86f}, {-0.68f, Height, -1.86f}, {-0.68f, Height, -0.5f}};
    car.Add(Tube(rim, 0.018f, 4).Paint(Iron));
    car.Add(Beam({-0.68f, Height, -0.5f}, {0.68f, Height, -0.5f}, Vec2(0.03f)).Paint(Iron));
    // Three posts in steps of 0.68 stand at -0.5, -1.18 and -1.86, so the last one meets the rear
    // corner of the rim.
    car.Add(Beam({0.68f, RoofEdge + 0.05f, -0.5f}, {0.68f, Height, -0.5f}, Vec2(0.03f))
                .Repeat(3, {0, 0, -0.68f})
                .Mirror()
                .Paint(Iron));
    car.Add(Roll({-0.55f, Height + 0.03f, -1.66f}, {0.55f, Height + 0.03f, -1.66f}, 0.13f));
    car.Add(Box({0.5f, 0.2f, 0.62f}, 0.025f).Move({-0.33f, Height + 0.01f, -1.12f}).Paint(Plain(0x4E5440)));
    car.Add(JerryCan()
                .Rotate({0, 90, 0})
                .Move({0.2f, RoofEdge + 0.11f, -0.95f})
                .Repeat(2, {0.24f, 0, 0})
                .Paint(Plain(0x5A5B42)));
}

void AddHardTop(Blueprint& car, float tail) {
    // The side windows are shares of the length from tail to firewall, chosen to stand above the
    // doors of AddTub. With a tail at -2, the length is 2.62, and the middle window spans -2 +
    // 0.45 * 2.62 = -0.82 to -0.38, over the rear door from -0.86 to -0.38. Another tail needs
    // other shares.
    AddCabin(
        car,
        {.halfWidth = HalfWidth,
         .lean = 0.07f,
         .belt = Belt,
         .roof = RoofEdge,
         .back = tail,
         .front = Firewall,
         .frontRake = 0.2f,
         .sides{{{0.05f, 0.14f}, {0.39f, 0.88f}}, {{0.45f, 0.08f}, {0.62f, 0.88f}}, {{0.66f, 0.08f}, {0.95f, 0.88f}}},
         .windscreen = SplitWindscreen,
         .rear{{{0.08f, 0.16f}, {0.24f, 0.84f}}, {{0.3f, 0.16f}, {0.7f, 0.84f}}, {{0.76f, 0.16f}, {0.92f, 0.84f}}}});
    AddRack(car);
    AddSeat(car, {.pose{{-0.36f, Floor, -1.0f}}, .exit{-1.5f, 0, -0.9f}});
    AddSeat(car, {.pose{{0.36f, Floor, -1.0f}}, .exit{1.5f, 0, -0.9f}});
    // Half the wheel's width is 0.11, so an offset of 0.13 leaves 2 cm between it and the tail.
    car.Add(SpareWheel({.radius = 0.4f, .width = 0.22f}).Move({0, 1.02f, tail - 0.13f}));
    // A raised air intake for wading.
    car.Add(Tube({{0.86f, 0.98f, 1.0f}, {0.93f, 1.12f, 0.86f}, {0.92f, 1.26f, 0.7f}, {0.84f, 2.0f, 0.47f}}, 0.038f, 6)
                .Paint(Iron))
        .Add(Box({0.11f, 0.13f, 0.15f}, 0.02f).Move({0.84f, 2.05f, 0.48f}).Paint(Iron));
    AddMast(car, {-0.84f, 1.24f, tail - 0.03f}, 1.7f);
    car.Block({-0.84f, RoofEdge, tail}, {0.84f, RoofEdge + 0.1f, 0.4f});
}

/// A cab for two, and behind it a high box with two stretchers across from a bench.
void AddAmbulanceBox(Blueprint& car, float tail) {
    constexpr float Front = -0.4f;
    constexpr float Roof = 2.28f;
    // The back wall of the cab stands 0.02 ahead of the front of the box, so that the two do not
    // share a plane and flicker.
    AddCabin(car, {.halfWidth = HalfWidth,
                   .lean = 0.07f,
                   .belt = Belt,
                   .roof = RoofEdge,
                   .back = Front + 0.02f,
                   .front = Firewall,
                   .frontRake = 0.2f,
                   .sides{{{0.12f, 0.08f}, {0.86f, 0.88f}}},
                   .windscreen = SplitWindscreen});
    // The box is 0.06 wider than the tub and starts 0.06 below the belt, so it overlaps the tub's
    // upper edge and hides the joint.
    AddCabin(car, {.halfWidth = HalfWidth + 0.06f,
                   .lean = 0.04f,
                   .belt = Belt - 0.06f,
                   .roof = Roof,
                   .back = tail,
                   .front = Front,
                   .backRake = 0.02f,
                   .frontRake = 0.16f,
                   .sides{{{0.62f, 0.45f}, {0.88f, 0.75f}}},
                   .rear{{{0.1f, 0.45f}, {0.46f, 0.82f}}, {{0.54f, 0.45f}, {0.9f, 0.82f}}}});
    const float middle = (Belt + Roof) / 2 + 0.02f;
    // The box leans inwards by 0.04 over its height of 1.1. Halfway up, its side is therefore at
    // about 0.92, and the sign sits just outside at 0.925, tilted upwards with the wall.
    car.Add(MedicSign({HalfWidth + 0.045f, middle, -1.55f}, 0.46f, {1, 0.04f, 0}).Mirror());
    car.Add(MedicSign({0, Roof + 0.1f, -1.4f}, 0.7f, Axis::Up));
    car.Add(AmbulanceDoors(0.84f, {tail - 0.01f, Belt}, {tail + 0.01f, Roof - 0.06f}, 0.64f));
    car.Add(Rod({0.55f, Roof + 0.1f, Front - 0.1f}, {0.55f, Roof + 0.2f, Front - 0.1f}, 0.07f, 8)
                .Paint(Plain(0x2F5FA8))
                .Mirror());
    car.Add(Tube({{0.6f, 0.5f, tail - 0.1f},
                  {0.6f, 0.5f, tail - 0.34f},
                  {-0.6f, 0.5f, tail - 0.34f},
                  {-0.6f, 0.5f, tail - 0.1f}},
                 0.03f, 4)
                .Paint(Iron));
    for (const float z : {-0.95f, -1.7f}) {
        // Both people leave behind the tail, but at different places: the seat at -0.95 leads to x
        // = 0.4, and the one at -1.7 to x = -0.5. A shared exit would put one into the other.
        AddSeat(car, {.pose{{-0.5f, Floor, z}, Euler(0, 90, 0)}, .exit{z < -1 ? -0.5f : 0.4f, 0, tail - 0.8f}});
    }
    for (const float height : {0.86f, 1.5f}) {
        // The two stretchers hang one above the other, so their exits differ in z instead: -1.6
        // for the lower and -0.8 for the upper.
        AddStretcher(
            car, {.posture = Posture::Lying, .pose{{0.5f, height, -1.3f}}, .exit{1.5f, 0, height < 1 ? -1.6f : -0.8f}});
    }
    AddMast(car, {-0.84f, 1.24f, 0.66f}, 1.3f);
    car.Block({-0.9f, Roof, tail}, {0.9f, Roof + 0.1f, Front});
}

/// Builds the rear of a patrol car. It has no roof, so that three people can see and shoot all round.
void AddPatrolRig(Blueprint& car, float tail) {
    const float top = HalfWidth - 0.06f;
    constexpr float ScreenTop = 1.82f;  // above the driver's eyes
    AddWall(car, {.corners{Vec3(HalfWidth - 0.02f, Belt, Firewall),
                           {0.02f - HalfWidth, Belt, Firewall},
                           {-top, ScreenTop, Firewall - 0.14f},
                           {top, ScreenTop, Firewall - 0.14f}},
                  .windows = SplitWindscreen,
                  .thickness = 0.035f});
    // A roll bar behind the seats, and the frame that carries the gun's ring.
    const auto hoop = [](float z, float height) {
        // The feet start 0.1 below the belt, inside the tub, so that their open ends stay hidden.
        return Tube({{0.8f, Belt - 0.1f, z},
                     {0.76f, height - 0.12f, z},
                     {0.64f, height, z},
                     {-0.64f, height, z},
                     {-0.76f, height - 0.12f, z},
                     {-0.8f, Belt - 0.1f, z}},
                    0.032f, 5)
            .Paint(Iron);
    };
    car.Add(hoop(-0.5f, 1.74f));
    const Vec3 ring(0, 1.46f, -1.22f);
    // The ring's position drives the frame and the gunner's place. The beams lie 0.34 ahead of the
    // ring's centre and, after the repeat, 0.34 behind it, at -0.88 and -1.56.
    car.Add(Beam({0.8f, Belt - 0.04f, ring.z + 0.34f}, {0.36f, ring.y, ring.z + 0.34f}, Vec2(0.05f))
                .Repeat(2, {0, 0, -0.68f})
                .Mirror()
                .Paint(Iron));
    // The gunner's feet are at 0.57, just above the floor plate, whose top is at 0.56.
    AddGun(
        car, Mount::LightGun, ring,
        {.posture = Posture::Standing, .pose{{0, 0.57f, ring.z - 0.15f}}, .exit{-1.5f, 0, -1.1f}, .isEnclosed = false});

    // Sand channels on the sides, nets, and a spare wheel between cans.
    car.Add(BoxBetween({HalfWidth, 0.84f, -1.95f}, {HalfWidth + 0.04f, 1.14f, -0.7f}).Mirror().Paint(Plain(0x6B6B58)));
    car.Add(Vents({HalfWidth + 0.04f, 0.99f, -1.8f}, {0.1f, 0.14f}, 6, {0, 0, 0.2f}, Along::X).Mirror());
    car.Add(Roll({0.72f, Belt + 0.1f, -1.85f}, {0.72f, Belt + 0.1f, -0.7f}, 0.12f).Mirror());
    car.Add(JerryCan().Rotate({0, 90, 0}).Move({0.56f, 0.68f, tail - 0.12f}).Mirror().Paint(Plain(0x5A5B42)));
    car.Add(SpareWheel({.radius = 0.36f, .width = 0.2f}).Move({0, 0.98f, tail - 0.12f}));
    AddMast(car, {-0.84f, 1.24f, tail + 0.03f}, 1.7f);
}

/// Plates all round, with slits for windows and an open turret.
void AddPlating(Blueprint& car, float tail) {
    constexpr float Back = -1.1f;
    AddCabin(car, {.halfWidth = HalfWidth + 0.02f,
                   .lean = 0.16f,
                   .belt = Belt,
                   .roof = RoofEdge,
                   .back = Back,
                   .front = Firewall,
                   .backRake = 0.16f,
                   .frontRake = 0.34f,
                   .sides{{{0.5f, 0.42f}, {0.76f, 0.72f}}},
                   .windscreen{{{0.12f, 0.3f}, {0.4f, 0.85f}}, {{0.6f, 0.3f}, {0.88f, 0.85f}}},
                   .thickness = 0.07f});
    // A low deck from the tail to the cabin. The cabin's back wall leans forward by 0.16 over
    // 0.64, so at the height of the deck's top it has moved by 0.035. The deck reaches 0.05 past
    // Back to cover that.
    car.Add(Slab({{tail + 0.02f, 0.7f},
                  {tail, Belt - 0.02f},
                  {Back - 0.2f, Belt + 0.14f},
                  {Back + 0.05f, Belt + 0.14f},
                  {Back + 0.05f, 0.7f}},
                 2 * HalfWidth - 0.1f, 0.03f));
    car.Add(Tiles({Vec3(HalfWidth, 0.62f, -0.42f),
                   {HalfWidth, 0.62f, 0.56f},
                   {HalfWidth, Belt - 0.03f, 0.56f},
                   {HalfWidth, Belt - 0.03f, -0.42f}},
                  2, 1, 0.03f)
                .Mirror());
    // Scaling by 1 + 0.035 / 0.88 takes x = 0.88 to 0.915 and -0.88 to -0.915, so one call moves
    // both patches outwards. The plates are 0.03 thick, which leaves the patches 5 mm clear.
    car.flagPatches.Scale({1 + 0.035f / HalfWidth, 1, 1});  // onto the plates

    const Vec3 ring(0, RoofEdge + 0.09f, -0.5f);
    AddGun(car, Mount::LightGun, ring,
           {.posture = Posture::Standing,
            .pose{{0, ring.y - 0.95f, ring.z - 0.1f}},
            .exit{-1.5f, 0, -1.1f},
            .isEnclosed = false});
    Shape tub = Lathe({{0.62f, 0.02f}, {0.56f, 0.36f}}, 8).Flat();
    // Removes the caps and the front, where the gun looks out. The limit of 0.5 is relative to the
    // ring's centre, so this must happen before the move.
    tub.RemoveFaces([](const Shape::Spot& spot) { return std::abs(spot.normal.y) > 0.7f || spot.position.z > 0.5f; });
    // The shield is bound to the ring's bone, so that it turns with the gun. The last station is
    // the one that AddGun has just added, so no other station may be added in between. The open
    // shape shows its inner faces, hence two sides.
    car.Add(tub.TwoSided().Move(ring), car.stationBones.back().ring);
    car.Add(SpareWheel({.radius = 0.4f, .width = 0.22f}).Move({0, 0.98f, tail - 0.13f}));
    car.Add(SmokeLaunchers(3).Move({HalfWidth - 0.06f, 1.13f, 0.9f}).Mirror());
    AddMast(car, {-0.7f, Belt + 0.12f, Back - 0.15f}, 1.5f);
    // The slopes repeat the cabin's rakes, 0.16 at the back and 0.34 at the front.
    car.Block({{Back, Belt}, {Back + 0.16f, RoofEdge + 0.1f}, {Firewall - 0.34f, RoofEdge + 0.1f}, {Firewall, Belt}},
              1.7f);
}

}  // namespace

Blueprint FieldCar(const VehicleItem& vehicle) {
    struct Member {
        int id;
        Color paint;
        float tail;  ///< z
        void (*addTop)(Blueprint& car, float tail);
        // The lower edge of the windscreen as (z, y), for AddDashboard. The plated car has a value
        // of its own, because its screen is thicker and leans back farther.
        Vec2 glass{Firewall - 0.02f, Belt + 0.05f};
    };
    constexpr std::array<Member, 4> Members{{{0, {0.44f, 0.44f, 0.34f, 1}, -2.0f, AddHardTop},
                                             {10, {0.46f, 0.48f, 0.4f, 1}, -2.45f, AddAmbulanceBox},
                                             {25, {0.6f, 0.53f, 0.4f, 1}, -2.1f, AddPatrolRig},
                                             {30, {0.36f, 0.4f, 0.36f, 1}, -1.9f, AddPlating, {0.53f, 1.3f}}}};
    // The ids here must match those that LandVehicles in families.cpp sends to FieldCar. An id
    // without a row is drawn as the first member instead of failing.
    const auto found = std::ranges::find(Members, vehicle.id, &Member::id);
    const Member& member = found == Members.end() ? Members.front() : *found;

    Blueprint car(member.paint);
    AddFront(car);
    AddTub(car, member.tail);
    // The track is measured from the middle of the car. With half a tyre's width the wheel reaches
    // 0.74 + 0.125 = 0.865, just inside the body's 0.88.
    AddAxle(car, {.z = FrontAxle, .track = 0.74f, .steers = true, .wheel = Tyre});
    AddAxle(car, {.z = RearAxle, .track = 0.74f, .wheel = Tyre});
    AddFrontSeats(car, member.glass);
    member.addTop(car, member.tail);
    return car;
}

}  // namespace Content::Vehicles
