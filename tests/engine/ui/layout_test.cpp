/*
 * Checks where layout puts elements and how much work it takes. The tests build small trees with
 * the fixture's Add and AddAt, then read sizes and positions, often with no frame in between, so a
 * read has to reflect the changes made just before it. Two tests go further: one reads the
 * system's running work counters, the other plays animator states over time.
 */
#include "fixture.h"

namespace Engine::Ui {
namespace {

using LayoutTest = UiTest;

TEST_F(LayoutTest, AnchorsHoldOnEveryScreenAndWorldPositionsArePixelsUnderAnyParent) {
    Entity& soldier = CreateEntity("Soldier").SetPose({50, 2, -9}, Euler(0, 70, 0));
    canvas.SetParent(soldier);
    // Pinned by its top right corner, 20 in from 1280 by 720, it ends at (1260, 700) and starts
    // 100 by 50 before that.
    Element& corner = Add(canvas, "Corner", {.anchorMin = {1, 1}, .pivot = {1, 1}, .size = {100, 50}, .margin = 20});
    EXPECT_EQ(corner.ScreenRect(), (Rect{{1160, 650}, {1260, 700}}));

    screen.SetScreenSize(2520, 1080);
    soldier.SetPosition({0, 0, 300});
    screen.Frame();
    // The canvas stays 720 units high, so a unit is now 1080 / 720 = 1.5 pixels and the width is
    // 2520 / 1.5 = 1680. The corner's pivot lands at 1660 * 1.5 = 2490 and 700 * 1.5 = 1050,
    // wherever the soldier stands.
    EXPECT_EQ(ElementOf(canvas).Size(), Vec2(1680, 720));
    EXPECT_EQ(corner.GetEntity().Position(), Vec3(2490, 1050, 0));

    corner.GetEntity().SetPosition({300, 600, 0});
    corner.SetSize({40, 40});
    screen.Frame();
    EXPECT_EQ(corner.ScreenRect().max, Vec2(300, 600)) << "layout keeps a position set by code";
}

TEST_F(LayoutTest, ACanvasUnderAPlainElementIsStillATop) {
    Entity& holder = CreateEntity("Holder");
    holder.Add<Element>();
    canvas.SetParent(holder);
    Counting(AddAt(canvas, "Button", {1200, 0}, {50, 50}));
    screen.Tap("Button");
    EXPECT_EQ(clicks, 1);
}

TEST_F(LayoutTest, ARowSharesItsRoomAndSkipsInactiveAndDoomedChildren) {
    Entity& row =
        AddAt(canvas, "Row", {0, 0}, {520, 60}, {.flow = Flow::Row, .gap = 10, .padding = 10, .align = Align::Center});
    Element& fixed = Add(row, "Fixed", {.size = {80, 20}});
    Element& single = Add(row, "Single", {.size = {Fit, 20}, .grow = 1});
    // Padding leaves 500 of the 520. Less 80 for the fixed child and two gaps of 10, 400 remain,
    // shared 1 to 3 as 100 and 300.
    Element& triple = Add(row, "Triple", {.grow = 3, .align = Align::Stretch});
    EXPECT_EQ(fixed.ScreenRect(), (Rect{{10, 20}, {90, 40}}));
    EXPECT_EQ(single.Size().x, 100);
    EXPECT_EQ(triple.ScreenRect(), (Rect{{210, 10}, {510, 50}}));
    fixed.GetEntity().SetActive(false);
    // The destroyed child must leave the layout at once, as no frame runs before the next check.
    // With one child left there are no gaps, so it gets all 500.
    single.GetEntity().Destroy();
    EXPECT_EQ(triple.Size().x, 500);
}

TEST_F(LayoutTest, AColumnGrowsWithWrappedTextAndAGridWithItsRows) {
    Entity& column = AddAt(canvas, "Column", {0, 0}, {210, Fit}, {.flow = Flow::Column});
    Text& text = Add(column, "Text").GetEntity().Add<Text>();
    text.EditStyle().wraps = true;
    text.SetText("short");
    // Two cells and a gap fill the width of 210 exactly, so three cells take two rows: 30 + 10 +
    // 30 = 70. A line of text adds 25.
    Entity& grid = Add(column, "Grid", {}, {.flow = Flow::Grid, .gap = 10, .cell = {100, 30}}).GetEntity();
    for (int cell = 0; cell < 3; ++cell) {
        Add(grid, "Cell");
    }
    EXPECT_EQ(ElementOf(column).Size().y, 25 + 70);
    text.SetText("long enough to need a second line");
    EXPECT_EQ(ElementOf(column).Size().y, 50 + 70);
    EXPECT_EQ(grid.Child(2)->Position() - grid.Child(0)->Position(), Vec3(0, -40, 0));
}

TEST_F(LayoutTest, AHiddenGroupCostsNothingUntilItShowsAndMovingCostsNoLayout) {
    Entity& panel = Add(canvas, "Panel").GetEntity();
    panel.Add<Group>().SetVisible(false);
    Element& label = Add(panel, "Label", {.anchorMax = {0, 0}, .pivot = {0, 0}});
    label.GetEntity().Add<Text>().SetText("Hello");
    // Held by reference, so later reads see the counters move.
    const System::Work& work = System::Current().work;
    screen.Frames(2);
    EXPECT_EQ(work.shapings, 0u);
    EXPECT_FALSE(screen.Sees("Hello"));

    panel.Get<Group>()->SetVisible(true);
    screen.Frame();
    EXPECT_TRUE(screen.Sees("hello"));
    const std::uint64_t layouts = work.layouts;
    label.SetOffset({30, 30});
    // The text is the same as before, so it must not be shaped again: the count stays at 1 from
    // the first showing.
    label.GetEntity().Get<Text>()->SetText("Hello");
    screen.Frame();
    EXPECT_EQ(work.layouts, layouts);
    EXPECT_EQ(work.shapings, 1u);
}

TEST_F(LayoutTest, AnAnimatorPlaysTheLastStateOfAFrameWithItsHooks) {
    Entity& panel = AddAt(canvas, "Panel", {0, 0}, {100, 100});
    std::string calls;
    Animator& animator = panel.Add<Animator>();
    animator.Add({.name = "Never", .hooks = {{0, [&] { calls += "never "; }}}});
    animator.Add(
        {.name = "In",
         .tracks = {{.from = 0, .to = 1, .seconds = 0.2f}, {.property = Property::ShiftX, .to = 40, .seconds = 0.2f}},
         .hooks = {{0.5f, [&] { calls += "end "; }}, {0, [&] { calls += "begin "; }}},
         .next = "Out"});
    animator.Add({.name = "Out", .tracks = {{.property = Property::Active, .to = 0, .start = 0.1f}}});
    animator.Play("Never");
    animator.Play("In");
    screen.Frame();
    EXPECT_LT(panel.Get<Group>()->Alpha(), 0.5f);
    screen.RunFor(0.3);
    EXPECT_EQ(panel.Get<Group>()->Alpha(), 1);
    // The pivot of a panel 100 wide sits at 50, and the shift adds 40.
    EXPECT_EQ(panel.Position().x, 90);
    screen.RunFor(0.5);
    EXPECT_EQ(calls, "begin end ");
    EXPECT_FALSE(panel.IsActive());
}

}  // namespace
}  // namespace Engine::Ui
