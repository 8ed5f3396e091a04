/*
 * Drives box-shaped vehicles, from a 350 kg quad to a 63 t tank, and checks that their wheels
 * hold, pull, brake and roll plausibly. Vehicle makes a rigid body with wheels from a Build, and
 * Drive or Accelerate sets torques that act in the physics steps that follow. The Wheels fixture
 * is itself the test world, so tests call Frame and RunFor directly. Loops over the builds destroy
 * a vehicle and run a frame before the next one takes its place.
 */
#include "scenery.h"

namespace Testing {
namespace {

struct Build {
    const char* name;
    float mass;                ///< kg
    Vec3 hull;                 ///< m
    float radius;              ///< m, of the wheels
    std::vector<float> axles;  ///< m ahead of the middle
};

// Tests pick the car as Builds()[1], so the order matters.
const std::vector<Build>& Builds() {
    static const std::vector<Build> builds{{"quad", 350, {1, 0.5f, 1.6f}, 0.3f, {0.6f, -0.6f}},
                                           {"car", 2'000, {1.8f, 1, 4.2f}, 0.4f, {1.4f, -1.4f}},
                                           {"truck", 12'000, {2.5f, 1.5f, 8}, 0.55f, {3.2f, 1.8f, -1.6f, -3}},
                                           {"tank", 63'000, {3.5f, 1.2f, 7.5f}, 0.4f, {3, 2, 1, 0, -1, -2, -3}}};
    return builds;
}

/// A box on two rows of wheels. The origin is on the ground.
struct Vehicle {
    explicit Vehicle(const Build& build, Vec3 position = {}, Vec3 angles = {})
        : root(CreateEntity(build.name).SetPose(position, Euler(angles))), body(root.Add<RigidBody>(build.mass)) {
        constexpr float Travel = 0.3f;
        root.Add<Collider>(ColliderShape::Box(build.hull, {0, build.radius + build.hull.y / 2, 0}));
        body.SetCenterOfMass({0, build.radius * 1.2f, 0});
        // Wheel mass, spring and damper grow with the load on a wheel, so the builds ride alike:
        // at rest a spring gives way by about 9.81 / 90 = 0.11 m of its 0.3 m travel. For the car
        // the load is 2000 / 4 = 500 kg and the spring 45000.
        const float load = build.mass / static_cast<float>(build.axles.size() * 2);
        for (const float axle : build.axles) {
            for (const float side : {-0.5f, 0.5f}) {
                Entity& mount = root.AddChild("Wheel");
                mount.SetLocalPosition({side * build.hull.x, build.radius + Travel / 2, axle});
                Wheel& wheel = mount.Add<Wheel>(build.radius);
                wheel.travel = Travel;
                wheel.mass = load / 20;
                wheel.spring = load * 90;
                wheel.damper = load * 9;
                // The front axle and its -x side come first, so wheels[0] is a front wheel.
                wheels.push_back(&wheel);
            }
        }
    }

    // Sets both torques on each wheel, so a call without a brake torque releases the brakes.
    void Drive(float motorTorque, float brakeTorque = 0) {
        for (Wheel* wheel : wheels) {
            wheel->motorTorque = motorTorque;
            wheel->brakeTorque = brakeTorque;
        }
    }
    /// Drives all wheels with the torque that gives this acceleration in m/s².
    void Accelerate(float acceleration) {
        // Torque is mass times acceleration times radius, shared among the wheels: the car at 4
        // m/s² needs 4 * 2000 * 0.4 / 4 = 800 N m on each.
        Drive(acceleration * body.mass * wheels[0]->radius / static_cast<float>(wheels.size()));
    }
    Vec3 Position() const { return root.Position(); }

    Entity& root;
    RigidBody& body;
    std::vector<Wheel*> wheels;
};

constexpr float FullBrake = 15'000;  ///< N m

/// Runs one physics step in each frame.
class Wheels : public testing::Test, public TestApp {
protected:
    // The extra microsecond keeps rounding from leaving a frame just short of a step.
    Wheels() { frameTime = FrameTime::FixedStep + 1e-6; }
};

TEST_F(Wheels, ABrakedVehicleStaysOnASlopeAndFallsAsleep) {
    for (const Build& build : Builds()) {
        for (const Vec3& tilt : {Vec3(20, 0, 0), Vec3(0, 0, 20), Vec3(-14, 0, 14)}) {
            SCOPED_TRACE(build.name);
            // The top face passes through the origin, about which the box is tilted, so a vehicle
            // placed there with the same tilt stands flush on it. The last tilt adds up to about
            // 20 degrees along a diagonal.
            Entity& slope = Place(ColliderShape::Box({30, 2, 30}, {0, -1, 0}), {}, tilt).GetEntity();
            Vehicle vehicle(build, {}, tilt);
            vehicle.Drive(0, FullBrake);
            RunFor(30);
            EXPECT_LT(glm::length(vehicle.Position()), 0.05f);
            EXPECT_TRUE(vehicle.body.IsSleeping());
            slope.Destroy();
            vehicle.root.Destroy();
            Frame();
        }
    }
}

TEST_F(Wheels, ItStartsAtOnceAndStopsStraight) {
    constexpr float TopSpeed = 50 / 3.6f;  // m/s
    Floor();
    for (const Build& build : Builds()) {
        SCOPED_TRACE(build.name);
        Vehicle vehicle(build, {0, 0, -45});
        // Sleep shows that the springs have settled. The torque set next must wake the body again.
        ASSERT_TRUE(RunUntil([&] { return vehicle.body.IsSleeping(); }));
        vehicle.Accelerate(4);
        RunFor(1);
        EXPECT_NEAR(vehicle.body.Velocity().z, 4, 0.3f);
        ASSERT_TRUE(RunUntil([&] { return vehicle.body.Velocity().z >= TopSpeed; }));
        EXPECT_NEAR(vehicle.wheels[0]->AngularVelocity() * build.radius, TopSpeed, 0.15f * TopSpeed);

        const float start = vehicle.Position().z;
        vehicle.Drive(0, FullBrake);
        ASSERT_TRUE(RunUntil([&] { return vehicle.body.IsSleeping(); }));
        // Stopping from 13.9 m/s within 16 m takes at least 13.9² / 32, about 6 m/s².
        EXPECT_LT(vehicle.Position().z - start, 16);
        EXPECT_NEAR(vehicle.Position().x, 0, 0.02f);
        vehicle.root.Destroy();
        Frame();
    }
}

TEST_F(Wheels, NoEngineShakesIt) {
    Floor();
    for (const Build& build : Builds()) {
        SCOPED_TRACE(build.name);
        Vehicle vehicle(build, {0, 0, -20});
        // On the quad this is 15000 / 0.3 = 50000 N at the rim of a wheel that carries about 860
        // N, so grip, not torque, has to limit the push.
        vehicle.Drive(15'000);
        for (int step = 0; step < 100; ++step) {
            Frame();
            ASSERT_NEAR(vehicle.Position().y, 0, 0.02f);
            ASSERT_LT(Angle(vehicle.root.Up(), Axis::Up), 8);
        }
        EXPECT_GT(vehicle.Position().z, -12);
        EXPECT_NEAR(vehicle.Position().x, 0, 0.05f);
        vehicle.root.Destroy();
        Frame();
    }
}

TEST_F(Wheels, ItRollsOntoAKerbWithoutBeingThrown) {
    constexpr float Kerb = 0.3f;  // m
    Floor();
    // The kerb is as high as the quad's wheel radius, so that wheel meets the edge at hub height.
    Block({-50, 0, 0}, {50, Kerb, 50});
    for (const Build& build : Builds()) {
        for (const float speed : {2.0f, 10.0f}) {
            SCOPED_TRACE(build.name);
            Vehicle vehicle(build, {0, 0, -6});
            vehicle.body.SetVelocity({0, 0, speed});
            float highest = 0;
            const bool arrived = RunUntil(
                [&] {
                    vehicle.Accelerate(vehicle.body.Velocity().z < speed ? 4.0f : 0.0f);
                    highest = std::max(highest, vehicle.Position().y);
                    return vehicle.Position().z > 15;
                },
                20);
            EXPECT_TRUE(arrived);
            EXPECT_NEAR(vehicle.Position().y, Kerb, 0.05f);
            EXPECT_LT(highest, Kerb + 0.15f);
            vehicle.root.Destroy();
            Frame();
        }
    }
}

TEST_F(Wheels, TheyTellTheGroundAndPassOverFiguresAndLooseThings) {
    Floor().material.name = "Road";
    Vehicle car(Builds()[1]);
    // The soldier stands right where the front wheel at +x touches down, and the loose box where
    // the one at -x does. Neither may count as ground or take load off the wheels, hence the
    // checks for the road and for the full 2000 * 9.81 = 19620 N.
    CreateEntity("Soldier").SetPosition({0.9f, 0, 1.4f}).Add<CharacterController>();
    Place(ColliderShape::Box(Vec3(0.2f)), {-0.9f, 0.1f, 1.4f}).GetEntity().Add<RigidBody>(5.0f);
    RunFor(2);
    float load = 0;
    for (const Wheel* wheel : car.wheels) {
        EXPECT_EQ(wheel->Ground()->material.name, "Road");
        EXPECT_NEAR(wheel->WorldPose().position.y, wheel->radius, 0.01f);
        load += wheel->Load();
    }
    EXPECT_NEAR(load, car.body.mass * 9.81f, 100);

    car.root.SetPosition({0, 3, 0});
    Frames(2);
    EXPECT_FALSE(car.wheels[0]->IsGrounded());
    EXPECT_EQ(car.wheels[0]->Load(), 0);
}

TEST_F(Wheels, TheFrameRateDoesNotChangeTheWay) {
    const auto drive = [](double framesPerSecond) {
        TestApp world;
        world.frameTime = 1 / framesPerSecond;
        Place(ColliderShape::Box({500, 1, 500}, {0, -0.5f, 0}), {});
        Vehicle car(Builds()[1]);
        const std::tuple<double, float, float, float> legs[] = {
            {5, 4.0f, 0.0f, 0.0f}, {6, 0.0f, 0.0f, 12.0f}, {5, 3.0f, 0.0f, -8.0f}, {4, 0.0f, 900.0f, 0.0f}};
        for (const auto& [seconds, acceleration, brakeTorque, steerAngle] : legs) {
            // Accelerate also clears the brakes, so it must come before the loop that sets them.
            car.Accelerate(acceleration);
            for (Wheel* wheel : car.wheels) {
                wheel->brakeTorque = brakeTorque;
                wheel->steerAngle = wheel->GetEntity().LocalPosition().z > 0 ? steerAngle : 0;
            }
            world.RunFor(seconds);
        }
        return Pose{car.Position(), car.root.Rotation()};
    };
    const Pose slow = drive(30);
    const Pose fast = drive(144);
    EXPECT_GT(glm::length(slow.position), 50);
    EXPECT_LT(glm::distance(slow.position, fast.position), 0.02f * glm::length(slow.position));
    EXPECT_LT(Angle(slow.rotation, fast.rotation), 3);
}

TEST_F(Wheels, FarAwayOrWildItSpoilsNothing) {
    Floor();
    // The square of 1e20 is beyond the range of a float, and 3e38 is itself close to the limit.
    for (const float distance : {1e5f, 1e20f, 3e38f}) {
        Vehicle lost(Builds()[1]);
        Vehicle wild(Builds()[1], {9, 0, 0});
        Frames(5);
        lost.root.SetPosition({distance, 0, 0});
        wild.body.SetVelocity({0, 0, distance});
        wild.Drive(distance, distance);
        Frames(5);
        EXPECT_TRUE(IsFinite(lost.Position()) && IsFinite(wild.Position()));
        lost.root.Destroy();
        wild.root.Destroy();
        Frame();
        // A fresh car at the origin shows whether bad values stayed behind in the physics world.
        Vehicle car(Builds()[1]);
        RunFor(2);
        EXPECT_TRUE(Near(car.Position(), {}, 0.01f));
        car.root.Destroy();
        Frame();
    }
}

TEST_F(Wheels, ASleepingVehicleFallsWhenItsGroundGoes) {
    Entity& bridge = Block({-5, 4, -5}, {5, 5, 5}).GetEntity();
    Vehicle car(Builds()[1], {0, 5, 0});
    ASSERT_TRUE(RunUntil([&] { return car.body.IsSleeping(); }));
    bridge.Destroy();
    // Free fall covers about 4.9 m in this second, so a car that wakes gets well below 2 from its
    // start at 5.
    RunFor(1);
    EXPECT_LT(car.Position().y, 2);
}

TEST_F(Wheels, UnderAKinematicBodyTheyRollAlongEvenly) {
    constexpr float Speed = 25;  // m/s
    Floor();
    for (const int frameRate : {10, 30, 144}) {
        SCOPED_TRACE(frameRate);
        frameTime = 1.0 / frameRate;
        // Mirrors of earlier passes are not destroyed, so the frame rate picks a lane: x is 10, 30
        // or 44.
        Vehicle mirror(Builds()[1], {static_cast<float>(frameRate % 50), 0, -45});
        mirror.body.SetKinematic(true);
        const Wheel& wheel = *mirror.wheels[0];
        for (int frame = 0; frame < 3 * frameRate; ++frame) {
            // Only the position is set, in jumps of 2.5 m at 10 frames per second, so the wheels
            // must take their speed from the movement.
            mirror.root.SetPosition(mirror.Position() + Axis::Forward * (Speed / static_cast<float>(frameRate)));
            Frame();
            // The first second is left for the wheels to spin up.
            if (frame > frameRate) {
                ASSERT_NEAR(wheel.AngularVelocity() * wheel.radius, Speed, 0.02f * Speed);
            }
        }
        EXPECT_NEAR(wheel.WorldPose().position.y, wheel.radius, 0.01f);
        RunFor(2);
        EXPECT_EQ(wheel.AngularVelocity(), 0);
    }
}

}  // namespace
}  // namespace Testing
