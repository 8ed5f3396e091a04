/*
 * Turns the active camera's view and the overlays into one presented frame, then spends spare time
 * on pictures that are needed later. DrawFrame and Screenshot share Draw, which draws, prepares or
 * skips the view and puts the overlays on top; the caller presents the result, and only if Draw
 * succeeded. Visuals enter and leave the list that a view reads as they are enabled and disabled.
 */
#include "engine/render/renderer.h"

#include <algorithm>

#include "engine/render/camera.h"
#include "engine/render/display.h"
#include "engine/render/passes/view_pass.h"
#include "engine/render/visual.h"
#include "engine/scene/app.h"

namespace Engine {
namespace {

/// Returns the quality for a view. The 3D stages of the menus, which alone have a shadow radius, are as sharp as the
/// buttons over them. That costs little because they hold little.
QualityLevel QualityFor(const Lens& lens, QualityLevel quality) {
    constexpr float Sharpening = 1.5f;  // enough for full resolution at the usual setting
    if (lens.shadowRadius > 0) {
        // A render scale of 0.5 becomes 0.75, and 0.8 stops at 1.
        quality.renderScale = std::min(Sharpening * quality.renderScale, 1.0f);
        quality.smoothEdges = true;
    }
    return quality;
}

}  // namespace

void Visual::OnEnable() {
    std::vector<Visual*>& visuals = GetApp().Shared<Renderer>().visuals;
    slot = visuals.size();
    visuals.push_back(this);
}

void Visual::OnDisable() {
    std::vector<Visual*>& visuals = GetApp().Shared<Renderer>().visuals;
    // The last visual moves into the gap, so removal needs no search but changes the order. With
    // slots 0, 1 and 2 in use, disabling 0 gives the visual from slot 2 slot 0. If this visual is
    // itself the last, the two assignments change nothing.
    visuals.back()->slot = slot;
    visuals[slot] = visuals.back();
    visuals.pop_back();
}

Renderer::Renderer(App& app) : app(app) {}

void Renderer::DrawFrame(Display& display) {
    constexpr std::chrono::milliseconds LongFrame{75};
    const Gpu::Deadline longFrame(LongFrame);
    if (Draw(display, false)) {
        if (IsPreparing()) {
            display.Present();
        } else {
            display.PresentSoon();
        }
        // After a long frame, no pictures are prepared. If all frames are long, every second one still prepares some.
        const bool isViewNew = app.GetTime().frame <= firstViewFrame;
        // DeferView in frame 10 sets firstViewFrame to 12, so frames 10 to 12 prepare no pictures.
        sparesFrame = isViewNew || (longFrame.HasPassed() && !sparesFrame);
        if (!sparesFrame) {
            ContinuePreparing(display);
        }
    }
}

void Renderer::ContinuePreparing(Display& display) {
    constexpr std::chrono::milliseconds ShareOfFrame{25};
    const App::Scope scope(app);
    const Gpu::Deadline deadline(ShareOfFrame);
    while (IsPreparing() && !deadline.HasPassed()) {
        // A picture leaves the queue only when Prepare returns true. Until then it stays in front
        // and gets the next turn, here or after a later frame.
        if (const TextureRef picture = picturesToPrepare.front(); display.Device().Prepare(*picture, deadline)) {
            picturesToPrepare.erase(picturesToPrepare.begin());
        }
    }
}

void Renderer::PreparePicture(TextureRef picture) {
    // The same texture waits only once, but may be queued again after it is done. It must not be
    // null, as ContinuePreparing dereferences it.
    if (std::ranges::find(picturesToPrepare, picture) == picturesToPrepare.end()) {
        picturesToPrepare.push_back(std::move(picture));
    }
}

void Renderer::DeferView() {
    firstViewFrame = app.GetTime().frame + 2;
}

Image Renderer::Screenshot(Display& display) {
    if (!Draw(display, true)) {
        return {};
    }
    // Must come before Present, after which the back buffer's contents are no longer defined.
    Image image = ReadPixels({.size = screenSize});
    display.Present();
    return image;
}

Ref<Camera> Renderer::ActiveCamera() const {
    Camera* best = nullptr;
    for (Camera* camera : cameras) {
        // With `>=`, the later of two equal cameras in the list wins. Without cameras the result
        // is null.
        if (!best || camera->priority >= best->priority) {
            best = camera;
        }
    }
    return best;
}

bool Renderer::Draw(Display& display, bool waitsForPictures) {
    if (!display.MakeCurrent()) {
        return false;
    }
    const App::Scope scope(app);
    SetScreenSize(display.Size());
    std::erase_if(overlays, [](const Ref<Overlay>& overlay) { return !overlay; });
    Gpu::Device& device = display.Device();
    device.BeginFrame(waitsForPictures);

    const Gpu::Destination screen{.size = screenSize};
    const Ref<Camera> camera = ActiveCamera();
    // Runs only where the camera is known to exist, because it dereferences it.
    const auto job = [&] {
        return ViewJob{.view = camera->GetView(),
                       .quality = QualityFor(*camera, Quality()),
                       .visuals = visuals,
                       .seconds = Time::Now(),
                       .history = &camera->history,
                       .overlays = overlays,
                       .display = &display};
    };
    const std::uint64_t frame = app.GetTime().frame;
    if (camera && frame >= firstViewFrame) {
        DrawView(device, screen, job());
    } else {
        display.PresentPending();
        if (camera && frame + 1 == firstViewFrame) {
            PrepareView(device, job());
        }
        Clear(screen, Lens().background);
    }
    for (const Ref<Overlay>& overlay : overlays) {
        BeginFlatDrawing(screen);
        Gpu::BlendPremultiplied();
        overlay->DrawOnScreen(device, screenSize);
    }
    // Copied after the overlays but before DrawFrame works on waiting pictures, so that work is
    // not in these figures.
    lastFrame = device.statistics;
    return true;
}

}  // namespace Engine
