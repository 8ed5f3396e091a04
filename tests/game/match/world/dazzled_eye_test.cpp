/*
 * Moves a camera between open sky and the space under a roof, and checks that the dazzle of the
 * sky follows gradually, settles fully, and stays moderate at the edge.
 */
#include "game/match/world/dazzled_eye.h"

#include <gtest/gtest.h>

#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/render/sky.h"
#include "support/basics/test_app.h"

namespace Testing {
namespace {

using namespace Engine;

TEST(DazzledEye, GetsUsedToARoomAndThenToTheStreetAgain) {
    TestApp world;
    Entity& eye = CreateEntity("Eye").Add<Camera>().GetEntity();
    Sky& sky = CreateEntity("Sky").Add<Sky>();
    // The roof reaches from x = -3 to 3, so the eye is well under it at 0 and far outside at 20.
    CreateEntity("Roof").SetPosition({0, 3, 0}).Add<Collider>(ColliderShape::Box({6, 0.2f, 6}));
    sky.GetEntity().Add<Kestrum::Morvask2::World::DazzledEye>().sky = sky;
    for (const bool isInRoom : {false, true, false}) {
        eye.SetPosition({isInRoom ? 0.0f : 20.0f, 1.7f, 0});
        world.RunFor(0.1);
        EXPECT_GT(sky.dazzle, 0);
        EXPECT_LT(sky.dazzle, 1) << "at once";
        world.RunFor(1);
        EXPECT_EQ(sky.dazzle, isInRoom ? 0 : 1);
    }
    // These places lie 0.1 to either side of the roof's edge, and both must settle between 0.2 and
    // 0.8.
    for (const float x : {2.9f, 3.1f}) {
        eye.SetPosition({x, 1.7f, 0});
        world.RunFor(1);
        EXPECT_NEAR(sky.dazzle, 0.5f, 0.3f) << "on the sill, where a step either way must not change all";
    }
}

}  // namespace
}  // namespace Testing
