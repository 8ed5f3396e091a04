/*
 * Checks the layout of whole maps: room for soldiers, cover, parked vehicles, enemies, roads, the
 * base and the depot. Most tests read the plan from BlueprintOf and put physics queries to the
 * world that BuildMap made, so a TestApp and a built map must exist before the first query. Small
 * helpers turn volumes into sample points and points into soldier-sized bodies, and TruckRoute
 * searches for a drivable way. The parameterised tests run once for each map in their list, while
 * the others name their map themselves.
 */
#include <deque>
#include <set>

#include "content/maps/places/blueprints.h"
#include "engine/navigation/navigation_mesh.h"
#include "engine/physics/collision_geometry.h"
#include "engine/physics/physics.h"
#include "every_map.h"
#include "game/base/framework/game_layers.h"
#include "game/match/mode/spawn_point.h"
#include "online/relay/plausible.h"
#include "support/basics/test_app.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Content::Maps;
namespace GameLayers = Kestrum::Morvask2::GameLayers;

/// The space of a soldier who stands at `feet`, above what he can step over.
RoundSolid SoldierAt(Vec3 feet, float radius = 0.35f) {
    // The body begins 0.3 m above the feet and ends at 1.8 m. With the usual radius its end
    // spheres are centred at 0.65 m and 1.45 m. A radius above 0.75 m would put the lower centre
    // above the upper one.
    return {feet + Axis::Up * (0.3f + radius), feet + Axis::Up * (1.8f - radius), radius};
}

// Looks from `reach` above the point to `reach` below it and yields the first thing hit. For a
// point at height 0 that is the highest surface between 1.5 and -1.5 m. The result is empty if
// there is none, so callers have to check it or be sure of the ground.
auto GroundUnder(Vec3 point, float reach = 1.5f) {
    return Physics::Raycast({point + Axis::Up * reach, -Axis::Up}, 2 * reach);
}

/// Points a metre or less apart all over a volume's middle plane.
std::vector<Vec3> PointsAcross(const Volume& volume) {
    // Rounding up keeps the gaps at a metre or less, and both edges are included: a width of 2.5 m
    // gives 3 steps, so 4 points 0.83 m apart from -1.25 to 1.25. Width and length must be above
    // zero, because the steps are divisors; the height may be zero.
    const Vec3 steps = glm::ceil(volume.size);
    std::vector<Vec3> points;
    for (float x = 0; x <= steps.x; ++x) {
        for (float z = 0; z <= steps.z; ++z) {
            points.push_back(volume.center +
                             Euler(0, volume.yaw, 0) * (Vec3(x / steps.x - 0.5f, 0, z / steps.z - 0.5f) * volume.size));
        }
    }
    return points;
}

std::string Text(Vec3 point) {
    return fmt::format("({:.1f}, {:.1f}, {:.1f})", point.x, point.y, point.z);
}

class MapTest : public ::testing::TestWithParam<MapId> {
protected:
    // Members are initialised in this order, so the app is there before the map is built into it.
    // GoogleTest makes a new fixture for each test, so a test may change its map freely.
    TestApp world;
    BuiltMap map = BuildMap(GetParam());
};

// Adds nothing but a second suite with a map list of its own, for tests that need a base, tasks
// and parks.
class CooperativeMapTest : public MapTest {};

TEST_P(CooperativeMapTest, SoldiersFitAllOverEverySpawnArea) {
    ASSERT_FALSE(map.sites.spawnAreas.empty());
    for (const Volume& area : map.sites.spawnAreas) {
        // The area must also lie along the axes, although PointsAcross would cope with a turned
        // one.
        EXPECT_EQ(area.yaw, 0);
        for (const Vec3& point : PointsAcross(area)) {
            const auto ground = GroundUnder(point);
            ASSERT_TRUE(ground) << Text(point);
            EXPECT_NEAR(ground->point.y, point.y, 0.2f) << Text(point);
            EXPECT_FALSE(Physics::IsOccupied(SoldierAt(ground->point))) << Text(point);
        }
    }
}

