/*
 * Builds four utility cars that share one lower body and differ in what stands on it. WideUtility
 * looks up the member by the vehicle's id, adds sides, nose, crew and, where there is a rear row,
 * doors, and then calls the member's own function for the top. The tops start from a copy of the
 * same cabin style and change what they need. They come after the shared steps because they add to
 * or alter what those have put into the car, such as the flag patches and the list of seats.
 * Solids for the shared body close the work.
 */
#include "content/models/vehicles/families.h"
#include "content/models/vehicles/instruments.h"
#include "content/models/vehicles/parts.h"
#include "rules/catalogue.h"

/// Utility cars, low and very wide, with the wheels at the corners, a flat bonnet and a hump between the seats.
namespace Content::Vehicles {
namespace {

constexpr float HalfWidth = 1.06f;
constexpr float Sill = 0.6f;
constexpr float Floor = 0.5f;
constexpr float Belt = 1.24f;
constexpr float RoofEdge = 1.86f;
constexpr float Scuttle = 0.85f;
constexpr float Nose = 2.4f;
constexpr float CabBack = -1.3f;
constexpr float Tail = -2.4f;
constexpr float FrontAxle = 1.68f;
constexpr float RearAxle = -1.62f;
// Leaves 0.12 m around the tyre.
constexpr float ArchRadius = 0.58f;
constexpr float Deck = 1.22f;
constexpr WheelStyle Tyre{.radius = 0.46f, .width = 0.31f, .rim = 0.5f, .nuts = 4};

// Makes the lower body that the four cars have in common, together with its axles, rear lamps,
// patches and the places for smoke.
void AddSides(Blueprint& car) {
    Outline side = Underside(Tail, Nose - 0.12f, Sill, {{RearAxle, Tyre.radius}, {FrontAxle, Tyre.radius}}, ArchRadius);
    // Continues the underside from the nose over the bonnet and back to the tail, which closes the
    // loop without a crossing.
    std::ranges::copy(std::array{Vec2(Nose, 0.86f), Vec2(Nose - 0.1f, 1.04f), Vec2(Scuttle, Belt), Vec2(Tail, Deck)},
                      std::back_inserter(side));
    car.Add(SidePlates(side, HalfWidth - 0.07f, HalfWidth, 0.02f));
    for (const float axle : {FrontAxle, RearAxle}) {
        car.Add(ArchLining({axle, Tyre.radius}, ArchRadius, Sill - 0.03f, 0.6f, HalfWidth - 0.03f));
        // Steering goes by the sign of z, so it is the axle ahead of the origin that steers.
        AddAxle(car, {.z = axle, .track = 0.88f, .steers = axle > 0, .wheel = Tyre});
    }
    car.Add(BoxBetween({-1, Sill - 0.12f, Tail + 0.1f}, {1, Sill - 0.06f, Scuttle}).Paint(Lining));
    car.Add(BoxBetween({0.34f, 0.4f, Tail + 0.1f}, {0.46f, 0.54f, Nose - 0.1f}).Paint(Iron).Mirror());
    car.Add(BoxBetween({-1, Sill, Scuttle - 0.06f}, {1, Belt + 0.02f, Scuttle}).Paint(Lining));
    car.Add(BoxBetween({-1, Sill, Tail}, {1, Deck - 0.01f, Tail + 0.05f}));
    // The hump between the seats. It fills the 0.6 m around the middle, while the seats stand 0.62
    // m to either side of it.
    car.Furnish(BoxBetween({-0.3f, Floor, CabBack}, {0.3f, 0.95f, Scuttle - 0.3f}, 0.05f).Paint(Lining));

    const float lamps = 0.94f;
    AddLamps(car, Lamp::Brake, {lamps, 0.9f, Tail}, {0.1f, 0.14f}, -1);
    AddLamps(car, Lamp::Signal, {lamps, 1.05f, Tail}, {0.1f, 0.1f}, -1);
    car.Add(BoxBetween({-1.02f, 0.5f, Tail - 0.1f}, {1.02f, 0.62f, Tail}, 0.02f).Paint(Iron));
    // AddGunRoof moves these patches outward later, so they have to be in place before a top is
    // added.
    AddFlagPatch(car, {HalfWidth, 0.98f, 0.35f}, 0.18f, Axis::Right);
    AddFlagPatch(car, {-HalfWidth, 0.98f, 0.35f}, 0.18f, -Axis::Right);
    AddBadgePatch(car, {0.55f, 0.94f, Tail}, 0.28f, -Axis::Forward);
    car.places.exhausts = {{{-0.7f, 0.48f, Tail - 0.08f}, Euler(0, 180, 0)}};
    car.places.engine = {0, 1.1f, 1.6f};
}

// Closes the front between the side plates. At 1.99 m wide, the slab reaches 5 mm past the plates'
// inner faces on either side.
void AddNose(Blueprint& car) {
    car.Add(Slab({{Scuttle - 0.02f, Sill},
                  {Scuttle - 0.02f, Belt + 0.01f},
                  {Nose - 0.16f, 1.06f},
                  {Nose - 0.03f, 0.97f},
                  {Nose, 0.72f},
                  {Nose - 0.1f, Sill}},
                 2 * HalfWidth - 0.13f, 0.03f));
    // The bonnet falls 0.18 m over 1.39 m, which is about 7.4 degrees. The two ends repeat the
    // slab's points above, without the extra centimetre at the scuttle.
    const float slope = Degrees(std::atan2(Belt - 1.06f, Nose - 0.16f - Scuttle));
    // The middle of the bonnet's surface, at y 1.16 and z 1.545; parts are turned about the origin
    // and then moved here.
    const Vec3 middle(0, (Belt + 1.06f) / 2 + 0.01f, (Scuttle + Nose - 0.16f) / 2);
    // Two raised ribs along the bonnet, a row of vents across it, and a grille of long slots.
    car.Add(Box({0.1f, 0.05f, 1.2f}, 0.02f).Rotate({slope, 0, 0}).Move(middle + Vec3(0.62f, 0.01f, 0)).Mirror());
    // The offset of 0.28 is applied before the turn, so it shifts the vents along the slope and
    // not straight ahead.
    car.Add(Vents({0, 0.004f, 0.28f}, {0.7f, 0.045f}, 4, {0, 0, 0.09f}, Along::Y).Rotate({slope, 0, 0}).Move(middle));
    car.Add(Vents({0, 0.77f, Nose - 0.005f}, {0.96f, 0.045f}, 3, {0, 0.075f, 0}, Along::Z));
    AddLamps(car, Lamp::Head, {0.75f, 0.87f, Nose - 0.005f}, {0.24f, 0.12f});
    AddLamps(car, Lamp::Signal, {0.75f, 0.76f, Nose - 0.005f}, {0.24f, 0.05f});
    car.Add(BoxBetween({-1.0f, 0.52f, Nose - 0.05f}, {1.0f, 0.66f, Nose + 0.1f}, 0.03f).Paint(Iron));
    car.Add(TowHook().Move({0.5f, 0.6f, Nose + 0.08f}).Mirror());
    car.Add(Mirrors({HalfWidth - 0.04f, Belt, Scuttle - 0.02f}, {HalfWidth + 0.18f, Belt + 0.14f, Scuttle + 0.02f},
                    {0.17f, 0.2f}));
}

// Adds the driver first and the neighbour second, the order in which the places list them. A top
// may add further seats behind these.
void AddCrew(Blueprint& car, bool hasRear) {
    const SeatPlace driver{.posture = Posture::Driving, .pose{{-0.62f, Floor, 0.05f}}, .exit{-1.75f, 0, 0}};
    AddSteeringWheel(car, driver, 0.19f);
    AddSeat(car, driver);
    AddSeat(car, {.pose{{0.62f, Floor, 0.05f}}, .exit{1.75f, 0, 0}});
    if (hasRear) {
        AddSeat(car, {.pose{{-0.62f, Floor, -0.85f}}, .exit{-1.75f, 0, -0.75f}});
        AddSeat(car, {.pose{{0.62f, Floor, -0.85f}}, .exit{1.75f, 0, -0.75f}});
    }
    // Ends 6 cm above the belt, about where the windscreen panes of Cabin begin: a tenth of the
    // 0.62 m between belt and roof.
    AddDashboard(car, driver, Dashboard::Car, 0.98f, {Scuttle - 0.03f, Belt + 0.06f});
}

// The closed cab from which the tops start. It is returned by value, so a top can change its copy
// without touching the others.
CabinStyle Cabin() {
    return {.halfWidth = HalfWidth - 0.02f,
            .lean = 0.1f,
            .belt = Belt,
            .roof = RoofEdge,
            .back = CabBack,
            .front = Scuttle,
            .frontRake = 0.28f,
            .sides{{{0.06f, 0.1f}, {0.46f, 0.84f}}, {{0.54f, 0.1f}, {0.9f, 0.84f}}},
            .windscreen{{{0.05f, 0.1f}, {0.48f, 0.88f}}, {{0.52f, 0.1f}, {0.95f, 0.88f}}}};
}

// Draws two doors on each side as seams with a handle. Each pair holds the z of a door's rear and
// front edge, and 4 cm remain between the doors. The handle sits near the rear edge.
void AddDoors(Blueprint& car) {
    for (const Vec2& door : {Vec2(-0.3f, 0.72f), Vec2(-1.0f, -0.34f)}) {
        car.Add(Seams({{door.x, Belt}, {door.x, 0.66f}, {door.y, 0.66f}, {door.y, Belt}}, HalfWidth));
        car.Add(BoxBetween({HalfWidth, 1.08f, door.x + 0.06f}, {HalfWidth + 0.03f, 1.12f, door.x + 0.2f})
                    .Paint(Iron)
                    .Mirror());
    }
}

/// Canvas over the seats and the load, on three bows.
void AddSoftTop(Blueprint& car) {
    CabinStyle cabin = Cabin();
    // Shortens the cabin to a frame around the windscreen, from z 0.3 to 0.85. The front seats, at
    // z 0.05, are then behind it and under the canvas.
    cabin.back = 0.3f;
    cabin.sides = {{{0.12f, 0.1f}, {0.8f, 0.84f}}};
    cabin.rear = {{{0.06f, 0.05f}, {0.94f, 0.9f}}};
    AddCabin(car, cabin);
    // The back has no pane, because the people behind the hoop look through the opening.
    car.panes.RemoveFaces([](const Shape::Spot& spot) { return spot.normal.z < -0.8f; });
    // The back has no sill either, because it would lie across the driver's arms.
    car.bones[HullBone].shape.RemoveFaces([&](const Shape::Spot& spot) {
        // Takes faces within 8 cm of the hoop and between y 1.22 and 1.34, near the middle. The z
        // comes from the cabin style, so it follows a change of the back; the faces exist only
        // once AddCabin has run.
        return std::abs(spot.position.z - cabin.back) < 0.08f && std::abs(spot.position.x) < 0.3f &&
               spot.position.y > Belt - 0.02f && spot.position.y < Belt + 0.1f;
    });
    // Makes one cross-section of the canvas. Sag lowers the ridge and draws the shoulders in, as
    // cloth does between two hoops: with top 1.79 and sag 0.03 the ridge is at 1.76 and the
    // shoulders are 0.94 m from the middle.
    const auto bow = [](float z, float top, float sag) {
        return Section(Symmetric({{HalfWidth - 0.03f, Belt - 0.02f},
                                  {HalfWidth - 0.09f - sag, top - 0.12f},
                                  {HalfWidth - 0.24f, top - sag}}),
                       Along::Z, {0, 0, z});
    };
    // Listed from the tail forward, because the sheet is stretched from each section to the next.
    const std::vector<Path> bows{bow(Tail + 0.06f, 1.68f, 0), bow(-1.9f, 1.79f, 0.03f), bow(-1.35f, 1.95f, 0),
                                 bow(-0.75f, 1.93f, 0.025f),  bow(-0.2f, 1.96f, 0),     bow(0.26f, 1.93f, 0)};
    // The first section is the one at the tail, so its polygon closes the back, while the front
    // stays open toward the windscreen. The cloth has to be two-sided because the people under it
    // see its inner face.
    car.Add(Sheet(bows).Add(Polygon(bows.front())).TwoSided().Flat().Paint(Canvas));
    car.Add(Roll({-0.8f, 1.4f, Tail - 0.06f}, {0.8f, 1.4f, Tail - 0.06f}, 0.1f, Plain(0x4E5440)));
    // Set to the left so that it ends at x 0.13 and leaves the badge patch, which starts at x
    // 0.41, in view.
    car.Add(SpareWheel({.radius = 0.43f, .width = 0.26f, .rim = 0.5f}).Move({-0.3f, 0.98f, Tail - 0.15f}));
    AddMast(car, {0.9f, Deck, Tail + 0.1f}, 1.6f);
}

/// An armoured roof that slopes down to the tail, below a shielded gun.
void AddGunRoof(Blueprint& car) {
    CabinStyle cabin = Cabin();
    cabin.thickness = 0.08f;
    cabin.backRake = 0.05f;
    cabin.sides = {{{0.12f, 0.16f}, {0.44f, 0.78f}}, {{0.56f, 0.16f}, {0.88f, 0.78f}}};
    AddCabin(car, cabin);
    // Starts 6 cm inside the cabin's back, so no gap opens where the slope meets the roof.
    car.Add(Slab({{Tail + 0.03f, Deck - 0.1f},
                  {Tail + 0.03f, Deck + 0.06f},
                  {CabBack - 0.02f, RoofEdge + 0.02f},
                  {CabBack + 0.06f, RoofEdge + 0.02f},
                  {CabBack + 0.06f, Deck - 0.1f}},
                 2 * HalfWidth - 0.2f, 0.04f));
    // Covers the front door with 2 cm to spare at each end; AddDoors draws that door from -0.3 to
    // 0.72.
    car.Add(Tiles({Vec3(HalfWidth, 0.66f, -0.32f),
                   {HalfWidth, 0.66f, 0.74f},
                   {HalfWidth, Belt - 0.03f, 0.74f},
                   {HalfWidth, Belt - 0.03f, -0.32f}},
                  1, 1, 0.04f)
                .Mirror());
    car.Add(ClosedDoor({Vec3(0.73f, 0.66f, Tail - 0.005f),
                        {0.73f, Belt - 0.04f, Tail - 0.005f},
                        {-0.73f, Belt - 0.04f, Tail - 0.005f},
                        {-0.73f, 0.66f, Tail - 0.005f}}));
    // The patches lie at x 1.06 on either side, so stretching x about the middle takes both out to
    // 1.095 and leaves their size in y and z alone.
    car.flagPatches.Scale({1 + 0.035f / HalfWidth, 1, 1});  // onto the plates
    const Vec3 ring(0, RoofEdge + 0.09f, -0.45f);
    // The gunner's soles are 0.95 m below the ring, at y 1.0, which is 5 cm above the hump between
    // the seats. With the upper body outside, this seat hears sounds unmuffled.
    AddGun(car, Mount::ShieldedGun, ring,
           {.posture = Posture::Standing,
            .pose{{0, ring.y - 0.95f, ring.z - 0.2f}},
            .exit{1.75f, 0, -1.5f},
            .isEnclosed = false});
    AddMast(car, {0.9f, Deck + 0.05f, Tail + 0.16f}, 1.6f);
    // The 0.28 repeats the frontRake of Cabin and has to change with it.
    car.Block({{CabBack, Belt}, {CabBack, RoofEdge + 0.1f}, {Scuttle - 0.28f, RoofEdge + 0.1f}, {Scuttle, Belt}}, 2);
}

/// A bed for goods behind a closed cab, with a hoop of lamps.
void AddPickUpBed(Blueprint& car) {
    CabinStyle cabin = Cabin();
    cabin.backRake = 0.16f;
    cabin.rear = {{{0.2f, 0.2f}, {0.8f, 0.8f}}};
    AddCabin(car, cabin);
    car.Add(BoxBetween({-0.98f, 0.86f, Tail + 0.04f}, {0.98f, 0.92f, CabBack + 0.05f}).Paint(Shade));
    // A hoop just behind the cab, 12 cm higher than its roof, which carries the lamps below.
    car.Add(Tube({{0.92f, Deck, CabBack - 0.1f},
                  {0.84f, 1.98f, CabBack - 0.04f},
                  {-0.84f, 1.98f, CabBack - 0.04f},
                  {-0.92f, Deck, CabBack - 0.1f}},
                 0.035f, 5)
                .Paint(Iron));
    // Two lamps that are mirrored to make four. Their undersides are at y 1.96, so they sit in the
    // top bar of the hoop.
    car.Add(Rod({0.3f, 2.04f, CabBack - 0.04f}, {0.3f, 2.04f, CabBack + 0.06f}, 0.08f, 8)
                .Add(Rod({0.6f, 2.04f, CabBack - 0.04f}, {0.6f, 2.04f, CabBack + 0.06f}, 0.08f, 8))
                .Mirror()
                .Paint(Plain(0xB9BCB6)));
    // The crate and the roll both rest on the bed, whose top is at y 0.92: 1.13 less half of 0.42
    // for the crate, and 1.08 less the radius 0.16 for the roll.
    car.Add(Box({0.7f, 0.42f, 0.5f}, 0.03f).Move({-0.5f, 1.13f, -1.75f}).Paint(Wood));
    car.Add(Roll({0.45f, 1.08f, -2.25f}, {0.45f, 1.08f, -1.45f}, 0.16f));
    AddMast(car, {0.9f, Deck, Tail + 0.1f}, 1.5f);
    // Above the belt only the roof is solid here, unlike the cabin under the shielded gun, which
    // is blocked as a whole.
    car.Block({-0.94f, RoofEdge, CabBack}, {0.94f, RoofEdge + 0.1f, Scuttle - 0.28f});
}

/// A high box with two stretchers across from two seats.
void AddAmbulanceBox(Blueprint& car) {
    constexpr float Front = -0.32f;
    constexpr float Roof = 2.26f;
    CabinStyle cabin = Cabin();
    // The cab ends 3 cm ahead of the box, so their two walls do not fall into one plane.
    cabin.back = Front + 0.03f;
    cabin.sides = {{{0.1f, 0.1f}, {0.82f, 0.84f}}};
    AddCabin(car, cabin);
    // The box is a second cabin, 4 cm wider on each side than the cab and 0.4 m higher.
    AddCabin(car, {.halfWidth = HalfWidth + 0.02f,
                   .lean = 0.1f,
                   .belt = Belt - 0.04f,
                   .roof = Roof,
                   .back = Tail,
                   .front = Front,
                   .backRake = 0.12f,
                   .frontRake = 0.26f,
                   .sides{{{0.1f, 0.4f}, {0.24f, 0.74f}}},
                   .rear{{{0.14f, 0.4f}, {0.44f, 0.78f}}, {{0.56f, 0.4f}, {0.86f, 0.78f}}}});
    car.Add(MedicSign({HalfWidth - 0.01f, 1.76f, -1.2f}, 0.5f, {1, 0.1f, 0}).Mirror());
    car.Add(MedicSign({0, Roof + 0.1f, -1.4f}, 0.8f, Axis::Up));
    // The upper edge is 0.11 m further forward than the lower one, because the back of the box
    // rakes by 0.12.
    car.Add(AmbulanceDoors(0.92f, {Tail - 0.005f, Belt}, {Tail + 0.105f, Roof - 0.06f}, 0.66f));
    car.Add(BoxBetween({-0.5f, Roof + 0.06f, Front - 0.5f}, {0.5f, Roof + 0.18f, Front - 0.36f}, 0.02f)
                .Paint(Plain(0x2F5FA8)));
    for (const float z : {-0.95f, -1.55f, -2.0f}) {
        // Three seats along the left wall, turned by 90 degrees to face the stretchers at the
        // right. They leave through the rear doors, 0.8 m behind the tail: the first two at x 0.3,
        // the last at -0.6.
        AddSeat(car, {.pose{{-0.62f, Floor, z}, Euler(0, 90, 0)}, .exit{z < -1.8f ? -0.6f : 0.3f, 0, Tail - 0.8f}});
    }
    for (const float height : {0.9f, 1.52f}) {
        // Added after the seats, because the places list stretchers last. The two lie one above
        // the other, so their exits are set 0.9 m apart along the right side.
        AddStretcher(
            car,
            {.posture = Posture::Lying, .pose{{0.6f, height, -1.3f}}, .exit{1.75f, 0, height < 1 ? -1.8f : -0.9f}});
    }
    AddMast(car, {-0.92f, Belt, Scuttle + 0.12f}, 1.2f);
    car.Block({-1.02f, Roof, Tail}, {1.02f, Roof + 0.1f, Front});
}

}  // namespace

// Looks up the member and builds the car from it; an id that is not listed gives the first one,
// with the soft top.
Blueprint WideUtility(const VehicleItem& vehicle) {
    struct Member {
        int id;
        Color paint;
        bool hasRearSeats;
        // The function that finishes the car. It may count on sides, nose, front seats and, if the
        // member has them, rear seats and doors being there.
        void (*addTop)(Blueprint& car);
    };
    // The last member has no rear row because its box begins at z -0.32, ahead of where those
    // seats would stand.
    constexpr std::array<Member, 4> Members{{{13, {0.42f, 0.45f, 0.32f, 1}, true, AddSoftTop},
                                             {14, {0.6f, 0.54f, 0.41f, 1}, true, AddGunRoof},
                                             {22, {0.62f, 0.2f, 0.15f, 1}, true, AddPickUpBed},
                                             {40, {0.45f, 0.47f, 0.38f, 1}, false, AddAmbulanceBox}}};
    const auto found = std::ranges::find(Members, vehicle.id, &Member::id);
    const Member& member = found == Members.end() ? Members.front() : *found;

    Blueprint car(member.paint);
    AddSides(car);
    AddNose(car);
    AddCrew(car, member.hasRearSeats);
    if (member.hasRearSeats) {
        AddDoors(car);
    }
    member.addTop(car);

    // These solids leave the cab open between bonnet, floor, load and side walls, so that the
    // people in it are not inside a solid.
    car.Block({{Scuttle, 0.5f}, {Scuttle, Belt}, {Nose - 0.1f, 1.05f}, {Nose + 0.08f, 0.55f}}, 2 * HalfWidth);
    car.Block({-HalfWidth, 0.4f, Tail - 0.08f}, {HalfWidth, 0.6f, Scuttle});
    car.Block({-HalfWidth, 0.6f, Tail}, {HalfWidth, Deck, CabBack});
    // The side walls of the cab, 8 cm thick, are the solids that pass true; they cover the stretch
    // in which AddDoors draws the doors.
    car.Block({-HalfWidth, 0.6f, CabBack}, {0.08f - HalfWidth, Belt, Scuttle}, true);
    car.Block({HalfWidth - 0.08f, 0.6f, CabBack}, {HalfWidth, Belt, Scuttle}, true);
    return car;
}

}  // namespace Content::Vehicles
