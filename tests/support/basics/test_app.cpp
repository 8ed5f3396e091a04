/*
 * Drives an App by hand, moving the simulated clock on before each tick.
 */
#include "support/basics/test_app.h"

namespace Testing {

TestApp::TestApp(std::uint64_t seed)
    : app({.clock = clock, .device = device, .storageFolder = storage.Path(), .seed = seed, .workerThreads = false}),
      scope(app) {}

void TestApp::Frame() {
    clock.Advance(Engine::FromSeconds(frameTime));
    app.Tick();
}

void TestApp::Frames(int count) {
    for (int frame = 0; frame < count; ++frame) {
        Frame();
    }
}

void TestApp::RunFor(double seconds) {
    // Rounding makes 0.5 s at the default frame time 30 frames, even if the division gives
    // slightly less.
    Frames(Engine::RoundToInt(seconds / frameTime));
}

bool TestApp::RunUntil(const std::function<bool()>& condition, double limitSeconds) {
    const Engine::Duration end = clock.Now() + Engine::FromSeconds(limitSeconds);
    while (!condition()) {
        // The condition is tested before the limit, so the last frame still counts.
        if (clock.Now() >= end) {
            return false;
        }
        Frame();
    }
    return true;
}

}  // namespace Testing
