/*
 * Builds navigation meshes from placed collision shapes and sends agents across them. The mesh
 * tests query nearest points, connections and paths directly; the agent tests spawn entities in a
 * running application and step frames until they arrive. An agent plans a path and offers a
 * desired velocity, which a component may replace by setting its own, as Strider does. Positions
 * are checked along the way as well as at the end, since an agent could reach its goal by cutting
 * through a wall.
 */
#include "engine/navigation/navigation.h"

#include "engine/physics/scenery.h"

namespace Testing {
namespace {

// Turns two opposite corners into the size and centre that a placed box needs. Each coordinate of
// low must be below that of high.
PlacedShape Slab(Vec3 low, Vec3 high) {
    return {ColliderShape::Box(high - low), (low + high) / 2.0f};
}

/// A yard with a wall across its middle, a closed pen, a solid tower and a step too high to take.
std::shared_ptr<const NavigationMesh> Yard() {
    // The ground's top lies at height 0 and ends at 20 on each side. The last four slabs, each 1 m
    // high, form the pen around (14, 0, 14).
    return std::make_shared<NavigationMesh>(std::vector{
        Slab({-20, -1, -20}, {20, 0, 20}), Slab({-6, 0, -0.2f}, {6, 3, 0.2f}), Slab({-18, 0, -18}, {-10, 9, -10}),
        Slab({10, 0, 10}, {18, 1, 10.3f}), Slab({10, 0, 18}, {18, 1, 18.3f}), Slab({10, 0, 10}, {10.3f, 1, 18}),
        Slab({18, 0, 10}, {18.3f, 1, 18.3f})});
}

/// Stands in for a walking animation: it turns towards the way at a limited rate, and strides only forwards.
class Strider final : public Component {
public:
    void OnUpdate() override {
        NavigationAgent& agent = *GetEntity().Get<NavigationAgent>();
        const Vec3 desired = agent.DesiredVelocity();
        // Without a desired direction there is nothing to turn to, so the old facing stays. The
        // limit is one full turn a second.
        facing = desired == Vec3() ? facing : RotateTowards(facing, desired, 360 * Time::Delta());
        // Takes the part of the desired velocity that points along the facing. At 5 m/s and 60
        // degrees off that is 2.5, capped to the pace of 1.5. If the way lies behind, the part is
        // negative and becomes 0, so it turns on the spot.
        agent.SetVelocity(facing * Clamp(glm::dot(desired, facing), 0, pace));
    }

