/// Turns the shapes of one tile into polygons.
#pragma once

#include <vector>

#include "engine/navigation/internal/navigation_data.h"

namespace Engine {

/// Returns the distance from a tile within which shapes affect it, in m.
float TileBorder(const NavigationSettings& settings, bool detailed);

/// Returns the tile in the library's form, or nothing if nobody can walk on it.
std::vector<unsigned char> BuildTile(const NavigationMesh::Data& data, const NavigationSettings& settings,
                                     int tileIndex);

}  // namespace Engine
