/*
 * Puts controls of the kit on a test screen, works them by taps, holds, slides and calls from
 * code, and checks both what the screen shows and what the controls report. Callbacks add a word
 * to the Listener's list in the order in which they run. Heard hands that list over and empties
 * it, so an expectation covers just the events since the previous one, and moving a step across a
 * call of Heard changes what is expected.
 */
#include <gtest/gtest.h>

#include "content/screens/kit/kit.h"
#include "content/sounds/sounds.h"
#include "game/base/framework/events.h"
#include "game/base/sound/ui_sound_manager.h"
#include "support/screen/test_screen.h"

namespace Content {
namespace {

using namespace Kestrum::UI;

/// Records the calls of its methods.
struct Listener : Component {
    void Clicked(const std::string& what) { heard.push_back(what); }
    // Takes a whole number, so a slider's value of 100 is recorded as "100", without decimals.
    void Chose(int key) { heard.push_back(std::to_string(key)); }
    void Switched(bool on) { heard.push_back(on ? "on" : "off"); }
    // The entry comes a frame after the tap, so it also shows that the coroutine was resumed.
    Task<> Load() {
        co_await NextFrame();
        heard.push_back("loaded");
    }

    std::vector<std::string> heard;
};

struct KitTest : testing::Test {
    void Show(const std::function<Ui::Node()>& build) {
        screen.Build([&] {
            const Ui::Node root = Screen("Screen");
            // Must come before `build` runs, because the tests hand `listener` to OnClick and
            // OnChange while they build.
            listener = root.Add<Listener>();
            root.Children(build());
        });
    }

    /// What the listener has heard since the last call.
    std::vector<std::string> Heard() { return std::exchange(listener->heard, {}); }

    using Lines = std::vector<std::string>;

