#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "engine/core/clock.h"

namespace Engine {

/// The seam through which sound comes in. It starts closed.
class Microphone {
public:
    static constexpr int SampleRate = 16'000;
    /// How much it keeps for a reader that is late.
    static constexpr Duration Memory = std::chrono::seconds(1);

    /// The one that the machine's settings name. Whether there is one shows when it is opened.
    static std::unique_ptr<Microphone> OfMachine();
    virtual ~Microphone() = default;

    /// False when there is none, or none that this program may use.
    virtual bool Open() = 0;
    virtual void Close() = 0;
    /// The mono samples since it was opened or last read, each from -1 to 1. None while it is closed.
    virtual std::vector<float> Read() = 0;
};

/// Hears a signal in place of the room: a sample for each moment of the clock, in seconds.
class SimulatedMicrophone final : public Microphone {
public:
    using Signal = std::function<float(double seconds)>;

    SimulatedMicrophone(const Clock& clock, Signal signal) : clock(clock), signal(std::move(signal)) {}

    bool Open() override;
    void Close() override { isOpen = false; }
    std::vector<float> Read() override;

    bool IsOpen() const { return isOpen; }

private:
    /// The number of samples that the clock has seen.
    std::int64_t Elapsed() const;

    const Clock& clock;
    Signal signal;
    bool isOpen = false;
    std::int64_t heard = 0;
};

}  // namespace Engine
