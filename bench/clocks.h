#pragma once

#include <ctime>

namespace Bench {

inline double SecondsOn(clockid_t clock) {
    timespec now{};
    clock_gettime(clock, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) / 1e9;
}

inline double WallSeconds() {
    return SecondsOn(CLOCK_MONOTONIC);
}

/// CPU time, which other programs on the machine hardly disturb.
inline double ThreadSeconds() {
    return SecondsOn(CLOCK_THREAD_CPUTIME_ID);
}

inline double ProcessSeconds() {
    return SecondsOn(CLOCK_PROCESS_CPUTIME_ID);
}

}  // namespace Bench
