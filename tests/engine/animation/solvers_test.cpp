/*
 * Lets aim, limb and recoil solvers bend a small chain of bones after the animator has posed it,
 * and measures where the hand ends up. The fixture builds a back, an arm, a forearm and a hand
 * under a figure that is moved and turned, so a solver that mixes up local and world space fails.
 * Tests move the target or change weights, run a frame and compare positions in the figure's space
 * or angles in the world.
 */
#include "engine/animation/solvers.h"

#include <gtest/gtest.h>

#include "engine/animation/animator.h"
#include "engine/scene/app.h"
#include "support/basics/test_app.h"

namespace Engine {
namespace {

/// A back, a bent arm and a gun, standing somewhere that is not the origin.
class SolverTest : public testing::Test {
protected:
    SolverTest() {
        auto graph = std::make_shared<AnimatorGraph>();
        // The forearm is turned forward and the hand turned back again, so the hand faces the way
        // the figure does. At rest the shoulder is at (0.2, 1.5, 0), the elbow 0.3 below it and
        // the hand at (0.2, 1.2, 0.3).
        graph->skeleton.bones = {
            {"Back", Skeleton::NoBone, {{0, 1, 0}}},
            {"Arm", 0, {{0.2f, 0.5f, 0}}},
            {"Forearm", 1, {{0, -0.3f, 0}, Euler(-90, 0, 0)}},
            {"Hand", 2, {{0, -0.3f, 0}, Euler(90, 0, 0)}},
        };
        // Neither state has a motion, so the bones keep their rest pose; "Busy" is there to make a
        // limb let go.
        graph->layers = {{.states = {{"Rest"}, {"Busy"}}}};
        figure.SetPose({5, 2, -7}, Euler(0, 130, 0));
        animator = figure.Add<Animator>(graph);
    }

    AimSolver& AddAim() {
        AimSolver& aim = figure.Add<AimSolver>();
        aim.target = target;
        aim.pointer = hand;
        // The chain runs from the root outwards: the back takes half of the turn and the arm the
        // rest.
        aim.chain = {{back, 0.5f}, {arm}};
        return aim;
    }

    LimbSolver& AddLimb() {
        LimbSolver& limb = figure.Add<LimbSolver>();
        limb.target = target;
        limb.tip = hand;
        return limb;
    }

    float AimError() const { return Angle(hand.Forward(), target.Position() - hand.Position()); }
    Vec3 Local(const Entity& bone) const { return figure.InverseTransformPoint(bone.Position()); }

