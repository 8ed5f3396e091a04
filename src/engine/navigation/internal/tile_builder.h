/// Turns the shapes of one tile into polygons.
#pragma once

#include <vector>

#include "engine/navigation/internal/navigation_data.h"

namespace Engine {

/// m around a tile whose shapes still affect it.
float TileBorder(const NavigationSettings& settings, bool detailed);

/// The tile in the library's form; empty if nothing on it can be walked on.
std::vector<unsigned char> BuildTile(const NavigationMesh::Data& data, const NavigationSettings& settings,
                                     int tileIndex);

}  // namespace Engine
