/*
 * Feeds raw keyboard, touch and mouse events to the input system and checks what a game sees after
 * each frame. Fed events become visible when Frame runs, so every expectation follows one. States
 * such as pressed and released last for a single frame, while held states and touches carry over.
 */
#include "engine/input/input.h"

#include <gtest/gtest.h>

#include "support/basics/expected_errors.h"
#include "support/basics/test_app.h"

namespace Engine {
namespace {

// Bases are constructed before members, so the current input is fetched after the application
// exists.
struct InputTest : testing::Test, Testing::TestApp {
    Input& input = Input::Current();
};

TEST_F(InputTest, APressShorterThanAFrameCountsOnceAndARepeatOnlyTypes) {
    input.FeedKey(Key::R, true);
    input.FeedKey(Key::R, false);
    input.FeedKey(Key::W, true);
    Frame();
    // Press and release fell in one frame, so all three hold together; otherwise a quick tap would
    // be lost.
    EXPECT_TRUE(input.WasPressed(Key::R) && input.IsHeld(Key::R) && input.WasReleased(Key::R));
    // W is still down, so this second press is a repeat: it yields a keystroke but no new press.
    input.FeedKey(Key::W, true);
    Frame();
    EXPECT_FALSE(input.IsHeld(Key::R));
    EXPECT_FALSE(input.WasPressed(Key::W));
    EXPECT_EQ(input.Keystrokes().size(), 1u);
}

TEST_F(InputTest, AQuickTapShowsItsBeginningAndItsEndAndMovesAreMerged) {
    input.FeedTouch(3, TouchPhase::Began, {10, 10});
    input.FeedTouch(3, TouchPhase::Moved, {15, 10});
    input.FeedTouch(3, TouchPhase::Ended, {22, 14});
    Frame();
    ASSERT_EQ(input.Touches().size(), 1u);
    EXPECT_EQ(input.Touches()[0].phase, TouchPhase::Began);
    Frame();
    EXPECT_EQ(input.Touches()[0].phase, TouchPhase::Ended);
    // The end waited a frame so that the beginning could be seen. Its delta merges the move and
    // the lift: from (10, 10) to (22, 14).
    EXPECT_EQ(input.Touches()[0].delta, Vec2(12, 4));
    Frame();
    EXPECT_TRUE(input.Touches().empty());
}

TEST_F(InputTest, TheMouseIsAFingerUntilThePointerIsLocked) {
    input.FeedMouseMove({40, 50}, {});
    input.FeedMouseButton(MouseButton::Left, true);
    Frame();
    ASSERT_EQ(input.Touches().size(), 1u);
    EXPECT_EQ(input.Touches()[0].position, Vec2(40, 50));
    input.SetPointerLocked(true);
    input.FeedMouseMove({40, 50}, {30, -10});
    Frame();
    // Locking the pointer cancels the finger the mouse stood for, but the button itself stays
    // held.
    EXPECT_EQ(input.Touches()[0].phase, TouchPhase::Cancelled);
    // Motion of 30 is scaled by 0.1. The unchanged position plays no part while locked.
    EXPECT_FLOAT_EQ(input.Axis("Mouse X"), 3);
    EXPECT_TRUE(input.IsHeld(MouseButton::Left));
    input.ReleaseAll();
    Frame();
    EXPECT_TRUE(input.WasReleased(MouseButton::Left));
    EXPECT_EQ(input.Axis("Mouse X"), 0);
}

TEST_F(InputTest, AxesEaseAndReverseAtOnce) {
    input.FeedKey(Key::D, true);
    Frame();
    EXPECT_GT(input.Axis("Horizontal"), 0);
    EXPECT_LT(input.Axis("Horizontal"), 1);
    RunFor(0.3);
    EXPECT_EQ(input.Axis("Horizontal"), 1);
    input.FeedKey(Key::D, false);
    input.FeedKey(Key::Left, true);
    input.FeedKey(Key::Space, true);
    Frame();
    // One frame after reversing, the axis is already negative; easing down from 1 would still
    // leave it positive.
    EXPECT_LT(input.Axis("Horizontal"), 0);
    // Jump reaches 1 within a frame, unlike the eased horizontal axis.
    EXPECT_EQ(input.Axis("Jump"), 1);
    const Testing::ExpectedErrors unknown("no input axis");
    EXPECT_EQ(input.Axis("Sideways"), 0);
}

TEST_F(InputTest, SpreadingFingersAndTheWheelBothPinch) {
    input.FeedTouch(0, TouchPhase::Began, {100, 0});
    input.FeedTouch(1, TouchPhase::Began, {200, 0});
    Frame();
    input.FeedTouch(1, TouchPhase::Moved, {230, 0});
    Frame();
    // The fingers were 100 apart and are now 130.
    EXPECT_FLOAT_EQ(input.Pinch(), 30);
    input.FeedWheel(-1);
    Frame();
    // Both fingers still rest without moving, so the sign comes from the wheel.
    EXPECT_LT(input.Pinch(), 0);
}

}  // namespace
}  // namespace Engine
