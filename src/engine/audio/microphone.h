#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "engine/core/clock.h"

namespace Engine {

/// Records sound. It starts closed. Tests put a SimulatedMicrophone in its place.
class Microphone {
public:
    static constexpr int SampleRate = 16'000;
    /// How much unread sound the microphone keeps.
    static constexpr Duration Memory = std::chrono::seconds(1);

    /// Returns the system's default microphone. Only Open tells whether there is one.
    static std::unique_ptr<Microphone> OfMachine();
    virtual ~Microphone() = default;

    /// Returns false if there is no microphone, or none that this program may use.
    virtual bool Open() = 0;
    virtual void Close() = 0;
    /// The mono samples since it was opened or last read, each from -1 to 1. None while it is closed.
    virtual std::vector<float> Read() = 0;
};

/// Records a signal instead of the room. The signal gives a sample for each moment of the clock, in seconds.
class SimulatedMicrophone final : public Microphone {
public:
    using Signal = std::function<float(double seconds)>;

    SimulatedMicrophone(const Clock& clock, Signal signal) : clock(clock), signal(std::move(signal)) {}

    bool Open() override;
    void Close() override { isOpen = false; }
    std::vector<float> Read() override;

    bool IsOpen() const { return isOpen; }

private:
    /// The clock's time in samples.
    std::int64_t Elapsed() const;

    const Clock& clock;
    Signal signal;
    bool isOpen = false;
    std::int64_t heard = 0;
};

}  // namespace Engine
