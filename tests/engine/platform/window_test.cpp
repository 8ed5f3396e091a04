/*
 * Opens a real window on a virtual desktop, drives it from outside with desktop commands, and
 * checks what reaches the renderer, the input and the app. A second test takes the display away
 * and expects an error message instead. Both set environment variables of the process, which must
 * happen before Window::Open.
 */
#include "engine/platform/window.h"

#include <csignal>
#include <thread>

#include <dlfcn.h>
#include <gmock/gmock.h>
#include <link.h>

#include "engine/input/input.h"
#include "engine/platform/frame_loop.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "support/basics/test_app.h"
#include "support/basics/virtual_desktop.h"

using namespace Engine;

namespace {

/// Closing the window unloads the graphics driver, and what the driver's globals held would then count as leaked.
void KeepDriverLoaded() {
    // Names are gathered first, so that dlopen does not run while the loader is walking its list.
    std::vector<std::string> libraries;
    const auto collect = [](dl_phdr_info* library, std::size_t, void* names) {
        static_cast<std::vector<std::string>*>(names)->emplace_back(library->dlpi_name);
        return 0;
    };
    dl_iterate_phdr(collect, &libraries);
    for (const std::string& library : libraries) {
        if (library.ends_with("_dri.so")) {
            // RTLD_NOLOAD finds only what is already loaded, and RTLD_NODELETE then keeps it until
            // the process ends. So the window must be open before this runs.
            dlopen(library.c_str(), RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE);
        }
    }
}

TEST(Window, OpensTakesInputResizesAndClosesOnARealDesktop) {
    // Declared before the window and so destroyed after it, which keeps the display alive while
    // the window closes.
    const Testing::VirtualDesktop desktop;
    setenv("DISPLAY", desktop.Name().c_str(), 1);
    unsetenv("WAYLAND_DISPLAY");
    auto opened = Window::Open({.title = "Window test", .size = {800, 450}});
    ASSERT_TRUE(opened) << opened.Failure().message;
    Window& window = **opened;
    KeepDriverLoaded();

    Testing::TestApp test;
    CreateEntity("Camera").Add<Camera>();
    const auto runUntil = [&](const std::function<bool()>& condition) {
        // Gives up after 3000 frames, which take at least 30 s.
        for (int frame = 0; frame < 3'000 && !condition(); ++frame) {
            RunFrame(test.app, window);
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        return condition();
    };
    const std::string id = desktop.Do({"search", "--sync", "--name", "Window test"});

    desktop.Do({"windowsize", id, "1000", "600"});
    EXPECT_TRUE(runUntil([] { return Shared<Renderer>().ScreenSize() == glm::ivec2(1000, 600); }));
    EXPECT_EQ(Shared<Renderer>().Screenshot(window).width, 1000);

    desktop.Do(
        {"windowfocus", "--sync", id, "mousemove", "--window", id, "100", "50", "mousedown", "1", "keydown", "w"});
    const Input& input = Input::Current();
    ASSERT_TRUE(runUntil([&] { return input.IsHeld(Key::W) && !input.Touches().empty(); }));
    // The mouse button counts as a touch, and y runs up from the bottom: 600 - 50 = 550.
    EXPECT_EQ(input.Touches()[0].position, Vec2(100, 550));

    // Unhandled, this signal would end the test process.
    std::raise(SIGTERM);
    EXPECT_TRUE(runUntil([&] { return test.app.IsQuitRequested(); }));
}

TEST(Window, SaysSoWhenThereIsNoDisplay) {
    unsetenv("DISPLAY");
    // SDL tries these drivers in order, and the second needs no display. Opening must fail all the
    // same.
    setenv("SDL_VIDEODRIVER", "x11,offscreen", 1);
    const auto opened = Window::Open({});
    ASSERT_FALSE(opened);
    EXPECT_THAT(opened.Failure().message, testing::HasSubstr("no display"));
}

}  // namespace
