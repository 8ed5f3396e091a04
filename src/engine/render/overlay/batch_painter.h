#pragma once

#include <span>

#include "engine/render/overlay/overlay_batch.h"

namespace Engine {

namespace Gpu {
class Device;
}

enum class OverlayPlace { Screen, InWorld, ThroughWalls };

/// Draws the batches into the bound framebuffer. They are regrouped into fewer draw calls, which does not change the
/// picture. `atlas` is the texture of those with `usesAtlas`.
void PaintBatches(Gpu::Device& device, std::span<const OverlayVertex> vertices, std::span<const OverlayBatch> batches,
                  const Texture& atlas, OverlayPlace place);

}  // namespace Engine