TEST_P(MapTest, CoverIsWaistHighAndStandsOnTheGround) {
    const Land::Finished& ground = BlueprintOf(GetParam()).ground;
    int count = 0;
    for (const Entity& entity : map.root->Find("Scenery")->Children()) {
        if (entity.Layer() == GameLayers::COVER) {
            ++count;
            const Bounds bounds = entity.Get<Collider>()->WorldBounds();
            // The height field counts from the corner of the ground, so world positions are
            // shifted before it is asked.
            const Vec3 local = bounds.Center() - ground.corner;
            const float level = ground.field->HeightAt(local.x, local.z);
            EXPECT_LE(bounds.min.y, level) << Text(bounds.Center());
            // The top must be 1.0 to 1.3 m above the ground under the middle of the cover: between
            // 5.0 and 5.3 for a level of 4.
            EXPECT_NEAR(bounds.max.y - level, 1.15f, 0.15f) << Text(bounds.Center());
        }
    }
    // Keeps the test from passing when no entity, or hardly one, has the cover layer.
    EXPECT_GT(count, 25);
}

/// A vehicle may be parked wholly inside a building, such as a barn, and may dig into a heap of earth.
TEST_P(MapTest, NoVehicleStandsInAWall) {
    constexpr Vec2 Smallest{1.5f, 3.6f};  // m, width and length
    constexpr Vec2 Largest{3.6f, 12.5f};
    constexpr float Depth = 0.4f;  // m
    const auto isHeap = [](const Patch& patch) {
        const auto top = Physics::Raycast({{patch.center.x, 500, patch.center.y}, -Axis::Up}, 1'000);
        return top && top->collider->material.name == NameOf(Surface::Dirt);
    };
    const Blueprint& blueprint = BlueprintOf(GetParam());
    for (const Patch& patch : blueprint.footprints) {
        // Footprints do not say what stands on them, so size alone picks out the vehicles. Half
        // sizes of 1.5 and 3 give 3 x 6 m, which is checked; a hut of 5 x 5 m is too wide and is
        // skipped.
        const auto [width, length] = std::minmax({2 * patch.halfSize.x, 2 * patch.halfSize.y});
        if (width < Smallest.x || length < Smallest.y || width > Largest.x || length > Largest.y) {
            continue;
        }
        const std::vector<Vec3> points = PointsAcross(
            {{patch.center.x, 0, patch.center.y}, {2 * patch.halfSize.x, 0, 2 * patch.halfSize.y}, patch.yaw});
        for (const Patch& building : blueprint.buildings) {
            const auto distanceTo = [&](const Vec3& point) { return building.DistanceTo(XZ(point)); };
            const auto [innermost, outermost] = std::ranges::minmax(points, {}, distanceTo);
            // Distances are negative inside a building. Only a vehicle with one point deeper than
            // 0.4 m inside and another farther than 0.4 m outside stands in a wall. One that is
            // wholly within has no point that far out, and one that merely touches has none that
            // deep.
            EXPECT_FALSE(distanceTo(innermost) < -Depth && distanceTo(outermost) > Depth && !isHeap(building))
                << fmt::format("{:.1f} x {:.1f} m at {}", width, length, Text(points[points.size() / 2]));
        }
    }
}

TEST_P(MapTest, IsLaidOutTheSameEveryTime) {
    // Strings heights, solids, plants, patrols and the size of the navigation mesh into one list.
    // The comparison is exact and depends on order, so the same solids added in another order fail
    // as well.
    const auto fingerprint = [](const Blueprint& blueprint) {
        std::vector<float> numbers(blueprint.ground.field->Heights().begin(), blueprint.ground.field->Heights().end());
        const auto add = [&](Vec3 point) { numbers.insert(numbers.end(), {point.x, point.y, point.z}); };
        for (const Solid& solid : blueprint.scenery.Solids()) {
            add(solid.placed.WorldBounds().min);
            add(solid.placed.WorldBounds().max);
        }
        for (const Planting& planting : blueprint.plantings) {
            for (const CopyCluster& cluster : *planting.copies) {
                for (const CopyCluster::Placed& copy : cluster.copies) {
                    // Moving the point (1, 1, 1) rather than the origin lets a change of rotation
                    // or scale show, not just one of position.
                    add(TransformPoint(copy.matrix, Vec3(1)));
                }
            }
        }
        for (const TaskSite& task : blueprint.sites.tasks) {
            for (const EnemyPoint& patrol : task.patrols) {
                std::ranges::for_each(patrol.waypoints, add);
            }
        }
        // A map may have no navigation mesh, which counts as 0 polygons.
        numbers.push_back(blueprint.navigation ? static_cast<float>(blueprint.navigation->PolygonCount()) : 0);
        return numbers;
    };
    EXPECT_TRUE(fingerprint(LayOutMap(GetParam())) == fingerprint(BlueprintOf(GetParam())));
}

TEST_P(CooperativeMapTest, EveryEnemyStandsFreeAndCanBeWalkedToFromTheBase) {
    const NavigationMesh& navigation = *BlueprintOf(GetParam()).navigation;
    const Vec3 base = map.sites.spawnAreas.front().center;
    std::array<int, 3> areasOfGrade{};
    for (int index = 0; index < std::ssize(map.sites.tasks); ++index) {
        const TaskSite& task = map.sites.tasks[index];
        SCOPED_TRACE(task.nameKey);
        // Tasks and their props share an index. The props are switched on first, so that enemies
        // are also tested against the things of their own site.
        map.taskProps[index]->SetActive(true);
        areasOfGrade[static_cast<int>(task.grade)] += task.kind == TaskKind::Area;
        // Allows 150 to 550 m from the base, and below it 6 to 20 enemies for each task.
        EXPECT_NEAR(glm::distance(task.center, base), 350, 200);
        EXPECT_NEAR(task.patrols.size() + task.guards.size() + task.actions.size(), 13, 7);
        // The way on foot may be half as long again as the straight line, plus 40 m: less than 490
        // m for a task 300 m away. This takes the first patrol, so every task needs one.
        EXPECT_LT(navigation.FindPath(base, task.patrols.front().position).Length(),
                  1.5f * glm::distance(task.center, base) + 40);
        for (const auto& [name, group] :
             {std::pair{"patrol", &task.patrols}, {"guard", &task.guards}, {"action", &task.actions}}) {
            for (const EnemyPoint& enemy : *group) {
                std::vector<Vec3> points = enemy.waypoints;
                // His own position comes after the waypoints, so the highest point number in a
                // failure message is where he stands.
                points.push_back(enemy.position);
                for (const Vec3& point : points) {
                    SCOPED_TRACE(fmt::format("{} {}, point {}", name, &enemy - group->data(), &point - points.data()));
                    EXPECT_TRUE(navigation.NearestPoint(point, 0.3f));
                    EXPECT_TRUE(navigation.AreConnected(base, point));
                    // Tested with a slimmer body than that of a soldier at a spawn area, so an
                    // enemy may stand closer to walls.
                    EXPECT_FALSE(Physics::IsOccupied(SoldierAt(point, 0.15f)));
                }
            }
        }
    }
    // Quick play chooses only among area tasks.
    EXPECT_EQ(areasOfGrade, (std::array{2, 2, 1}));
}

// Samples the sea bed every 8 m. Where it is more than 1.8 m under the water, no walkable ground
// may lie within 0.3 m of it. The ray has to reach the bed, so the water itself must not stop it.
TEST(PortSelminTest, NoEnemyWalksAlongTheBottomOfTheSea) {
    const Blueprint& blueprint = BlueprintOf(MapId::PortSelmin);
    const TestApp world;
    const BuiltMap map = BuildMap(MapId::PortSelmin);
    const Rect area = map.sites.area;
    int deepPlaces = 0;
    for (float x = area.min.x; x < area.max.x; x += 8) {
        for (float z = area.min.y; z < area.max.y; z += 8) {
            const auto ground = Physics::Raycast({{x, 300, z}, -Axis::Up});
            if (ground && ground->point.y < blueprint.water->level - 1.8f) {
                ++deepPlaces;
                EXPECT_FALSE(blueprint.navigation->NearestPoint(ground->point, 0.3f)) << Text(ground->point);
            }
        }
    }
    // Proves that the samples did reach deep water. A thousand of them stand for about 64,000
    // square metres.
    EXPECT_GT(deepPlaces, 1000);
}

TEST_P(CooperativeMapTest, TheBaseHasItsServicesAndRoomForVehicles) {
    const MapSites& sites = map.sites;
    EXPECT_GE(sites.area.Size().x, 1000);
    EXPECT_EQ(sites.boundMarkers.size(), 4);
    // Helicopters may leave the area for a while, and other players' games must still accept their positions.
    constexpr float FarthestFlight = 1000;
    for (const Vec3& corner : sites.boundMarkers) {
        // The larger coordinate counts: a corner at (600, -550) plus the flight gives 1600, which
        // must be below Online::Reach.
        EXPECT_LT(std::max(std::abs(corner.x), std::abs(corner.z)) + FarthestFlight, Online::Reach);
    }
    EXPECT_FALSE(sites.ammunitionZones.empty() || sites.healZones.empty() || sites.repairZones.empty());
    ASSERT_EQ(sites.parks.size(), 2);
    for (const ParkSite& park : sites.parks) {
        EXPECT_FALSE(Physics::IsOccupied(SoldierAt(GroundUnder(park.spawner.center)->point)));
        for (const Volume& slot : park.slots) {
            for (const Vec3& point : PointsAcross(slot)) {
                // The points lie in the middle plane of the slot, so they are lowered by half its
                // height to its floor.
                EXPECT_FALSE(Physics::IsOccupied(SoldierAt(point - Axis::Up * (slot.size.y / 2), 0.5f))) << Text(point);
            }
            if (park.forHelicopters) {
                // Nothing but terrain may lie under a helicopter's slot. The ray starts a whole
                // slot height above the centre, so it would also meet a roof just over the slot.
                EXPECT_EQ(GroundUnder(slot.center, slot.size.y)->collider->GetEntity().Layer(), GameLayers::TERRAIN);
                EXPECT_LT(slot.center.y, 100);
            }
        }
    }
    ASSERT_FALSE(map.doors.empty());
    for (const BuiltDoor& door : map.doors) {
        const RoundSolid inDoorway = SoldierAt(door.zone.center - Axis::Up * 1.1f);
        // The closed leaf must be in the way first. Otherwise the check after opening could pass
        // merely because the body was put beside the doorway. No frame runs in between, so the
        // leaf's collider has to follow its new angles at once.
        EXPECT_TRUE(Physics::IsOccupied(inDoorway));
        door.leaf->SetLocalEulerAngles(door.openAngles);
        EXPECT_FALSE(Physics::IsOccupied(inDoorway));
    }
}

TEST_P(CooperativeMapTest, RoadsAreGentleAndClearForTanks) {
    constexpr float Steepest = 0.36f;  // rise over run: 20 degrees
    constexpr float HalfTank = 1.8f;   // m
    const Blueprint& blueprint = BlueprintOf(GetParam());
    const auto onGround = [&](Vec2 place) {
        const Vec3 local = Vec3(place.x, 0, place.y) - blueprint.ground.corner;
        return Vec3(place.x, blueprint.ground.field->HeightAt(local.x, local.z), place.y);
    };
    for (const Road& road : blueprint.roads) {
        // Written with `piece + 1` so that an empty route gives no pieces instead of wrapping
        // below zero. Neighbouring points must differ in place, since the distance between them is
        // the divisor of the slope.
        for (std::size_t piece = 0; piece + 1 < road.route.size(); ++piece) {
            const Vec3 from = onGround(road.route[piece]);
            const Vec3 to = onGround(road.route[piece + 1]);
            EXPECT_LT(std::abs(to.y - from.y) / glm::length(Flat(to - from)), Steepest) << Text(from);
            // The enemy may block the road at his own sites.
            if (std::ranges::none_of(map.sites.tasks,
                                     [&](const TaskSite& task) { return glm::distance(task.center, from) < 40; })) {
                // Lifts the hull so that its underside is 0.3 m above the ground. Only the default
                // and cover layers are asked about, so the terrain itself does not count as an
                // obstacle.
                const Vec3 hull = Axis::Up * (HalfTank + 0.3f);
                EXPECT_FALSE(Physics::IsOccupied({from + hull, to + hull, HalfTank},
                                                 {MaskOf(GameLayers::DEFAULT, GameLayers::COVER)}))
                    << Text(from);
            }
        }
    }
}

/// Finds out where a long truck can drive without reversing: in the base and along the roads, on level enough ground,
/// and never in a tighter bend than the vehicles can take.
class TruckRoute {
public:
    // Keeps a reference, so the blueprint must outlive the route. Roads and heights come from the
    // blueprint but obstacles from Physics, so the same map must also be built in the current
    // world.
    explicit TruckRoute(const Blueprint& blueprint) : blueprint(blueprint) {}

    /// Whether a truck that starts at `from` gets within `reach` m of `to`.
    bool Leads(Vec3 from, float yaw, Vec3 to, float reach) const {
        // A breadth-first search over places and headings. Poses are rounded to cells of 2 m and
        // 12 degrees, and each cell is tried once, which makes the search end. The starting pose
        // is not tested itself, only those reached from it.
        std::set<std::tuple<int, int, int>> tried;
        std::deque<Truck> next{{XZ(from), yaw}};
        while (!next.empty()) {
            const Truck truck = next.front();
            next.pop_front();
            if (glm::distance(truck.middle, XZ(to)) < reach) {
                return true;
            }
            for (const float turn : {0.0f, -1.0f, 1.0f}) {
                // One step bends by 4 / 17 rad, about 13.5 degrees. That is more than the 12
                // degrees of a cell, so a turn is not mistaken for the heading it came from. The
                // truck moves along the mean of the old and new headings, which is the chord of
                // the bend.
                const float onward = truck.yaw + turn * Degrees(Step / TightestBend);
                const Truck moved{truck.middle + Heading((truck.yaw + onward) / 2) * Step, onward};
                const glm::ivec2 cell = glm::round(moved.middle / 2.0f);
                const int heading = RoundToInt(Repeat(moved.yaw, 360) / 12);
                // The cell is marked before the truck is tested, so a blocked place is not tested
                // again. The first truck to come to a cell stands for all later ones.
                if (tried.insert({cell.x, cell.y, heading}).second && CanStand(moved)) {
                    next.push_back(moved);
                }
            }
        }
        return false;
    }

private:
    struct Truck {
        Vec2 middle;
        float yaw;
    };

    // Much shorter than the truck's 11 m, so the hulls of successive steps overlap and no obstacle
    // slips through between them.
    static constexpr float Step = 4;           // m
    static constexpr float TightestBend = 17;  // m
    static constexpr float HalfLength = 5.5f;  // m
    static constexpr float HalfWidth = 1.8f;   // m
    static constexpr float Steepest = 0.36f;   // rise over run: 20 degrees
    static constexpr float Shoulder = 3;       // m beside a road that a truck may use in a bend

    Vec3 OnGround(Vec2 place) const {
        const Vec2 local = place - XZ(blueprint.ground.corner);
        return {place.x, blueprint.ground.field->HeightAt(local.x, local.y), place.y};
    }

    bool CanStand(const Truck& truck) const {
        const auto isOnRoad = [&](const Road& road) {
            // Distance is taken to the points of the route, not to the lines between them. A road
            // 6 m wide allows 6 m around each point, so the points must lie close together for a
            // truck to get along it.
            return std::ranges::any_of(
                road.route, [&](Vec2 point) { return glm::distance(point, truck.middle) < road.width / 2 + Shoulder; });
        };
        const Vec2 base = XZ(blueprint.sites.spawnAreas.front().center);
        // Within 60 m of the base a truck may drive anywhere that is level and free; beyond that
        // it has to keep to a road.
        if (glm::distance(truck.middle, base) > 60 && std::ranges::none_of(blueprint.roads, isOnRoad)) {
            return false;
        }
        // The ends of the hull are centred 3.7 m before and behind the middle, and the radius of
        // 1.8 m brings it to the full 5.5 m each way. Slope is measured between these two points,
        // so only along the truck, not across it.
        const Vec3 rear = OnGround(truck.middle - Heading(truck.yaw) * (HalfLength - HalfWidth));
        const Vec3 front = OnGround(truck.middle + Heading(truck.yaw) * (HalfLength - HalfWidth));
        const Vec3 hull = Axis::Up * (HalfWidth + 0.4f);
        return std::abs(front.y - rear.y) / glm::length(Flat(front - rear)) < Steepest &&
               !Physics::IsOccupied({rear + hull, front + hull, HalfWidth},
                                    {MaskOf(GameLayers::DEFAULT, GameLayers::COVER)});
    }

    const Blueprint& blueprint;
};

TEST_P(CooperativeMapTest, ALongTruckDrivesFromEverySlotOfTheParkToEveryTask) {
    constexpr float NearEnough = 40;  // m
    const TruckRoute route(BlueprintOf(GetParam()));
    const std::vector<Volume>& slots = map.sites.parks.front().slots;
    const Vec3 beforeTheGate = map.sites.spawnAreas.front().center + Vec3(2, 0, 70);
    for (const Volume& slot : slots) {
        // Every slot has to lead to the gate, but only the first one is tried with all the tasks
        // below.
        EXPECT_TRUE(route.Leads(slot.center, slot.yaw, beforeTheGate, 12)) << "from " << Text(slot.center);
    }
    constexpr float Southward = 180;
    // Starts at the gate facing back to the base, and must come within 3 m, as the repair zone is
    // far smaller than a task site.
    EXPECT_TRUE(route.Leads(beforeTheGate, Southward, map.sites.repairZones.front().center, 3)) << "to the workshop";
    for (const TaskSite& task : map.sites.tasks) {
        EXPECT_TRUE(route.Leads(slots.front().center, slots.front().yaw, task.center, NearEnough)) << task.nameKey;
    }
}

// Builds the mesh from the terrain and the solids of the blueprint, so it needs neither a TestApp
// nor a built map.
NavigationMesh WalkableDepot() {
    const Blueprint& depot = BlueprintOf(MapId::KarstDepot);
    std::vector<PlacedShape> shapes{{ColliderShape::Terrain(depot.ground.field), depot.ground.corner}};
    std::ranges::transform(depot.scenery.Solids(), std::back_inserter(shapes), &Solid::placed);
    return NavigationMesh(shapes, {.area = {Vec2(-64), Vec2(64)}});
}

TEST(DepotTest, ItsLanesAndItsUpperLevelCanBeWalkedTo) {
    const NavigationMesh walkable = WalkableDepot();
    const std::vector<std::pair<const char*, Vec3>> places = {
        {"catwalk", {0, 4.2f, 20}},          {"south roof", {-30, 3.4f, -46}}, {"north roof", {-13, 3.4f, 45}},
        {"east roof", {34, 3.4f, 46}},       {"warehouse", {37, 0, 16}},       {"container", {-36, 0, 16}},
        {"behind the wagons", {-54, 0, 29}}, {"west bay", {-36, 0, 0}},        {"east bay", {40, 0, 0}}};
    for (const auto& [name, place] : places) {
        EXPECT_TRUE(walkable.AreConnected({}, place, 0.5f)) << name;
    }
    // The mesh reaches out to 64 m, so this place lies within its area and only the wall can cut
    // it off.
    EXPECT_FALSE(walkable.AreConnected({}, {30, 0, 61})) << "outside the wall";
}

TEST(DepotTest, SoldiersDeployWhereTheyCanWalkAwayAndSeldomInSightOfEachOther) {
    constexpr int Pairs = 2000;
    constexpr float Close = 20;  // m
    constexpr Vec3 Eyes{0, 1.7f, 0};
    TestApp world;
    const NavigationMesh walkable = WalkableDepot();
    // Only the area is copied out of the built map. The walls stay in the world, where the sight
    // checks below depend on them.
    const Volume area = BuildMap(MapId::KarstDepot).sites.spawnAreas.at(0);
    Entity& box = CreateEntity("Spawn point").SetPosition(area.center).SetLocalScale(area.size);
    auto& spawnPoint = box.Add<Kestrum::Morvask2::GameManagement::SpawnPoint>();
    spawnPoint.groundSnapLimit = area.size.y / 2;

    int inSight = 0;
    int faceToFace = 0;
    for (int pair = 0; pair < Pairs; ++pair) {
        const Vec3 first = spawnPoint.GetSpawnPosition();
        const Vec3 line = spawnPoint.GetSpawnPosition() - first;
        EXPECT_NEAR(first.y, 0, 0.6f) << Text(first);
        EXPECT_FALSE(Physics::IsOccupied(SoldierAt(first))) << Text(first);
        EXPECT_TRUE(walkable.AreConnected({}, first, 1.5f)) << Text(first);
        // Both soldiers have their eyes at the same height, so the line between their feet, raised
        // by 1.7 m, joins their eyes. They see each other if nothing is hit along its length.
        const bool isSeen = !Physics::Raycast({first + Eyes, line}, glm::length(line));
        inSight += isSeen;
        faceToFace += isSeen && glm::length(line) < Close;
    }
    // Puts the counts into the test report even when the test passes. The limits below are 333 and
    // 133 pairs of 2000.
    RecordProperty("pairs", fmt::format("{} in sight and {} face to face of {}", inSight, faceToFace, Pairs));
    EXPECT_LT(inSight, Pairs / 6);
    EXPECT_LT(faceToFace, Pairs / 15);
}

TEST(DepotTest, HasAFloorForThoseWhoWaitAndNoWayOut) {
    TestApp world;
    const BuiltMap map = BuildMap(MapId::KarstDepot);
    EXPECT_TRUE(map.sites.boundMarkers.empty());
    EXPECT_TRUE(GroundUnder({0, -20, 0}, 0.2f));
    for (float along = -57; along <= 57; along += 0.5f) {
        for (const float yaw : {0.0f, 90.0f, 180.0f, 270.0f}) {
            EXPECT_TRUE(Physics::IsOccupied(SoldierAt(Euler(0, yaw, 0) * Vec3(along, 2, 58))))
                << along << " at " << yaw;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Maps, MapTest, AllMaps, NameOfCase);
INSTANTIATE_TEST_SUITE_P(Maps, CooperativeMapTest, CooperativeMaps, NameOfCase);

}  // namespace
}  // namespace Testing
