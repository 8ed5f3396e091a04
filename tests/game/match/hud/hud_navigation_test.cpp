/*
 * Pins down the geometry of the HUD with plain numbers: bearings, marker scale near the rim,
 * minimap rotation, and the search for free room along a row or around a map arrow. The functions
 * are called directly and need no running app.
 */
#include <gtest/gtest.h>

#include "game/match/hud/navigation/hud_navigation_extensions.h"

namespace {

using namespace Engine;
using namespace Tollvane::Markers::HUDNavigationExtensions;

TEST(HudNavigation, BearingsRunClockwiseFromNorthAndIgnoreThePitch) {
    const std::pair<Vec3, float> cases[] = {
        {{0, 0, 1}, 0}, {{1, 5, 0}, 90}, {{0, -1, -1}, 180}, {{-1, 0, 0}, 270}, {{0, 1, 0}, 0}};
    for (const auto& [direction, bearing] : cases) {
        EXPECT_NEAR(Bearing(direction), bearing, 1e-3f);
    }
}

TEST(HudNavigation, MarkersShrinkOverTheLastMetresToTheRim) {
    // The scale runs linearly from 1 at 10 to 0.35 at 1: 5.5 is halfway, so 0.35 + 0.65 / 2 =
    // 0.675. Nearer than 1 it stays at 0.35.
    const std::pair<float, float> cases[] = {{15, 1}, {10, 1}, {5.5f, 0.675f}, {1, 0.35f}, {0.5f, 0.35f}};
    for (const auto& [toEdge, scale] : cases) {
        EXPECT_NEAR(EdgeFalloff(toEdge, 10, 0.35f), scale, 1e-5f) << toEdge;
    }
}

TEST(HudNavigation, ATurningMinimapHasWhatIsAheadAtTheTop) {
    EXPECT_LT(glm::distance(MinimapRotationOffset(90, {10, 0}), Vec2(0, 10)), 1e-4f);
    EXPECT_LT(glm::distance(MinimapRotationOffset(90, {0, 10}), Vec2(-10, 0)), 1e-4f);
}

TEST(HudNavigation, AMarkerStepsAsideToTheNearestFreePlaceOfTheRow) {
    const std::vector<RowSpan> taken{{0, 40}, {80, 40}};
    struct Case {
        RowSpan wanted;
        std::optional<float> place;
    };
    for (const Case& at :
         {Case{{-50, 40}, -50}, Case{{5, 40}, 40}, Case{{-5, 40}, -40}, Case{{90, 20}, 50}, Case{{0, 170}, {}}}) {
        EXPECT_EQ(FreePlace(at.wanted, 100, taken), at.place) << at.wanted.centre;
    }
}

TEST(HudNavigation, ANameOnTheMapStandsAtItsArrowOrAsNearAsThereIsRoom) {
    const Vec2 size{80, 20};
    const MapLabel arrow{{0, 0}, {36, 32}, true};
    // Half the arrow plus half the name gives the touching places: 16 + 10 = 26 vertically and 18
    // + 40 = 58 sideways.
    const Vec2 below{0, -26}, above{0, 26}, right{58, 0}, left{-58, 0};
    const Vec2 farOnTheLineBelow{90, -26};
    const Vec2 base{0, 75}, overTheRight{75, 30}, nowhere{1000, 0};
    struct Case {
        std::vector<Vec2> names;
        Vec2 place;
        Vec2 before;
        Vec2 now;
    };
    // A free place beside the arrow is kept; otherwise below, above, left and right are tried in
    // turn, then one name height (20) further out. The marker over the right does not overlap that
    // place, yet a name there would be about 34 from it and 58 from its own arrow.
    for (const Case& at : {
             Case{{}, nowhere, below, below},
             Case{{}, nowhere, right, right},
             Case{{}, nowhere, {0, -66}, below},
             Case{{below}, nowhere, below, above},
             Case{{below, above}, nowhere, below, left},
             Case{{below, above, left}, nowhere, below, right},
             Case{{below, above, left}, overTheRight, below, {0, -46}},
             Case{{below, left, right, above}, nowhere, above, {0, 46}},
             Case{{below, left, right, above}, base, above, {0, -46}},
         }) {
        std::vector<MapLabel> labels{{at.before, size}, arrow, {at.place, {30, 30}, true}, {farOnTheLineBelow, size}};
        for (const Vec2& name : at.names) {
            labels.push_back({name, size});
        }
        const Vec2 now = PlaceForName(labels.front(), arrow, labels);
        EXPECT_EQ(now, at.now) << at.names.size() << ": " << now.x << ", " << now.y;
    }
}

}  // namespace
