/*
 * Checks rigid bodies, colliders and triggers by building small scenes, running them for a number
 * of frames or seconds, and comparing positions, velocities and reported contacts with values
 * worked out by hand. The fixture supplies a running world and a frame just longer than a physics
 * step, so that counting frames is counting steps; two tests set another frame time on purpose.
 * What the engine reports through callbacks is gathered by a recording component on the entity
 * under test. Tests that loop over cases remove their bodies, or give them a lane of their own, so
 * that one case does not disturb the next.
 */
#include "scenery.h"

namespace Testing {
namespace {

// Records what its entity is told, for the test to read afterwards. Starts and stays of collisions
// are kept whole and in order of arrival, while trigger events are merely counted. Tests clear the
// records by hand when an earlier phase, such as a landing, must not count.
class Witness final : public Component, public ContactListener {
public:
    void OnCollisionStart(const Collision& collision) override {
        collisions.push_back(collision);
        // Switching the collider off inside the callback is the point here: it happens while the
        // engine may still have further contacts of the same step to report.
        if (spentByCollision) {
            collision.own->SetEnabled(false);
        }
    }
    void OnCollisionStay(const Collision& collision) override { scrapes.push_back(collision); }
    void OnTriggerEnter(Collider&) override { ++enters; }
    void OnTriggerStay(Collider&) override { ++stays; }
    void OnTriggerExit(Collider&) override { ++exits; }

    bool spentByCollision = false;
    std::vector<Collision> collisions;
    std::vector<Collision> scrapes;
    int enters = 0;
    int stays = 0;
    int exits = 0;
};

/// Runs one physics step in each frame.
class Bodies : public testing::Test, public TestApp {
protected:
    // The surplus of a microsecond keeps rounding from leaving a frame a hair short of a step,
    // which would make that frame run none. It adds up to a whole step of 0.02 s after 20,000
    // frames.
    Bodies() { frameTime = FrameTime::FixedStep + 1e-6; }

