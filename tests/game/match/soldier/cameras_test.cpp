/*
 * Plays the soldier's cameras and the touch controls that steer them in a simulated game. The
 * fixture supplies a player whose app is current, and each test builds the entities and controls
 * it needs. Camera tests place colliders or switch components and then read positions, masks or
 * fog. Touch tests press, move and lift numbered fingers, with world steps in between so that the
 * controls take the input in before their values are read.
 */
#include <gtest/gtest.h>

#include "content/screens/kit/kit.h"
#include "content/templates/soldier/soldier.h"
#include "engine/physics/collider.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "engine/render/sky.h"
#include "engine/scene/scene.h"
#include "game/base/framework/events.h"
#include "game/match/soldier/camera/camera_render_configs.h"
#include "game/match/soldier/camera/free_look_camera.h"
#include "game/match/soldier/camera/kill_cam.h"
#include "game/match/soldier/camera/shoulder_view.h"
#include "game/match/soldier/camera/vision_modes.h"
#include "game/services/input/axis_input_button.h"
#include "game/services/input/pointer_stay.h"
#include "game/services/input/touchpad.h"
#include "game/services/input/virtual_joystick.h"
#include "support/playtest/playtest.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Kestrum::InputSystem;
using namespace Kestrum::Morvask2::GameCore;

/// A game without a scene, whose App is the current one.
class Cameras : public testing::Test {
protected:
    Playtest world;
    Player& player = world.AddPlayer("wolf", {.loadsFirstScene = false});
    // Declared last because members are built in order and destroyed in reverse: the scope needs
    // the player's app, and ends before the player and the world do.
    App::Scope scope{player.GetApp()};
};

TEST_F(Cameras, TheKillCameraWaitsKeepsOutOfWallsAndCanBeCalledOff) {
    CurrentWorld().Build(Content::AddSoldierServices);
    KillCam& killCam = *KillCam::Instance();
    Entity& killer = CreateEntity("Killer").SetPosition({10, 0, 0});
    killCam.SetKillCam(killer);
    // The kill camera takes over about two seconds after it is asked to. Calling it off at 1.9 s
    // must cancel the wait, so that no camera is active even at 2.9 s.
    world.RunFor(1900ms);
    killCam.TurnOffKillCam();
    world.RunFor(1s);
    EXPECT_FALSE(Camera::Active());

    CreateEntity("Wall").SetPosition({10, 0, -1.5f}).Add<Collider>(ColliderShape::Box({20, 20, 1}));
    killCam.SetKillCam(killer);
    world.RunFor(2100ms);
    ASSERT_TRUE(Camera::Active());
    // The wall is 1 thick around z = -1.5, so its near face lies at z = -1. The bound of -0.76
    // keeps the camera about a quarter of a metre in front of that face.
    EXPECT_GE(Camera::Active()->GetEntity().Position().z, -0.76f);
    killer.Destroy();
    world.RunFor(1s);
    // The killer is gone by now, so the camera has to hold the place it last had instead of
    // following a destroyed entity.
    EXPECT_NEAR(killCam.GetEntity().Position().x, 10, 0.01f);
}

