/*
 * Turns the milliseconds left into short texts: a rounded count with the key of its unit, or a
 * clock.
 */
#include "game/menu/store/remaining_time.h"

#include <cmath>

#include <fmt/format.h>

namespace Kestrum::Morvask2::Store {

RemainingTime RoundedTime(std::int64_t milliseconds) {
    constexpr double Day = 86'400;
    constexpr double Week = 7 * Day;
    constexpr double Month = 2'629'743;
    const std::int64_t wholeSeconds = milliseconds / 1000;
    const auto seconds = static_cast<double>(wholeSeconds);
    const auto rounded = [&](double unit, const char* key) {
        // A half goes to the even number by default, so both 1.5 and 2.5 days give 2.
        return RemainingTime{static_cast<int>(std::nearbyint(seconds / unit)), key};
    };
    if (seconds < Week) {
        return rounded(Day, "dayShort");
    }
    // Months start at 28 days, about 0.92 of a month, so the count is at least 1.
    return seconds < 4 * Week ? rounded(Week, "weekShort") : rounded(Month, "mounthShort");
}

std::string ClockText(std::int64_t milliseconds) {
    // One millisecond still gives "00:00:01", so the clock does not reach zero early.
    const std::int64_t seconds = (milliseconds + 999) / 1000;
    return fmt::format("{:02}:{:02}:{:02}", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

}  // namespace Kestrum::Morvask2::Store
