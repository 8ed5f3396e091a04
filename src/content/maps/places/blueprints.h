/// Lays the maps out, and builds what both matches and pictures show of them.
#pragma once

#include "content/maps/layout/layout.h"

namespace Content::Maps {

/// Lays a map out anew. The result is the same every time.
Blueprint LayOutMap(MapId map);
/// The blueprint that the whole process shares.
const Blueprint& BlueprintOf(MapId map);

/// Makes a map's meshes and paints its ground.
void PrepareForDrawing(const Blueprint& blueprint);

/// Adds the ground, the water and the plants under `root`, without colliders. Returns the ground's entity.
Entity& BuildLandscape(const Blueprint& blueprint, Entity& root, bool isChart = false);

// One for each file in places/.
Blueprint LayOutMarusha();
Blueprint LayOutOrlava();
Blueprint LayOutPortSelmin();
Blueprint LayOutKarstDepot();

}  // namespace Content::Maps