    float pace = 1.5f;  ///< m/s
    Vec3 facing = Axis::Forward;
};

class Agents : public testing::Test, public TestApp {
protected:
    // Each call creates a map entity of its own, so several agents in one test share the mesh
    // through several surfaces.
    NavigationAgent& Spawn(std::shared_ptr<const NavigationMesh> mesh, Vec3 position) {
        CreateEntity("Map").Add<NavigationSurface>(std::move(mesh));
        return CreateEntity("Enemy").SetPosition(position).Add<NavigationAgent>();
    }
};

TEST(NavigationMesh, NearestPointsLieOnTheGroundOutsideSolids) {
    const auto mesh = Yard();
    EXPECT_TRUE(Near(mesh->NearestPoint({3, 0.5f, 5}, 1).value(), {3, 0, 5}));
    // The point is inside the wall, whose face is at 0.2. The answer keeps roughly another 0.3
    // clear of that face.
    EXPECT_TRUE(Near(mesh->NearestPoint({0, 0, 0.15f}, 1).value(), {0, 0, 0.5f}, 0.15f));
    // The ground is 1.5 below but the search reaches just 1.
    EXPECT_FALSE(mesh->NearestPoint({3, 1.5f, 5}, 1));
    // The middle of the tower is 4 m from its nearest side, beyond the reach of 3.
    EXPECT_FALSE(mesh->NearestPoint({-14, 0, -14}, 3));
    EXPECT_FALSE(mesh->NearestPoint(Vec3(Infinity), 5));
    // An infinite reach is allowed, unlike an infinite position. The mesh ends about 0.3 inside
    // the edge of the ground.
    EXPECT_TRUE(Near(mesh->NearestPoint({500, 0, 5}, Infinity).value(), {19.7f, 0, 5}, 0.3f));

    EXPECT_TRUE(mesh->AreConnected({0, 0, -5}, {0, 0, 5}));
    EXPECT_FALSE(mesh->AreConnected({0, 0, 5}, {14, 0, 14}));
    // A mesh built from no shapes is valid and simply finds nothing.
    EXPECT_FALSE(NavigationMesh({}).NearestPoint({}, Infinity));
}

TEST(NavigationMesh, BearsAnyFinitePoint) {
    const auto mesh = Yard();
    const Vec3 start(3, 0, 5);
    // The larger distances overflow a float when squared, so a search that compares squared
    // distances would see infinities.
    for (const float distance : {1e3f, 1e9f, 1e19f, 1e30f, 3e38f}) {
        for (const Vec3& direction : {Axis::Right, -Axis::Right, Axis::Forward, -Axis::Forward}) {
            const Vec3 far = start + direction * distance;
            const Vec3 edge = glm::clamp(far, -19.8f, 19.8f) * Vec3(1, 0, 1);
            EXPECT_TRUE(Near(mesh->NearestPoint(far, Infinity).value(), edge, 0.3f));
            // A goal off the mesh leads to the nearest reachable edge, whereas a start off the
            // mesh gives no path at all, as the next line shows.
            EXPECT_TRUE(Near(mesh->FindPath(start, far).corners.back(), edge, 0.3f));
            EXPECT_TRUE(mesh->FindPath(far, start).corners.empty());
            EXPECT_FALSE(mesh->AreConnected(start, far));
        }
        // The goal is directly below the start, so matching the horizontal place alone must not
        // count as reaching it.
        EXPECT_FALSE(mesh->FindPath(start, start - Axis::Up * distance).complete);
    }
}

TEST(NavigationMesh, LeadsThroughADoorAndUpStairsHoweverTheHouseStands) {
    // The front wall leaves a door 1.1 wide and 2.1 high. The upper floor stops at x = 2.5, which
    // keeps the space above the stairs open.
    std::vector house{Slab({-4, 0, -3}, {-0.55f, 3, -2.7f}), Slab({0.55f, 0, -3}, {4, 3, -2.7f}),
                      Slab({-1, 2.1f, -3}, {1, 3, -2.7f}),   Slab({-4, 0, -3}, {-3.7f, 3, 5}),
                      Slab({3.7f, 0, -3}, {4, 3, 5}),        Slab({-4, 0, 4.7f}, {4, 3, 5}),
                      Slab({-4, 0, -3}, {4, 0.15f, 5}),      Slab({-4, 2.8f, -3}, {2.5f, 3, 5})};
    for (int step = 0; step < 15; ++step) {
        // Fifteen steps rise by 0.2, so the last one ends at 3, level with the upper floor. Each
        // block reaches down to the ground and back to the rear wall, leaving no gaps beneath.
        house.push_back(Slab({2.5f, 0, -1.2f + step * 0.28f}, {3.7f, (step + 1) * 0.2f, 4.7f}));
    }
    for (int yaw = 0; yaw < 90; yaw += 5) {
        SCOPED_TRACE(yaw);
        // Turning and shifting the house together varies how its door and steps fall across the
        // mesh's fixed area.
        const PlacedShape site{.position = {yaw * 0.031f, 0, 2 - yaw * 0.047f}, .rotation = Euler(0, yaw, 0)};
        std::vector shapes{Slab({-8, -1, -10}, {12, 0, 12})};
        for (const PlacedShape& piece : house) {
            // The slabs have no rotation of their own, so the site's rotation is the whole of it,
            // while the centres must be carried into the world.
            shapes.push_back({piece.shape, site.ToWorld(piece.position), site.rotation});
        }
        const NavigationMesh mesh(shapes, {.area = {{-32, -32}, {32, 32}}});
        EXPECT_TRUE(mesh.FindPath({-7, 0, -9}, site.ToWorld({-2, 0.15f, 2})).complete);
        // The upper floor can be reached by the stairs alone, so a complete path proves that they
        // were climbed.
        EXPECT_TRUE(mesh.FindPath({-7, 0, -9}, site.ToWorld({-2, 3, 2})).complete);
    }
}

TEST_F(Agents, WalksRoundAWallByRootMotion) {
    NavigationAgent& agent = Spawn(Yard(), {1, 0, -5});
    Entity& entity = agent.GetEntity();
    entity.Add<Strider>();
    // Higher than Strider's pace of 1.5, so the stride check below shows whose velocity really
    // moves the entity.
    agent.speed = 5;
    agent.SetDestination({1, 0, 5});
    float walked = 0;
    Vec3 last = entity.Position();
    ASSERT_TRUE(RunUntil(
        [&] {
            const Vec3 position = entity.Position();
            // The exchange returns the previous position and stores the new one in the same step.
            const float stride = glm::distance(position, std::exchange(last, position));
            walked += stride;
            EXPECT_LE(stride, 1.51f * frameTime);
            // The wall reaches 6 to each side and is 0.2 thick either way; the bounds add 0.1 for
            // the body.
            EXPECT_FALSE(std::abs(position.x) < 6.1f && std::abs(position.z) < 0.3f);
            return agent.HasArrived();
        },
        15));
    EXPECT_TRUE(Near(entity.Position(), {1, 0, 5}, agent.stoppingDistance));
    // The straight line is 10 m but crosses the wall. The route goes round the end at x = 6, which
    // is nearer from x = 1.
    EXPECT_NEAR(walked, 14.7f, 0.7f);
    // Turning is left to others: the agent moves the entity without rotating it.
    EXPECT_TRUE(entity.Rotation() == Quat());
}

TEST_F(Agents, ReachesEveryConnectedPointOfAClutteredHillside) {
    const auto field = Ground(33, 2, Hills);
    std::vector<PlacedShape> shapes{{ColliderShape::Terrain(field)}};
    // A set seed makes the same hillside and goals each time, so a failing attempt can be
    // repeated.
    Random random(11);
    // The second component of the place is the world's z. The point may fall inside a wall, so
    // callers pull it to the mesh with NearestPoint.
    const auto anywhere = [&] {
        const Vec2 place{random.Float(2, 62), random.Float(2, 62)};
        return Vec3(place.x, field->HeightAt(place.x, place.y), place.y);
    };
    for (int wall = 0; wall < 220; ++wall) {
        // The boxes are 6 high and centred on the ground, so half of each is buried and no gap
        // opens beneath it on a slope. Braces evaluate in order, which keeps the sequence of
        // random draws defined.
        shapes.push_back({ColliderShape::Box({random.Float(0.5f, 4), 6, 0.4f}), anywhere(), Euler(0, wall * 37, 0)});
    }
    const auto mesh = std::make_shared<NavigationMesh>(shapes);
    NavigationAgent& agent = Spawn(mesh, mesh->NearestPoint(anywhere(), 5).value());
    agent.GetEntity().Add<Strider>().pace = agent.speed = 5;
    int trips = 0;
    for (int attempt = 0; attempt < 60; ++attempt) {
        const Vec3 goal = mesh->NearestPoint(anywhere(), 5).value();
        // Walls may close off pockets, and goals there are skipped.
        if (mesh->AreConnected(agent.GetEntity().Position(), goal)) {
            ++trips;
            agent.SetDestination(goal);
            // Each trip begins where the last one ended, so a failure ends the test rather than
            // spoiling the later trips.
            ASSERT_TRUE(RunUntil([&] { return agent.HasArrived(); }, 30)) << "attempt " << attempt;
            EXPECT_TRUE(Near(agent.GetEntity().Position(), goal, 0.4f));
        }
    }
    // Without this, the test could pass by skipping nearly every goal.
    EXPECT_GT(trips, 50);
}

TEST_F(Agents, PlansOnceForEachDestination) {
    NavigationAgent& agent = Spawn(Yard(), {0, 0.4f, 5});
    Frame();
    // An agent without orders counts as arrived, and its destination is its own place set down on
    // the ground.
    EXPECT_TRUE(agent.HasArrived());
    EXPECT_TRUE(Near(agent.Destination(), {0, 0, 5}));

    agent.SetDestination({5, 0, 5});
    EXPECT_TRUE(agent.IsPathPending());
    EXPECT_FALSE(agent.HasArrived());
    Frame();
    // Repeating the same destination must not start a new plan, and the refused infinite one must
    // leave the current plan alone.
    agent.SetDestination({5, 0, 5});
    EXPECT_FALSE(agent.SetDestination(Vec3(Infinity)));
    EXPECT_FALSE(agent.IsPathPending());
    EXPECT_NEAR(agent.RemainingDistance(), 5, 0.02f);
    EXPECT_TRUE(Near(agent.DesiredVelocity(), Axis::Right * agent.speed));

    agent.SetStopped(true);
    agent.SetVelocity({3, 0, 0});
    RunFor(1);
    // Being stopped outranks a velocity: 3 m/s for a second would have left 2 m.
    EXPECT_NEAR(agent.RemainingDistance(), 5, 0.02f);
    agent.SetStopped(false);
    RunFor(4);
    EXPECT_TRUE(agent.HasArrived());
}

TEST_F(Agents, StaysOnTheMeshFollowsOutsideWritesAndGetsAsNearAsItCan) {
    NavigationAgent& agent = Spawn(Yard(), {0, 0, 2});
    Entity& entity = agent.GetEntity();
    for (int frame = 0; frame < 60; ++frame) {
        // Pushes straight at the wall. Enough frames pass to cross it, but the agent is held at
        // the edge of the mesh, about 0.3 before the face at 0.2.
        agent.SetVelocity({0, 0, -10});
        Frame();
    }
    EXPECT_NEAR(entity.Position().z, 0.5f, 0.15f);

    agent.SetVelocity({});
    agent.SetDestination({14, 0, 12});
    // Moves the entity to the other side of the wall behind the agent's back. The agent must adopt
    // this position, not pull the entity back to its own.
    entity.SetPosition({0, 0, -2});
    Frame();
    EXPECT_TRUE(Near(entity.Position(), {0, 0, -2}));
    ASSERT_TRUE(RunUntil([&] { return agent.HasArrived(); }));
    // The goal is inside the closed pen, so arrival means the nearest reachable point, just
    // outside the pen's wall at z = 10.
    EXPECT_TRUE(Near(entity.Position(), {14, 0, 9.7f}, 0.5f));
}

TEST_F(Agents, CrossesOpenCountryIntoADetailedAreaWithItsFeetOnTheGround) {
    Entity& map = CreateEntity("Scenery");
    const auto field = Ground(129, 2, Hills);
    map.Add<Collider>(ColliderShape::Terrain(field));
    const auto onGround = [&](float x, float z) { return Vec3(x, field->HeightAt(x, z), z); };
    // The rock stands on the straight line from start to goal, so the path has to bend.
    const Collider& rock = map.AddChild("Rock").SetPosition(onGround(100, 100)).Add<Collider>(ColliderShape::Sphere(6));
    // A trigger is not solid. This one encloses the goal, which would be unreachable if it counted
    // as an obstacle.
    map.AddChild("Zone").SetPosition(onGround(200, 200)).Add<Collider>(ColliderShape::Box(Vec3(20)), Solidity::Trigger);
    const NavigationSettings settings{.detailedAreas = {{{195, 195}, {220, 220}}}};
    // The scenery is collected from the map's children, so they must all be in place by now.
    const auto mesh = std::make_shared<NavigationMesh>(Navigation::CollectScenery(map), settings);
    const Vec3 start = onGround(10, 10);
    const Vec3 goal = onGround(205, 205);
    // Two meshes built from the same input must give identical corners, not merely similar ones.
    EXPECT_TRUE(mesh->FindPath(start, goal).corners ==
                NavigationMesh(Navigation::CollectScenery(map), settings).FindPath(start, goal).corners);

    NavigationAgent& agent = Spawn(mesh, start);
    agent.speed = 6;
    agent.SetDestination(goal);
    // The time limit is the straight distance at full speed plus 6 percent. The ends are about 276
    // m apart on the level, some 46 s at 6 m/s, so a long detour or a stall at the detailed area's
    // border fails.
    ASSERT_TRUE(RunUntil(
        [&] {
            const Vec3 position = agent.GetEntity().Position();
            // Checked on each frame: the height must follow the terrain itself to within a
            // centimetre.
            EXPECT_NEAR(position.y, field->HeightAt(position.x, position.z), 0.01f);
            EXPECT_FALSE(rock.Placed().Contains(position));
            return agent.HasArrived();
        },
        1.06 * glm::distance(start, goal) / agent.speed));
    EXPECT_TRUE(Near(agent.GetEntity().Position(), goal, 0.4f));
}

TEST_F(Agents, WithAPersonalSpaceTheyPassEachOtherAndQueueAtASharedGoal) {
    const auto mesh = Yard();
    std::vector<Ref<NavigationAgent>> agents;
    for (const Vec3& start : {Vec3(-8, 0, 8), Vec3(6, 0, 8), Vec3(-12, 0, 8)}) {
        agents.emplace_back(Spawn(mesh, start)).Get()->personalSpace = 2;
    }
    // The first two meet head-on along the same line, and the third follows the first to the same
    // goal.
    agents[0]->SetDestination({6, 0, 8});
    agents[1]->SetDestination({-16, 0, 8});
    agents[2]->SetDestination({6, 0, 8});

    float nearest = Infinity;
    EXPECT_TRUE(RunUntil([&] {
        // Pairing each agent with the next, and the last with the first, covers every pair among
        // three.
        for (std::size_t index = 0; index < agents.size(); ++index) {
            const Entity& next = agents[(index + 1) % agents.size()]->GetEntity();
            nearest = std::min(nearest, glm::distance(agents[index]->GetEntity().Position(), next.Position()));
        }
        return std::ranges::all_of(agents, [](const Ref<NavigationAgent>& agent) { return agent->HasArrived(); });
    }));
    EXPECT_GT(nearest, 0.4f);
    // The shared goal is taken, so the third may count as arrived while queueing short of it, but
    // not far back.
    EXPECT_GT(agents[2]->GetEntity().Position().x, 2);
}

// At zero distance there is no direction to push apart in, so the agents need some other way to
// choose one. Neither has a destination, so personal space alone must separate them.
TEST_F(Agents, TwoWhoStartOnTheSameSpotComeApart) {
    const auto mesh = Yard();
    NavigationAgent& first = Spawn(mesh, {0, 0, 8});
    NavigationAgent& second = Spawn(mesh, {0, 0, 8});
    first.personalSpace = second.personalSpace = 2;
    RunFor(2);
    EXPECT_GT(glm::distance(first.GetEntity().Position(), second.GetEntity().Position()), 0.55f);
}

}  // namespace
}  // namespace Testing
