#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

#include "engine/core/color.h"

namespace Engine {

class Texture;

enum class OverlaySampling : std::uint8_t { None, Clamped, Repeated };

/// Every shape, glyph and picture of the interface is drawn by one program from this vertex. Lengths are pixels.
struct OverlayVertex {
    Vec2 position;
    Vec2 fromCentre;
    Vec2 uv;
    float sampling = 0;  ///< an OverlaySampling
    float softness = 0;
    Vec4 shape;  ///< half width, half height, corner radius, border width
    Vec4 clip;   ///< centre, half size
    float clipRadius = 0;
    Color32 color;
    Color32 borderColor;
};

/// A run of triangles that share a texture and lie in one plane: the screen, or a canvas in the 3D view.
struct OverlayBatch {
    std::size_t firstVertex = 0;
    std::size_t vertexCount = 0;
    std::shared_ptr<const Texture> texture;
    bool usesAtlas = false;
    Mat4 toClipSpace{1};
};

}  // namespace Engine
