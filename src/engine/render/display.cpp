/*
 * Makes the context's Device on first use and decides when a frame is shown: at once with a GPU,
 * or at the later PresentPending with a software driver.
 */
#include "engine/render/display.h"

#include <cstdlib>
#include <string>
#include <thread>

#include "engine/render/gpu/device.h"

namespace Engine {

Display::Display() = default;
Display::~Display() = default;

Gpu::Device& Display::Device() {
    if (!device) {
        device = std::make_unique<Gpu::Device>();
    }
    return *device;
}

void Display::TreatAsSoftware(bool isSoftware) {
    // Replacing the Device destroys the old one, whose OpenGL objects belong to this context.
    MakeCurrent();
    device = std::make_unique<Gpu::Device>(isSoftware);
}

void Display::PresentSoon() {
    if (Device().IsSoftware()) {
        glFlush();
        hasPendingFrame = true;
    } else {
        Present();
    }
}

void Display::PresentPending() {
    if (std::exchange(hasPendingFrame, false)) {
        Present();
    }
}

void Display::LimitDriverThreads() {
    constexpr unsigned FewestToSpareOne = 4;
    if (const unsigned processors = std::thread::hardware_concurrency(); processors >= FewestToSpareOne) {
        // The last argument, 0, keeps a value that the environment already has.
        setenv("LP_NUM_THREADS", std::to_string(processors - 1).c_str(), 0);
    }
}

void Display::ReleaseDevice() {
    if (device) {
        MakeCurrent();
        device.reset();
    }
}

}  // namespace Engine
