#pragma once

#include <span>
#include <vector>

#include "engine/render/overlay/overlay_batch.h"

namespace Engine {

/// One draw call of the interface.
struct OverlayCall {
    const OverlayBatch* batch = nullptr;  ///< Tells the texture and the plane.
    std::vector<std::uint32_t> vertices;  ///< Indices, three to a triangle.
};

/// The same picture in fewer draw calls: a triangle moves back to an earlier call of its texture, unless it overlaps
/// something that is painted in between. So a dozen name tags, each an icon and a text, cost no more than one.
std::vector<OverlayCall> GroupIntoCalls(std::span<const OverlayVertex> vertices, std::span<const OverlayBatch> batches);

}  // namespace Engine
