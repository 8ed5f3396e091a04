/*
 * Assembles three open vehicles from plain shapes, and OpenFrame picks one by the id of the
 * catalogue item. Each builder starts a Blueprint with its paint colour and adds axles, body,
 * frame, lamps, seats and markings, then the blocks and the places of exhaust and engine.
 * Positions are in metres, with z forward, y up from the ground and x to the right. Many parts
 * rest on others through matching numbers rather than shared constants, so moving one usually
 * means moving its neighbours.
 */
#include "content/models/vehicles/families.h"
#include "content/models/vehicles/instruments.h"
#include "content/models/vehicles/parts.h"
#include "rules/catalogue.h"

/// Tubes, seats and wheels: a raider for long patrols, a buggy and a quad.
namespace Content::Vehicles {
namespace {

// Four sides are enough for tubes this thin and keep the many bars cheap.
Shape Frame(const Path& path, float radius = 0.03f) {
    return Tube(path, radius, 4).Paint(Iron);
}

/// A seat in an open vehicle. It is visible from afar, and outside sounds are not muffled.
SeatPlace OpenSeat(Vec3 floor, float exitX, Posture posture = Posture::Sitting) {
    // The exit lies on the ground beside the seat, so `exitX` must reach beyond the body; its sign
    // picks the side.
    return {.posture = posture, .pose{floor}, .exit{exitX, 0, floor.z}, .isEnclosed = false};
}

void AddTailLamps(Blueprint& car, Vec3 center, float size) {
    AddLamps(car, Lamp::Brake, center, Vec2(size), -1);
    // The signal lamp sits 1.25 sizes above the brake lamp: with a size of 0.1 the centres are
    // 0.125 m apart.
    AddLamps(car, Lamp::Signal, center + Vec3(0, size * 1.25f, 0), Vec2(size), -1);
}

Blueprint Raider() {
    constexpr float HalfWidth = 1.02f;
    constexpr float Floor = 0.56f;
    constexpr float Nose = 2.55f;
    constexpr float Tail = -2.55f;
    constexpr WheelStyle Tyre{.radius = 0.5f, .width = 0.33f, .rim = 0.52f};
    Blueprint car({0.58f, 0.5f, 0.36f, 1});
    for (const float axle : {1.7f, -1.6f}) {
        AddAxle(car, {.z = axle, .track = 0.86f, .steers = axle > 0, .wheel = Tyre});
        // A bent sheet over each wheel in place of an arch.
        car.Add(SidePlates({{axle - 0.62f, 0.84f},
                            {axle - 0.42f, 1.07f},
                            {axle + 0.42f, 1.07f},
                            {axle + 0.62f, 0.84f},
                            {axle + 0.64f, 0.87f},
                            {axle + 0.43f, 1.11f},
                            {axle - 0.43f, 1.11f},
                            {axle - 0.64f, 0.87f}},
                           0.64f, HalfWidth + 0.02f));
    }
    car.Add(BoxBetween({-0.66f, Floor - 0.08f, Tail + 0.15f}, {0.66f, Floor, 1.1f}).Paint(Lining));
    // The rails reach 2 cm into the floor plate, whose underside is at Floor - 0.08, so no gap
    // shows between them.
    car.Add(BoxBetween({0.3f, 0.4f, Tail + 0.1f}, {0.42f, Floor - 0.06f, Nose - 0.2f}).Mirror().Paint(Iron));
    car.Add(
        Slab({{0.95f, Floor}, {0.95f, 1.2f}, {1.7f, 1.16f}, {Nose - 0.1f, 0.94f}, {Nose, 0.66f}, {Nose - 0.15f, Floor}},
             1.24f, 0.04f));
    // The step follows the slope of the nose, which recedes 0.1 m over a rise of 0.28: for 0.065
    // up that is 0.023 back. All three slots therefore stay about 6 mm in front of the sheet.
    car.Add(Vents({0, 0.71f, Nose - 0.012f}, {0.8f, 0.04f}, 3, {0, 0.065f, -0.023f}, Along::Z));
    AddLamps(car, Lamp::Head, {0.8f, 0.96f, Nose - 0.2f}, Vec2(0.18f));
    AddLamps(car, Lamp::Signal, {0.8f, 0.8f, Nose - 0.2f}, Vec2(0.08f));
    // Housings for the lamps above: their front is at Nose - 0.2, the same depth as the lamps.
    // Move them together.
    car.Add(BoxBetween({0.64f, 0.72f, Nose - 0.32f}, {0.94f, 1.08f, Nose - 0.2f}, 0.02f).Mirror());
    car.Add(BoxBetween({-0.95f, 0.5f, Nose - 0.06f}, {0.95f, 0.64f, Nose + 0.08f}, 0.03f).Paint(Iron));

    // Panniers between the wheels.
    car.Add(BoxBetween({0.68f, 0.52f, -0.9f}, {HalfWidth, 0.92f, 0.98f}, 0.03f).Mirror());
    // The roll's lower edge, 1.04 - 0.13 = 0.91, sinks 1 cm into the pannier. The cans stand on
    // its top at 0.92, two on each side.
    car.Add(Roll({0.86f, 1.04f, -0.85f}, {0.86f, 1.04f, -0.1f}, 0.13f).Mirror());
    car.Add(JerryCan().Move({0.9f, 0.92f, 0.2f}).Repeat(2, {0, 0, 0.38f}).Mirror().Paint(Plain(0x5A5B42)));
    car.Add(BoxBetween({-0.98f, Floor, Tail}, {0.98f, 1.16f, Tail + 0.5f}, 0.03f));
    car.Add(SpareWheel({.radius = 0.48f, .width = 0.3f, .rim = 0.52f}).Move({0, 0.98f, Tail - 0.16f}));
    AddTailLamps(car, {0.86f, 0.72f, Tail}, 0.1f);

    // The cage, and a ring for the gun on top of its rear half.
    car.Add(Frame({{0.86f, 1.16f, 0.98f},
                   {0.7f, 1.86f, 0.55f},
                   {0.62f, 1.9f, -0.4f},
                   {0.64f, 1.5f, -0.62f},
                   {0.66f, 1.46f, -1.7f},
                   {0.7f, 1.1f, Tail + 0.3f}},
                  0.035f)
                .Mirror());
    // These are three points of the cage's path, repeated by hand. Each bar runs from the point to
    // its mirror image, so it meets both side tubes only while the numbers agree.
    for (const Vec3& bar : {Vec3(0.7f, 1.86f, 0.55f), Vec3(0.62f, 1.9f, -0.4f), Vec3(0.66f, 1.46f, -1.7f)}) {
        car.Add(Frame({bar, bar * Vec3(-1, 1, 1)}));
    }
    // The rear tubes fall from 1.5 to 1.46 m, so the ring rests on them. The gunner's place is
    // derived from its z and follows when it moves.
    const Vec3 ring(0, 1.5f, -1.15f);
    const SeatPlace driver = OpenSeat({-0.36f, Floor, 0.1f}, -1.7f, Posture::Driving);
    AddSteeringWheel(car, driver, 0.19f);
    // Only the z of the last argument counts for an open dashboard. The seat's 0.1 + 0.64 = 0.74
    // is less than 0.95 - 0.1, so the reach of the driver decides.
    AddDashboard(car, driver, Dashboard::Open, 0, {0.95f, 1.22f});
    AddSeat(car, driver);
    AddSeat(car, OpenSeat({0.36f, Floor, 0.1f}, 1.7f));
    // Turned by 180 degrees to look back over the tail. It is written out because OpenSeat can
    // neither turn a seat nor set the exit's z apart from it.
    AddSeat(car, {.pose{{0, Floor, -1.85f}, Euler(0, 180, 0)}, .exit{1.7f, 0, -2.2f}, .isEnclosed = false});
    AddGun(car, Mount::LightGun, ring,
           {.posture = Posture::Standing, .pose{{0, Floor, ring.z - 0.12f}}, .exit{-1.7f, 0, -1}, .isEnclosed = false});
    car.Add(SmokeLaunchers(3).Move({0.6f, 1.18f, 1.2f}).Mirror());
    AddMast(car, {0.9f, 1.14f, Tail + 0.1f}, 1.7f);
    AddFlagPatch(car, {HalfWidth, 0.72f, 0.6f}, 0.17f, Axis::Right);
    AddFlagPatch(car, {-HalfWidth, 0.72f, 0.6f}, 0.17f, -Axis::Right);
    // The direction leans forward like the bonnet, which falls 0.04 m over 0.75, and the patch
    // lies a few millimetres above it.
    AddBadgePatch(car, {0, 1.19f, 1.25f}, 0.34f, {0, 1, 0.05f});

    // Three simple volumes follow the bonnet, the panniers and the rear box with its spare wheel.
    // They meet or overlap slightly at the joints, and the cage gets none here.
    car.Block({{0.95f, 0.45f}, {0.95f, 1.2f}, {Nose - 0.1f, 0.94f}, {Nose + 0.06f, 0.5f}}, 1.9f);
    car.Block({-HalfWidth, 0.42f, Tail}, {HalfWidth, 0.9f, 0.98f});
    car.Block({-0.98f, 0.9f, Tail - 0.2f}, {0.98f, 1.16f, Tail + 0.5f});
    car.places.exhausts = {{{0.5f, 0.5f, Tail - 0.05f}, Euler(0, 180, 0)}};
    car.places.engine = {0, 1.15f, 1.7f};
    return car;
}

Blueprint Buggy() {
    constexpr float Floor = 0.42f;
    constexpr float Top = 1.84f;
    Blueprint car({0.62f, 0.47f, 0.2f, 1});
    AddAxle(car, {.z = 1.12f,
                  .track = 0.74f,
                  .steers = true,
                  .wheel{.radius = 0.41f, .width = 0.22f, .rim = 0.55f, .sides = 10}});
    AddAxle(car, {.z = -1.1f, .track = 0.74f, .wheel{.radius = 0.43f, .width = 0.3f, .rim = 0.5f, .sides = 10}});
    car.Add(BoxBetween({-0.58f, Floor - 0.06f, -0.75f}, {0.58f, Floor, 0.95f}).Paint(Lining));
    car.Add(Slab({{0.72f, Floor}, {0.7f, 0.86f}, {1.36f, 0.72f}, {1.5f, 0.56f}, {1.42f, 0.4f}}, 0.86f, 0.04f));
    car.Add(BoxBetween({0.56f, 0.44f, -0.6f}, {0.62f, 0.74f, 0.7f}).Mirror());
    car.Add(BoxBetween({-0.36f, 0.46f, -1.45f}, {0.36f, 0.86f, -0.8f}, 0.03f).Paint(Iron));
    // The pipe starts inside the engine block, so its end is hidden, and climbs to the rear. The
    // exhaust place below lies just beyond its tip and is tilted up by 20 degrees to match.
    car.Add(Rod({0.2f, 0.62f, -1.4f}, {0.2f, 0.74f, -1.66f}, 0.05f, 6).Paint(Steel));

    car.Add(Frame({{0.42f, 0.44f, 1.5f},
                   {0.6f, 0.84f, 0.86f},
                   {0.62f, Top - 0.02f, 0.24f},
                   {0.6f, Top, -0.56f},
                   {0.5f, 0.94f, -1.5f},
                   {0.42f, 0.46f, -1.5f}})
                .Mirror());
    car.Add(Frame({{0.62f, 0.72f, 0.8f}, {0.62f, 1.0f, 0.1f}, {0.6f, 1.02f, -0.7f}}, 0.025f).Mirror());
    // As on the Raider, these repeat points of the frame above and must change with it.
    for (const Vec3& bar : {Vec3(0.62f, Top - 0.02f, 0.24f), Vec3(0.6f, Top, -0.56f), Vec3(0.5f, 0.94f, -1.5f)}) {
        car.Add(Frame({bar, bar * Vec3(-1, 1, 1)}));
    }
    // The sheet rests on the tubes: their centre is at Top at the rear and their radius is 0.03.
    car.Add(BoxBetween({-0.58f, Top + 0.03f, -0.56f}, {0.58f, Top + 0.05f, 0.28f}));
    car.Add(Roll({-0.34f, 1.08f, -1.2f}, {0.34f, 1.08f, -1.2f}, 0.11f));

    AddLamps(car, Lamp::Head, {0.26f, 0.62f, 1.5f}, Vec2(0.13f));
    AddLamps(car, Lamp::Signal, {0.4f, 0.48f, 1.48f}, Vec2(0.06f));
    AddTailLamps(car, {0.3f, 0.66f, -1.46f}, 0.07f);
    const SeatPlace driver = OpenSeat({-0.28f, Floor, -0.12f}, -1.35f, Posture::Driving);
    AddSteeringWheel(car, driver, 0.16f);
    AddDashboard(car, driver, Dashboard::Open, 0, {0.72f, 0.96f});
    AddSeat(car, driver);
    AddSeat(car, OpenSeat({0.28f, Floor, -0.12f}, 1.35f));
    AddMast(car, {0.46f, 0.94f, -1.5f}, 1.8f);
    AddFlagPatch(car, {0.62f, 0.59f, 0.4f}, 0.14f, Axis::Right);
    AddFlagPatch(car, {-0.62f, 0.59f, 0.4f}, 0.14f, -Axis::Right);
    AddBadgePatch(car, {0, 0.81f, 1.02f}, 0.3f, {0, 1, 0.2f});

    car.Block({{-1.5f, 0.38f}, {-1.5f, 0.9f}, {-0.6f, 0.72f}, {0.7f, 0.86f}, {1.5f, 0.6f}, {1.45f, 0.4f}}, 1.24f);
    // The roof has a block of its own, which leaves the space between it and the body open around
    // the crew.
    car.Block({-0.6f, Top - 0.04f, -0.6f}, {0.6f, Top + 0.05f, 0.3f});
    car.places.exhausts = {{{0.2f, 0.76f, -1.7f}, Euler(-20, 180, 0)}};
    car.places.engine = {0, 0.9f, -1.1f};
    return car;
}

Blueprint Quad() {
    constexpr float Footrest = 0.3f;
    // The riders' places are given at the footrests, so the saddle's height is tied to them and
    // follows when they move.
    constexpr float Saddle = Footrest + 0.5f;
    constexpr WheelStyle Tyre{.radius = 0.31f, .width = 0.25f, .rim = 0.5f, .sides = 10};
    Blueprint quad({0.4f, 0.42f, 0.3f, 1});
    AddAxle(quad, {.z = 0.66f, .track = 0.43f, .steers = true, .wheel = Tyre});
    AddAxle(quad, {.z = -0.66f, .track = 0.43f, .wheel = Tyre});
    quad.Add(BoxBetween({-0.14f, 0.27f, -0.72f}, {0.14f, 0.62f, 0.72f}, 0.03f).Paint(Iron));
    quad.Add(Slab({{-0.2f, 0.6f}, {0.02f, Saddle + 0.02f}, {0.36f, Saddle + 0.08f}, {0.62f, 0.74f}, {0.6f, 0.58f}},
                  0.32f, 0.04f));
    quad.Add(Slab({{-0.92f, Saddle - 0.08f},
                   {-0.9f, Saddle + 0.02f},
                   {-0.5f, Saddle},
                   {0.02f, Saddle},
                   {0.08f, Saddle - 0.1f}},
                  0.3f, 0.03f)
                 .Paint(Leather));
    for (const float axle : {0.66f, -0.66f}) {
        quad.Add(SidePlates({{axle - 0.4f, 0.56f},
                             {axle - 0.26f, 0.7f},
                             {axle + 0.26f, 0.7f},
                             {axle + 0.4f, 0.56f},
                             {axle + 0.42f, 0.58f},
                             {axle + 0.28f, 0.735f},
                             {axle - 0.28f, 0.735f},
                             {axle - 0.42f, 0.58f}},
                            0.14f, 0.57f));
        // Racks.
        const float front = axle + 0.26f;
        // The rear rack is longer: it runs from -0.4 to -0.96, the front one from 0.92 to 0.56.
        // The path below ends on its first point to close the rectangle.
        const float back = axle - (axle > 0 ? 0.1f : 0.3f);
        quad.Add(Frame({{0.4f, 0.86f, front},
                        {0.4f, 0.86f, back},
                        {-0.4f, 0.86f, back},
                        {-0.4f, 0.86f, front},
                        {0.4f, 0.86f, front}},
                       0.014f));
        quad.Add(Frame({{0.3f, 0.7f, axle}, {0.3f, 0.86f, axle}}, 0.014f).Mirror());
    }
    quad.Add(BoxBetween({0.14f, Footrest - 0.04f, -0.3f}, {0.5f, Footrest - 0.01f, 0.24f}).Mirror().Paint(Shade));
    // The roll and the box behind it both have their underside at 0.87, on the racks, whose tubes
    // are centred at 0.86.
    quad.Add(Roll({-0.32f, 0.96f, 0.74f}, {0.32f, 0.96f, 0.74f}, 0.09f));
    quad.Add(BoxBetween({-0.3f, 0.87f, -0.96f}, {0.3f, 1.06f, -0.72f}, 0.03f).Paint(Plain(0x4E5440)));

    quad.Add(BoxBetween({-0.2f, 0.58f, 0.7f}, {0.2f, 0.76f, 0.98f}, 0.03f));
    AddLamps(quad, Lamp::Head, {0.11f, 0.68f, 0.98f}, Vec2(0.11f));
    AddLamps(quad, Lamp::Signal, {0.16f, 0.605f, 0.98f}, Vec2(0.04f));
    AddTailLamps(quad, {0.09f, 0.745f, -0.925f}, 0.055f);
    const SeatPlace driver = OpenSeat({0, Footrest, -0.12f}, -1.05f, Posture::Astride);
    AddHandlebar(quad, Pose{{0, Saddle + 0.37f, 0.48f}, Euler(52, 0, 0)}, 0.36f);
    // The places go straight into the list, driver first, because the saddle built above already
    // serves both riders.
    quad.places.seats.push_back(driver);
    quad.places.seats.push_back(OpenSeat({0, Footrest, -0.56f}, 1.05f, Posture::Astride));
    AddMast(quad, {0.36f, 0.8f, -0.92f}, 1.2f);
    AddFlagPatch(quad, {0, 0.72f, 0.64f}, 0.1f, {0, 0.9f, 0.5f});
    AddBadgePatch(quad, {0, 0.96f, -0.96f}, 0.15f, -Axis::Forward);

    quad.Block({{-0.95f, 0.3f}, {-0.95f, 0.8f}, {0.4f, 0.86f}, {0.95f, 0.74f}, {0.95f, 0.3f}}, 0.9f);
    quad.places.exhausts = {{{0.2f, 0.5f, -0.95f}, Euler(0, 180, 0)}};
    quad.places.engine = {0, 0.6f, 0.2f};
    return quad;
}

}  // namespace

// The ids must match the catalogue. Any id other than these two yields the Raider, so a new open
// vehicle needs its own case here.
Blueprint OpenFrame(const VehicleItem& vehicle) {
    constexpr int QuadId = 23;
    constexpr int BuggyId = 24;
    return vehicle.id == QuadId ? Quad() : (vehicle.id == BuggyId ? Buggy() : Raider());
}

}  // namespace Content::Vehicles
