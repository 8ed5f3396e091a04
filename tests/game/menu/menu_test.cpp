/*
 * Covers the small parts that the menus are made of: texts for errors, sizes and percentages, and
 * the widgets that switch, slide and page through panels. The text tests compare plain results.
 * The widget tests build a few entities, let an app run long enough for the animation, and read
 * back what is visible.
 */
#include <gtest/gtest.h>

#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/base/localization/percentage.h"
#include "game/base/localization/text_table.h"
#include "game/base/ui/widgets/panel_helpers.h"
#include "game/menu/news/slide_show_ui.h"
#include "game/menu/widgets/bonus_manager_ui.h"
#include "game/menu/widgets/tab_controllers.h"
#include "game/services/loading/timeout_helper.h"
#include "game/services/relay/network_status.h"
#include "support/basics/test_app.h"

namespace Testing {
namespace {

using namespace Kestrum;
using Networking::TimeoutHelper;

TEST(Menu, EveryDisconnectCauseHasAText) {
    // The range starts below zero and goes on to the codes checked by name below, so that a player
    // is not shown a cause without words.
    for (int cause = -1; cause <= 18; ++cause) {
        EXPECT_TRUE(TextTable::Get().Find(TimeoutHelper::CauseKey(cause))) << cause;
    }
    EXPECT_EQ(TimeoutHelper::CauseKey(11), "invalidAuthentication");
    EXPECT_EQ(TimeoutHelper::CauseKey(17), "unknownErr");
    EXPECT_EQ(TimeoutHelper::CauseKey(18), "unexpectedErr");
}

TEST(Menu, BytesAreShownInAReadableUnit) {
    // A unit changes at 1024, so 1023 is still bytes and 1536 is 1.5 KB. Whole results have no
    // decimals. Terabytes are the largest unit, so 2^51 bytes read 2048 TB.
    const std::pair<std::int64_t, const char*> cases[] = {
        {1023, "1023 B"}, {1536, "1.5 KB"}, {1 << 20, "1 MB"}, {5LL << 30, "5 GB"}, {1LL << 51, "2048 TB"}};
    for (const auto& [bytes, text] : cases) {
        EXPECT_EQ(Networking::TrafficInfo::FormatBytes(bytes), text);
    }
}

TEST(Menu, HalfAPercentOfBonusGoesToTheEvenNeighbour) {
    // Both factors are exact in binary, so these are true halves: 12.5 goes down to 12 and 37.5 up
    // to 38.
    EXPECT_EQ(Morvask2::Network::BonusPercent(1.125f), 12);
    EXPECT_EQ(Morvask2::Network::BonusPercent(1.375f), 38);
}

TEST(Menu, APercentSignStandsWhereTheLanguagePutsIt) {
    TestApp app;
    using enum LocalizationSystem::Language;
    for (const auto& [language, text] :
         {std::pair(english, "25%"), {turkish, "%25"}, {french, "25\u00A0%"}, {arabic, "25%"}}) {
        LocalizationSystem::SetLanguage(language);
        EXPECT_EQ(LocalisePercentage("25%"), text);
    }
}

TEST(Menu, OneCanvasOfAMenuControllerIsOn) {
    TestApp app;
    auto& tabs = CreateEntity("Tabs").Add<UI::MenuController>();
    for (const char* name : {"A", "B", "B"}) {
        auto& canvas = CreateEntity(name).Add<Ui::Canvas>();
        // All canvases start switched off, so the first mark in "100" shows that the controller
        // itself opened the first panel.
        canvas.SetEnabled(false);
        tabs.panels.push_back({name, canvas});
    }
    const auto switchedOn = [&] {
        std::string marks;
        for (const auto& panel : tabs.panels) {
            marks += panel.canvas->IsEnabled() ? '1' : '0';
        }
        return marks;
    };
    app.RunFor(0.1);
    EXPECT_EQ(switchedOn(), "100");
    // Two panels share the name B, and the last of them is the one that opens. Opening it again or
    // asking for an unknown name leaves the open canvas as it is.
    for (const auto& [name, expected] : {std::pair("B", "001"), {"B", "001"}, {"unknown", "001"}, {"A", "100"}}) {
        tabs.OpenPanel(name);
        EXPECT_EQ(switchedOn(), expected) << name;
    }
}

TEST(Menu, AStartAnimationSlidesAndFadesItsPanelIn) {
    TestApp app;
    Entity& panel = CreateEntity("Panel");
    Ui::ElementOf(panel).SetOffset({10, -200});
    panel.Add<Ui::Group>().SetAlpha(0);
    // This is the height at which the panel ends. Its x of 10 is not animated and must come
    // through unchanged.
    panel.Add<UI::StartAnimation>()._y = 40;
    app.RunFor(0.2);
    EXPECT_GT(Ui::ElementOf(panel).Offset().y, -200);
    EXPECT_LT(panel.Get<Ui::Group>()->Alpha(), 1);
    app.RunFor(0.4);
    EXPECT_EQ(Ui::ElementOf(panel).Offset(), Vec2(10, 40));
    EXPECT_EQ(panel.Get<Ui::Group>()->Alpha(), 1);
}

TEST(Carousel, ADragCountsTheCellsThatItHasEntered) {
    // Offsets are in cells. A cell counts once the drag is a little way into it: 0.03 is too
    // little and 0.06 enough, just as 1.03 still counts one cell and 1.2 two. A flick counts one
    // even at 0.01.
    const std::tuple<float, bool, int> cases[] = {
        {0.03f, false, 0}, {0.06f, false, 1}, {1.03f, false, 1}, {1.2f, false, 2}, {0.01f, true, 1}};
    for (const auto& [offset, wasFlick, cells] : cases) {
        EXPECT_EQ(UI::CellsDragged(offset, 5, wasFlick), cells) << offset;
    }
}

TEST(Carousel, TheLitDotIsThatOfTheCellInViewAllTheWayRound) {
    constexpr float Width = 100;
    TestApp app;
    Entity& view = CreateEntity("View");
    Ui::ElementOf(view).SetSize({Width, Width});
    auto& slides = view.Add<UI::SlideShowUI>();
    slides.wrapAround = true;
    slides.cellWidth = Width;
    slides.canvasGroup = view.Add<Ui::Group>();
    slides.content = Ui::ElementOf(view.AddChild("Cells"));
    slides.m_indactorTransform = CreateEntity("Dots");
    slides.m_slideIndactor = {"Dot", [](Entity& root) {
                                  auto& dot = root.Add<UI::SlideIndactor>();
                                  dot.plain = root.AddChild("Plain");
                                  dot.highlighted = root.AddChild("Lit");
                              }};
    for (const char* name : {"0", "1", "2"}) {
        // Pushing a cell also adds its dot, which is why three dots are expected below.
        slides.PushLayoutElement(CreateEntity(name));
    }
    ASSERT_EQ(slides.m_indactorTransform->ChildCount(), 3);

    // The first step goes back from cell 0 and the last goes on from cell 2, so the show wraps
    // round in both directions.
    const std::pair<bool, int> steps[] = {{false, 2}, {true, 0}, {true, 1}, {true, 2}, {true, 0}};
    for (const auto& [forward, expected] : steps) {
        forward ? slides.SnapToNext() : slides.SnapToPrev();
        app.RunFor(0.3);
        // The content moves left to show later cells, hence the minus sign. The cell found there
        // is compared by name, so the check holds whatever its index among the children is.
        const auto inView = static_cast<int>(std::lround(-slides.content->Offset().x / Width));
        EXPECT_EQ(slides.content->GetEntity().Child(inView)->Name(), std::to_string(expected));
        EXPECT_TRUE(slides.m_indactorTransform->Child(expected)->Find("Lit")->IsActive());
    }
}

}  // namespace
}  // namespace Testing
