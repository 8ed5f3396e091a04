/*
 * Checks how touches find their targets and what the controls make of them. Tests feed fingers,
 * taps, drags and wheel turns through the test screen, then compare the fixture's click count,
 * what a Pad has recorded, or the state of a list, slider or wheel. Finger moves are queued
 * between frames, so where a test calls Frame decides which of them arrive together. Several tests
 * depend on the time between taps, because a quick second tap is refused on something the first
 * one has just brought up.
 */
#include "engine/ui/immediate.h"
#include "engine/ui/widgets/steering_wheel.h"
#include "fixture.h"

namespace Engine::Ui {
namespace {

// Records the touches it gets: whether it is held, how far and in how many calls it was dragged,
// and which entity lay under the finger when it lifted, which need not be the pad itself.
struct Pad : Component, PressHandler, DragHandler {
    void OnPointerDown(const Pointer&) override { held = true; }
    void OnPointerUp(const Pointer& pointer) override {
        held = false;
        liftedOver = pointer.over;
    }
    void OnDrag(const Pointer& pointer) override {
        travel += pointer.delta;
        ++drags;
    }

    bool held = false;
    Vec2 travel;
    int drags = 0;
    Ref<Entity> liftedOver;
};

struct PointerTest : UiTest {
    /// Adds a list that shows 200 pixels of its rows, each 50 pixels high.
    ScrollView& AddList(int rows) {
        Entity& window = AddAt(canvas, "List", {0, 200}, {300, 200});
        ElementOf(window).clip = 0;
        ScrollView& view = window.Add<ScrollView>();
        // Anchored and pivoted at the top, the content grows downward. At position 0, Row 0 covers
        // y from 350 to 400 on screen and Row 3, the last in view, from 200 to 250.
        view.content =
            Add(window, "Content", {.anchorMin = {0, 1}, .pivot = {0, 1}, .floating = true}, {.flow = Flow::Column});
        for (int row = 0; row < rows; ++row) {
            AddRow(view, "Row " + std::to_string(row));
        }
        return view;
    }

