#pragma once

#include <chrono>

namespace Engine::Gpu {

class Device;
struct Destination;

/// After this moment on the machine's own clock, work that can wait is put off to another frame.
class Deadline {
public:
    /// Makes a deadline that never passes.
    Deadline() = default;
    explicit Deadline(std::chrono::milliseconds fromNow) : moment(Clock::now() + fromNow) {}

    bool HasPassed() const { return moment != Never && Clock::now() > moment; }

private:
    using Clock = std::chrono::steady_clock;
    static constexpr Clock::time_point Never = Clock::time_point::max();

    Clock::time_point moment = Never;
};

/// A picture in the making, which may be spread over several frames.
class Painting {
public:
    virtual ~Painting() = default;

    /// Draws until the deadline, but always a little. True once the picture is in the destination.
    virtual bool Continue(Device& device, const Destination& destination, Deadline deadline) = 0;
};

}  // namespace Engine::Gpu
