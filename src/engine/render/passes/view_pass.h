#pragma once

#include <memory>
#include <span>

#include "engine/core/ref.h"
#include "engine/mesh/image.h"
#include "engine/render/gpu/device.h"
#include "engine/render/quality.h"
#include "engine/render/view.h"

namespace Engine {

class Display;
class Overlay;
class Visual;

struct ViewJob {
    View view;
    QualityLevel quality;
    std::span<Visual* const> visuals;
    double seconds = 0;  ///< The time that moves clouds, water and wind.
    ViewHistory* history = nullptr;
    std::span<const Ref<Overlay>> overlays;
    Display* display = nullptr;  ///< Presents its pending frame before anything is drawn.
};

/// Draws shadows, solid meshes, the sky, translucent meshes and sprites, and scales the result to the destination.
void DrawView(Gpu::Device& device, const Gpu::Destination& destination, const ViewJob& job);

/// Lets the visuals build everything that they need when they are first seen, and uploads their textures.
void PrepareView(Gpu::Device& device, const ViewJob& job);

/// Like DrawView, but draws over several frames and leaves out overlays. The Painting keeps all that it needs, so the
/// visuals may be destroyed at once.
std::unique_ptr<Gpu::Painting> BeginView(const ViewJob& job);

/// Targets the whole destination, with depth, culling, clipping and blending off.
void BeginFlatDrawing(const Gpu::Destination& destination);
void Clear(const Gpu::Destination& destination, Color color);
Image ReadPixels(const Gpu::Destination& destination);

}  // namespace Engine
