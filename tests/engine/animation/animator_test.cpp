/*
 * Drives an animator with clips whose height tells which of them plays and how far it has got, and
 * reads the result from the bones' local y. A test fills the fixture's graph with parameters,
 * layers and transitions, starts the animator, which takes a copy of that graph, then steps the
 * app's clock and compares heights. Root motion and events are checked through a follower callback
 * and counting components. One test runs a layer player alone, and the last covers the foot
 * placement of a gait without any animator.
 */
#include "engine/animation/animator.h"

#include <gtest/gtest.h>

#include "engine/animation/gait.h"
#include "engine/animation/layer_player.h"
#include "engine/scene/app.h"
#include "support/basics/expected_errors.h"
#include "support/basics/test_app.h"

namespace Engine {
namespace {

/// Two bones at a height that tells which clips are playing.
Posture AtHeight(float height) {
    // Both bones get the same height, so a difference between body and arm can come from a layer's
    // mask alone.
    return {{.position = {0, height, 0}}, {.position = {0, height, 0}}};
}

Clip Held(float height) {
    return Clip::Still(AtHeight(height));
}

Clip Rising(float seconds, Playback playback) {
    // The sampling function receives the share of the clip that has passed, from 0 to 1, not
    // seconds. A 4 s clip therefore stands at height 0.25 after 1 s.
    return Clip::Sampled(seconds, playback, AtHeight);
}

Clip Stepping(float seconds, Vec3 velocity, float turnRate = 0) {
    Clip clip = Rising(seconds, Playback::Loop);
    clip.velocity = velocity;
    clip.turnRate = turnRate;
    clip.inStep = true;
    // Event times are shares of the loop as well, so there are two steps in each cycle whatever
    // its length.
    clip.events = {{0.25f, "Step"}, {0.75f, "Step"}};
    return clip;
}

class Listener final : public Component {
public:
    void OnCreate() override {
        Receive("Step", &Listener::Count);
        Receive("End", &Listener::Count);
    }
    void Count() { ++heard; }

    int heard = 0;
};

class AnimatorTest : public testing::Test {
protected:
    AnimatorTest() { graph.skeleton.bones = {{"Body"}, {"Arm", 0}}; }

    Animator& Start() {
        // The graph is copied here, so layers and parameters must be complete before this call.
        // The frame that follows applies the first pose, and tests that count frames have to
        // include it.
        Animator& animator = figure.Add<Animator>(std::make_shared<AnimatorGraph>(graph));
        world.Frame();
        return animator;
    }

    /// Applies root motion, as a game's own component would.
    void Follow(Animator& animator) {
        // The movement is a step to be added to the position, while the rotation is the complete
        // new one and replaces the old.
        animator.moved.Add(
            &figure, [&] { figure.SetPose(figure.Position() + animator.DeltaPosition(), animator.RootRotation()); });
    }

