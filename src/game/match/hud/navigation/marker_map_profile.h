#pragma once

#include "engine/core/color.h"
#include "engine/ui/picture.h"
#include "game/base/framework/engine.h"

namespace Tollvane::Markers {

using namespace Engine;

/// How one map appears on the minimap and the full map.
struct MarkerMapProfile {
    Ui::Picture MapTexture;                        ///< From above, with +z up and +x to the right.
    Color MapBackground = Colors::Black;           ///< Beyond the picture's edge.
    Rect MapBounds{{-0.5f, -0.5f}, {0.5f, 0.5f}};  ///< The x and z that the picture covers.
    float MinimumZoom = 1;                         ///< canvas units for each pixel of the picture
    float MaximumZoom = 8;
    Vec2 ClampX;       ///< The least and the greatest x of the full map's centre.
    Vec2 ClampZ;       ///< The same for z.
    Vec2 ScrollSpeed;  ///< The speed of a drag: x at the greatest zoom, y at the least.

    /// Pixels of the picture for each metre, along x and z.
    Vec2 GetMapUnitScale() const { return MapTexture.size / MapBounds.Size(); }
};

}  // namespace Tollvane::Markers