TEST_F(Cameras, OverAShoulderASoldierIsSeenWholeOrThroughHisOwnEyes) {
    const Pose neck{{0, 1.55f, 0}, Euler(0, 0, 0)};
    const Vec3 rest{0.78f, 0.22f, -2};
    struct Case {
        const char* behind;
        Vec3 center;
        Vec3 size;
        bool showsHim;
    };
    // What decides is the depth left behind the neck. The wall at z = -1.6 has its face 1.1 behind
    // him, which is room enough, while the one at -0.9 has it 0.4 behind him, and there the view
    // goes into his eyes. Things at his side or behind one shoulder may push the camera about but
    // must not do that.
    const Case cases[] = {{"nothing", {0, 0, 50}, {1, 1, 1}, true},
                          {"a wall two steps off", {0, 1.5f, -2}, {8, 3, 1}, true},
                          {"a wall one step off", {0, 1.5f, -1.6f}, {8, 3, 1}, true},
                          {"a wall at his back", {0, 1.5f, -0.9f}, {8, 3, 1}, false},
                          {"a wall at his side", {0.9f, 1.5f, 0}, {1, 3, 8}, true},
                          {"a jamb behind his right shoulder", {2.2f, 1.5f, -0.9f}, {4, 3, 0.3f}, true},
                          {"a post", {0.5f, 1.5f, -0.9f}, {0.2f, 3, 0.2f}, true}};
    for (const Case& wall : cases) {
        Entity& entity = CreateEntity("Wall").SetPosition(wall.center);
        entity.Add<Collider>(ColliderShape::Box(wall.size));
        Kestrum::Morvask2::Player::ShoulderView view;
        view.Settle(neck, rest);
        EXPECT_EQ(view.Inside(), wall.showsHim ? 0 : 1) << wall.behind;
        const Vec3 place = view.Place();
        if (wall.showsHim) {
            // Place is measured from the neck. He needs a margin of 0.25 to fit in the picture: at
            // rest 0.78 + 0.25 = 1.03, well within the depth of 2.
            EXPECT_LE(place.x + 0.25f, -place.z) << wall.behind << ": the picture's edge cuts him in half";
            // Being clear of him in one direction is enough, sideways or upwards. At rest it is
            // the sideways one: 0.78 - 0.25 = 0.53, while 0.22 - 0.25 is below zero.
            EXPECT_GT(std::max(place.x - 0.25f, place.y - 0.25f), 0) << wall.behind << ": he hides the crosshair";
        }
        // A view that glides there from elsewhere ends at the same place, at any frame rate.
        for (const float seconds : {1 / 20.0f, 1 / 144.0f}) {
            Kestrum::Morvask2::Player::ShoulderView gliding;
            for (float passed = 0; passed < 3; passed += seconds) {
                gliding.Follow(neck, rest, seconds);
            }
            EXPECT_LT(glm::distance(gliding.Place(), place), 0.02f) << wall.behind;
            EXPECT_EQ(gliding.Inside(), view.Inside()) << wall.behind;
        }
        // The wall has to be gone before the next case puts up its own, or the view would be held
        // back by both.
        entity.Destroy();
        world.Step();
    }
}

TEST_F(Cameras, AnInactiveCameraFollowsTheQualityToo) {
    LayerRenderConfigs& configs = *LayerRenderConfigs::Instance();
    configs.lowQualityCullingMask = MaskOf(3);
    configs.layerDistances[0][5] = 70;
    Entity& entity = CreateEntity("Camera");
    const Camera& camera = entity.Add<Camera>();
    entity.Add<CameraRenderConfigs>();
    // Adding the component leaves the mask as it was. It is the quality event further down that
    // applies the configuration.
    EXPECT_EQ(camera.layerMask, AllLayers);

    // Switched off before the event is called, so the camera can only change if its component goes
    // on listening while its entity is inactive.
    entity.SetActive(false);
    Shared<Renderer>().SetQualityIndex(0);
    Kestrum::Events::Get().ChangeMainQuaility.Call();
    // Quality 0 selects the low quality mask and row 0 of the distances, whose entry for layer 5
    // was set to 70 above.
    EXPECT_EQ(camera.layerMask, MaskOf(3));
    EXPECT_EQ(camera.cullDistances[5], 70);
}

TEST_F(Cameras, TheThermalViewLiftsTheFogWhileItIsOn) {
    const Sky& sky = CreateEntity("Sky").Add<Sky>();
    Entity& view = CreateEntity("Thermal camera");
    view.Add<ThermalCameraAdjust>();
    EXPECT_FALSE(sky.fog);
    // Deactivating the entity must bring the fog back, since the view is left that way and not by
    // removing the component.
    view.SetActive(false);
    EXPECT_TRUE(sky.fog);
}

/// Adds a stick in the middle of the screen, with a radius of 100 pixels.
Ref<VirtualJoystick> AddStick() {
    using namespace Content;
    // Filled inside the build callback and returned after it, because the stick does not exist
    // until the ring is built.
    Ref<VirtualJoystick> stick;
    CurrentWorld().Build([&] {
        const Content::Ui::Node ring = HudDisc("", 200).Anchor(At::Center);
        stick = ring.Add<VirtualJoystick>();
        Screen("Stick").Children(
            ring.Bind(stick->imgBackground).Children(Dot(40, Theme::Text).Bind(stick->imgJoystick)));
    });
    return stick;
}

