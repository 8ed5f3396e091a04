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

/// The seam through which time comes in.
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

/// The time of the present frame, in seconds. Game time leaves out most of a long stall; `realNow` counts all of it.
struct FrameTime {
    static constexpr float FixedStep = 0.02f;

    double now = 0;
    double realNow = 0;
    float delta = FixedStep;      ///< Never 0. Inside a physics step it is FixedStep.
    float realDelta = FixedStep;  ///< The whole frame's, also inside a physics step.
    float stepBlend = 0;          ///< 0..1: how far the frame is past the last physics step.
    std::uint64_t frame = 0;
};

}  // namespace Engine
