#pragma once

#include "engine/render/gpu/device.h"
#include "engine/render/resources.h"

/// Turns a material's named values into the features and uniforms of surface.vert and surface.frag.
namespace Engine {

struct SurfaceContext {
    float thermal = 0;
    float seconds = 0;
    bool skinned = false;
    bool locallyLit = true;
};

/// Ground and buildings have triangles so large that the light of lamps is computed for each pixel. They have a second,
/// faster program for where no lamp shines. Figures, plants and insignia are lit at their vertices.
bool TakesLampsPerPixel(const Material& material, bool skinned);

/// Both functions select the material's program and set all that it reads.
void BindSurface(Gpu::Device& device, const Material& material, const SurfaceContext& context);
void BindCaster(Gpu::Device& device, const Material& material, bool skinned, const Mat4& projection);

}  // namespace Engine
