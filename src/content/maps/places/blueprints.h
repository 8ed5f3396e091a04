/// What the maps' own files share.
#pragma once

#include "content/maps/layout/layout.h"

namespace Content::Maps {

/// Lays a map out anew. The result is the same every time.
Blueprint LayOutMap(MapId map);
/// The process's one copy.
const Blueprint& BlueprintOf(MapId map);

/// Makes the meshes and paints the ground.
void PrepareForDrawing(const Blueprint& blueprint);

/// Adds the ground, the water and the plants under `root`, without colliders. Answers the ground's entity.
Entity& BuildLandscape(const Blueprint& blueprint, Entity& root, bool isChart = false);

// One for each file in places/.
Blueprint LayOutMarusha();
Blueprint LayOutOrlava();
Blueprint LayOutPortSelmin();
Blueprint LayOutKarstDepot();

}  // namespace Content::Maps