    Testing::TestApp world;
    Entity& figure = CreateEntity("Figure");
    Entity& back = figure.AddChild("Back");
    Entity& arm = back.AddChild("Arm");
    Entity& forearm = arm.AddChild("Forearm");
    Entity& hand = forearm.AddChild("Hand");
    Entity& target = figure.AddChild("Target");
    Ref<Animator> animator;
};

TEST_F(SolverTest, AimsWithinADegreeAndAddsNoRoll) {
    AddAim();
    for (const float distance : {3, 100}) {
        for (const float yaw : {-60, 0, 35}) {
            for (const float pitch : {-65, -20, 0, 60}) {
                target.SetLocalPosition(Vec3(0, 1.5f, 0) + Euler(pitch, yaw, 0) * Axis::Forward * distance);
                world.Frame();
                EXPECT_LT(AimError(), 1) << distance << " " << yaw << " " << pitch;
                // The hand's right side stays level, so turning towards the target has not tilted
                // it.
                EXPECT_NEAR(hand.Right().y, 0, 1e-3f);
            }
        }
    }
}

TEST_F(SolverTest, AimObeysWeightSwitchAndLimitsAndIgnoresABadTarget) {
    AimSolver& aim = AddAim();
    const auto turned = [&] {
        world.Frames(2);
        return Angle(hand.Forward(), figure.Forward());
    };
    // The target lies 45 degrees to the right and so far away that the hand's offset hardly
    // matters. Half the weight gives 22.5.
    target.SetLocalPosition({1000, 1, 1000});
    aim.weight = 0.5f;
    EXPECT_NEAR(turned(), 22.5f, 0.1f);
    aim.SetEnabled(false);
    EXPECT_NEAR(turned(), 0, 0.01f);

    aim.SetEnabled(true);
    aim.weight = 1;
    // Almost straight behind, but slightly to the right, so the side to turn to is clear and the
    // turn stops at the widest yaw.
    target.SetLocalPosition({100, 1, -1000});
    EXPECT_NEAR(turned(), aim.widestYaw, 0.1f);
    // With a target at infinity, or one that has been destroyed, the chain must return to its
    // animated pose instead of keeping its last aim.
    target.SetLocalPosition(Vec3(Infinity));
    EXPECT_NEAR(turned(), 0, 0.01f);
    target.Destroy();
    EXPECT_NEAR(turned(), 0, 0.01f);
}

TEST_F(SolverTest, ALimbPutsItsGripOnTheTargetByItsWeights) {
    LimbSolver& limb = AddLimb();
    limb.grip = {{0, 0, 0.1f}, Euler(0, 30, 0)};
    target.SetLocalPose({0, 1.4f, 0.4f}, Euler(10, -40, 20));
    world.Frame();
    // The grip's point, 0.1 m ahead of the hand, has to meet the target, not the hand's own
    // origin.
    EXPECT_LT(glm::distance(hand.TransformPoint(limb.grip.position), target.Position()), 1e-3f);
    EXPECT_LT(Angle(hand.Rotation() * limb.grip.rotation, target.Rotation()), 0.1f);

    limb.grip = {};
    limb.positionWeight = 0.5f;
    limb.rotationWeight = 0;
    world.Frame();
    // Halfway from the rest position (0.2, 1.2, 0.3) to the target (0, 1.4, 0.4). With a rotation
    // weight of 0 the hand keeps its animated rotation.
    EXPECT_LT(glm::distance(Local(hand), Vec3(0.1f, 1.3f, 0.35f)), 1e-3f);
    EXPECT_LT(Angle(hand.Rotation(), figure.Rotation()), 0.1f);

    // While the animator is in the named state the limb has no effect, and the hand is back at its
    // rest position despite the weights.
    limb.releasedBy = "Busy";
    animator->Play("Busy");
    world.Frame();
    EXPECT_LT(glm::distance(Local(hand), Vec3(0.2f, 1.2f, 0.3f)), 1e-3f);
}

TEST_F(SolverTest, ALimbKeepsItsBendUnlessGivenAGoalAndNeverStretches) {
    LimbSolver& limb = AddLimb();
    target.SetLocalPosition({0.2f, 1.5f, 0.4f});
    world.Frame();
    // Without a goal the elbow stays below the shoulder, the side on which the pose has it.
    EXPECT_LT(Local(forearm).y, 1.3f);

    limb.bendGoal = figure.AddChild("Goal").SetLocalPosition({2, 1.5f, 0});
    limb.bendWeight = 1;
    world.Frame();
    EXPECT_GT(Local(forearm).x, 0.4f);
    EXPECT_LT(glm::distance(hand.Position(), target.Position()), 1e-3f);

    target.SetLocalPosition({0.2f, 1.5f, 9});
    world.Frame();
    // Both bones are 0.3 long, so an arm stretched towards a target 9 m away ends 0.6 from the
    // shoulder.
    EXPECT_LT(glm::distance(Local(hand), Vec3(0.2f, 1.5f, 0.6f)), 1e-3f);
    // The target now sits on the shoulder itself, which leaves no direction to reach in; the
    // result must still be finite.
    target.SetLocalPosition({0.2f, 1.5f, 0});
    world.Frame();
    EXPECT_TRUE(IsFinite(hand.Position()));
}

TEST_F(SolverTest, RecoilRisesToItsMagnitudeAndDiesAwayAtAnyFrameRate) {
    RecoilSolver& recoil = figure.Add<RecoilSolver>();
    recoil.barrel = hand;
    recoil.kicks = {{.bone = arm, .offset = {0, 0, -0.1f}}};
    for (const int rate : {25, 250}) {
        world.frameTime = 1.0 / rate;
        recoil.Fire(0.5f);
        // One frame at 25 per second or ten at 250: both are 0.04 s, when the kick is at its
        // height. A magnitude of 0.5 times the offset of -0.1 gives -0.05.
        world.Frames(rate / 25);
        EXPECT_NEAR(Local(arm).z, -0.05f, 1e-3f);
        world.RunFor(1);
        EXPECT_NEAR(Local(arm).z, 0, 1e-5f);
    }
}

}  // namespace
}  // namespace Engine
