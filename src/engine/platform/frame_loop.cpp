/*
 * Drives the App frame by frame and paces it. Within a frame, window events come before the tick
 * so that the tick sees fresh input, and the listener and the picture follow it so that both use
 * the camera's new place.
 */
#include "engine/platform/frame_loop.h"

#include <thread>

#include "engine/audio/audio_mixer.h"
#include "engine/core/memory.h"
#include "engine/platform/window.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "engine/scene/app.h"

namespace Engine {
namespace {

/// A minimised game draws nothing, but its match goes on.
constexpr int HiddenFrameCap = 30;

}  // namespace

void RunFrame(App& app, Window& window) {
    const App::Scope scope(app);
    window.Exchange(app);
    app.Tick();

    Renderer& renderer = app.Shared<Renderer>();
    if (const Ref<Camera> camera = renderer.ActiveCamera()) {
        app.Shared<AudioMixer>().SetListener({camera->GetEntity().Position(), camera->GetEntity().Rotation()});
    }
    if (window.IsVisible()) {
        renderer.DrawFrame(window);
    }
}

void RunUntilQuit(App& app, Window& window) {
    Duration due = app.GetClock().Now();
    bool wasLoading = false;
    while (!app.IsQuitRequested()) {
        RunFrame(app, window);
        const bool isLoading = app.GetScenes().IsLoading() || app.Shared<Renderer>().IsPreparing();
        // True only in the frame in which loading ends.
        if (std::exchange(wasLoading, isLoading) && !isLoading) {
            // The C library would keep the memory that loading has freed.
            app.RunInBackground(ReturnFreedMemory);
        }

        const int cap = window.IsVisible() ? app.Shared<Renderer>().frameCap : HiddenFrameCap;
        const Duration now = app.GetClock().Now();
        // Counting from the last due time evens out small delays, while a late frame starts afresh
        // from now instead of causing a burst. At a cap of 50, a due time of 100 ms becomes 120
        // ms, or 130 ms if it is already that late.
        due = std::max(due + FromSeconds(1.0 / std::max(cap, 1)), now);
        if (due > now) {
            window.PresentPending();
            std::this_thread::sleep_for(due - app.GetClock().Now());
        }
    }
}

}  // namespace Engine