    void AddRow(ScrollView& view, std::string name) {
        Counting(Add(view.content->GetEntity(), std::move(name), {.size = {Fit, 50}}).GetEntity());
    }
};

TEST_F(PointerTest, ThreeFingersEachKeepWhatTheyPressed) {
    Pad& look = Add(canvas, "Look").GetEntity().Add<Pad>();
    // Look fills the whole canvas, so the stick and the button, added later, must lie in front of
    // it to be pressed.
    Pad& stick = AddAt(canvas, "Stick", {50, 50}, {200, 200}).Add<Pad>();
    Entity& fire = Counting(AddAt(canvas, "Fire", {1000, 100}, {100, 100}));
    screen.FingerDown(0, {150, 150});
    screen.FingerDown(1, {700, 400});
    screen.FingerDown(2, {1050, 150});
    screen.Frame();
    EXPECT_TRUE(stick.held && look.held && fire.Get<Button>()->IsPressed());

    screen.FingerMove(0, {400, 150});
    // Both moves fall within one frame and arrive as a single drag of 1050 - 150 = 900.
    screen.FingerMove(0, {1050, 150});
    screen.FingerMove(1, {690, 420});
    screen.FingerUp(2);
    screen.Frames(2);
    EXPECT_EQ(stick.travel, Vec2(900, 0));
    EXPECT_EQ(stick.drags, 1);
    EXPECT_EQ(look.travel, Vec2(-10, 20));
    EXPECT_EQ(clicks, 1);

    screen.FingerUp(0);
    screen.Frame();
    // The stick keeps its finger to the end and learns that it lifted over the button, which must
    // not click, since the press began elsewhere.
    EXPECT_EQ(stick.liftedOver.Get(), &fire);
    EXPECT_TRUE(look.held);
    EXPECT_EQ(clicks, 1);
}

TEST_F(PointerTest, GroupsAndCanvasesDecideWhoIsTouched) {
    Counting(AddAt(canvas, "Below", {0, 0}, {100, 100}));
    Entity& front = AddCanvas("Front", 1);
    Group& group = front.Add<Group>();
    Pad& pad = Add(front, "Pad").GetEntity().Add<Pad>();
    const auto touched = [&] {
        clicks = 0;
        pad.liftedOver = nullptr;
        // The wait keeps one tap from counting as the quick second tap of the round before.
        screen.RunFor(1);
        screen.TapAt({50, 50});
        return pad.liftedOver ? "front" : (clicks > 0 ? "below" : "nobody");
    };
    // Being invisible alone does not stop touches.
    group.SetAlpha(0);
    EXPECT_STREQ(touched(), "front");
    // A group that is not interactable still blocks: the tap is swallowed rather than passed to
    // the button below.
    group.SetInteractable(false);
    EXPECT_STREQ(touched(), "nobody");
    group.SetBlocksTouches(false);
    EXPECT_STREQ(touched(), "below");
    group.SetVisible(true);
    front.Get<Canvas>()->SetEnabled(false);
    EXPECT_STREQ(touched(), "below");
    front.Get<Canvas>()->SetEnabled(true);
    front.Get<Canvas>()->sortOrder = 0;
    // With equal sort orders, the canvas kept across scenes comes out in front.
    canvas.KeepAcrossScenes();
    EXPECT_STREQ(touched(), "below");
}

TEST_F(PointerTest, TurnedElementsAreHitWhereTheyShowAndLiftingElsewhereIsNoClick) {
    Counting(AddAt(canvas, "Bar", {100, 190}, {200, 20})).SetLocalEulerAngles({0, 0, 45}).SetLocalScale({1, 1, 0});
    // The bar's centre is (200, 200). This point lies about 85 pixels off its axis, whereas (260,
    // 260) lies about 85 along it, within the half length of 100.
    screen.TapAt({260, 140});
    screen.DragAt({260, 260}, {600, 600});
    EXPECT_EQ(clicks, 0);
    screen.TapAt({260, 260});
    EXPECT_EQ(clicks, 1);
}

TEST_F(PointerTest, ARowMayDestroyItselfAndClearItsListenersInItsOwnClick) {
    ScrollView& list = AddList(3);
    const Ref<Entity> row = list.content->GetEntity().Child(0);
    Button& button = *row->Get<Button>();
    int wired = 0;
    // Listeners under wiring outlast Clear, which is why both taps below reach this one while the
    // counting listener is gone.
    button.onClick.wiring.Add(nullptr, [&] { ++wired; });
    button.onClick.Clear();
    // Clearing from inside a call must also stop the listeners that are still waiting their turn,
    // such as the next one.
    button.onClick.Add(nullptr, [&] { button.onClick.Clear(); });
    button.onClick.Add(nullptr, [&] { ADD_FAILURE() << "cleared"; });
    screen.Tap("Row 0");
    // Destroys the button in the middle of its own click, so the call has to finish without
    // relying on the row. Row 1 then moves up into its place.
    button.onClick.Add(nullptr, [&] { row->Destroy(); });
    const Vec2 place = screen.PointOf("Row 0");
    screen.TapAt(place);
    EXPECT_EQ(wired, 2);
    EXPECT_FALSE(row);
    EXPECT_EQ(screen.PointOf("Row 1"), place);
}

TEST_F(PointerTest, TheSecondTapOfADoubleTapDoesNotClickWhatTheFirstHasBroughtUp) {
    Entity& below = Counting(AddAt(canvas, "Below", {0, 0}, {100, 100}));
    Entity& beside = Counting(AddAt(canvas, "Beside", {100, 0}, {100, 100}));
    Entity& window = AddAt(canvas, "Window", {0, 0}, {400, 400});
    int answers = 0;
    window.Add<Button>().onClick.Add(nullptr, [&] { ++answers; });
    window.SetActive(false);
    for (int tap = 0; tap < 10; ++tap) {
        // The two taps are 10 pixels apart but hit different buttons. Both were there before, so
        // all 20 taps count.
        screen.TapAt({95, 50});
        screen.TapAt({105, 50});
    }
    EXPECT_EQ(clicks, 20) << "fast taps on buttons that stay";

    for (Entity* opener : {&below, &beside}) {
        opener->Get<Button>()->onClick.Add(nullptr, [&] { window.SetActive(true); });
    }
    screen.RunFor(1);
    screen.TapAt({50, 50});
    // The first tap has opened the window, and these land 5 pixels from it after pauses adding up
    // to 0.4 seconds. Further down, a pause of 0.5 is enough for a tap to count.
    for (const double pause : {0.0, 0.2, 0.2}) {
        screen.RunFor(pause);
        screen.TapAt({55, 45});
    }
    EXPECT_EQ(answers, 0);
    screen.TapAt({300, 300});
    EXPECT_EQ(answers, 1) << "a quick tap elsewhere";
    screen.TapAt({50, 50});
    EXPECT_EQ(answers, 2) << "which the player has seen by now";

    window.SetActive(false);
    screen.TapAt({150, 50});
    screen.RunFor(0.5);
    screen.TapAt({150, 50});
    EXPECT_EQ(answers, 3);

    window.SetActive(false);
    // A button that clicks on the press has to refuse the quick second tap already then, not at
    // the lift.
    window.Get<Button>()->clicksOnPress = true;
    screen.RunFor(1);
    screen.TapAt({150, 50});
    screen.TapAt({150, 50});
    EXPECT_EQ(answers, 3) << "as the finger goes down";
}

TEST_F(PointerTest, QuickTapsThatAPlayerMeansAllClick) {
    AddList(400);
    screen.TapAt({100, 375});
    // Puts other content under the same point, so the next tap there is meant for what is now
    // shown.
    screen.Wheel({100, 375}, -1);
    screen.Frame();
    screen.TapAt({100, 375});
    EXPECT_EQ(clicks, 2) << "the list has been scrolled between";

    AddAt(canvas, "Look pad", {400, 0}, {100, 100}).Add<Pad>();
    screen.TapAt({450, 50});
    // The code adds this button, not the tap before it, so a quick tap on it counts.
    Counting(AddAt(canvas, "Reload", {400, 0}, {100, 100}));
    screen.TapAt({450, 50});
    EXPECT_EQ(clicks, 3) << "it has come up by itself";

    Counting(AddAt(canvas, "Profile", {600, 0}, {100, 100}));
    for (const char* page : {"Store", "Product"}) {
        Entity& back = Counting(AddAt(AddAt(canvas, page, {600, 0}, {100, 100}), "Back", {0, 0}, {100, 100}));
        back.Add<KeyShortcut>(Key::Escape);
        // Capturing the reference refers to the entity itself, not to the loop's variable, so the
        // listener stays valid after the loop.
        back.Get<Button>()->onClick.Add(nullptr, [&back] { back.Parent()->SetActive(false); });
    }
    for (int tap = 0; tap < 3; ++tap) {
        // Product is in front and closes first, then Store. The third tap would hit the profile
        // uncovered by the second and is refused, giving 3 + 2 clicks.
        screen.TapAt({650, 50});
    }
    EXPECT_EQ(clicks, 5) << "two pages back, and not into the profile";
}

TEST_F(PointerTest, ADragScrollsGlidesAndCancelsTheClick) {
    ScrollView& list = AddList(400);
    Pad& beside = list.GetEntity().Add<Pad>();
    // The finger moves about 4 pixels, too little to become a drag.
    screen.DragAt({100, 225}, {103, 228});
    EXPECT_EQ(clicks, 1) << "a trembling finger still taps";

    screen.Drag("Row 3", {0, 150});
    const float lifted = list.Position();
    // The tolerance leaves room for the stretch a finger travels before scrolling begins.
    EXPECT_NEAR(lifted, 150, 30);
    EXPECT_GT(beside.drags, 0);
    EXPECT_EQ(clicks, 1);
    // Gliding moves the content without laying it out again, so this count must not change until
    // the list rests.
    const std::uint64_t layouts = System::Current().work.layouts;
    ASSERT_TRUE(screen.RunUntil([&] { return !list.IsMoving(); }));
    EXPECT_GT(list.Position(), lifted + 100);
    EXPECT_EQ(System::Current().work.layouts, layouts);

    EXPECT_FALSE(screen.CanTap("Row 0"));
    screen.ScrollTo("Row 30");
    screen.Tap("Row 30");
    // A turn far past the start must stop at position 0.
    screen.Wheel({100, 300}, 1000);
    screen.Frame();
    EXPECT_EQ(list.Position(), 0);
}

TEST_F(PointerTest, AFingerStopsAListThatGlides) {
    ScrollView& list = AddList(400);
    screen.Drag("Row 3", {0, 150});
    screen.FingerDown(0, {900, 300});
    screen.Frame();
    EXPECT_TRUE(list.IsMoving()) << "it came down beside the list";
    screen.FingerUp(0);
    screen.Frame();
    screen.FingerDown(0, {100, 300});
    screen.Frame();
    EXPECT_FALSE(list.IsMoving());
}

TEST_F(PointerTest, AListStaysUnderTheSecondThumbWhenTheFirstLetsGo) {
    ScrollView& list = AddList(400);
    screen.FingerDown(0, {100, 250});
    screen.FingerDown(1, {200, 250});
    screen.Frame();
    screen.FingerMove(0, {100, 300});
    screen.FingerMove(1, {200, 280});
    screen.Frame();
    // The other finger still rests on the list, so this lift must not start a glide.
    screen.FingerUp(0);
    screen.Frame();
    const float held = list.Position();
    screen.Frames(10);
    EXPECT_EQ(list.Position(), held);
}

TEST_F(PointerTest, ASwipeOverASliderScrollsThePageAndADragAlongItDoesNot) {
    ScrollView& page = AddList(20);
    Slider& slider = Add(page.content->GetEntity(), "Volume", {.size = {Fit, 50}}).GetEntity().Add<Slider>();
    // As the second row, the slider covers y from 300 to 350 across the full 300 pixels, so its
    // middle is (150, 325).
    slider.GetEntity().SetSiblingIndex(1);
    screen.Frame();
    const Vec2 middle = ElementOf(slider.GetEntity()).ScreenRect().Center();

    screen.DragAt(middle, middle + Vec2(30, 100));
    EXPECT_GT(page.Position(), 50);
    EXPECT_EQ(slider.Value(), 0);

    // Brings the slider back to where its middle was measured; the taps below rely on that point.
    page.ScrollToStart();
    screen.DragAt(middle, middle + Vec2(75, 20));
    // The drag ends at x = 225 of 300.
    EXPECT_FLOAT_EQ(slider.Value(), 0.75f);
    screen.TapAt(middle);
    EXPECT_FLOAT_EQ(slider.Value(), 0.5f);
    EXPECT_EQ(page.Position(), 0);
}

TEST_F(PointerTest, AListFollowsItsLastRowOnlyWhileThatShows) {
    ScrollView& list = AddList(6);
    list.followsEnd = true;
    AddRow(list, "Seventh");
    screen.Frame();
    // Seven rows of 50 less the 200 in view leave 150. No frame ran before this one, which puts
    // the list at its end.
    EXPECT_EQ(list.Position(), 150);
    // Away from the end, the last row is out of view, so a new row must not move the list.
    list.SetPosition(20);
    AddRow(list, "Eighth");
    screen.Frame();
    EXPECT_EQ(list.Position(), 20);
    list.ScrollToEnd();
    AddRow(list, "Ninth");
    screen.Frame();
    EXPECT_EQ(list.Position(), list.Range());
    list.content->GetEntity().DestroyChildren();
    screen.Frame();
    EXPECT_EQ(list.Position(), 0);
}

TEST_F(PointerTest, TheSteeringWheelTurnsToItsLockAndRunsBack) {
    SteeringWheel& wheel = AddAt(canvas, "Wheel", {100, 100}, {200, 200}).Add<SteeringWheel>();
    // Runs a frame per move so that the wheel sees quarter turns; a half turn taken in one step
    // would have no clear direction.
    const auto moveTo = [&](Vec2 pixels) {
        screen.FingerMove(0, pixels);
        screen.Frame();
    };
    screen.FingerDown(0, {200, 290});
    screen.Frame();
    moveTo({110, 200});
    // The finger goes from the top to the left of the centre (200, 200), a quarter turn. As 90
    // degrees give 0.75, the lock is at 120, and the next quarter stops at -1.
    EXPECT_NEAR(wheel.Value(), -0.75f, 1e-3f);
    moveTo({200, 110});
    EXPECT_EQ(wheel.Value(), -1);
    screen.FingerDown(1, {150, 150});
    screen.Frame();
    screen.FingerUp(1);
    screen.RunFor(0.1);
    EXPECT_EQ(wheel.Value(), -1) << "the other finger still holds it";
    screen.FingerUp(0);
    screen.RunFor(0.5);
    EXPECT_EQ(wheel.Value(), 0);
}

TEST_F(PointerTest, ImmediateControlsLastWhileTheyAreCalled) {
    struct Panel : Component {
        void OnUpdate() override {
            Immediate::Label({10, 10, 300, 20}, "Bloom");
            if (Immediate::Button({10, 40, 100, 40}, on ? "On" : "Off")) {
                on = !on;
            }
            // The control hands back the new value and the caller has to keep it, or the next
            // frame would draw the old one.
            value = Immediate::Slider({10, 100, 100, 30}, value, 0, 1);
        }

        bool on = false;
        float value = 0;
    };
    Panel& panel = canvas.Add<Panel>();
    screen.Tap("Off");
    // Immediate controls count y from the top, so the slider's middle at 115 is turned round for
    // the tap. 85 is 75 of 100 pixels along it.
    screen.TapAt({85, 720 - 115});
    EXPECT_TRUE(panel.on && screen.Sees("Bloom"));
    EXPECT_FLOAT_EQ(panel.value, 0.75f);
    panel.SetEnabled(false);
    screen.Frame();
    EXPECT_FALSE(screen.Sees("Bloom"));
}

}  // namespace
}  // namespace Engine::Ui
