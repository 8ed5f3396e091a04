#pragma once

namespace Engine {

/// What one frame drew. Pictures that are drawn once into a texture do not count.
struct FrameStatistics {
    int triangles = 0;  ///< Shadows included.
    int drawCalls = 0;  ///< Shadows included.
    int shadowTriangles = 0;
    int shadowDrawCalls = 0;
};

}  // namespace Engine
