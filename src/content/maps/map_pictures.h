/// Pictures of the maps. Each is rendered from the map itself when it is first shown.
#pragma once

#include "content/maps/layout/map_sites.h"
#include "engine/render/resources.h"

namespace Content::Maps {

inline constexpr int TopDownPictureSize = 2000;  ///< pixels each way

/// Covers exactly MapSites::area, with +z up and +x to the right.
TextureRef TopDownPicture(MapId map);
/// A picture in 16:9, for loading screens and for the menus.
TextureRef LoadingPicture(MapId map);
/// A picture in 16:9. `task` is an index into MapSites::tasks.
TextureRef TaskPicture(MapId map, int task);

}  // namespace Content::Maps
