/*
 * Takes running time from the steady clock, which a change of the system's date does not disturb,
 * and calendar time from the system clock.
 */
#include "engine/core/clock.h"

namespace Engine {

using std::chrono::duration_cast;
using std::chrono::milliseconds;

Duration SystemClock::Now() const {
    return duration_cast<Duration>(std::chrono::steady_clock::now().time_since_epoch());
}

std::int64_t SystemClock::UnixMilliseconds() const {
    return duration_cast<milliseconds>(std::chrono::system_clock::now().time_since_epoch()).count();
}

std::int64_t SimulatedClock::UnixMilliseconds() const {
    // Advance moves both times, SkipCalendar only this one.
    return duration_cast<milliseconds>(calendarStart + elapsed).count();
}

}  // namespace Engine
