#pragma once

#include <cstdint>
#include <functional>

#include "engine/scene/scene.h"
#include "support/basics/folders.h"

namespace Testing {

/// One empty App on a simulated clock. It is the current App for as long as it lives.
class TestApp {
public:
    explicit TestApp(std::uint64_t seed = 1);

    void Frame();
    void Frames(int count);
    void RunFor(double seconds);
    /// Returns whether the condition came true in time.
    [[nodiscard]] bool RunUntil(const std::function<bool()>& condition, double limitSeconds = 10);

    double frameTime = 1.0 / 60;  ///< s
    Engine::SimulatedClock clock;
    Engine::SimulatedDevice device;
    TemporaryFolder storage;
    Engine::App app;

private:
    Engine::App::Scope scope;
};

}  // namespace Testing
