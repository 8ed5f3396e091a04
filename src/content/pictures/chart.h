#pragma once

#include "engine/render/resources.h"
#include "game/base/framework/engine.h"

namespace Content {

/// Faint contour lines and a map grid on ink, 16:9: the ground of pages that hide the 3D view.
TextureRef ChartPicture();

}  // namespace Content
