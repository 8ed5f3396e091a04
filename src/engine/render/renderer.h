#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/core/ref.h"
#include "engine/mesh/image.h"
#include "engine/render/quality.h"
#include "engine/render/resources.h"
#include "engine/render/statistics.h"
#include "engine/render/view.h"

namespace Engine {

class App;
class Camera;
class Display;
class Visual;

namespace Gpu {
class Device;
}

/// Draws on top of the 3D view: the interface.
class Overlay : public Object {
public:
    /// Draws at the end of the 3D view, at its resolution. Depth is tested but not written, faces are not culled, and
    /// blending expects colours multiplied by their alpha.
    virtual void DrawInWorld(Gpu::Device&, const View&) {}

    /// Draws on the screen at full resolution, with or without a camera. Blending and culling are as in DrawInWorld,
    /// but there is no depth.
    virtual void DrawOnScreen(Gpu::Device&, glm::ivec2 /*size*/) {}
};

/// The App's picture, `Shared<Renderer>()`: its cameras, visuals and quality. Only DrawFrame and Screenshot need
/// graphics.
class Renderer {
public:
    explicit Renderer(App& app);

    /// Draws the active camera's view and the overlays, and presents them.
    void DrawFrame(Display& display);
    /// Draws a frame and reads it back. Empty if the display has no graphics.
    Image Screenshot(Display& display);
    const FrameStatistics& LastFrame() const { return lastFrame; }

    /// Draws a picture ahead of its use, a little after each frame, in the order of the calls. Otherwise it is drawn
    /// when it is first shown: on a surface it delays that frame, and in the interface it appears some frames late.
    /// Only DrawFrame spreads the work; a screenshot waits for all that it shows.
    void PreparePicture(TextureRef picture);
    bool IsPreparing() const { return !picturesToPrepare.empty(); }

    /// Shows only the overlays in this frame and the next. Call it for a scene that was built behind a loading screen:
    /// one frame then builds and uploads what the first view needs, and the next one draws that view.
    void DeferView();

    /// Returns the live camera with the highest priority. Among equals, it is the one that was enabled last.
    Ref<Camera> ActiveCamera() const;

    /// In pixels. Drawing a frame sets it to the display's size.
    glm::ivec2 ScreenSize() const { return screenSize; }
    void SetScreenSize(glm::ivec2 size) { screenSize = glm::max(size, 1); }

    /// 0..3; 1 at first.
    int QualityIndex() const { return qualityIndex; }
    void SetQualityIndex(int index) { qualityIndex = std::clamp(index, 0, QualityLevelCount - 1); }
    const QualityLevel& Quality() const { return qualityLevels[qualityIndex]; }

    /// Draws the overlay for as long as it exists, after those added earlier.
    void AddOverlay(Overlay& overlay) { overlays.emplace_back(overlay); }

    std::span<Visual* const> LiveVisuals() const { return visuals; }

    std::array<QualityLevel, QualityLevelCount> qualityLevels = DefaultQualityLevels;
    int frameCap = 60;  ///< The most frames a second that a window shows.

private:
    friend class Camera;
    friend class Visual;

    bool Draw(Display& display, bool waitsForPictures);
    void ContinuePreparing(Display& display);

    App& app;
    std::vector<Visual*> visuals;
    std::vector<Camera*> cameras;
    std::vector<Ref<Overlay>> overlays;
    glm::ivec2 screenSize{1280, 720};
    int qualityIndex = 1;
    FrameStatistics lastFrame;
    std::uint64_t firstViewFrame = 0;
    std::vector<TextureRef> picturesToPrepare;
    bool sparesFrame = false;  ///< The last frame was too long to work on pictures after it.
};

}  // namespace Engine