    // The body goes on the entity that already carries the collider, so tests reach the collider
    // again through the returned body's entity.
    static RigidBody& Drop(ColliderShape shape, Vec3 position, float mass = 1) {
        return Place(std::move(shape), position).GetEntity().Add<RigidBody>(mass);
    }
    static RigidBody& Crate(Vec3 position, float mass = 1) { return Drop(ColliderShape::Box(Vec3(1)), position, mass); }
    // Has no collider either, so several of these can share the origin without touching, and
    // nothing but the test's own forces moves them.
    static RigidBody& Weightless(float mass) {
        RigidBody& body = CreateEntity("Body").Add<RigidBody>(mass);
        body.useGravity = false;
        return body;
    }
};

TEST_F(Bodies, ForcesAddUpUntilTheNextStepAndNeedNoCollider) {
    // The two pushes below add up to 20 along x, on 4 kg, with a step of 0.02 s. Force gives 20 /
    // 4 * 0.02 = 0.1 m/s, Acceleration 20 * 0.02 = 0.4, Impulse 20 / 4 = 5, and VelocityChange the
    // full 20.
    const std::pair<ForceMode, float> modesAndSpeeds[] = {{ForceMode::Force, 0.1f},
                                                          {ForceMode::Acceleration, 0.4f},
                                                          {ForceMode::Impulse, 5},
                                                          {ForceMode::VelocityChange, 20}};
    for (const auto& [mode, speed] : modesAndSpeeds) {
        RigidBody& body = Weightless(4);
        // A yaw of 90 degrees turns the local forward axis to world x, so the local and the world
        // force point the same way.
        body.GetEntity().SetEulerAngles({0, 90, 0});
        body.AddForce({10, 0, 0}, mode);
        body.AddLocalForce({0, 0, 10}, mode);
        Frames(10);
        EXPECT_TRUE(Near(body.Velocity(), {speed, 0, 0}));
        // Ten steps last 0.2 s. The speed must come from the first step alone: a force that stayed
        // on would make it grow with each further step.
        EXPECT_TRUE(Near(body.GetEntity().Position(), {speed * 0.2f, 0, 0}));
    }
}

TEST_F(Bodies, DragIsARateAndSpinIsCappedAboutTheCentreOfMass) {
    RigidBody& body = Weightless(1);
    body.drag = 3;
    body.SetVelocity({10, 0, 0});
    Frames(5);
    // A drag of 3 per second takes 3 * 0.02 = 6 % of the speed in a step, leaving 10 * 0.94^5 =
    // 7.34 m/s after five. The tolerance is tight enough to tell this from an exponential decay,
    // which would leave 7.41.
    EXPECT_NEAR(body.Velocity().x, 10 * std::pow(0.94f, 5.0f), 1e-3f);

    RigidBody& wheel = Weightless(1);
    // With the centre of mass 1 m from the entity's origin, the spin must carry the origin round
    // while the centre itself stays where it is.
    wheel.SetCenterOfMass({1, 0, 0});
    wheel.maxAngularSpeed = Pi;
    wheel.angularDrag = 0;
    // Asks for 100 rad/s but is capped at Pi. In 25 steps, or 0.5 s, that is a quarter turn, which
    // takes forward to right.
    wheel.AddTorque({0, 100, 0}, ForceMode::VelocityChange);
    Frames(25);
    EXPECT_TRUE(Near(wheel.GetEntity().Forward(), Axis::Right, 0.01f));
    EXPECT_TRUE(Near(wheel.WorldCenterOfMass(), {1, 0, 0}));
}

TEST_F(Bodies, InterpolationIsEvenAndATeleportKeepsTheVelocity) {
    // A step now spans 2.88 frames, so some frames run no step at all. At 144 m/s the body should
    // still advance 1 m in each frame; without interpolation it would stand still in some and jump
    // 2.88 m in others.
    frameTime = 1.0 / 144;
    RigidBody& body = Weightless(1);
    body.interpolate = true;
    body.SetVelocity({144, 0, 0});
    Frames(10);
    for (int frame = 0; frame < 20; ++frame) {
        const float before = body.GetEntity().Position().x;
        Frame();
        EXPECT_NEAR(body.GetEntity().Position().x - before, 1, 0.01f);
    }
    // The teleport must move the body without stopping it: one second later it is 144 m further
    // on. The tolerance of 3 m leaves room for the drawn position to lag by up to one step, 2.88
    // m.
    body.GetEntity().SetPosition({0, 50, 0});
    Frames(144);
    EXPECT_TRUE(Near(body.GetEntity().Position(), {144, 50, 0}, 3));
}

TEST_F(Bodies, BoxesOfEveryBuildComeToRestOnTerrainAndNotInIt) {
    constexpr int DropsOfEach = 16;
    // One field has hills and the other is flat with a coarser grid, so that both uneven triangles
    // and coplanar ones are tried.
    const auto rolling = [](float x, float z) { return 1.5f * std::sin(x / 9) * std::cos(z / 11); };
    const auto level = [](float, float) { return 0.0f; };
    const Vec3 rifle{0.05f, 0.22f, 0.9f};
    const Vec3 plank{0.3f, 0.03f, 4};
    const Vec3 lorry{2.5f, 1.2f, 7};
    Random dice;
    for (const auto& field : {Ground(65, 2, rolling), Ground(33, 4, level)}) {
        Entity& ground = Place(ColliderShape::Terrain(field), {}).GetEntity();
        std::vector<RigidBody*> bodies;
        for (const Vec3& size : {rifle, plank, lorry}) {
            for (int drop = 0; drop < DropsOfEach; ++drop) {
                const int place = static_cast<int>(bodies.size());
                // A grid of seven to a row, 15 m apart, keeps even the 7 m boxes from landing on
                // each other.
                const Vec3 spot(12 + 15 * (place % 7), 0, 12 + 15 * (place / 7));
                // Half the longest side plus 1 m clears the ground below in any attitude: the
                // largest box needs about 3.76 m from centre to corner and gets 4.5 m.
                const float height = field->HeightAt(spot.x, spot.z) + 1 + size.z / 2;
                RigidBody& body = Drop(ColliderShape::Box(size), spot + Axis::Up * height, 5);
                body.GetEntity().SetEulerAngles(dice.InsideSphere() * 180.0f);
                body.SetVelocity(dice.InsideSphere() * 2.0f);
                // Half of the drops use continuous detection, so both ways of finding contacts
                // must bring the same shapes to rest.
                body.continuous = drop % 2 == 0;
                bodies.push_back(&body);
            }
        }
        RunFor(10);

        int sunken = 0;
        int restless = 0;
        for (RigidBody* body : bodies) {
            const PlacedShape& box = body->GetEntity().Get<Collider>()->Placed();
            float lowest = Infinity;
            for (int corner = 0; corner < 8; ++corner) {
                // The three binary digits of the corner's number choose the side on each axis.
                // Corner 5, for example, gives (1, 0, 1), which becomes (+0.5, -0.5, +0.5) times
                // the size.
                const Vec3 point = box.ToWorld(box.shape.size * (Vec3(corner % 2, corner / 2 % 2, corner / 4) - 0.5f));
                // Height is measured over the ground straight below that corner, not below the
                // middle of the box, since the ground may slope between them.
                lowest = std::min(lowest, point.y - field->HeightAt(point.x, point.z));
            }
            // The comparison counts as 0 or 1. Up to 2 cm of sinking is accepted as normal contact
            // overlap.
            sunken += lowest < -0.02f;
            restless += glm::length(body->Velocity()) > 0.1f;
            body->GetEntity().Destroy();
        }
        EXPECT_EQ(sunken, 0);
        EXPECT_EQ(restless, 0);
        ground.Destroy();
        Frame();
    }
}

TEST_F(Bodies, ALandingNamesTheChildColliderOnceToBothSides) {
    Witness& floor = Floor().GetEntity().Add<Witness>();
    RigidBody& body = Crate({0, 3, 0}, 10);
    // The foot hangs below the body's own box, so it is what lands. Its underside starts at 3 - 1
    // - 0.2 = 1.8 m.
    Collider& foot =
        body.GetEntity().AddChild("Foot").SetLocalPosition({0, -1, 0}).Add<Collider>(ColliderShape::Box({2, 0.4f, 2}));
    Witness& witness = body.GetEntity().Add<Witness>();
    RunFor(2);

    ASSERT_EQ(witness.collisions.size(), 1u);
    // A fall of 1.8 m ends at about 6 m/s, and 10 kg at that speed need an impulse of 60 to stop.
    // Velocity is that of the other side as seen from one's own, hence positive for a body coming
    // down, and normals point towards the one who is told, so the floor gets the opposite one.
    const Collision& landing = witness.collisions[0];
    EXPECT_EQ(landing.own.Get(), &foot);
    EXPECT_EQ(foot.Body().Get(), &body);
    EXPECT_TRUE(Near(landing.contacts[0].normal, Axis::Up));
    EXPECT_NEAR(landing.relativeVelocity.y, 6, 0.3f);
    EXPECT_NEAR(landing.impulse.y, 60, 12);
    ASSERT_EQ(floor.collisions.size(), 1u);
    EXPECT_EQ(floor.collisions[0].other.Get(), &foot);
    EXPECT_TRUE(Near(floor.collisions[0].contacts[0].normal, -Axis::Up));
    EXPECT_NEAR(body.GetEntity().Position().y, 1.2f, 0.03f);

    // Once detached, the foot no longer holds the body up. The body drops from 1.2 m onto its own
    // box at 0.5 m, and the foot, now a body itself, lies at half its height, 0.2 m.
    foot.GetEntity().SetParent({});
    foot.GetEntity().SetPosition({10, 3, 0}).Add<RigidBody>();
    RunFor(2);
    EXPECT_NEAR(body.GetEntity().Position().y, 0.5f, 0.03f);
    EXPECT_NEAR(foot.GetEntity().Position().y, 0.2f, 0.03f);
}

TEST_F(Bodies, AScrapingBodyTellsItsSpeedUntilItLiesStill) {
    Floor();
    RigidBody& crate = Crate({0, 0.5f, 0}, 10);
    Witness& witness = crate.GetEntity().Add<Witness>();
    // The crate touches the floor from the start, yet nothing is reported, because stays have to
    // be asked for with raisesCollisionStay.
    Frames(5);
    EXPECT_TRUE(witness.scrapes.empty());
    crate.raisesCollisionStay = true;
    crate.SetVelocity({5, 0, 0});
    Frame();
    ASSERT_EQ(witness.scrapes.size(), 1u);
    EXPECT_NEAR(witness.scrapes[0].relativeVelocity.x, -5, 0.1f);
    // Friction ends the slide. Once the crate sleeps, its lasting contact must raise no more
    // events, even with the flag still set.
    ASSERT_TRUE(RunUntil([&] { return crate.IsSleeping(); }));
    witness.scrapes.clear();
    Frames(5);
    EXPECT_TRUE(witness.scrapes.empty());
}

TEST_F(Bodies, TheLayerMatrixHoldsForEachChildCollider) {
    Floor();
    // The child box reaches 1.5 m below the crate's centre and would hold it at 1.5 m if it met
    // the floor. Resting at 0.5 m shows that the child's own layer was used and not the body's.
    Physics::SetLayersCollide(30, 0, false);
    RigidBody& body = Crate({0, 3, 0});
    body.GetEntity()
        .AddChild("Ghost")
        .SetLayer(30)
        .SetLocalPosition({0, -1, 0})
        .Add<Collider>(ColliderShape::Box(Vec3(1)));
    RunFor(2);
    EXPECT_NEAR(body.GetEntity().Position().y, 0.5f, 0.03f);
}

TEST_F(Bodies, RestOnTerrainAndFallWhenItGoes) {
    const auto field = Ground(65, 4, [](float x, float z) { return 30 + x * 0.1f + z * 0.05f; });
    // The field's coordinates are local to the entity. The crate at (150, 180) is above field
    // point (50, 80), where the ground is 30 + 5 + 4 = 39 m high.
    Collider& terrain = Place(ColliderShape::Terrain(field), {100, 0, 100});
    RigidBody& body = Crate({150, 41, 180});
    ASSERT_TRUE(RunUntil([&] { return body.IsSleeping(); }));
    const Vec3 rest = body.GetEntity().Position();
    EXPECT_NEAR(rest.y, field->HeightAt(rest.x - 100, rest.z - 100) + 0.5f, 0.06f);

    // The crate is asleep at this point, so the loss of its support has to wake it. Free fall then
    // covers about 4.9 m in the second that follows.
    terrain.GetEntity().Destroy();
    RunFor(1);
    EXPECT_LT(body.GetEntity().Position().y, rest.y - 4);
}

TEST_F(Bodies, AShellAtFiveHundredMetresASecondIsStoppedByAThinWall) {
    // At 500 m/s the shell covers 10 m in a step, so its steps would end at 30 and 40 m with the
    // wall at 33 m in between. Both a thin box and a sheet have to stop it.
    for (const ColliderShape& shape : {ColliderShape::Box({20, 20, 0.02f}), Sheet(10)}) {
        Collider& wall = Place(shape, {0, 0, 33});
        RigidBody& shell = Drop(ColliderShape::Sphere(0.05f), {}, 2);
        Witness& witness = shell.GetEntity().Add<Witness>();
        shell.continuous = true;
        shell.AddForce({0, 0, 500}, ForceMode::VelocityChange);
        RunFor(0.3);

        EXPECT_NEAR(shell.GetEntity().Position().z, 32.95f, 0.03f);
        ASSERT_EQ(witness.collisions.size(), 1u);
        EXPECT_EQ(witness.collisions[0].other.Get(), &wall);
        EXPECT_NEAR(witness.collisions[0].contacts[0].point.z, 33, 0.02f);
        // The impulse undoes the whole momentum, 2 kg * 500 m/s, and points back against the
        // flight.
        EXPECT_NEAR(witness.collisions[0].impulse.z, -1000, 1);
        wall.GetEntity().Destroy();
        shell.GetEntity().Destroy();
    }
}

TEST_F(Bodies, AFastHullIsStoppedBeforeAThinWallWithThePartThatStruckIt) {
    Floor();
    Collider& wall = Block({-50, 0, 30}, {50, 40, 30.1f});
    // At 85 m/s a step is 1.7 m long. Twenty starts 0.1 m apart cover more than that, so the wall
    // is met at every stage of a step to within 0.1 m.
    for (int start = 0; start < 20; ++start) {
        RigidBody& hull = Drop(ColliderShape::Box({1.8f, 1.5f, 4}), {0, 10, start * 0.1f}, 3'000);
        // The boom is centred 4 m ahead, while the hull's own box ends at 2 m. The child collider
        // must therefore be named as the part that struck.
        Entity& boom = hull.GetEntity().AddChild("Boom").SetLocalPosition({0, 0.5f, 4});
        Collider& nose = boom.Add<Collider>(ColliderShape::Capsule(0.2f, 4, {}, Axis::Forward));
        Witness& witness = hull.GetEntity().Add<Witness>();
        hull.continuous = true;
        hull.SetVelocity({0, 0, 85});
        RunFor(0.4);
        ASSERT_FALSE(witness.collisions.empty());
        EXPECT_EQ(witness.collisions[0].own.Get(), &nose);
        EXPECT_EQ(witness.collisions[0].other.Get(), &wall);
        EXPECT_NEAR(witness.collisions[0].relativeVelocity.z, -85, 1);
        // The tumble after the impact is watched for another second, because a later step could
        // still push the nose through. The limit is the wall's back face.
        for (int step = 0; step < 50; ++step) {
            Frame();
            ASSERT_LT(nose.WorldBounds().max.z, 30.1f) << start << " " << step;
        }
        hull.GetEntity().Destroy();
        Frame();
    }
}

TEST_F(Bodies, NoCrashEndsBehindAWallOrUnderTheGround) {
    const auto field = Ground(65, 4, [](float x, float z) { return 10 + 3 * std::sin(x / 17) * std::cos(z / 13); });
    Place(ColliderShape::Terrain(field), {});
    constexpr float WallFront = 160;
    Block({0, 0, WallFront}, {256, 80, WallFront + 0.1f});
    Random dice;
    for (int crash = 0; crash < 60; ++crash) {
        const Vec3 start(dice.Float(100, 140), dice.Float(18, 35), dice.Float(130, 145));
        RigidBody& hull = Drop(ColliderShape::Box({1.8f, 1.5f, 4}), start, 3'000);
        Entity& root = hull.GetEntity();
        // The boom sticks out behind and the wide rotor above, so a tumbling hull strikes with
        // parts far from its centre, which gives contacts long levers to turn it with.
        root.AddChild("Boom")
            .SetLocalPosition({0, 0.5f, -4})
            .Add<Collider>(ColliderShape::Capsule(0.2f, 4, {}, Axis::Forward));
        root.AddChild("Rotor").SetLocalPosition({0, 1.6f, 0}).Add<Collider>(ColliderShape::Box({8, 0.1f, 8}));
        root.SetEulerAngles({dice.Float(-30, 30), dice.Float(-180, 180), dice.Float(-40, 40)});
        hull.continuous = true;
        hull.SetVelocity(Vec3(dice.Float(-0.4f, 0.4f), dice.Float(-1, 0.1f), 1) * 85.0f);
        for (int step = 0; step < 100; ++step) {
            Frame();
            const Vec3 center = hull.WorldCenterOfMass();
            // The centre of mass lies within the hull, so reaching even the front of the wall
            // would mean that the hull is deep inside it. It is checked in each step, as a brief
            // passage could be hidden by the end state.
            ASSERT_LT(center.z, WallFront) << crash;
            ASSERT_GT(center.y, field->HeightAt(center.x, center.z)) << crash;
        }
        root.Destroy();
        Frame();
    }
}

TEST_F(Bodies, SkidsSlideOverTerrainAsOverAFloor) {
    const auto level = Ground(65, 4, [](float, float) { return 0.0f; });
    Place(ColliderShape::Terrain(level), {});
    // The block's top is level with the flat terrain but ends just short of it, which gives two
    // surfaces of the same height side by side.
    Block({-100, -1, 0}, {-0.1f, 0, 256});
    const auto slideFrom = [&](Vec3 start) {
        // The box is raised so that its underside is at 0.75 m, and the skids, whose undersides
        // are at 0, are what touches the ground.
        RigidBody& hull = Drop(ColliderShape::Box({1.8f, 1.5f, 4}, {0, 1.5f, 0}), start, 2'000);
        for (const float side : {-1.0f, 1.0f}) {
            hull.GetEntity()
                .AddChild("Skid")
                .SetLocalPosition({side, 0.05f, 0})
                .Add<Collider>(ColliderShape::Capsule(0.05f, 3, {}, Axis::Forward));
        }
        hull.SetVelocity({0, 0, 20});
        RunFor(5);
        return hull.GetEntity().Position() - start;
    };
    // The order in which the two slides run is left to the compiler. It does not matter, as their
    // lanes are 100 m apart and each result is relative to its own start.
    EXPECT_TRUE(Near(slideFrom({50, 0, 50}), slideFrom({-50, 0, 50}), 0.5f));
}

TEST_F(Bodies, FiguresStopOnlyLightOnesAndAreShovedByTheOthers) {
    Floor();
    CharacterController& soldier = CreateEntity("Soldier").SetPosition({0, 0, 10}).Add<CharacterController>();
    RigidBody& vehicle = Crate({0, 0.6f, 0}, 500);
    Witness& witness = vehicle.GetEntity().Add<Witness>();
    vehicle.GetEntity().Get<Collider>()->material.friction = 0;
    Frames(50);
    // Drops the landing from 0.6 m, so that the later check sees just what the figure causes.
    witness.collisions.clear();
    vehicle.SetVelocity({0, 0, 10});
    for (int step = 0; step < 75; ++step) {
        // The soldier presses straight down, so the way it moves sideways comes from being shoved.
        // It ends beside the crate at half a width plus its radius, 0.5 + 0.3 = 0.8 m, on either
        // side.
        soldier.Move({0, -0.1f, 0});
        Frame();
    }
    EXPECT_TRUE(Near(vehicle.Velocity(), {0, 0, 10}, 0.05f));
    EXPECT_TRUE(witness.collisions.empty());
    EXPECT_NEAR(std::abs(soldier.GetEntity().Position().x), 0.8f, 0.01f);

    vehicle.SetVelocity({});
    ASSERT_TRUE(RunUntil([&] { return vehicle.IsSleeping(); }));
    const Vec3 rest = vehicle.GetEntity().Position();
    soldier.GetEntity().SetPosition(rest + Vec3(0, -0.5f, -3));
    for (int step = 0; step < 100; ++step) {
        // Asks for 10 m in all, from 3 m away. The heavy vehicle must stop the walker 0.8 m from
        // its centre and not even wake.
        soldier.Move({0, -0.1f, 0.1f});
        Frame();
    }
    EXPECT_TRUE(vehicle.IsSleeping());
    EXPECT_NEAR(soldier.GetEntity().Position().z, rest.z - 0.8f, 0.01f);

    // At 5 kg the ball is light enough to be stopped. Unhindered it would fly 5 m in the half
    // second, well past the soldier 3 m away.
    RigidBody& ball = Drop(ColliderShape::Sphere(0.1f), soldier.GetEntity().Position() + Vec3(-3, 1, 0), 5);
    ball.SetVelocity({10, 0, 0});
    RunFor(0.5);
    EXPECT_LT(ball.GetEntity().Position().x, soldier.GetEntity().Position().x);
}

TEST_F(Bodies, SceneryMayStopOnlyWhatIsLight) {
    Collider& fence = Block({-50, -50, 9}, {50, 50, 9.5f});
    // The limit lies between the two masses: the 500 kg body must pass with its speed unchanged
    // and the 300 kg one must stay in front. A ray has no mass and still hits the fence.
    fence.maxStoppedMass = 400;
    RigidBody& tank = Crate({-3, 0, 0}, 500);
    RigidBody& car = Crate({3, 0, 0}, 300);
    for (RigidBody* vehicle : {&tank, &car}) {
        vehicle->useGravity = false;
        vehicle->SetVelocity({0, 0, 10});
    }
    RunFor(2);
    EXPECT_TRUE(Near(tank.Velocity(), {0, 0, 10}, 0.05f));
    EXPECT_LT(car.GetEntity().Position().z, 9);
    EXPECT_TRUE(Physics::Raycast({{0, 0, 0}, Axis::Forward}, 20)) << "for shots it is there";
}

TEST_F(Bodies, AShellLeavesTheVehicleThatFiresItAndMeetsTheNext) {
    RigidBody& vehicle = Crate({}, 500);
    RigidBody& target = Crate({0, 0, 20}, 500);
    vehicle.useGravity = target.useGravity = false;
    // The shell starts at the centre of the vehicle. The slow one moves 0.16 m a step and spends
    // several steps inside it, while the fast one is out after its first step of 6 m.
    for (const float speed : {8.0f, 300.0f}) {
        RigidBody& shell = Drop(ColliderShape::Sphere(0.05f), {}, 2);
        Witness& witness = shell.GetEntity().Add<Witness>();
        // With gravity the slow shell would drop nearly 30 m on its way of some 2.4 s and miss the
        // target.
        shell.useGravity = false;
        shell.continuous = true;
        shell.ignoredBody = vehicle;
        shell.SetVelocity({0, 0, speed});
        ASSERT_TRUE(RunUntil([&] { return !witness.collisions.empty(); }));
        EXPECT_EQ(witness.collisions[0].other->Body().Get(), &target);
        EXPECT_EQ(vehicle.Velocity(), Vec3());
        shell.GetEntity().Destroy();
        Frame();
    }
}

TEST_F(Bodies, NothingFarAwayOrTooFastSpoilsTheWorld) {
    Floor();
    CharacterController& soldier = CreateEntity("Soldier").Add<CharacterController>();
    // From 1e20 on, the square of the distance no longer fits a float, and 3e38 is close to the
    // largest float there is, so lengths and sums overflow to infinity.
    for (const float distance : {1e5f, 1e12f, 1e20f, 3e38f}) {
        for (const Vec3& direction : {Axis::Right, Axis::Up, -Axis::Forward}) {
            const Vec3 far = direction * distance;
            Physics::Raycast({far, -far});
            Physics::SphereCast({Axis::Up, far}, 0.5f);
            Physics::IsOccupied({-far, far, 1});
            soldier.GetEntity().SetPosition(far);
            soldier.Move(-far);
            // Brings the soldier back to a place beside the crates' landing spots before the next
            // bodies are made.
            soldier.GetEntity().SetPosition({-9, 0, 0});
            RigidBody& lost = Crate({0, 2, 0}, 500);
            RigidBody& wild = Crate({5, 2, 0}, 500);
            wild.continuous = true;
            Frames(2);
            // One body is lost by its position and the other by speed and force, as these reach
            // the engine by different ways.
            lost.GetEntity().SetPosition(far);
            wild.SetVelocity(far);
            wild.AddForceAt(far, far);
            Frames(5);
            EXPECT_TRUE(IsFinite(wild.GetEntity().Position()));
            lost.GetEntity().Destroy();
            wild.GetEntity().Destroy();

            // A fresh crate must still land as usual after all this, which shows that no broken
            // value was left behind in the world.
            RigidBody& crate = Crate({0, 2, 0});
            RunFor(1);
            EXPECT_TRUE(Near(crate.GetEntity().Position(), {0, 0.5f, 0}, 0.03f));
            crate.GetEntity().Destroy();
            Frame();
        }
    }
}

TEST_F(Bodies, AColliderThatIsSwitchedOffHearsNoMoreAndFallsOn) {
    // The two blocks meet at x = 0, right under the crate, so that it strikes both at once. One
    // report must be all, as the first switches the collider off.
    Block({-5, -1, -5}, {0, 0, 5});
    Block({0, -1, -5}, {5, 0, 5});
    Witness& witness = Crate({0, 1, 0}).GetEntity().Add<Witness>();
    witness.spentByCollision = true;
    RunFor(2);
    EXPECT_EQ(witness.collisions.size(), 1u);
    EXPECT_LT(witness.GetEntity().Position().y, -5);
}

TEST_F(Bodies, AKinematicBodyStaysPutAndShovesASleepingOne) {
    Floor();
    RigidBody& crate = Crate({2, 0.5f, 0});
    RigidBody& plough = Crate({0, 0.7f, 0});
    plough.SetKinematic(true);
    // Neither the impulse nor gravity may move a kinematic body: it hovers with its underside 0.2
    // m above the floor.
    plough.AddForce({0, 100, 0}, ForceMode::Impulse);
    ASSERT_TRUE(RunUntil([&] { return crate.IsSleeping(); }));
    for (int step = 0; step < 100; ++step) {
        plough.GetEntity().SetPosition(plough.GetEntity().Position() + Axis::Right * 0.03f);
        Frame();
    }
    EXPECT_TRUE(Near(plough.GetEntity().Position(), {3, 0.7f, 0}));
    // The plough's centre ends at 3 m and its front at 3.5 m, so the crate it pushes is centred at
    // 4 m.
    EXPECT_NEAR(crate.GetEntity().Position().x, 4, 0.1f);
}

TEST_F(Bodies, WhatIsMovedOnceAFrameHitsAsFastAsItMovesAtAnyFrameRate) {
    constexpr float Speed = 6;  // m/s
    // The ram is moved once a frame, but a frame at 15 per second spans more than three steps.
    // Taking its 0.4 m in a single step would amount to 20 m/s and fling the crate. At 144 per
    // second about three moves fall into one step and have to be added up.
    for (const int frameRate : {15, 30, 144}) {
        SCOPED_TRACE(frameRate);
        frameTime = 1.0 / frameRate;
        // The frame rate also serves as the z coordinate, which keeps the crates of earlier rounds
        // out of the way.
        const float lane = static_cast<float>(frameRate);
        RigidBody& crate = Crate({3, 0, lane});
        crate.useGravity = false;
        Entity& ram = Crate({0, 0, lane}).GetEntity();
        ram.Get<RigidBody>()->SetKinematic(true);
        float fastest = 0;
        for (int frame = 0; frame < frameRate; ++frame) {
            ram.SetPosition(ram.Position() + Axis::Right * (Speed / lane));
            Frame();
            fastest = std::max(fastest, crate.Velocity().x);
        }
        EXPECT_NEAR(fastest, Speed, 0.15f * Speed);
    }
}

TEST_F(Bodies, AWayThatWasMadeWhileThereWasNoBodyFlingsNothing) {
    RigidBody& earlier = Crate({1.1f, 0, 0});
    Entity& ram = Crate({}).GetEntity();
    ram.Get<RigidBody>()->SetKinematic(true);
    Frame();
    earlier.GetEntity().Destroy();
    Frame();
    // This metre is covered while no other body exists. Were it kept and made up for once the next
    // crate appears, touching the ram, it could strike at up to 1 / 0.02 = 50 m/s.
    ram.SetPosition({1, 0, 0});
    Frames(5);
    RigidBody& crate = Crate({2, 0, 0});
    crate.useGravity = false;
    Frames(3);
    EXPECT_LT(glm::length(crate.Velocity()), 0.5f);
}

TEST_F(Bodies, ATriggerHearsOfASleepingBodyInEveryStepAndNeverOfScenery) {
    Floor();
    Witness& zone = Place(ColliderShape::Box({4, 2, 4}), {}, {0, 45, 0}, Solidity::Trigger).GetEntity().Add<Witness>();
    // Turned by 45 degrees, the zone has bounds of 2.83 m to each side. The crate's nearest corner
    // at (1.8, 1.8) is within those, but 2.55 m out along the zone's own axis, which ends at 2 m.
    Crate({2.3f, 0.5f, 2.3f});  // within the zone's bounds, but outside the zone
    Frames(5);
    EXPECT_EQ(zone.stays, 0);

    RigidBody& body = Crate({0, 3, 0});
    Witness& visitor = body.GetEntity().Add<Witness>();
    ASSERT_TRUE(RunUntil([&] { return body.IsSleeping(); }));
    zone.stays = 0;
    Frames(20);
    EXPECT_TRUE(body.IsSleeping());
    // One stay in each of the 20 steps, although the visitor sleeps. The floor, which also reaches
    // into the zone, adds none.
    EXPECT_EQ(zone.stays, 20);

    body.GetEntity().SetPosition({20, 0.5f, 0});
    Frames(2);
    EXPECT_EQ(std::tuple(zone.enters, zone.exits, visitor.enters, visitor.exits), std::tuple(1, 1, 1, 1));
}

TEST_F(Bodies, TriggersNoticeCharactersAndWhatIsPlacedByTransform) {
    Witness& zone = Place(ColliderShape::Sphere(2), {}, {}, Solidity::Trigger).GetEntity().Add<Witness>();
    CharacterController& character = CreateEntity("Soldier").Add<CharacterController>();
    Collider& prop = Place(ColliderShape::Box(Vec3(1)), {10, 0, 0});
    Collider& leaf = Place(ColliderShape::Box(Vec3(1)), {10, 0, 0});
    leaf.noticedByTriggers = false;
    Frames(3);
    // A stay is raised in the step of the entry too, hence three stays for three frames. It is the
    // character that is noticed here; both boxes are still far away.
    EXPECT_EQ(std::pair(zone.enters, zone.stays), std::pair(1, 3));

    prop.GetEntity().SetPosition({1, 0, 0});
    leaf.GetEntity().SetPosition({1, 0, 0});
    character.SetEnabled(false);
    Frames(3);
    // Only the prop enters, by its transform and without a rigid body; the leaf has opted out. The
    // character switched off counts as an exit, and the prop's three stays bring the total to six.
    EXPECT_EQ(std::tuple(zone.enters, zone.stays, zone.exits), std::tuple(2, 6, 1));

    prop.GetEntity().Destroy();
    Frame();
    zone.stays = 0;
    Frames(3);
    // Destroying the prop ends its stays but raises no exit, so the count remains at the one from
    // the character.
    EXPECT_EQ(std::pair(zone.stays, zone.exits), std::pair(0, 1));
}

TEST_F(Bodies, ASleepingBodyFallsWhenTheBodyUnderItGoes) {
    Floor();
    RigidBody& lower = Crate({0, 0.5f, 0});
    RigidBody& upper = Crate({0, 1.5f, 0});
    ASSERT_TRUE(RunUntil([&] { return upper.IsSleeping(); }));
    lower.GetEntity().Destroy();
    RunFor(2);
    EXPECT_TRUE(Near(upper.GetEntity().Position(), {0, 0.5f, 0}, 0.05f));
}

TEST_F(Bodies, APushOffCentreSpinsABoxAndAnOppositeTorqueStopsIt) {
    // A cube's inertia is mass * side² / 6, here 6 * 1 / 6 = 1, so angular impulses and angular
    // velocities have equal numbers.
    RigidBody& box = Crate({}, 6);  // 1 kg m² about each axis
    box.useGravity = false;
    box.GetEntity().SetEulerAngles({0, 0, 180});
    // The lever (0.5, 0, 0) and the push (0, 0, 6) give a turn of -3 about y. The point pushed
    // moves at 6 / 6 = 1 m/s with the body plus 3 * 0.5 = 1.5 from the spin. All of it is readable
    // before a step has run.
    box.AddForceAt({0, 0, 6}, {0.5f, 0, 0}, ForceMode::Impulse);
    EXPECT_TRUE(Near(box.AngularVelocity(), {0, -3, 0}));
    EXPECT_TRUE(Near(box.VelocityAt({0.5f, 0, 0}), {0, 0, 2.5f}));

    // The box is rolled upside down, so -3 about its local y axis is +3 about the world's and
    // cancels the spin.
    box.AddLocalTorque({0, -3, 0}, ForceMode::Impulse);
    EXPECT_TRUE(Near(box.AngularVelocity(), {}));

    box.SetAngularVelocity({0, Pi, 0});
    RunFor(0.5);
    EXPECT_TRUE(Near(box.GetEntity().Forward(), Axis::Right, 0.05f));
}

}  // namespace
}  // namespace Testing
