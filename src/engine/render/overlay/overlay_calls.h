#pragma once

#include <span>
#include <vector>

#include "engine/core/math.h"
#include "engine/render/overlay/overlay_batch.h"

namespace Engine {

/// One draw call of the interface.
struct OverlayCall {
    const OverlayBatch* batch = nullptr;  ///< Gives the texture and the plane.
    std::vector<std::uint32_t> vertices;  ///< Indices, three to a triangle.
    bool isPlain = true;                  ///< Nothing in it reads the texture.
};

/// Groups triangles to paint the same picture in fewer draw calls. A triangle moves back to an earlier call of its
/// texture, unless it overlaps something that is painted in between. So a dozen name tags, each an icon and a text,
/// cost no more than one. Plain triangles of at least `largeArea` pixels get calls without a texture.
std::vector<OverlayCall> GroupIntoCalls(std::span<const OverlayVertex> vertices, std::span<const OverlayBatch> batches,
                                        float largeArea = Infinity);

}  // namespace Engine
