#pragma once

#include "engine/render/gpu/device.h"
#include "engine/render/render_queue.h"

/// Turns the queue's items into instanced draw calls. The target, depth and blending are the caller's to set.
namespace Engine {

struct MeshPassOptions {
    bool softShadows = false;
    float seconds = 0;
};

/// Comes first. With all poses in one texture, a crowd that shares a mesh is one draw call.
void UploadBones(Gpu::Device& device, const RenderQueue& queue);

void DrawCasters(Gpu::Device& device, const RenderQueue& queue, int cascade);
/// Nearest first, so that what is hidden is not shaded.
void DrawSolidMeshes(Gpu::Device& device, const RenderQueue& queue, const MeshPassOptions& options);
/// Draws the meshes as if a lamp shone on each. Drivers finish a shader only when it first draws, so this is
/// the way to have them built. The target must be cleared afterwards.
void RehearseLighting(Gpu::Device& device, const RenderQueue& queue, const MeshPassOptions& options);
/// Farthest first.
void DrawTranslucentMeshes(Gpu::Device& device, const RenderQueue& queue, const MeshPassOptions& options);

}  // namespace Engine
