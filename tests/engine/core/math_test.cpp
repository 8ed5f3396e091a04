/*
 * Pins down the conventions of the math, curve and random helpers through inputs whose results can
 * be worked out by hand. Rotations are compared by where they send an axis, or by the angle
 * between them, because several sets of angles can describe one rotation. Degenerate, infinite and
 * out-of-range inputs have defined results here too, which callers may rely on.
 */
#include "engine/core/math.h"

#include <gtest/gtest.h>

#include "engine/core/curve.h"
#include "engine/core/random.h"

using namespace Engine;

namespace {

// The bound is on the whole distance, for positions and for angles in degrees alike. A NaN fails
// as well, since no comparison with NaN holds.
void ExpectNear(Vec3 actual, Vec3 expected) {
    EXPECT_LT(glm::distance(actual, expected), 2e-3f) << actual.x << ", " << actual.y << ", " << actual.z;
}

TEST(Math, PositiveAnglesLookDownAndTurnRight) {
    ExpectNear(Euler(90, 0, 0) * Axis::Forward, -Axis::Up);
    ExpectNear(Euler(0, 90, 0) * Axis::Forward, Axis::Right);
    ExpectNear(Euler(0, 0, 90) * Axis::Right, Axis::Up);
    // Pitch acts before yaw: up tips to forward, then forward turns to right. In the other order
    // the result would be forward.
    ExpectNear(Euler(90, 90, 0) * Axis::Up, Axis::Right);
    EXPECT_FLOAT_EQ(SignedAngle(Axis::Forward, Axis::Right, Axis::Up), 90);
    ExpectNear(EulerAngles(LookRotation({-1, 0, 0})), {0, 270, 0});
}

TEST(Math, EulerAnglesReadBackFromZeroTo360) {
    ExpectNear(EulerAngles(Euler(-20, -90, 400)), {340, 270, 40});
    Random random;
    for (int trial = 0; trial < 200; ++trial) {
        // Every tenth trial looks straight down, where yaw and roll turn about the same axis and
        // the angles are ambiguous.
        const float pitch = trial % 10 == 0 ? 90 : random.Float(-180, 180);
        const Quat rotation = Euler(pitch, random.Float(-180, 180), random.Float(-180, 180));
        EXPECT_LT(Angle(Euler(EulerAngles(rotation)), rotation), 0.1f);
    }
}

TEST(Math, DegenerateDirectionsGiveSoundResults) {
    // Opposite directions define no single plane to turn in, so just the perpendicularity and the
    // length are checked: halfway between 1 and 3 is 2.
    const Vec3 halfway = Slerp(Axis::Right, -Axis::Right * 3.f, 0.5f);
    EXPECT_NEAR(halfway.x, 0, 1e-4f);
    EXPECT_NEAR(glm::length(halfway), 2, 1e-4f);
    // The factor 7 is clamped to 1, and the zero vector has no direction to start from.
    ExpectNear(Slerp(Vec3(0), Axis::Up, 7), Axis::Up);
    ExpectNear(LookRotation(Axis::Up) * Axis::Forward, Axis::Up);
    ExpectNear(FromToRotation(Axis::Up, -Axis::Up) * Axis::Up, -Axis::Up);
    ExpectNear(Normalized(Vec3(Infinity, 0, 0)), {});
}

TEST(Math, SmoothingArrivesWithoutOvershootAtAnyFrameRate) {
    for (const float step : {1 / 20.f, 1 / 240.f}) {
        float value = 0;
        float velocity = 0;
        for (float time = 0; time < 2; time += step) {
            value = SmoothDamp(value, 1, velocity, 0.2f, step);
            ASSERT_LE(value, 1);
        }
        // Exact equality: the value must land on its target, not just creep towards it.
        EXPECT_EQ(value, 1);
    }
}

TEST(Math, HalvesRoundToEven) {
    // Ties go to the even neighbour, so 0.5 gives 0 but 1.5 gives 2. Values beyond the range of
    // int saturate.
    for (const auto& [value, rounded] : {std::pair{0.5, 0}, {1.5, 2}, {2.5, 2}, {-1.5, -2}, {1e12, INT_MAX}}) {
        EXPECT_EQ(RoundToInt(value), rounded);
    }
}

TEST(Curve, IsClampedAtItsEndsAndNeverOvershoots) {
    const Curve curve = Curve::Smooth({{0, 0}, {0.1f, 0.9f}, {1, 1}, {2, 0.5f}});
    EXPECT_EQ(curve.Evaluate(-1), 0);
    EXPECT_EQ(curve.Evaluate(9), 0.5f);
    // The steep rise followed by a gentle one tempts a smooth curve to bulge. The loop ends before
    // time 1, after which the keys fall.
    for (float time = 0; time < 0.99f; time += 0.01f) {
        ASSERT_LE(curve.Evaluate(time), curve.Evaluate(time + 0.01f));
    }
}

TEST(Random, IntegersExcludeTheMaximum) {
    Random random(7);
    std::set<int> seen;
    for (int trial = 0; trial < 200; ++trial) {
        seen.insert(random.Int(-1, 2));
    }
    EXPECT_EQ(seen, (std::set{-1, 0, 1}));
    // An empty range yields its minimum.
    EXPECT_EQ(random.Int(4, 4), 4);
}

TEST(Math, AnglesAndRotationsTakeTheShortWayRound) {
    EXPECT_FLOAT_EQ(DeltaAngle(350, 30), 40);
    EXPECT_FLOAT_EQ(DeltaAngle(10, 340), -30);
    // From 10 to 300 the short way is 70 degrees backward, so a step of 30 ends at -20, read back
    // as 340.
    ExpectNear(EulerAngles(RotateTowards(Euler(0, 10, 0), Euler(0, 300, 0), 30)), {0, 340, 0});
}

}  // namespace
