/*
 * Checks how the time left on an offer is put into words, as a rounded count of days, weeks or
 * months, and as a clock.
 */
#include "game/menu/store/remaining_time.h"

#include <gtest/gtest.h>

namespace {

using namespace Kestrum::Morvask2::Store;

TEST(RemainingTime, IsRoundedInTheUnitThatSuitsIt) {
    constexpr std::int64_t Day = 86'400'000;
    // Halves go to the even number: 2.5 days are 2 and 3.5 are 4. Weeks begin at exactly 7 days
    // and months at 28.
    const std::tuple<std::int64_t, int, std::string> cases[] = {
        {Day, 1, "dayShort"},         {5 * Day / 2, 2, "dayShort"},
        {7 * Day / 2, 4, "dayShort"}, {7 * Day - 1000, 7, "dayShort"},
        {7 * Day, 1, "weekShort"},    {24 * Day, 3, "weekShort"},
        {28 * Day, 1, "mounthShort"}, {90 * Day, 3, "mounthShort"},
    };
    for (const auto& [milliseconds, count, unit] : cases) {
        const RemainingTime time = RoundedTime(milliseconds);
        EXPECT_EQ(std::pair(time.count, std::string(time.unitKey)), std::pair(count, unit)) << milliseconds;
    }
    EXPECT_EQ(ClockText(3'909'000), "01:05:09");
    // A started second counts as a whole one, so the clock shows zero only when no time is left.
    EXPECT_EQ(ClockText(1), "00:00:01");
    EXPECT_EQ(ClockText(0), "00:00:00");
}

}  // namespace
