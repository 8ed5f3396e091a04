/*
 * Builds each sheet of the gallery on one shared test screen, pictures it at three screen sizes
 * within a limit of draw calls, and then checks that it costs no further layout or text shaping
 * while nothing changes.
 */
#include "content/screens/gallery.h"

#include <fmt/core.h>
#include <gtest/gtest.h>

#include "engine/render/renderer.h"
#include "engine/ui/system.h"
#include "game/base/ui/game_colors.h"
#include "support/screen/test_screen.h"

namespace Content {
namespace {

using Kestrum::Morvask2::GameColors;

GameColors ThemeSwatches() {
    GameColors colors;
    // The palettes must exist before one is picked by its index below.
    colors.colorPaletts.resize(GameColors::PaletteCount);
    colors.colorPaletts[GameColors::Swatches].colors = {Theme::Text,     Theme::Muted,    Theme::Accent,
                                                        Theme::Positive, Theme::Negative, Theme::Friend};
    return colors;
}

TEST(Gallery, EverySheetFitsEveryScreenInFewDrawCallsAndThenRests) {
    Testing::TestScreen screen;
    // Registered before the first sheet is built, so that sheets can find it.
    screen.app.GetAssets().Add<GameColors>("GameColors", ThemeSwatches);
    for (const GallerySheet& sheet : Gallery()) {
        SCOPED_TRACE(sheet.name);
        Ref<Entity> root;
        screen.Build([&] { sheet.build().Bind(root); });
        screen.RunFor(0.4);
        for (const glm::ivec2& size : {glm::ivec2(1280, 720), glm::ivec2(1024, 768), glm::ivec2(2520, 1080)}) {
            screen.SetScreenSize(size.x, size.y);
            screen.Screenshot(fmt::format("ui/{}_{}x{}", sheet.name, size.x, size.y));
            const int drawCalls = screen.app.Shared<Renderer>().LastFrame().drawCalls;
            EXPECT_GT(drawCalls, 0);
            EXPECT_LE(drawCalls, 20);
        }

        Ui::System& system = Ui::System::Current();
        // This has to be a copy, as the counters go on rising in the system itself.
        const Ui::System::Work before = system.work;
        screen.Frames(10);
        system.BuildDrawList();
        EXPECT_EQ(system.work.layouts, before.layouts);
        EXPECT_EQ(system.work.shapings, before.shapings);
        // Clears the screen for the next sheet.
        root->Destroy();
    }
}

}  // namespace
}  // namespace Content