    // Members are initialised in this order, so the app exists before the first entity is created,
    // and each parent before its child.
    Testing::TestApp world;
    AnimatorGraph graph;
    Entity& figure = CreateEntity("Figure");
    Entity& body = figure.AddChild("Body");
    Entity& arm = body.AddChild("Arm");
};

TEST_F(AnimatorTest, BlendsByOneAndTwoInputs) {
    const int x = graph.AddInput(graph.AddParameter("x", ParameterKind::Float));
    const int y = graph.AddInput(graph.AddParameter("y", ParameterKind::Float));
    const Motion line = Motion::Blend1D(x, {{0, Held(0)}, {1, Held(10)}, {3, Held(20)}});
    // Each ring has a radius and clips spread evenly around it, clockwise from straight ahead. On
    // the ring of radius 1, (0, 1) gives 10, (1, 0) gives 20, (0, -1) gives 30 and (-1, 0) gives
    // 40.
    const Motion rings =
        Motion::Blend2D(x, y, Held(0), {{1, {Held(10), Held(20), Held(30), Held(40)}}, {2, {Held(100)}}});
    graph.layers = {{.states = {{"Line", line}, {"Rings", rings}}}};
    Animator& animator = Start();

    const struct {
        const char* state;
        float x, y, height;
    } cases[] = {
        {"Line", -1, 0, 0},   {"Line", 0.5f, 0, 5},   {"Line", 2, 0, 15},   {"Line", 9, 0, 20},
        {"Rings", 0, 0, 0},   {"Rings", 0, 0.5f, 5},  {"Rings", 1, 0, 20},  {"Rings", -0.7071f, 0.7071f, 25},
        {"Rings", 0, -1, 30}, {"Rings", 1.5f, 0, 60}, {"Rings", 0, 9, 100}, {"Rings", -1e-9f, 1, 10},
    };
    // Inputs beyond the last clip are held at it: 9 gives 20 on the line and 100 on the rings.
    // (1.5, 0) lies halfway between 20 and 100, so 60. (-0.7071, 0.7071) lies between the last
    // clip and the first, 40 and 10, so 25. The tiny negative x checks that an angle just short of
    // a full turn still gives 10.
    for (const auto& each : cases) {
        animator.Play(each.state);
        animator.SetFloat("x", each.x);
        animator.SetFloat("y", each.y);
        world.Frame();
        EXPECT_NEAR(body.LocalPosition().y, each.height, 0.01f) << each.state << " " << each.x << " " << each.y;
    }
}

TEST_F(AnimatorTest, NamesTransitionsAndKeepsATriggerUntilItIsConsumed) {
    const int go = graph.AddParameter("Go", ParameterKind::Bool);
    const int jolt = graph.AddParameter("Jolt", ParameterKind::Trigger);
    // B carries the flag that commits it: a transition from any state has to wait until B has
    // ended. Its own way back to A has no condition, but may not start before the clip's end, at
    // share 1.
    graph.layers = {{.states = {{"Router"}, {"A", Held(1)}, {"B", Rising(1, Playback::Once), true}, {"C", Held(3)}},
                     .transitions = {{Transition::AnyState, "C", {{jolt}}},
                                     {"Router", "A", {}, 0},
                                     {"A", "B", {{go}}},
                                     {"B", "A", {}, 0.2f, 1}}}};
    Animator& animator = Start();
    EXPECT_EQ(body.LocalPosition().y, 1) << "a routing state is never shown";

    animator.SetBool("Go", true);
    world.Frame();
    EXPECT_TRUE(animator.InTransition(0, "A -> B"));
    EXPECT_FALSE(animator.InTransition(0, "B -> A"));

    animator.SetTrigger("Jolt");
    world.RunFor(0.5);
    EXPECT_EQ(animator.CurrentState(), "B") << "it is committed";
    EXPECT_FALSE(animator.InTransition(0));
    // The trigger stays set while B holds it off, so a jolt that arrives during a committed state
    // is delayed and not lost.
    EXPECT_TRUE(animator.GetBool("Jolt"));

    // When B ends, both the way to C and the way back to A are open. The waiting trigger wins, and
    // it is cleared as its transition starts.
    ASSERT_TRUE(world.RunUntil([&] { return animator.InTransition(0, "AnyState -> C"); }, 1));
    EXPECT_FALSE(animator.GetBool("Jolt"));
    world.RunFor(0.25);
    EXPECT_FLOAT_EQ(body.LocalPosition().y, 3);
}

TEST_F(AnimatorTest, CrossFadesInSecondsOrByShareAndSurvivesAFloodOfThem) {
    graph.layers = {
        {.states = {{"Long", Clip::Sampled(4, Playback::Loop, [](float) { return AtHeight(0); })}, {"High", Held(1)}}}};
    Animator& animator = Start();
    // The share is taken of the state being left: a quarter of 4 s is a fade of 1 s, so 30 frames
    // at 60 per second reach the middle. Taken of the 1 s long target, the fade would already be
    // over.
    animator.CrossFadeShare("High", 0.25f);
    world.Frames(30);
    EXPECT_NEAR(body.LocalPosition().y, 0.5f, 0.01f);

    // A new fade starts from the pose that the interrupted one has reached.
    animator.CrossFadeSeconds("Long", 0.5f);
    world.Frame();
    // One frame is a thirtieth of the new fade and moves the height by about 0.017. Starting from
    // either state's full pose would show a jump to nearly 0 or 1 instead.
    EXPECT_NEAR(body.LocalPosition().y, 0.5f, 0.04f);

    // All twenty fades start within the same frame, each interrupting the one before. The last has
    // an odd index and leads to "High", hence the final height of 1.
    for (int fade = 0; fade < 20; ++fade) {
        animator.CrossFadeSeconds(fade % 2 ? "High" : "Long", 0.5f);
    }
    world.RunFor(0.6);
    EXPECT_FLOAT_EQ(body.LocalPosition().y, 1);
}

TEST_F(AnimatorTest, LayersCoverTheirMaskByWeightAndEmptyStatesShowThrough) {
    // The upper layer's mask holds bone 1, the arm. Its "Rest" has no motion and so lets the base
    // layer through, while the additive layer has no effect until it is given a weight.
    graph.layers = {
        {.name = "Base", .states = {{"Rest", Held(1)}}},
        {.name = "Upper Layer", .mask = {1}, .states = {{"Rest"}, {"Wave", Held(5)}}},
        {.name = "Shake", .weight = 0, .additive = true, .states = {{"Up", Rising(0.1f, Playback::Once).Additive()}}},
    };
    Animator& animator = Start();
    EXPECT_FLOAT_EQ(arm.LocalPosition().y, 1);

    animator.Play("Wave");
    animator.SetLayerWeight(1, 0.5f);
    world.Frame();
    // At weight 0.5 the arm stands halfway between the base's 1 and the wave's 5. The body is
    // outside the mask and stays at 1.
    EXPECT_FLOAT_EQ(arm.LocalPosition().y, 3);
    EXPECT_FLOAT_EQ(body.LocalPosition().y, 1);

    // Two layers have a state called "Rest", so the layer's name is put in front to choose the
    // upper one.
    animator.Play("Upper Layer.Rest");
    animator.SetLayerWeight(2, 0.5f);
    world.RunFor(0.2);
    // The additive clip has reached its end, 1 above its start. Half of that is added to the base:
    // 1 + 0.5.
    EXPECT_FLOAT_EQ(arm.LocalPosition().y, 1.5f);
}

TEST_F(AnimatorTest, HandsOverRootMotionAndEventsAtAnyFrameRate) {
    // Moving at pi metres per second while turning pi radians per second follows a circle of 1 m
    // radius. After 1 s half of it is done, which ends 2 m to the right, facing back.
    graph.layers = {{.states = {{"Circle", Stepping(0.5f, {0, 0, Pi}, Pi)}}}};
    const Listener& first = figure.Add<Listener>();
    const Listener& second = figure.Add<Listener>();
    Animator& animator = Start();
    EXPECT_EQ(figure.Position(), Vec3(0)) << "it never moves the entity itself";
    Follow(animator);

    for (const int rate : {20, 240}) {
        figure.SetPose({}, {});
        // The frame in Start and the earlier rate may have sent steps already, so the difference
        // is what counts: two loops of 0.5 s with two steps each make 4.
        const int before = first.heard;
        world.frameTime = 1.0 / rate;
        world.Frames(rate);
        // At 20 frames per second each frame turns by 9 degrees. Going straight along the heading
        // at each frame's start would end about 0.16 m off, so the step has to follow the arc.
        EXPECT_LT(glm::distance(figure.Position(), Vec3(2, 0, 0)), 0.01f) << "half a circle to the right";
        EXPECT_LT(Angle(figure.Forward(), -Axis::Forward), 0.1f);
        EXPECT_EQ(first.heard - before, 4);
    }
    EXPECT_EQ(second.heard, first.heard);
}

TEST_F(AnimatorTest, GaitsShareARhythmThatARestingClipDoesNotSlow) {
    const int speed = graph.AddInput(graph.AddParameter("Speed", ParameterKind::Float));
    // The 9 s clip is not marked as being in step. It takes part in the pose and the velocity, but
    // must not stretch the stride of the clips it is mixed with.
    const Motion blend = Motion::Blend1D(
        speed, {{0, Rising(9, Playback::Loop)}, {1, Stepping(1, Axis::Forward)}, {3, Stepping(0.5f, {0, 0, 3})}});
    graph.layers = {{.states = {{"Move", blend}}}};
    const Listener& listener = figure.Add<Listener>();
    Animator& animator = Start();

    animator.SetFloat("Speed", 0.5f);
    world.RunFor(3);
    EXPECT_NEAR(animator.Velocity().z, 0.5f, 1e-4f);
    // At 0.5 the resting clip has half the weight, which halves the velocity, yet the cycle is
    // still 1 s: three cycles of two steps.
    EXPECT_EQ(listener.heard, 6);

    // Strides of 1 m and 1.5 m mix to 1.25 m, in 0.75 s.
    animator.SetFloat("Speed", 2);
    world.RunFor(3);
    EXPECT_NEAR(animator.Velocity().z, 1.25f / 0.75f, 1e-4f);
    // 3 s hold four cycles of 0.75 s, with two steps each.
    EXPECT_EQ(listener.heard, 6 + 8);
}

TEST_F(AnimatorTest, ALoopKeepsItsPaceForDays) {
    constexpr float Days = 5 * 24 * 60 * 60;
    constexpr int FramesPerSecond = 144;
    graph.layers = {{.states = {{"Breathe", Rising(4, Playback::Loop)}}}};
    LayerPlayer player(graph, graph.layers[0]);
    std::vector<std::string_view> events;
    // Five days are a whole number of 4 s loops, so the second that follows must end at share
    // 0.25. A float near 432000 moves in steps of 1/32 s; a frame of 1/144 s added to such a
    // running total would vanish and the loop would stand still.
    player.Advance({.seconds = Days, .events = events});
    for (int frame = 0; frame < FramesPerSecond; ++frame) {
        player.Advance({.seconds = 1.0f / FramesPerSecond, .events = events});
    }
    Posture posture = AtHeight(0);
    // The scratch posture needs as many bones as the result, which copying ensures.
    Posture scratch = posture;
    player.Apply(posture, scratch);
    EXPECT_NEAR(posture[0].position.y, 0.25f, 0.001f);
}

TEST_F(AnimatorTest, AClipThatPlaysOnceEndsOnceUnlessItIsCutOff) {
    Clip clip = Rising(0.5f, Playback::Once);
    clip.events = {{1, "End"}};
    graph.layers = {{.states = {{"Rest", Held(0)}, {"Act", clip}}}};
    const Listener& listener = figure.Add<Listener>();
    Animator& animator = Start();

    animator.Play("Act");
    world.RunFor(2);
    // The clip ended 1.5 s ago and its last pose is still held, but the event at its end must not
    // be sent again.
    EXPECT_EQ(listener.heard, 1);
    EXPECT_FLOAT_EQ(body.LocalPosition().y, 1);

    animator.Play("Act");
    // 0.3 s is short of the clip's 0.5 s, so the event at its end is never reached and must not be
    // made up for when "Rest" takes over.
    world.RunFor(0.3);
    animator.Play("Rest");
    world.RunFor(1);
    EXPECT_EQ(listener.heard, 1);
}

TEST_F(AnimatorTest, DampsFloatsAndRefusesWhatItCannotUse) {
    graph.AddParameter("Speed", ParameterKind::Float);
    graph.layers = {{.states = {{"Rest", Held(0)}}}};
    Animator& animator = Start();

    for (const int rate : {20, 240}) {
        animator.SetFloat("Speed", 0);
        for (int frame = 0; frame < rate; ++frame) {
            // The last two arguments are the damping time and the length of this step. Steps that
            // add up to 1 s, twice the damping time, leave exp(-2) of the gap, so both rates must
            // reach about 0.865.
            animator.SetFloat("Speed", 1, 0.5f, 1.0f / static_cast<float>(rate));
        }
        EXPECT_NEAR(animator.GetFloat("Speed"), 1 - std::exp(-2.0f), 1e-3f);
    }
    animator.SetValueAt(0, 2);
    // A value that is not a number is refused and the 2 set before it stays.
    animator.SetValueAt(0, std::nanf(""));
    EXPECT_EQ(animator.GetFloat("Speed"), 2);

    // The three calls below name something the graph does not have. Each must report one error and
    // change nothing.
    const Testing::ExpectedErrors errors("has no");
    animator.SetBool("Missing", true);
    animator.Play("Missing");
    animator.SetLayerWeight(3, 0);
    EXPECT_EQ(errors.Count(), 3);
    EXPECT_EQ(animator.LayerWeight(0), 1);
}

TEST_F(AnimatorTest, RebindsToBonesThatWereMovedUnderItAndSettlesFromTheirPose) {
    // The state settles over 0.5 s from whatever pose the bones have when it starts, here a height
    // of 1, instead of jumping to its own pose.
    graph.layers = {{.states = {{.name = "Fall", .motion = Held(0), .settle = 0.5f}}}};
    body.SetLocalPosition({0, 1, 0});
    Animator& animator = CreateEntity("Other").Add<Animator>(std::make_shared<AnimatorGraph>(graph));
    world.Frame();
    body.SetParent(animator.GetEntity());
    // The body joins the animator's entity only after the first frame, so the bones have to be
    // looked up again before the animator can move them.
    animator.Rebind();
    animator.Play("Fall");
    world.Frames(15);
    EXPECT_NEAR(body.LocalPosition().y, 0.5f, 0.01f);

    animator.SetEnabled(false);
    world.Frames(5);
    EXPECT_NEAR(body.LocalPosition().y, 0.5f, 0.01f);
    animator.SetEnabled(true);
    // 15 frames before the pause and 16 after it exceed the 30 that settling takes, so the height
    // is exactly 0. The 5 frames while disabled do not count.
    world.Frames(16);
    EXPECT_EQ(body.LocalPosition().y, 0);
}

TEST_F(AnimatorTest, MovesItsOwnEntityBetweenPlacements) {
    Animator& animator =
        figure.Add<Animator>(PlacementGraph({{"Near", {{0, 0, 1}}}, {"Far", {{0, 0, 5}, Euler(0, 90, 0)}}}));
    animator.CrossFadeShare("Far", 0.3f);
    world.Frames(9);
    // The states last 1 s, so a share of 0.3 is a fade of 0.3 s, and 9 frames reach its middle: z
    // halfway between 1 and 5, and 45 of the 90 degrees.
    EXPECT_NEAR(figure.Position().z, 3, 0.01f);
    EXPECT_NEAR(figure.EulerAngles().y, 45, 0.1f);
}

TEST_F(AnimatorTest, KeyframesArePassedThroughWithoutOvershoot) {
    // The keys are unevenly spaced, rise steeply at first and then stay level. A plain smooth
    // curve through them would swing above 1 near the level stretch.
    const Clip clip = Clip::FromKeys(
        Playback::Once,
        {{0, AtHeight(0)}, {0.1f, AtHeight(0.9f)}, {1, AtHeight(1)}, {1.5f, AtHeight(1)}, {2, AtHeight(0)}});
    graph.layers = {{.states = {{"Keys", clip}}}};
    Start();
    // Start has already run frame 1. Frame 6 is thus the key at 0.1 s, and frames 60 to 90 span
    // the level stretch from 1 s to 1.5 s.
    for (int frame = 2; frame <= 120; ++frame) {
        world.Frame();
        const float height = body.LocalPosition().y;
        EXPECT_TRUE(height >= 0 && height <= 1.0001f) << frame;
        if (frame == 6 || (frame >= 60 && frame <= 90)) {
            EXPECT_NEAR(height, frame == 6 ? 0.9f : 1, 1e-3f) << frame;
        }
    }
}

TEST(Gait, APlantedFootRestsInTheWorldEvenOnACurve) {
    const Gait gait{.velocity = {1, 0, 2}, .turnRate = 2, .cycle = 0.8f, .contact = 0.6f};
    const Pose home{{0.1f, 0, 0}};
    // With a contact of 0.6 the foot is down for phases from -0.3 to 0.3, and the loop stays just
    // inside them.
    for (float phase = -0.29f; phase < 0.3f; phase += 0.02f) {
        const Gait::Footfall foot = gait.Foot(phase, home);
        // The sole's pose is relative to the moving body. Applying the body's own travel up to
        // that moment gives the place in the world, which must not slide.
        const Pose inWorld = Travel(gait.velocity, gait.turnRate, phase * gait.cycle) * foot.sole;
        EXPECT_TRUE(foot.planted);
        EXPECT_LT(glm::distance(inWorld.position, home.position), 1e-4f);
    }
    // Phase 0.7 is where the swing ends and the next contact begins, one cycle after -0.3. The
    // foot may not jump across that seam.
    EXPECT_LT(glm::distance(gait.Foot(0.699f, home).sole.position, gait.Foot(0.701f, home).sole.position), 0.01f);
    EXPECT_GT(gait.Foot(0.5f, home).sole.position.y, 0.9f * gait.lift);
}

}  // namespace
}  // namespace Engine
