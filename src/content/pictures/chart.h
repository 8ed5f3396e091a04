#pragma once

#include "engine/render/resources.h"
#include "game/base/framework/engine.h"

namespace Content {

/// A dark map with faint contour lines and a grid, 16:9. It is the background of pages that hide the 3D view.
TextureRef ChartPicture();

}  // namespace Content
