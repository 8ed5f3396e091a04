#pragma once

#include "engine/render/mesh_renderer.h"

namespace Engine {

/// Draws all that stands on an area of ground as one mesh that never moves. Its sections, of which there may be 32, are
/// culled one by one. Those that follow one another in the mesh still share a draw call, so let neighbours on the
/// ground be neighbours in the mesh.
class PatchworkRenderer final : public MeshRenderer {
public:
    using MeshRenderer::MeshRenderer;

    void Submit(RenderQueue& queue) override;

private:
    void MeasureSections();

    MeshRef divided;
    std::vector<Bounds> sectionBounds;  ///< In the world.
};

}  // namespace Engine
