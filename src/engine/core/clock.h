#pragma once

#include <chrono>
#include <cstdint>

namespace Engine {

using Duration = std::chrono::microseconds;

constexpr double ToSeconds(Duration duration) {
    return std::chrono::duration<double>(duration).count();
}

constexpr Duration FromSeconds(double seconds) {
    return std::chrono::round<Duration>(std::chrono::duration<double>(seconds));
}

/// Where the program gets the time from. Tests put a SimulatedClock in its place.
class Clock {
public:
    virtual ~Clock() = default;

    /// Time since an arbitrary start; it never goes back.
    virtual Duration Now() const = 0;
    /// Calendar time: milliseconds since 1970 in UTC.
    virtual std::int64_t UnixMilliseconds() const = 0;
};

class SystemClock final : public Clock {
public:
    Duration Now() const override;
    std::int64_t UnixMilliseconds() const override;
};

/// A clock that moves only when told to.
class SimulatedClock final : public Clock {
public:
    Duration Now() const override { return elapsed; }
    std::int64_t UnixMilliseconds() const override;

    void Advance(Duration step) { elapsed += step; }
    /// Moves the calendar alone, so that days pass without any connection timing out.
    void SkipCalendar(Duration step) { calendarStart += step; }

private:
    Duration elapsed{};
    Duration calendarStart = std::chrono::seconds(1'767'268'800);  ///< 2026-01-01, noon
};

/// The time of the present frame, in seconds. If a frame takes very long, only `realNow` includes all of it. `now` and
/// both deltas skip most of it.
struct FrameTime {
    static constexpr float FixedStep = 0.02f;

    double now = 0;
    double realNow = 0;
    float delta = FixedStep;      ///< The length of this frame, or FixedStep inside a physics step. Never 0.
    float realDelta = FixedStep;  ///< The length of this frame, also inside a physics step.
    float stepBlend = 0;          ///< How far the frame is from the last physics step (0) to the next (1).
    std::uint64_t frame = 0;
};

}  // namespace Engine
