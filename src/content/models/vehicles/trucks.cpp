/*
 * Builds the Blueprint of a truck from one of four designs, which Truck() picks by the vehicle's
 * id. The cab and its furniture come from fixed constants, while the chassis, bed and load stretch
 * with the design's tail, axles and lockers. Each step appends shapes, blocks and places to the
 * same Blueprint, and the design's load then decides which body goes on top. Here x runs to the
 * side, y up from the ground and z forward, so the cab has positive z and the tail negative. Flat
 * side outlines are written as (z, y).
 */
#include "content/models/vehicles/families.h"
#include "content/models/vehicles/instruments.h"
#include "content/models/vehicles/parts.h"
#include "rules/catalogue.h"

/// Trucks: high on big wheels, with a short snub cab and a long bed.
namespace Content::Vehicles {
namespace {

// Selects the branch in Truck() that builds everything above the bed floor. Canvas and ArmouredBox
// carry riders on benches, while FlatBed has no seats outside the cab.
enum class Load { Canvas, ArmouredBox, FlatBed };

// What differs from one truck to the next. The axles must be listed from the front and must not be
// empty, because AddChassis() reads the first one to tell the cab's axle from the others.
struct TruckDesign {
    int id;
    Color paint;
    Load load;
    std::vector<float> axles;  ///< z from the front; the first is below the cab
    // Sets the length of the bed, which runs from here to BedFront: a tail of -2.95 gives 0.42 +
    // 2.95 = 3.37.
    float tail;                ///< z
    // Has to keep the tank clear of the wheels. For id 31 the tank spans -1.43 to -0.49, between a
    // wheel that ends at 0.4 - 0.57 = -0.17 and one that begins at -2.35 + 0.57 = -1.78.
    float lockers;             ///< z of the middle of the tank and the boxes below the bed
};

// The table is built on the first call and lives until the program ends, so Truck() may hold a
// reference into it. The first entry doubles as the fallback for an unknown id.
const std::array<TruckDesign, 4>& Designs() {
    static const std::array<TruckDesign, 4> designs{{
        {1, {0.36f, 0.4f, 0.3f, 1}, Load::Canvas, {1.84f, -1.72f}, -2.95f, -0.05f},
        {18, {0.42f, 0.43f, 0.31f, 1}, Load::Canvas, {1.84f, -1.65f, -2.95f}, -3.95f, -0.05f},
        {21, {0.55f, 0.5f, 0.38f, 1}, Load::ArmouredBox, {1.84f, -2.1f}, -3.5f, -0.25f},
        {31, {0.5f, 0.48f, 0.36f, 1}, Load::FlatBed, {1.84f, 0.4f, -2.35f, -3.6f}, -4.55f, -0.95f},
    }};
    return designs;
}

constexpr float HalfCab = 1.12f;
constexpr float CabFloor = 1.06f;
constexpr float Belt = 1.78f;
constexpr float RoofEdge = 2.42f;
constexpr float CabBack = 1.0f;
constexpr float Scuttle = 2.36f;  ///< the foot of the windscreen
constexpr float Nose = 2.86f;
// Must equal the first axle of each design. The wheel arch is cut from this constant but the wheel
// is placed from the design's list, so changing just one would move the wheel out of its arch.
constexpr float FrontAxle = 1.84f;
// Leaves a gap of 0.71 - 0.57 = 0.14 around the tyre.
constexpr float ArchRadius = 0.71f;

constexpr float HalfBed = 1.17f;
constexpr float BedFloor = 1.3f;
// The space from here to CabBack, 1.0 - 0.42 = 0.58 long, holds the chest, the exhaust and the
// spare wheel.
constexpr float BedFront = 0.42f;
constexpr WheelStyle Tyre{.radius = 0.57f, .width = 0.38f, .rim = 0.5f};

// Builds the outer cab, the same for all designs. What belongs to one design only, such as the
// plates on the armoured truck's doors, is added by that design's load function.
void AddCab(Blueprint& truck) {
    // The arch supplies the middle of the lower edge. The point put before it starts the outline
    // at the back of the cab, and those put after it go round the nose and back along the belt, so
    // the order of the points must be kept.
    Outline side = Arch({FrontAxle, Tyre.radius}, ArchRadius, 0.86f);
    side.insert(side.begin(), {CabBack, 0.86f});
    side.insert(side.end(),
                {{Nose - 0.06f, 0.8f}, {Nose, 1.2f}, {Nose - 0.1f, 1.56f}, {Scuttle, Belt}, {CabBack, Belt}});
    truck.Add(SidePlates(side, HalfCab - 0.08f, HalfCab, 0.025f));
    truck.Add(ArchLining({FrontAxle, Tyre.radius}, ArchRadius, 0.84f, 0.72f, HalfCab - 0.04f));
    // The floor is 0.74 wide to each side, just enough to overlap the arch linings that begin at
    // 0.72, so no slit opens between them.
    truck.Add(BoxBetween({-0.74f, 0.98f, CabBack}, {0.74f, CabFloor, Scuttle + 0.1f}).Paint(Lining));
    truck.Add(BoxBetween({-1.05f, 0.86f, CabBack}, {1.05f, Belt, CabBack + 0.05f}));
    truck.Add(BoxBetween({-1.05f, 1, Scuttle - 0.04f}, {1.05f, Belt + 0.03f, Scuttle + 0.03f}).Paint(Lining));

    // The snub nose.
    truck.Add(
        Slab({{Scuttle, Belt - 0.04f}, {Nose - 0.1f, 1.555f}, {Nose, 1.2f}, {Nose - 0.06f, 0.8f}, {Scuttle, 0.8f}},
             2 * HalfCab - 0.15f, 0.02f));
    truck.Add(Slab({{Scuttle + 0.06f, Belt}, {Nose - 0.16f, 1.63f}, {Nose - 0.12f, 1.5f}, {Scuttle + 0.06f, 1.5f}},
                   1.1f, 0.03f));
    truck.Add(Box({1.2f, 0.3f, 0.03f}, 0).Rotate({7, 0, 0}).Move({0, 1.36f, Nose - 0.045f}).Paint(Shade));
    // The slats are made around the origin, then tilted, then moved. Tilting after the move would
    // swing them away from the nose. The angle matches the dark panel behind them.
    truck.Add(Vents({0, 0, 0.01f}, {1.16f, 0.035f}, 4, {0, 0.072f, 0}, Along::Z)
                  .Paint(Patterned.Shaded(0.85f))
                  .Rotate({7, 0, 0})
                  .Move({0, 1.25f, Nose - 0.02f}));
    AddLamps(truck, Lamp::Head, {0.84f, 1.14f, Nose - 0.005f}, Vec2(0.24f));
    AddLamps(truck, Lamp::Signal, {0.84f, 1.37f, Nose - 0.04f}, {0.2f, 0.09f});
    truck.Add(
        Slab({{Nose - 0.2f, 0.58f}, {Nose + 0.1f, 0.62f}, {Nose + 0.16f, 0.9f}, {Nose - 0.1f, 0.92f}}, 2.3f, 0.03f)
            .Paint(Iron));
    truck.Add(TowHook().Move({0.55f, 0.76f, Nose + 0.13f}).Mirror());

    // Window rectangles are fractions of their wall, not lengths. The two halves of the windscreen
    // end at 0.485 and start again at 0.515, which leaves a pillar of 0.03 in the middle.
    AddCabin(truck, {.halfWidth = HalfCab,
                     .lean = 0.1f,
                     .belt = Belt,
                     .roof = RoofEdge,
                     .back = CabBack,
                     .front = Scuttle + 0.03f,
                     .backRake = 0.06f,
                     .frontRake = 0.29f,
                     .sides{{{0.1f, 0.14f}, {0.26f, 0.86f}}, {{0.33f, 0.04f}, {0.93f, 0.88f}}},
                     .windscreen{{{0.06f, 0.08f}, {0.485f, 0.9f}}, {{0.515f, 0.08f}, {0.94f, 0.9f}}},
                     .rear{{{0.35f, 0.25f}, {0.65f, 0.75f}}}});
    truck.Add(Cylinder(0.3f, 0.06f, 8).Move({-0.45f, RoofEdge + 0.12f, 1.55f}).Paint(Patterned.Shaded(0.85f)));
    truck.Add(Vents({0.45f, RoofEdge + 0.1f, 1.7f}, {0.3f, 0.3f}, 1, {}, Along::Y).Paint(Patterned.Shaded(0.7f)));

    truck.Add(Seams({{CabBack + 0.1f, Belt}, {CabBack + 0.1f, 1.1f}, {1.3f, 1.1f}}, HalfCab)
                  .Add(Seams({{Scuttle - 0.06f, Belt}, {Scuttle - 0.06f, 1.2f}}, HalfCab)));
    truck.Add(
        BoxBetween({HalfCab, 1.6f, CabBack + 0.17f}, {HalfCab + 0.03f, 1.64f, CabBack + 0.33f}).Mirror().Paint(Iron));
    truck.Add(BoxBetween({HalfCab - 0.2f, 0.6f, CabBack + 0.02f}, {HalfCab + 0.02f, 0.65f, CabBack + 0.28f})
                  .Mirror()
                  .Paint(Iron));
    truck.Add(Mirrors({HalfCab, 1.95f, Scuttle - 0.1f}, {HalfCab + 0.24f, 2.06f, Scuttle + 0.02f}, {0.2f, 0.36f}));
}

// Adds the frame, the axles and all that hangs between cab and bed, then the rear lamps and bumper
// at the design's tail.
void AddChassis(Blueprint& truck, const TruckDesign& design) {
    const float lockers = design.lockers;
    truck.Add(BoxBetween({0.34f, 0.78f, design.tail}, {0.46f, 1.02f, Nose - 0.2f}).Mirror().Paint(Iron));
    truck.Add(BoxBetween({-0.34f, 0.7f, 1.2f}, {0.34f, 1.0f, Nose - 0.3f}).Paint(Shade));
    truck.Add(
        Rod({0.78f, 0.88f, lockers - 0.48f}, {0.78f, 0.88f, lockers + 0.46f}, 0.25f, 8).Paint(Patterned.Shaded(0.8f)));
    truck.Add(BoxBetween({-1.08f, 0.66f, lockers - 0.4f}, {-0.56f, 1.12f, lockers + 0.4f}, 0.03f)
                  .Paint(Patterned.Shaded(0.85f)));
    WheelStyle tyre = Tyre;
    // Trucks with more axles get simpler wheels, to limit the geometry: two axles use 14 sides,
    // three or four use 10.
    tyre.sides = design.axles.size() > 2 ? 10 : 14;
    for (const float axle : design.axles) {
        // An axle steers when it lies ahead of z = 0. On id 31 that is both 1.84 and 0.4, but not
        // -2.35 or -3.6.
        AddAxle(truck, {.z = axle, .track = 0.93f, .steers = axle > 0, .wheel = tyre});
        // The first axle sits in the cab's own arch, so only the others get mudguards. Their
        // underside at 1.14 is the top of the tyre, twice its radius of 0.57. The exact comparison
        // of floats works because the value comes from the same list.
        if (axle != design.axles.front()) {
            truck.Add(BoxBetween({0.72f, 1.14f, axle - 0.66f}, {1.14f, 1.17f, axle + 0.66f}).Mirror().Paint(Shade));
        }
    }
    // A chest fills the gap behind the cab. Otherwise a tree could get into the gap and hold the truck.
    const auto isHidden = [](const Shape::Spot& spot) {
        return std::abs(spot.normal.z) > 0.9f || spot.normal.y < -0.9f;
    };
    truck.Add(BoxBetween({-1.1f, 0.82f, BedFront}, {1.1f, 1.24f, CabBack})
                  .RemoveFaces(isHidden)
                  .Paint(Patterned.Shaded(0.82f)));
    // The exhaust rises from the chest, on the other side from the spare wheel.
    truck.Add(
        Tube({{0.62f, 1.05f, 0.74f}, {0.92f, 1.2f, 0.74f}, {0.92f, 2.55f, 0.74f}, {0.92f, 2.7f, 0.66f}}, 0.055f, 5)
            .Paint(Iron));
    truck.Add(Rod({0.92f, 1.4f, 0.74f}, {0.92f, 2.15f, 0.74f}, 0.1f, 7).Paint(Steel));
    truck.Add(SpareWheel({.radius = 0.54f, .width = 0.34f, .rim = 0.5f}).Move({-0.5f, 1.72f, 0.7f}));
    // Lies just past the open end of the pipe at (0.92, 2.7, 0.66), so the two have to move
    // together.
    truck.places.exhausts = {{{0.92f, 2.74f, 0.64f}, Euler(-80, 180, 0)}};

    AddLamps(truck, Lamp::Brake, {0.98f, 1.06f, design.tail}, {0.16f, 0.1f}, -1);
    AddLamps(truck, Lamp::Signal, {0.78f, 1.06f, design.tail}, {0.16f, 0.1f}, -1);
    truck.Add(BoxBetween({-1.12f, 0.98f, design.tail + 0.005f}, {1.12f, 1.15f, design.tail + 0.08f}).Paint(Iron));
}

// Builds the open bed with its boards and posts. The space below the floor is blocked by Truck(),
// so only the side boards are blocked here, and the tailgate adds no block.
void AddBed(Blueprint& truck, float tail) {
    constexpr float Board = 0.5f;
    truck.Add(
        BoxBetween({-HalfBed, BedFloor - 0.12f, tail}, {HalfBed, BedFloor, BedFront}).Paint(Patterned.Shaded(0.9f)));
    const Shape board = BoxBetween({HalfBed - 0.05f, BedFloor, tail}, {HalfBed, BedFloor + Board, BedFront}, 0.012f);
    truck.Add(Shape(board).Mirror());
    truck.Add(BoxBetween({-HalfBed, BedFloor, BedFront - 0.05f}, {HalfBed, BedFloor + Board, BedFront}));
    truck.Add(BoxBetween({-HalfBed, BedFloor, tail}, {HalfBed, BedFloor + Board, tail + 0.05f}, 0.012f));
    // Fits posts at least 0.85 apart, apart from a small end margin. With a tail of -2.95 that is
    // 3.37 / 0.85 = 3.96, cut to 3, plus 1 = 4 posts, and a step of 3.27 / 3 = 1.09. The last post
    // then ends 0.01 short of BedFront. The bed must be at least 0.85 long, or the step would
    // divide by zero.
    const int posts = static_cast<int>((BedFront - tail) / 0.85f) + 1;
    const float step = (BedFront - tail - 0.1f) / static_cast<float>(posts - 1);
    truck.Add(BoxBetween({HalfBed, BedFloor - 0.1f, tail + 0.02f}, {HalfBed + 0.035f, BedFloor + Board, tail + 0.09f})
                  .Repeat(posts, {0, 0, step})
                  .Mirror()
                  .Paint(Patterned.Shaded(0.86f)));

    truck.Block({-HalfBed, BedFloor, tail}, {0.06f - HalfBed, BedFloor + 0.5f, BedFront}, true);
    truck.Block({HalfBed - 0.06f, BedFloor, tail}, {HalfBed, BedFloor + 0.5f, BedFront}, true);
}

/// A canvas that sags between its bows. It is open at the back.
void AddCanvas(Blueprint& truck, float tail) {
    // Half of the bow, from its foot up to the ridge; Symmetric supplies the other side. The foot
    // hangs outside the boards and 0.06 below their top edge, so no gap shows.
    const Outline bow = Symmetric(
        {{HalfBed + 0.015f, BedFloor + 0.44f}, {HalfBed + 0.015f, 2.5f}, {HalfBed - 0.14f, 2.76f}, {0.5f, 2.93f}});
    constexpr int Bays = 4;
    const float back = tail + 0.04f;
    std::vector<Path> rows;
    // Even rows are bows and odd rows the sagging cloth between them, so four bays need nine rows.
    // A sagging row drops the ridge from 2.93 to about 2.89 and draws the sides in, while the
    // offset of 0.06 keeps the foot near 1.74.
    for (int row = 0; row <= 2 * Bays; ++row) {
        const float z = Lerp(back, BedFront, static_cast<float>(row) / (2 * Bays));
        rows.push_back(Section(row % 2 == 0 ? bow : Placed(bow, {0, 0.06f}, {0.972f, 0.966f}), Along::Z, {0, 0, z}));
    }
    Shape canvas = Sheet(rows).TwoSided().Flat();
    const Outline hoop = Inset(bow, 0.02f);
    // Closes the front end only. It is added before the paint so that it gets the same canvas
    // colour.
    canvas.Add(Polygon(Section(bow, Along::Z, {0, 0, BedFront - 0.02f})).TwoSided());
    canvas.Paint(Canvas);
    truck.Add(canvas);
    truck.Add(Tube(Section(hoop, Along::Z, {0, 0, back + 0.02f}), 0.022f, 4).Paint(Iron));
    // Only a thin slab below the ridge is blocked, not the cloth sides.
    truck.Block({0.2f - HalfBed, 2.82f, back}, {HalfBed - 0.2f, 2.88f, BedFront});
    // The rear flap is rolled up.
    truck.Add(Roll({-0.8f, 2.7f, back - 0.03f}, {0.8f, 2.7f, back - 0.03f}, 0.08f));
}

/// Benches along both sides, whose riders leave over the tailgate.
void AddBenches(Blueprint& truck, float tail, int riders, bool isEnclosed) {
    // Two riders share a row, one on each side. Expects an even number of at least two, since the
    // halving rounds down and the result is a divisor below.
    const int rows = riders / 2;
    const float step = (BedFront - tail - 0.9f) / static_cast<float>(rows);
    for (int seat = 0; seat < riders; ++seat) {
        const float side = seat % 2 == 0 ? -1 : 1;
        const int row = seat / 2;
        // Keeps 0.45 free at both ends and centres each rider in a row. Eight riders and a tail of
        // -2.95 give a step of 2.47 / 4 = 0.62, with rows from about -0.34 to -2.19.
        const float z = BedFront - 0.45f - step * (static_cast<float>(row) + 0.5f);
        // Appended to the list, so riders come after any seats already there. The exit is on the
        // ground, 0.7 behind the tail, and the yaw turns the two benches opposite ways.
        truck.places.seats.push_back({.pose{{side * 0.86f, BedFloor, z}, Euler(0, -90 * side, 0)},
                                      .exit{side * 0.6f, 0, tail - 0.7f},
                                      .isEnclosed = isEnclosed});
    }
    truck.Furnish(
        BoxBetween({0.66f, BedFloor + 0.27f, tail + 0.2f}, {1.1f, BedFloor + 0.32f, BedFront - 0.3f})
            .Add(BoxBetween({0.7f, BedFloor, -0.4f}, {0.76f, BedFloor + 0.27f, -0.3f}).Repeat(2, {0, 0, tail + 1.05f}))
            .Paint(Wood)
            .Mirror());
}

/// A box of plates with slits for windows, and a door at the back.
void AddArmouredBox(Blueprint& truck, float tail) {
    constexpr float Roof = 2.92f;
    const std::vector<Rect> slits{{{0.08f, 0.48f}, {0.2f, 0.66f}},
                                  {{0.3f, 0.48f}, {0.42f, 0.66f}},
                                  {{0.52f, 0.48f}, {0.64f, 0.66f}},
                                  {{0.74f, 0.48f}, {0.86f, 0.66f}}};
    // Reuses the cab's builder for the box, with slits in place of windows. The plates and the
    // door below are placed by hand to follow its slopes: the back leans in by 0.08 over a height
    // of 1.64, which is about 0.07 at the door's top of 2.74. A change to the roof, belt, lean or
    // rake needs new corners there.
    AddCabin(truck, {.halfWidth = HalfBed + 0.02f,
                     .lean = 0.14f,
                     .belt = BedFloor - 0.02f,
                     .roof = Roof,
                     .back = tail,
                     .front = BedFront,
                     .backRake = 0.08f,
                     .frontRake = 0.14f,
                     .sides = slits,
                     .rear{{{0.4f, 0.5f}, {0.6f, 0.68f}}},
                     .thickness = 0.08f});
    truck.Add(BoxBetween({-HalfBed, BedFloor - 0.1f, tail}, {HalfBed, BedFloor, BedFront}).Paint(Lining));
    truck.Add(Tiles({Vec3(HalfBed + 0.02f, BedFloor + 0.05f, tail + 0.12f),
                     {HalfBed + 0.02f, BedFloor + 0.05f, BedFront - 0.12f},
                     {HalfBed - 0.035f, 1.98f, BedFront - 0.15f},
                     {HalfBed - 0.035f, 1.98f, tail + 0.14f}},
                    4, 1, 0.035f)
                  .Mirror());
    truck.Add(Tiles({Vec3(-0.5f, BedFloor + 0.04f, tail),
                     {0.5f, BedFloor + 0.04f, tail},
                     {0.48f, 2.02f, tail + 0.035f},
                     {-0.48f, 2.02f, tail + 0.035f}},
                    1, 1, 0.045f));
    truck.Add(ClosedDoor({Vec3(-0.57f, BedFloor + 0.02f, tail),
                          {0.57f, BedFloor + 0.02f, tail},
                          {0.54f, Roof - 0.18f, tail + 0.07f},
                          {-0.54f, Roof - 0.18f, tail + 0.07f}}));
    truck.Add(BoxBetween({-0.4f, 0.68f, tail - 0.28f}, {0.4f, 0.73f, tail}).Paint(Iron));
    // Plates for the cab doors. They are added here because AddCab() is shared with the trucks
    // that have none.
    truck.Add(Tiles({Vec3(HalfCab, 1.32f, CabBack + 0.08f),
                     {HalfCab, 1.32f, Scuttle - 0.1f},
                     {HalfCab, Belt - 0.03f, Scuttle - 0.1f},
                     {HalfCab, Belt - 0.03f, CabBack + 0.08f}},
                    2, 1, 0.035f)
                  .Mirror());
    truck.Add(Hatch({0.6f, 0.8f}).Move({0, Roof + 0.09f, -0.9f}).Repeat(2, {0, 0, -1.3f}));
    // One solid block for the whole box, narrowed towards the roof like its walls, unlike the
    // canvas truck, where only the boards and the top are blocked.
    truck.Block({{tail, BedFloor}, {tail + 0.08f, Roof + 0.1f}, {BedFront - 0.14f, Roof + 0.1f}, {BedFront, BedFloor}},
                2 * HalfBed - 0.1f);
}

/// Stakes, and a load that is lashed down: crates, a tank and a folded crane.
void AddFlatBed(Blueprint& truck, float tail) {
    truck.Add(
        BoxBetween({-HalfBed, BedFloor - 0.12f, tail}, {HalfBed, BedFloor, BedFront}).Paint(Patterned.Shaded(0.9f)));
    truck.Add(BoxBetween({-HalfBed, BedFloor, BedFront - 0.06f}, {HalfBed, BedFloor + 1, BedFront}));
    truck.Add(BoxBetween({HalfBed - 0.08f, BedFloor, tail + 0.05f}, {HalfBed, BedFloor + 0.5f, tail + 0.13f})
                  .Repeat(4, {0, 0, 1.2f})
                  .Mirror()
                  .Paint(Iron));
    constexpr Color Crate = Plain(0x6E6A4C);
    // The height of the centre is half the crate's height, 0.45 of 0.9, so that it stands on the
    // floor.
    truck.Add(Box({1.0f, 0.9f, 1.5f}, 0.04f).Move({-0.56f, BedFloor + 0.45f, -0.75f}).Paint(Crate));
    truck.Add(Box({0.95f, 0.65f, 1.5f}, 0.04f).Move({0.56f, BedFloor + 0.33f, -0.75f}).Paint(Crate.Shaded(0.85f)));
    truck.Add(Rod({0, BedFloor + 0.62f, -3.6f}, {0, BedFloor + 0.62f, -1.8f}, 0.6f, 10).Paint(Plain(0x6B6E66)));
    truck.Add(
        BoxBetween({-0.66f, BedFloor, -3.3f}, {0.66f, BedFloor + 0.3f, -3.12f}).Repeat(2, {0, 0, 1.2f}).Paint(Iron));
    truck.Add(Box({0.34f, 0.5f, 0.34f}, 0.04f).Move({0.7f, BedFloor + 0.25f, tail + 0.36f}));
    truck.Add(
        Beam({0.7f, BedFloor + 0.5f, tail + 0.36f}, {0.7f, BedFloor + 1.35f, tail + 0.36f}, Vec2(0.16f))
            .Add(Beam({0.7f, BedFloor + 1.3f, tail + 0.4f}, {-0.75f, BedFloor + 1.05f, tail + 0.36f}, Vec2(0.14f)))
            .Paint(Plain(0xA8791F)));
    truck.Block({-1.05f, BedFloor, -3.6f}, {1.05f, BedFloor + 1, BedFront});
}

// Furnishes the cab and adds its blocks. The driver's place is passed to the seat, the steering
// wheel and the dashboard alike, so moving it keeps them together. Both exits are on the ground,
// beyond the cab's half width of 1.12.
void AddDriversCab(Blueprint& truck) {
    const SeatPlace driver{.posture = Posture::Driving, .pose{{-0.52f, CabFloor, 1.46f}}, .exit{-1.8f, 0, 1.4f}};
    AddSteeringWheel(truck, driver, 0.21f);
    AddSeat(truck, driver);
    AddSeat(truck, {.pose{{0.52f, CabFloor, 1.46f}}, .exit{1.8f, 0, 1.4f}});
    AddDashboard(truck, driver, Dashboard::Truck, 1.03f, {Scuttle + 0.01f, Belt + 0.05f});
    truck.Furnish(BoxBetween({-0.2f, CabFloor, 1.3f}, {0.2f, 1.38f, Scuttle}, 0.05f).Paint(Lining));
    AddMast(truck, {-0.95f, RoofEdge + 0.08f, CabBack + 0.14f}, 1.1f);
    AddFlagPatch(truck, {HalfCab + 0.035f, 1.42f, 1.28f}, 0.2f, Axis::Right);
    AddFlagPatch(truck, {-HalfCab - 0.035f, 1.42f, 1.28f}, 0.2f, -Axis::Right);
    // Blocks the cab up to the belt, and the next block its roof. The band of windows between 1.78
    // and 2.42 stays unblocked here.
    truck.Block({{CabBack, 0.8f}, {CabBack, Belt}, {Scuttle, Belt}, {Nose + 0.1f, 1.5f}, {Nose + 0.15f, 0.6f}},
                2 * HalfCab);
    truck.Block({-1.1f, RoofEdge, CabBack}, {1.1f, RoofEdge + 0.12f, Scuttle - 0.24f});
}

}  // namespace

Blueprint Truck(const VehicleItem& vehicle) {
    const auto found = std::ranges::find(Designs(), vehicle.id, &TruckDesign::id);
    // An unknown id gets the first design instead of failing.
    const TruckDesign& design = found == Designs().end() ? Designs().front() : *found;
    const float tail = design.tail;
    Blueprint truck(design.paint);
    AddCab(truck);
    AddDriversCab(truck);
    AddChassis(truck, design);
    // Blocks the space under the bed as far as the back of the cab, including the chest, for every
    // load. The load functions therefore block only what stands above the floor.
    truck.Block({-HalfBed, 0.8f, tail}, {HalfBed, BedFloor, CabBack});
    // The driver and the passenger in the cab take two of the places: ten in all leave eight for
    // the benches. The flat bed ignores this number.
    const int riders = vehicle.passanger - 2;
    switch (design.load) {
        case Load::Canvas:
            AddBed(truck, tail);
            AddCanvas(truck, tail);
            AddBenches(truck, tail, riders, false);
            truck.Add(Shovel(1.1f).Rotate({0, 0, 90}).Move({HalfBed + 0.05f, 1.52f, -0.6f}));
            AddBadgePatch(truck, {0, 1.55f, tail}, 0.34f, -Axis::Forward);
            break;
        case Load::ArmouredBox:
            AddArmouredBox(truck, tail);
            AddBenches(truck, tail, riders, true);
            // Sits beside the door, which reaches x = -0.57. The offset and the tilted normal
            // follow the sloping back: 0.08 / 1.64 is a slope of about 0.05, and at 1.7, which is
            // 0.42 above the belt, that makes 0.02.
            AddBadgePatch(truck, {-0.8f, 1.7f, tail + 0.02f}, 0.34f, {0, 0.05f, -1});
            break;
        case Load::FlatBed:
            AddFlatBed(truck, tail);
            AddBadgePatch(truck, {0, 1.24f, tail}, 0.12f, -Axis::Forward);
            break;
    }
    // Inside the snub nose, between the windscreen's foot at 2.36 and the front at 2.86.
    truck.places.engine = {0, 1.5f, 2.5f};
    return truck;
}

}  // namespace Content::Vehicles