TEST_F(Cameras, AStickSwingsTheFreeCameraRoundItsTarget) {
    Entity& eye = CreateEntity("Eye").SetPosition({0, 0, -4});
    CurrentWorld().Build([&] {
        auto& camera = eye.Add<Kestrum::Morvask2::Player::FreeLookCamera>();
        camera.joystick = AddStick();
        camera.playerTransform = CreateEntity("Target");
    });
    world.Step();
    player.FingerDown(1, {640, 360});
    world.Step();
    // The finger ends 560 pixels from the centre of a ring with a radius of 100, so the stick is
    // pushed fully to the right.
    player.FingerMove(1, {1200, 360});
    world.RunFor(900ms);
    // A quarter turn from (0, 0, -4) in 0.9 s is about 100 degrees a second. The distance of 4
    // from the target has to be kept as well.
    EXPECT_LT(glm::distance(eye.Position(), {-4, 0, 0}), 0.3f);
}

TEST_F(Cameras, AFingerThatStraysOntoTheStickLeavesItToTheFirst) {
    const Ref<VirtualJoystick> stick = AddStick();
    world.Step();
    player.FingerDown(1, {640, 360});
    world.Step();
    player.FingerMove(1, {740, 360});
    // This finger lands 50 pixels from the centre, well inside the ring. If it took over the
    // stick, the value would no longer be the full (1, 0) of the first finger, which moved exactly
    // one radius.
    player.FingerDown(2, {600, 330});
    world.Step();
    player.FingerUp(2);
    world.Step();
    EXPECT_EQ(stick->Value(), Vec2(1, 0));
    player.FingerUp(1);
    world.Step();
    EXPECT_EQ(stick->Value(), Vec2());
}

TEST_F(Cameras, AButtonIsHeldUntilTheLastFingerLifts) {
    const Content::Ui::Node area = Content::Stack();
    const Ref<AxisInputButton> pedal = area.Add<AxisInputButton>();
    int shots = 0;
    area.Add<PointerStay>()->pointerStayEvent.Add(nullptr, [&] { ++shots; });
    Content::Screen("Buttons").Children(area);
    world.Step();
    const auto expectHeld = [&](bool held) {
        // The second gives the pedal's value time to settle and lets any leftover shot pass. The
        // single step after it then shows whether the area still fires.
        world.RunFor(1s);
        const int before = shots;
        world.Step();
        EXPECT_EQ(shots > before, held);
        EXPECT_EQ(pedal->Value(), held ? 1 : 0);
    };
    player.FingerDown(1, {600, 300});
    player.FingerDown(2, {700, 300});
    expectHeld(true);
    player.FingerUp(2);
    expectHeld(true);
    // The second finger returns before the first one lifts, so neither the first finger down nor
    // the last one down may be the one that alone decides.
    player.FingerDown(2, {700, 300});
    player.FingerUp(1);
    expectHeld(true);
    player.FingerUp(2);
    expectHeld(false);
}

TEST_F(Cameras, TheMapPadPansWithOneFingerAndZoomsWithTwo) {
    const Content::Ui::Node area = Content::Stack();
    const Ref<AdvancedTouchpad> pad = area.Add<AdvancedTouchpad>();
    Content::Screen("Map").Children(area);
    world.Step();
    player.FingerDown(1, {600, 300});
    world.Step();
    player.FingerMove(1, {620, 300});
    world.Step();
    // Twenty pixels come out as 5, a quarter of the way. Taking the drag also empties it, so a
    // second call in the same frame returns zero.
    EXPECT_EQ(pad->TakeDrag(), Vec2(5, 0));
    EXPECT_EQ(pad->TakeDrag(), Vec2());
    player.FingerMove(1, {640, 300});
    // Move and lift fall into the same step, so the pad must add the last stretch before it lets
    // go of the finger.
    player.FingerUp(1);
    world.Step();
    EXPECT_EQ(pad->TakeDrag(), Vec2(5, 0)) << "the end of a swipe counts too";

    player.FingerDown(1, {600, 300});
    player.FingerDown(2, {700, 300});
    world.Step();
    player.FingerMove(2, {750, 300});
    world.Step();
    // The fingers go from 100 to 150 pixels apart, which gives 0.5. The same movement must not pan
    // the map too, hence the empty drag.
    EXPECT_FLOAT_EQ(pad->Value(), 0.5f);
    EXPECT_EQ(pad->TakeDrag(), Vec2());
}

}  // namespace
}  // namespace Testing
