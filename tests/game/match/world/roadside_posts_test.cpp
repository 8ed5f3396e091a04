/*
 * Drives a hull into a row of roadside posts and checks when they fall and when they rise again. A
 * fallen post stays down while a camera is near or a vehicle stands on it, and a hull without
 * speed can knock one over too.
 */
#include "game/match/world/roadside_posts.h"

#include <gtest/gtest.h>

#include "engine/mesh/primitives.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "engine/render/camera.h"
#include "game/base/framework/game_layers.h"
#include "support/basics/test_app.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::World::RoadsidePosts;

TEST(RoadsidePosts, FallOnceBeforeAHullAndStandAgainWhenNobodyIsNear) {
    TestApp world;
    Entity& eye = CreateEntity("Eye").Add<Camera>().GetEntity();
    // One post stands at the origin, under the car, and one 5 m ahead. The hull is 4 m long, so
    // its front ends at z = 2.
    const std::array copies{MeshCopy{Mat4(1)}, MeshCopy{glm::translate(Mat4(1), {0, 0, 5})}};
    const CopyClusters standing = ClusterCopies(copies, {{-0.1f, 0, -0.1f}, {0.1f, 1, 0.1f}});
    Entity& row = CreateEntity("Posts");
    row.Add<InstancedRenderer>();
    auto& posts = row.Add<RoadsidePosts>(standing);
    Entity& car = CreateEntity("Car").SetPosition({0, 0.8f, 0});
    car.SetLayer(Kestrum::Morvask2::GameLayers::VEHICLE);
    auto& hull = car.Add<RigidBody>(2000);
    // Kinematic, so that the car stays where the test puts it instead of falling during the 30
    // seconds below.
    hull.SetKinematic(true);
    car.Add<Collider>(ColliderShape::Box({2, 1, 4}));
    world.RunFor(0.1);

    constexpr Vec3 Ahead{0, 0, 10};
    EXPECT_EQ(posts.RunOver(hull, Ahead), Vec3(0)) << "and not the one that stands 3 m before it";
    world.RunFor(30);
    EXPECT_FALSE(posts.RunOver(hull, Ahead)) << "It lies there while somebody may see it.";
    eye.SetPosition({500, 0, 0});
    world.RunFor(0.1);
    EXPECT_FALSE(posts.RunOver(hull, {})) << "It does not rise into a vehicle that has parked there.";
    car.SetPosition({0, 0.8f, -20});
    // With eye and car both away the post rises in this step. The car is then put back without
    // another one, so RunOver meets a standing post.
    world.RunFor(0.1);
    car.SetPosition({0, 0.8f, 0});
    EXPECT_TRUE(posts.RunOver(hull, {})) << "Nor does it stand in one that a newcomer finds there.";
}

}  // namespace
}  // namespace Testing
