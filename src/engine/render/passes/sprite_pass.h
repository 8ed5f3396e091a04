#pragma once

#include "engine/render/gpu/device.h"
#include "engine/render/render_queue.h"

namespace Engine {

/// Sorts the quads from far to near and draws them, one call for each run that shares a texture.
void DrawSprites(Gpu::Device& device, const std::vector<SpriteQuad>& unsorted);

}  // namespace Engine
