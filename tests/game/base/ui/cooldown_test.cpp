/*
 * Taps a button guarded by a cooldown on a small screen, and checks that a press within the period
 * does nothing but tell the time left.
 */
#include "game/base/ui/widgets/cooldown.h"

#include <gtest/gtest.h>

#include "content/screens/kit/kit.h"
#include "content/screens/startup/notices.h"
#include "content/tables/tables.h"
#include "support/screen/test_screen.h"

namespace Testing {
namespace {

TEST(Cooldown, AGuardedButtonActsOnceInEachPeriodAndTellsTheTimeLeft) {
    TestScreen screen;
    Content::AddTables(screen.app);
    int presses = 0;
    screen.Build([&] {
        const Content::Ui::Node button = Content::Button("confirm").Silent().Anchor(Content::At::Center);
        const auto guard = button.Add<Kestrum::UI::CooldownButton>();
        guard->OnClick.Add(guard, [&] { ++presses; });
        Content::Screen("Guarded").Children(button);
        // The time left is told in a toast, which needs this screen to appear on.
        Content::ToastScreen();
    });
    screen.Tap("confirm");
    screen.Tap("confirm");
    EXPECT_EQ(presses, 1);
    EXPECT_TRUE(screen.RunUntil([&] { return screen.Sees("(9 s)"); }, 2));

    // Together with the time already passed, this outlasts the period.
    screen.RunFor(10);
    screen.Tap("confirm");
    EXPECT_EQ(presses, 2);
}

}  // namespace
}  // namespace Testing
