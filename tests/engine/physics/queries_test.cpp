/*
 * Checks rays, sphere casts and overlaps against colliders whose hits can be worked out by hand. A
 * test starts a TestApp world, places scenery with the shared helpers and queries Physics, mostly
 * without running a frame first, so results must reflect the current transforms, layers and
 * enabled states. The hit zone test does the same for shapes that hang on the bones of a figure.
 */
#include "scenery.h"

namespace Testing {
namespace {

// The eight corners lie at -1 and 1: corner 5 is binary 101, which gives (1, 0, 1) and then (1,
// -1, 1). The first point is the centre, which the hull must leave out to act as a cube.
ColliderShape HullCube() {
    std::vector<Vec3> corners{{0, 0, 0}};
    for (int corner = 0; corner < 8; ++corner) {
        corners.push_back(Vec3(corner & 1, corner >> 1 & 1, corner >> 2) * 2.0f - 1.0f);
    }
    return ColliderShape::Convex(std::make_shared<ConvexHull>(corners));
}

TEST(Queries, CastsMeetEveryShapeExactlyAndFromOutsideOnly) {
    // The number is the depth from centre to surface along local z, which the turn by 90 degrees
    // puts on the ray's x axis. For the forward capsule that is half its length, 3 / 2 = 1.5.
    const std::pair<ColliderShape, float> shapesAndDepths[] = {
        {ColliderShape::Box(Vec3(2)), 1},
        {ColliderShape::Sphere(1), 1},
        {ColliderShape::Capsule(1, 5), 1},
        {ColliderShape::Capsule(0.5f, 3, {}, Axis::Forward), 1.5f},
        {HullCube(), 1},
        {Sheet(2), 0}};
    for (const auto& [shape, depth] : shapesAndDepths) {
        SCOPED_TRACE(static_cast<int>(shape.kind));
        TestApp world;
        Collider& collider = Place(shape, {400, 3, 0}, {0, 90, 0});
        collider.GetEntity().SetLocalScale(Vec3(2));
        // The direction has length 7, yet distances are expected in world units. At scale 2 the
        // forward capsule begins at 400 - 2 * 1.5 = 397, which is 797 from the start.
        const Ray ray{{-400, 3, 0}, {7, 0, 0}};
        const float distance = 800 - 2 * depth;

        const auto hit = Physics::Raycast(ray);
        ASSERT_TRUE(hit);
        EXPECT_EQ(hit->collider.Get(), &collider);
        EXPECT_NEAR(hit->distance, distance, 0.002f);
        EXPECT_TRUE(Near(hit->normal, -Axis::Right));
        EXPECT_FALSE(Physics::Raycast(ray, distance - 0.05f));

        const auto sphereHit = Physics::SphereCast(ray, 0.25f);
        ASSERT_TRUE(sphereHit);
        EXPECT_NEAR(sphereHit->distance, distance - 0.25f, 0.002f);
        EXPECT_TRUE(Near(sphereHit->point, hit->point));

        // From 400.1 the cast begins inside the solids, or behind the sheet, and must hit neither.
        EXPECT_FALSE(Physics::Raycast({{400.1f, 3, 0}, -Axis::Right}));
        EXPECT_FALSE(Physics::SphereCast({{400.1f, 3, 0}, -Axis::Right}, 0.25f));
        EXPECT_EQ(Physics::OverlapSphere(hit->point - Axis::Right, 1.01f).size(), 1u);
        EXPECT_TRUE(Physics::OverlapSphere(hit->point - Axis::Right, 0.99f).empty());
    }
}

TEST(Queries, TerrainAndMeshesGiveTextureCoordinates) {
    TestApp world;
    const auto field = Ground(257, 4, Hills);
    Place(ColliderShape::Terrain(field), {-512, 0, -512});
    Random random(3);
    for (int sample = 0; sample < 300; ++sample) {
        // Every other point lies on a corner of the grid, where six triangles meet.
        Vec3 local(random.Float(1, 1023), 0, random.Float(1, 1023));
        local = sample % 2 ? glm::round(local / 4.0f) * 4.0f : local;
        local.y = field->HeightAt(local.x, local.z);
        const Vec3 target = local - Vec3(512, 0, 512);
        // A slanted ray drops 100 m over at most 113 m sideways, steeper than these hills get, so
        // no slope is hit before the target.
        const Vec3 away = sample % 3 ? Vec3(random.Float(-80, 80), 100, random.Float(-80, 80)) : Axis::Up;
        const auto hit = Physics::Raycast({target + away, -away});
        ASSERT_TRUE(hit);
        EXPECT_TRUE(Near(hit->point, target));
        EXPECT_NEAR(glm::distance(hit->uv, Vec2(local.x, local.z) / 1024.0f), 0, 1e-4f);
    }

    Place(Sheet(2), {0, 100, 5});
    // The sheet reaches from -2 to 2, so local x = 1 gives (1 / 2 + 1) / 2 = 0.75 and local y = -1
    // gives 0.25.
    EXPECT_TRUE(Near(Vec3(Physics::Raycast({{1, 99, 0}, Axis::Forward}).value().uv, 0), {0.75f, 0.25f, 0}));
}

TEST(Queries, FiltersChooseWhatIsSeenAndChangesShowAtOnce) {
    TestApp world;
    Place(ColliderShape::Sphere(0.5f), {0, 0, 2}).GetEntity().SetLayer(IgnoredByRaysLayer);
    Place(ColliderShape::Sphere(0.5f), {0, 0, 4}, {}, Solidity::Trigger);
    Entity& tree = CreateEntity("Tree");
    Collider& branch = tree.AddChild("Branch").SetLocalPosition({0, 0, 6}).Add<Collider>(ColliderShape::Sphere(0.5f));
    Collider& far = Place(ColliderShape::Sphere(0.5f), {0, 0, 8});
    // Gives the z of the entity that was hit, which tells the spheres apart, or 0 for a miss.
    const auto hitAt = [](const QueryFilter& filter) {
        const auto hit = Physics::Raycast({{}, Axis::Forward}, Infinity, filter);
        return hit ? hit->GetEntity().Position().z : 0;
    };

    EXPECT_EQ(hitAt({}), 6);
    EXPECT_EQ(hitAt({.layers = AllLayers}), 2);
    EXPECT_EQ(hitAt({.triggers = true}), 4);
    EXPECT_EQ(hitAt({.ignore = &tree}), 8);
    EXPECT_FALSE(Physics::Raycast({{}, {}}));
    EXPECT_FALSE(Physics::Raycast({{}, Vec3(Infinity)}));

    far.GetEntity().SetLayer(9);
    EXPECT_EQ(hitAt({.layers = MaskOf(9)}), 8);
    // The branch moves along with its parent, to 1 + 6 = 7, with no frame in between.
    tree.SetPosition({0, 0, 1});
    EXPECT_EQ(hitAt({}), 7);
    branch.SetEnabled(false);
    EXPECT_EQ(hitAt({}), 8);
    far.GetEntity().Destroy();
    world.Frame();
    EXPECT_EQ(hitAt({}), 0);
}

TEST(Queries, OverlapListsEachColliderOnceOldestFirst) {
    TestApp world;
    std::vector<Ref<Collider>> expected{Place(ColliderShape::Terrain(Ground(257, 4, Hills)), {-512, 0, -512})};
    Random random(5);
    for (int index = 0; index < 1000; ++index) {
        const Vec3 position(random.Float(-500, 500), 0, random.Float(-500, 500));
        Collider& collider = Place(ColliderShape::Sphere(1), position);
        collider.GetEntity().SetLayer(3 + index % 5);
        // A sphere of radius 1 touches the query of radius 350 when the centres are at most 351
        // apart.
        if (glm::length(position) <= 351) {
            expected.emplace_back(collider);
        }
    }
    EXPECT_TRUE(Physics::OverlapSphere({}, 350) == expected);
}

TEST(HitZones, FollowTheirBonesWithinTheFrameAndPushNothing) {
    TestApp world;
    Floor();
    Entity& figure = CreateEntity("Figure").SetPosition({0, 0, 5});
    Entity& hips = figure.AddChild("Hips").SetLocalPosition({0, 1, 0});
    hips.Add<HitZoneCollider>(ColliderShape::Capsule(0.2f, 0.8f), figure);
    hips.AddChild("Head").SetLocalPosition({0, 0.7f, 0}).Add<HitZoneCollider>(ColliderShape::Sphere(0.12f), figure);
    const auto zoneAt = [](float height, const QueryFilter& filter = {}) {
        const auto hit = Physics::Raycast({{0, height, 0}, Axis::Forward}, 100, filter);
        return hit ? hit->GetEntity().Name() : "nothing";
    };
    EXPECT_EQ(zoneAt(1.7f), "Head");
    EXPECT_EQ(zoneAt(1.2f), "Hips");

    // The hips now span heights 0.1 to 0.9 and the head 1.08 to 1.32, so a ray at 1.2 changes from
    // one to the other.
    hips.SetLocalPosition({0, 0.5f, 0});
    EXPECT_EQ(zoneAt(1.7f), "nothing");
    EXPECT_EQ(zoneAt(1.2f), "Head");
    EXPECT_EQ(Physics::OverlapSphere({0, 1, 5}, 0.5f).size(), 2u);

    figure.SetLayerOfTree(13);
    EXPECT_EQ(zoneAt(1.2f, {.layers = MaskOf(0)}), "nothing");
    EXPECT_EQ(zoneAt(1.2f, {.layers = MaskOf(13)}), "Head");

    CharacterController& walker = CreateEntity("Walker").Add<CharacterController>();
    // The way from 0 to 8 leads through the figure at 5, and the floor stops the drop of 0.1.
    walker.Move({0, -0.1f, 8});
    EXPECT_TRUE(Near(walker.GetEntity().Position(), {0, 0, 8}));
}

}  // namespace
}  // namespace Testing
