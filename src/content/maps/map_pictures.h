/// Pictures of the maps. Each is rendered from the map itself when it is first shown.
#pragma once

#include "content/maps/layout/map_sites.h"
#include "engine/render/resources.h"

namespace Content::Maps {

inline constexpr int TopDownPictureSize = 2000;  ///< pixels each way

/// Covers exactly MapSites::area, with +z up and +x to the right.
TextureRef TopDownPicture(MapId map);
/// These two are 16:9. The first also serves the menus.
TextureRef LoadingPicture(MapId map);
/// `task` counts through MapSites::tasks.
TextureRef TaskPicture(MapId map, int task);

}  // namespace Content::Maps
