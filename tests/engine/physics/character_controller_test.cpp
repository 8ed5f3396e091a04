/*
 * Checks that a walking character gets past, over or out of scenery as it should, at several rates
 * of movement. Most tests build obstacles, put the character in front of or inside them, walk it
 * for some seconds and compare where it ends with a place worked out from its radius of 0.3 m and
 * height of 1.8 m. Each move acts at once, so most tests need no frames. Whether the last move
 * ended on the ground decides how the next one falls, and a running count of moves that ended in
 * the air shows any loss of footing.
 */
#include "scenery.h"

namespace Testing {
namespace {

/// The parameter is the number of moves a second.
class Walking : public testing::TestWithParam<int>, public TestApp {
protected:
    Vec3 Position() const { return character.GetEntity().Position(); }
    // Sets the position alone. The grounded state of the last move and the fall speed carry over
    // into the next walk.
    void PutAt(Vec3 position) { character.GetEntity().SetPosition(position); }

    /// Walks as a soldier does: pressed to the ground, or falling.
    void Walk(Vec3 velocity, float seconds, const std::function<void()>& afterMove = [] {}) {
        const float delta = 1.0f / GetParam();
        // Rounding, not truncation, gives the number of moves, so a product just below a whole
        // number does not lose one.
        for (int move = 0; move < RoundToInt(seconds * GetParam()); ++move) {
            // Falling gains 20 m/s in each second and starts again from zero after a move that
            // ended on the ground.
            fallSpeed = character.IsGrounded() ? 0 : fallSpeed + 20 * delta;
            // The downward part is at least 1 m/s, which is 2 cm a move at 50 moves a second.
            // Without it the character would lose contact wherever the ground drops away.
            character.Move(velocity * delta - Axis::Up * std::max(fallSpeed, 1.0f) * delta);
            airborneMoves += character.IsGrounded() ? 0 : 1;
            afterMove();
        }
    }

