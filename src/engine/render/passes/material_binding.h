#pragma once

#include <string>

#include "engine/render/gpu/device.h"
#include "engine/render/resources.h"

/// From a material's named values to the features and uniforms of surface.vert and surface.frag.
namespace Engine {

struct SurfaceContext {
    float thermal = 0;
    float seconds = 0;
    bool skinned = false;
};

/// Both add the material's features to `features`, use that program and answer it.
Gpu::Program& BindSurface(Gpu::Device& device, const Material& material, std::string features,
                          const SurfaceContext& context);
Gpu::Program& BindCaster(Gpu::Device& device, const Material& material, std::string features);

}  // namespace Engine