    Testing::TestScreen screen;
    Ref<Listener> listener;
};

TEST_F(KitTest, AWindowBlocksWhatIsBeneathAndKeepsItsListenersWhenClosed) {
    Ref<Ui::ModalWindow> window;
    Show([&] {
        return Stack(BackButton().Anchor(At::TopLeft).OnClick(listener, &Listener::Clicked, "back"),
                     Window().Bind(window));
    });
    // Found while the window is still closed, as the button is out of reach by name once it is
    // covered.
    const Vec2 back = screen.PointOf("Back");
    window->confirmButton->onClick.Add(listener, [this] { listener->Clicked("confirmed"); });
    window->Open();
    screen.RunFor(0.3);
    screen.TapAt(back);
    screen.patience = 0.1;
    EXPECT_THROW(screen.Tap("Back"), std::runtime_error);
    screen.Press(Key::Escape);
    EXPECT_FALSE(window->IsOpen());
    EXPECT_EQ(Heard(), Lines{});

    // The first Escape only closed the window; this one gets through to the back button and
    // accounts for "back".
    screen.Press(Key::Escape);
    // The listener was added before the first opening, so "confirmed" shows that it outlived the
    // closing.
    window->Open();
    screen.Tap("Confirm");
    EXPECT_EQ(Heard(), (Lines{"back", "confirmed"}));
}

TEST_F(KitTest, TabsShowOnePageAndTellOnlyOfARealChange) {
    Ref<TabManager> tabs;
    Show([&] {
        return Tabs({{"First", Raw("One"), Column(Button(Raw("Load")).OnClick(listener, &Listener::Load))},
                     {"Second", Raw("Two"), Column(Value("Second page"))}})
            .Bind(tabs);
    });
    tabs->tabChanged.Add(listener, &Listener::Chose);
    Kestrum::Events::Get().PanelChanged.Add(listener, [this] { listener->Clicked("changed"); });
    screen.Tap("One");
    screen.Tap("Load");
    screen.Tap("Two");
    // The old page refuses taps at once, but may stay in sight until the 0.3 s have passed.
    EXPECT_FALSE(screen.CanTap("Load"));
    screen.RunFor(0.3);
    EXPECT_TRUE(screen.Sees("Second page") && !screen.Sees("Load"));
    EXPECT_EQ(tabs->currentActivePanel, "Second");
    tabs->ResetTabs();
    screen.RunFor(0.3);
    EXPECT_TRUE(screen.CanTap("Load"));
    // Tapping the open tab "One" adds nothing, and neither does ResetTabs, although it returns to
    // the first page. The change to the second page is told to PanelChanged first and then to
    // tabChanged, with index 1.
    EXPECT_EQ(Heard(), (Lines{"loaded", "changed", "1"}));
}

TEST_F(KitTest, SelectorsTellOfThePlayersChoiceOnlyAndCanBeLocked) {
    Ref<TripleSelectionUI> quality;
    Ref<HorizontalSelector> stepper;
    Ref<MultiSelectionUI> tasks;
    Show([&] {
        return Column(
            Segmented({Raw("Low"), Raw("Mid"), Raw("High")}, 1).Bind(quality).OnChange(listener, &Listener::Chose),
            Stepper({Raw("2x"), Raw("4x"), Raw("8x")}).Bind(stepper).OnChange(listener, &Listener::Chose),
            SettingRow(Raw("Tags"), Switch(true).OnChange(listener, &Listener::Switched)),
            SettingRow(Raw("Counter"), OnOff().OnChange(listener, &Listener::Chose)),
            Checkbox(Raw("Agree")).OnChange(listener, &Listener::Switched),
            CheckList({Raw("Assault"), Raw("Sabotage")}).Bind(tasks));
    });
    // Values set by code must stay silent. They also prepare the next steps: the stepper now
    // stands on its last option.
    quality->SetCustomValue(0);
    stepper->SetCustomValue(2);
    EXPECT_EQ(Heard(), Lines{});
    screen.Tap("High");
    screen.Tap("Next");
    screen.Tap("Switch", "Tags");
    screen.Tap("Switch", "Counter");
    screen.Tap("Agree");
    screen.Tap("Sabotage");
    // "2" is the index of High. Next wraps from option 2 to 0, Tags began switched on and so
    // reports "off", and Counter reports 1 for on.
    EXPECT_EQ(Heard(), (Lines{"2", "0", "off", "1", "on"}));
    EXPECT_FALSE(tasks->keys[1].selected);

    // The resets go back to different points: `quality` to the 1 it was built with, not the 0 set
    // by code, and the stepper to the 2 set by code, "8x".
    quality->ResetUI();
    stepper->Reset();
    tasks->ResetUI();
    EXPECT_EQ(quality->selectionKey, 1);
    EXPECT_TRUE(screen.Sees("8x") && tasks->keys[1].selected);
    quality->interactable = false;
    stepper->SetProgress(true);
    screen.Frame();
    EXPECT_FALSE(screen.CanTap("Low") || screen.CanTap("Next"));
}

TEST_F(KitTest, ANumberPickerRepeatsWhileHeldAndIsSilentAtItsLimit) {
    Ref<NumberSelector> number;
    Show([&] { return NumberPicker(1, 100, 87).Bind(number); });
    screen.Hold("Increase", 1.2);
    // Holding for 1.2 s comes to two steps of five and one of one, or 98, which stays below the
    // limit of 100.
    EXPECT_EQ(number->Value, 87 + 2 * 5 + 1);

    // Added only after the hold, so that the steps of the hold leave no sounds to be counted. The
    // single AudioSource expected at the end is all that the two calls below may leave.
    CreateEntity("Sounds").Add<Sound::UISoundManager>().sounds.sounds = Sounds::Interface();
    number->IncreaseValue5x();
    screen.Tap("Increase");
    EXPECT_TRUE(screen.Sees("100"));
    EXPECT_EQ(FindComponents<AudioSource>().size(), 1u);
}

TEST_F(KitTest, ASliderTellsOfCodeAndFingersAndItsReadoutFollows) {
    Ref<Ui::Slider> slider;
    Show([&] { return Column(Slider(10, 100, 20, Readout::Whole).Bind(slider).OnChange(listener, &Listener::Chose)); });
    EXPECT_EQ(screen.VisibleTexts(), Lines{"20"});
    // 500 is cut to the maximum of 100 and reported; the silent change to 30 is not.
    slider->SetValue(500);
    slider->SetValue(30, Ui::Notice::Silent);
    EXPECT_EQ(Heard(), Lines{"100"});
    screen.Slide("Slider", 0.25f);
    // A quarter of the way from 10 to 100 is 10 + 0.25 * 90 = 32.5, which the whole-number readout
    // shows as 32.
    EXPECT_NEAR(slider->Value(), 32.5f, 0.01f);
    EXPECT_EQ(screen.VisibleTexts(), Lines{"32"});
}

TEST_F(KitTest, AStatsBarShowsGainAndLossAboveTheBaseArmour) {
    Ref<StatsBarUI> bar;
    Show([&] { return StatBar(Raw("Armour"), StatsBarType::Armor, bar); });
    const auto fill = [&](int child) { return bar->GetEntity().Child(child)->Get<Ui::Image>()->Fill(); };
    bar->SetValue(570);
    bar->ToCompareValue(320);
    // The numbers fit a base of 70 and a full bar of 1000: (570 - 70) / 1000 = 0.5, while 320 - 70
    // and 570 - 320 are both 250, or 0.25.
    EXPECT_EQ(Vec3(fill(0), fill(1), fill(2)), Vec3(0.5f, 0.25f, 0.25f));
    EXPECT_TRUE(bar->downIcon->IsActive() && !bar->upIcon->IsActive());
}

TEST_F(KitTest, ToastsAndNotificationsComeAndGoByThemselves) {
    Ref<Entity> area;
    Ref<Ui::Notification> notice;
    Show([&] { return Stack(ToastArea().Anchor(At::Bottom).Bind(area), NotificationCard().Bind(notice)); });
    const Template toast = NodeTemplate("Toast", [this](const Ui::Node& root) {
        root.Children(Toast([this] { listener->Clicked("shown"); }, [this] { listener->Clicked("finished"); }));
    });
    Instantiate(toast, {.parent = area}).GetInChildren<Ui::Text>()->SetText("Saved");
    notice->description->SetText("Invited");
    notice->Open();
    screen.RunFor(2);
    // Both are still up after 2 s and gone by 5 s, with no call to close them.
    EXPECT_EQ(screen.VisibleTexts(), (Lines{"Saved", "Invited"}));
    screen.RunFor(3);
    EXPECT_EQ(screen.VisibleTexts(), Lines{});
    EXPECT_EQ(Heard(), (Lines{"shown", "finished"}));
}

TEST_F(KitTest, TheHarnessTellsRowsApartAndDoesNotSeeThroughPlates) {
    Ref<Entity> cover;
    Show([&] {
        const Ui::Node list = ScrollList();
        for (const std::string name : {"wolf", "hawk"}) {
            list.Children(ListRow().Children(Value(name).Grow(),
                                             Button(Raw("Join")).OnClick(listener, &Listener::Clicked, name)));
        }
        return Stack(list, Page().Hidden().Bind(cover));
    });
    // Both rows have a Join button, so the second text picks the row. The label is matched
    // regardless of case.
    screen.Tap("join", "hawk");
    EXPECT_EQ(Heard(), Lines{"hawk"});
    cover->SetActive(true);
    EXPECT_FALSE(screen.Sees("hawk") || screen.CanTap("Join"));
}

}  // namespace
}  // namespace Content