    // The world is a base class and so exists before this member creates its entity in it.
    CharacterController& character = CreateEntity("Soldier").Add<CharacterController>();
    float fallSpeed = 0;
    int airborneMoves = 0;
};

// At 5 m/s these rates make single moves of 25, 10 and about 2 cm, so an obstacle may be met by
// one long move or by many short ones.
INSTANTIATE_TEST_SUITE_P(MovesPerSecond, Walking, testing::Values(20, 50, 240), testing::PrintToStringParamName());

TEST_P(Walking, TakesStairsUpAndDownAtFullSpeedAlongTheirWall) {
    Floor();
    // The wall's face is just one radius from x = 0, and the walk presses into it, so the stairs
    // are taken while sliding along it.
    Block({0.3f, 0, -5}, {0.6f, 6, 20});
    for (int step = 0; step < 12; ++step) {
        Block({-2, 0, 1 + step * 0.27f}, {2, (step + 1) * 0.2f, 20});
    }
    float lastHeight = 0;
    // The exchange stores the new height and returns the last one, so any sinking of more than 2
    // mm between two moves on the way up is caught.
    Walk({0.5f, 0, 5}, 1, [&] { EXPECT_GE(Position().y, std::exchange(lastHeight, Position().y) - 0.002f); });
    EXPECT_TRUE(Near(Position(), {0, 2.4f, 5}, 0.02f));
    // Going down, the stairs drop about 3.7 m for each second of walking, far more than the
    // downward push of 1 m/s covers. Staying grounded means that the character is brought down to
    // the next step.
    Walk({0, 0, -5}, 1);
    EXPECT_TRUE(Near(Position(), {0, 0, 0}, 0.02f));
    EXPECT_EQ(airborneMoves, 0);
}

TEST_P(Walking, StepsOntoLowThingsOnly) {
    Floor();
    // The boxes are centred on the floor, so half their height stands out: 0.38 m is passed and
    // 0.45 m is not. The capsules are raised by their radius and stand out in full, 0.24 and 0.8
    // m.
    const std::pair<ColliderShape, bool> obstacles[] = {
        {ColliderShape::Box({9, 0.76f, 1}), true},
        {ColliderShape::Box({9, 0.9f, 1}), false},
        {ColliderShape::Box({9, 0.5f, 0.04f}), true},
        {ColliderShape::Box({9, 2, 0.04f}), false},
        {ColliderShape::Capsule(0.12f, 9, {0, 0.12f, 0}, Axis::Right), true},
        {ColliderShape::Capsule(0.4f, 9, {0, 0.4f, 0}, Axis::Right), false}};
    for (const auto& [shape, passes] : obstacles) {
        SCOPED_TRACE(shape.LocalBounds().max.y);
        Collider& obstacle = Place(shape, {0, 0, 2});
        PutAt({});
        Walk({0, 0, 2}, 2);
        // Two seconds at 2 m/s are 4 m, so passing also means losing hardly any way at the
        // obstacle.
        EXPECT_EQ(Position().z > 3.9f, passes) << Position().z;
        EXPECT_NEAR(Position().y, 0, 0.005f);
        obstacle.SetEnabled(false);
    }
    EXPECT_EQ(airborneMoves, 0);
}

TEST_P(Walking, ClimbsSlopesUpToTheLimitAndSlidesOffSteeperOnes) {
    Floor();
    // The box is shifted down by half its thickness, so that its top goes through the pivot and
    // the slope starts at floor level at z = 2.
    Collider& gentle = Place(ColliderShape::Box({20, 1, 40}, {0, -0.5f, 0}), {0, 0, 2}, {-45, 0, 0});
    Walk({1, 0, 3}, 2);
    // The speed is kept as seen from above, 3 m/s * 2 s = 6 m, and is not shortened by the climb.
    EXPECT_TRUE(Near(Flat(Position()), {2, 0, 6}, 0.02f));
    const Vec3 rest = Position();
    Walk({}, 2);
    // The downward push goes on while standing and must not make the character creep down the
    // slope.
    EXPECT_TRUE(Near(Position(), rest, 0.002f));
    Walk({0, 0, -6}, 1);
    EXPECT_TRUE(Near(Position(), {2, 0, 0}, 0.02f));

    gentle.GetEntity().SetEulerAngles({-55, 0, 0});
    Walk({1, 0, 3}, 2);
    // A slope of 55 degrees acts as a wall. The round foot touches it 0.3 * tan(27.5°) = 0.16 m
    // before its edge at z = 2, while the sideways part of the walk goes on to x = 4.
    EXPECT_TRUE(Near(Position(), {4, 0, 1.84f}, 0.02f));
    EXPECT_EQ(airborneMoves, 0);

    // Put above the steep slope, the character must slide down to the floor. This comes after the
    // check of the airborne count because the drop does add to it.
    PutAt({0, 6, 5});
    Walk({}, 3);
    EXPECT_NEAR(Position().y, 0, 0.005f);
}

TEST_P(Walking, ComesToRestInCornersAndWalksOutAgain) {
    Floor();
    for (const float opening : {20.0f, 60.0f, 90.0f, 150.0f}) {
        SCOPED_TRACE(opening);
        Collider& left = Place(ColliderShape::Box({0.2f, 6, 20}, {-0.1f, 0, 0}), {0, 0, 5}, {0, opening / 2, 0});
        Collider& right = Place(ColliderShape::Box({0.2f, 6, 20}, {0.1f, 0, 0}), {0, 0, 5}, {0, -opening / 2, 0});
        // A circle of radius 0.3 between two walls stops at 0.3 / sin(half the angle) from where
        // they meet. For 90 degrees that is 0.42 m, for 20 degrees 1.73 m.
        const Vec3 corner(0, 0, 5 - 0.3f / std::sin(Radians(opening / 2)));
        PutAt({0.2f, 0, 0});
        Walk({0.1f, 0, 5}, 3);
        const Vec3 rest = Position();
        EXPECT_TRUE(Near(rest, corner, 0.015f));
        // Goes on pushing into the corner for a second, during which being thrown from one wall to
        // the other would show as movement.
        Walk({0.1f, 0, 5}, 1, [&] { EXPECT_TRUE(Near(Position(), rest, 0.002f)); });
        Walk({0, 0, -2}, 1);
        EXPECT_TRUE(Near(Position(), rest - Axis::Forward * 2.0f));
        left.SetEnabled(false);
        right.SetEnabled(false);
    }
    EXPECT_EQ(airborneMoves, 0);
}

TEST_P(Walking, SlipsThroughALowDoorWithAThresholdAndAlongSeams) {
    Floor();
    Block({-5, 0, 2}, {-0.45f, 3, 2.3f});
    Block({0.45f, 0, 2}, {5, 3, 2.3f});
    // Over the threshold there are 2.05 - 0.18 = 1.87 m for a character of 1.8 m, so stepping up
    // cannot lift it by much more than the threshold's height.
    Block({-1, 2.05f, 2}, {1, 3, 2.3f});
    Block({-1, 0, 2}, {1, 0.18f, 2.3f});
    // The character's side is at 0.65 m and the door post at 0.45 m, so it has to be eased inwards
    // by 0.2 m.
    PutAt({0.35f, 0, 0});
    Walk({0, 0, 3}, 1.5f);
    EXPECT_GT(Position().z, 4);

    // The panels' faces form one plane with a seam at every metre. Sliding along while pressed
    // against it must not catch on the inner edges.
    for (int panel = 0; panel < 12; ++panel) {
        Block({10, 0, panel - 1.0f}, {10.2f, 3, panel + 0.0f});
    }
    PutAt({9.7f, 0, 0});
    Walk({3, 0, 3}, 3, [&] { EXPECT_NEAR(Position().x, 9.7f, 0.002f); });
    EXPECT_NEAR(Position().z, 9, 0.02f);
    EXPECT_EQ(airborneMoves, 0);
}

TEST_P(Walking, SlipsRoundAnEdgeThatItGrazesWhereThereIsRoomAndGroundBeyond) {
    Block({-50, -1, -50}, {20, 0, 50});
    const auto wall = [](float from, float to) { Block({from, 0, 2}, {to, 3, 2.3f}); };
    wall(-30, -10);
    wall(-8.8f, -0.25f);
    wall(0.25f, 12);
    wall(14, 14.2f);
    wall(16, 20);
    struct Case {
        const char* before;
        float x;
        bool passes;
    };
    // The first two need to shift by 0.5 m to clear their post, and the slim post by 0.4 m. The
    // third would need 0.7 m and is refused. The gap at 0 is 0.5 m wide for a body of 0.6 m, and
    // beyond the last wall's end there is no ground to stand on.
    const Case cases[] = {{"a door post", -10.2f, true},
                          {"the other post", -8.6f, true},
                          {"the wall beside the door", -10.4f, false},
                          {"a gap too narrow for it", -0.3f, false},
                          {"the middle of a slim post", 14.1f, true},
                          {"the end of a wall at a brink", 19.9f, false}};
    for (const Case& each : cases) {
        SCOPED_TRACE(each.before);
        PutAt({each.x, 0, 0});
        Walk({0, 0, 3}, 2);
        EXPECT_EQ(Position().z > 3.5f, each.passes) << Position().z;
        EXPECT_LT(std::abs(Position().x - each.x), each.passes ? 0.65f : 0.01f);
    }
    EXPECT_EQ(airborneMoves, 0);
}

TEST_P(Walking, DoesNotTrembleBeforeANarrowGapInAWallThatItMeetsAslant) {
    Floor();
    // Seen along the walk, the turned walls leave gap * cos(yaw) - 0.2 * sin(yaw) free, between
    // 0.59 and 0.61 m here. That is right at the character's width, where a decision to pass could
    // change from move to move.
    for (const auto& [yaw, gap] : {std::pair(10.0f, 0.65f), std::pair(20.0f, 0.7f), std::pair(30.0f, 0.8f)}) {
        SCOPED_TRACE(yaw);
        const auto wall = [&, yaw = yaw](float middle) -> Collider& {
            return Place(ColliderShape::Box({2, 3, 0.2f}, {middle, 1.5f, 0}), {0, 0, 2}, {0, yaw, 0});
        };
        Collider& left = wall(-1 - gap / 2);
        Collider& right = wall(1 + gap / 2);
        PutAt({-0.6f, 0, 0});
        // A long run-up lets the character slide along the wall and settle before its movement is
        // measured.
        Walk({0, 0, 3}, 7);
        const float before = Position().z;
        float way = 0;
        Vec3 last = Position();
        Walk({0, 0, 3}, 1, [&] { way += glm::distance(std::exchange(last, Position()), Position()); });
        // The path walked is compared with the progress made. Shaking to and fro lengthens the
        // path without adding progress, whereas both standing still and walking on pass.
        EXPECT_NEAR(way, Position().z - before, 0.05f);
        left.SetEnabled(false);
        right.SetEnabled(false);
    }
}

TEST_P(Walking, GoesRoundATrunkOnTheNearerSide) {
    Floor();
    Place(ColliderShape::Capsule(0.25f, 6, {0, 3, 0}), {0, 0, 2});
    // The trunk is met almost head on, with the sides differing by a few centimetres. The sign of
    // x must be the same behind it as before.
    for (const float x : {-0.06f, -0.05f, 0.05f, 0.06f}) {
        PutAt({x, 0, 0});
        Walk({0, 0, 3}, 3);
        EXPECT_GT(Position().z, 4);
        EXPECT_GT(Position().x * x, 0);
    }
}

TEST_P(Walking, RunsStraightOverHillsFarFromTheOrigin) {
    const auto field = Ground(257, 2, Hills);
    Place(ColliderShape::Terrain(field), {});
    // Starts 0.2 m inside the ground, so the very first move has to lift the character out.
    PutAt({500, field->HeightAt(500, 490) - 0.2f, 490});
    Walk({-5, 0, -3}, 20, [&] {
        const float clearance = Position().y - field->HeightAt(Position().x, Position().z);
        // On a slope the round foot touches with its side, and its lowest point hovers by 0.3 /
        // cos(slope) - 0.3 over the ground below, about 2 cm at 20 degrees.
        EXPECT_NEAR(clearance, 0.02f, 0.025f);
    });
    EXPECT_TRUE(Near(Flat(Position()), {400, 0, 430}, 0.15f));
    EXPECT_EQ(airborneMoves, 0);
}

TEST_P(Walking, NeverEntersOrSticksInRubble) {
    Floor();
    // Seeding with the rate gives each rate its own rubble, and the same again on the next run.
    Random random(GetParam());
    for (const Vec3& side : {Vec3(6, 0, 0), Vec3(-6, 0, 0), Vec3(0, 0, 6), Vec3(0, 0, -6)}) {
        // The subtraction leaves 13 - 6 * 2.15 = 0.1 m along the side's axis, so these are four
        // thin walls that close off a yard about 12 m wide.
        Place(ColliderShape::Box(Vec3(13, 30, 13) - glm::abs(side) * 2.15f), side);
    }
    for (int piece = 0; piece < 40; ++piece) {
        const Vec3 size(random.Float(0.1f, 1.5f), random.Float(0.1f, 0.9f), random.Float(0.1f, 1.5f));
        Place(piece % 4 ? ColliderShape::Box(size) : ColliderShape::Capsule(size.y / 2, 2),
              {random.Float(-5, 5), piece % 7 ? 0.1f : 2, random.Float(-5, 5)},
              {random.Float(0, 360), random.Float(0, 360), random.Float(0, 360)});
    }
    PutAt({0, 4, 0});
    float travelled = 0;
    for (int leg = 0; leg < 150; ++leg) {
        const Vec3 before = Position();
        Walk(Euler(0, random.Float(0, 360), 0) * Axis::Forward * 5.0f, 0.5f);
        // The same capsule as the character's but 1 cm thinner, so touching is allowed and being
        // inside something is not.
        const RoundSolid core{Position() + Axis::Up * 0.3f, Position() + Axis::Up * 1.5f, 0.29f};
        ASSERT_FALSE(Physics::IsOccupied(core, {.ignore = &character.GetEntity()})) << "leg " << leg;
        // The first leg of every 30 sets the sum to zero and is not counted. The other 29 could
        // cover 72.5 m at most, and more than 15 m shows that the character was not stuck.
        travelled = leg % 30 ? travelled + glm::distance(before, Position()) : 0;
        if (leg % 30 == 29) {
            EXPECT_GT(travelled, 15) << "leg " << leg;
        }
    }
}

TEST_P(Walking, WedgedBetweenSteepFacesItStandsAndCanJump) {
    // Two faces of 65 degrees form a trough along z. Each is too steep to stand on, but wedged
    // between both the character must count as grounded.
    Place(ColliderShape::Box({20, 1, 20}, {0, -0.5f, 0}), {}, {0, 0, 65});
    Place(ColliderShape::Box({20, 1, 20}, {0, -0.5f, 0}), {}, {0, 0, -65});
    PutAt({0.5f, 4, 0});
    Walk({}, 2);
    EXPECT_TRUE(character.IsGrounded());
    Walk({0, 0, 2}, 1);
    EXPECT_NEAR(Position().z, 2, 0.02f);
    const Vec3 before = Position();
    // The upward move must be carried out in full and end in the air, not be held back by the
    // faces or by a pull to the ground.
    character.Move({0, 0.5f, 0});
    EXPECT_TRUE(Near(Position(), before + Axis::Up * 0.5f));
    EXPECT_FALSE(character.IsGrounded());
}

TEST_P(Walking, CrouchesUnderABeamAndIsNotPressedThroughTheFloorByStandingUp) {
    Block({-9, -0.05f, -9}, {9, 0, 9});
    Block({-5, 1.3f, 1}, {5, 3, 5});
    Walk({0, 0, 2}, 1);
    EXPECT_NEAR(Position().z, 0.7f, 0.01f);

    // Height and centre belong together: a centre at half the height keeps the feet at y = 0.
    // Between the two calls they do not match, so no move may come in between. At 1.2 m the
    // character fits under the beam's 1.3 m.
    character.SetHeight(1.2f);
    character.SetCenter({0, 0.6f, 0});
    Walk({0, 0, 2}, 1);
    EXPECT_NEAR(Position().z, 2.7f, 0.01f);

    // Standing up under the beam puts the head 0.5 m into it. Pushing the character down and out
    // would take it through a floor of just 5 cm.
    character.SetHeight(1.8f);
    character.SetCenter({0, 0.9f, 0});
    Walk({0, 0, 2}, 2, [&] { EXPECT_NEAR(Position().y, 0, 0.005f); });
    EXPECT_GT(Position().z, 6);
}

TEST(CharacterController, NeverTunnelsAndLeavesWhatItIsPutInto) {
    TestApp world;
    Floor();
    Place(Sheet(20), {0, 0, 30});
    Entity& soldier = CreateEntity("Soldier").SetPosition({0, 300, 0});
    CharacterController& character = soldier.Add<CharacterController>();
    // A single move of 1,000 m from a height of 300 m must end on the floor, and the next one a
    // radius before the sheet.
    character.Move({0, -1000, 0});
    EXPECT_TRUE(character.IsGrounded());
    character.Move({0, 0, 1000});
    EXPECT_TRUE(Near(soldier.Position(), {0, 0, 29.7f}));

    // The character stands inside the block, whose nearest side is at x = 1. The shortest way out
    // ends at 1 + 0.3 = 1.3 m.
    Block({-3, 0, -3}, {1, 5, 3});
    soldier.SetPosition({});
    character.Move({0, -0.1f, 0});
    EXPECT_TRUE(Near(soldier.Position(), {1.3f, 0, 0}));

    soldier.SetPosition({10, 0, 0});
    // Two characters in exactly the same place have no direction between them to part along, yet
    // the one that moves must end up two radii away.
    CreateEntity("Comrade").SetPosition({10, 0, 0}).Add<CharacterController>();
    character.Move({0, -0.1f, 0});
    EXPECT_NEAR(glm::distance(soldier.Position(), {10, 0, 0}), 0.6f, 0.005f);
}

TEST_P(Walking, FindsItsWayOutOfAllPartsOfAVehicleAtOnceAndNotThroughAWall) {
    constexpr Vec3 Size{2.4f, 2.8f, 6};  // m
    constexpr float Plate = 0.08f;
    constexpr float Belly = 0.7f;
    Floor();
    // Between the lorry's side at 1.24 m and this wall there are 0.46 m, too little for the
    // character, so that side offers no way out.
    Block({1.7f, 0, -20}, {1.9f, 4, 20});
    Entity& lorry = CreateEntity("Lorry").SetPosition({0, -10, 0});
    // Being kinematic, the lorry stays where it is set, even under the floor, instead of falling.
    lorry.Add<RigidBody>(5'000.0f).SetKinematic(true);
    const auto add = [&](Vec3 low, Vec3 high) {
        lorry.AddChild("Plate").Add<Collider>(ColliderShape::Box(high - low, (low + high) / 2.0f));
    };
    const Vec3 half = Size / 2.0f;
    // The lorry is a hollow box of thin plates. Someone standing on the ground inside its outline
    // is cut by the floor plate and perhaps by a side as well, and leaving one plate may lead into
    // another.
    for (const float height : {Belly, Size.y}) {
        add({-half.x, height, -half.z}, {half.x, height + Plate, half.z});
    }
    for (const float side : {-1.0f, 1.0f}) {
        add({side * half.x - Plate / 2, Belly, -half.z}, {side * half.x + Plate / 2, Size.y, half.z});
        add({-half.x, Belly, side * half.z - Plate / 2}, {half.x, Size.y, side * half.z + Plate / 2});
    }

    for (const Vec3& place : {Vec3(0), Vec3(0.9f, 0, 0), Vec3(1.1f, 0, -2), Vec3(-0.6f, 0, 2.8f), Vec3(0.4f, 0, 1)}) {
        SCOPED_TRACE(place.x + 10 * place.z);
        // The lorry waits below the floor while the character settles on its feet, and is then set
        // down around it.
        lorry.SetPosition({0, -10, 0});
        PutAt(place);
        Walk({}, 0.2f);
        lorry.SetPosition({});
        Walk({}, 0.5f);
        EXPECT_TRUE(std::abs(Position().x) > half.x || std::abs(Position().z) > half.z) << Position().x;
        EXPECT_LT(Position().x, 1.7f) << "through the wall";
        EXPECT_LT(glm::distance(Position(), place), 4);
        EXPECT_NEAR(Position().y, 0, 0.01f);
    }

    // Between the floor plate's top at 0.78 m and the roof at 2.8 m there would be height enough
    // to stand, yet the character is expected outside.
    PutAt({0, Belly + Plate, 0});
    Walk({}, 0.5f);
    EXPECT_GT(glm::length(Flat(Position())), half.x) << "from where it has been lifted onto the floor";
}

TEST_P(Walking, FindsItsWayOutOfAHeapButNotThroughTheWallBesideIt) {
    Floor();
    Block({1.5f, 0, -20}, {1.7f, 4, 20});
    for (const float angle : {0.0f, 40.0f, 80.0f, 130.0f}) {
        // All four boxes share one centre, so the way out of one leads into the next. The one
        // turned by 80 degrees reaches as far as the wall.
        Place(ColliderShape::Box({0.9f, 2.5f, 2.6f}, {0, 1.25f, 0}), {0.2f, 0, 0}, {0, angle, 0});
    }
    for (const Vec3& place : {Vec3(0.2f, 0, 0), Vec3(0.4f, 0, 0.2f), Vec3(0, 0, -0.3f)}) {
        PutAt(place);
        Walk({}, 0.5f);
        EXPECT_GT(glm::length(Position() - Vec3(0.2f, 0, 0)), 1);
        EXPECT_LT(Position().x, 1.5f);
        EXPECT_NEAR(Position().y, 0, 0.01f);
    }
}

TEST_P(Walking, LeavesComradesWhoHoldItAgainstAWall) {
    // In all three cases both comrades are nearer than the 0.6 m that two characters need, and
    // crowd the character towards the wall.
    constexpr std::pair<Vec3, Vec3> Places[] = {{{-0.31f, 0, -0.1f}, {-0.15f, 0, 0.18f}},
                                                {{-0.44f, 0, -0.24f}, {-0.53f, 0, 0.05f}},
                                                {{-0.08f, 0, 0.26f}, {-0.18f, 0, -0.19f}}};
    Floor();
    Block({0.35f, 0, -20}, {0.55f, 4, 20});
    Entity& left = CreateEntity("Comrade");
    Entity& right = CreateEntity("Comrade");
    left.Add<CharacterController>();
    right.Add<CharacterController>();
    for (const auto& [one, other] : Places) {
        left.SetPosition(one);
        right.SetPosition(other);
        PutAt({});
        Walk({}, 0.3f);
        // The wall leaves 0.35 - 0.3 = 0.05 m of room, so being pushed any further would mean
        // entering it.
        EXPECT_LT(Position().x, 0.06f);
        // Walking straight at the comrades must lead out past them. They stay where they are, as
        // nobody moves them.
        Walk({-2, 0, 0}, 1);
        EXPECT_LT(Position().x, -1);
    }
}

TEST(CharacterController, HasNoGravityObeysLayersAndRestsWhileOff) {
    TestApp world;
    Floor();
    Block({-5, 0, 1}, {5, 5, 2}).GetEntity().SetLayer(7);
    // With the two layers set apart, the move of 3 m goes straight through the block between z = 1
    // and 2.
    Physics::SetLayersCollide(9, 7, false);
    Entity& soldier = CreateEntity("Soldier").SetLayer(9).SetPosition({0, 2, 0});
    CharacterController& character = soldier.Add<CharacterController>();
    // The rifle's collider overlaps its own character and must not hinder it.
    soldier.AddChild("Rifle").Add<Collider>(ColliderShape::Box(Vec3(1)));
    character.Move({0, 0, 3});
    // Time passes without a move, and the height of 2 m must remain: falling is up to the caller.
    // Once switched off, the controller must ignore the next move as well.
    world.RunFor(0.5);
    character.SetEnabled(false);
    character.Move({5, -5, 0});
    EXPECT_TRUE(Near(soldier.Position(), {0, 2, 3}));
    EXPECT_FALSE(character.IsGrounded());
}

}  // namespace
}  // namespace Testing
