/// The places where matches are played.
///
/// Terrain and helicopter pads are on GameLayers::TERRAIN, waist-high cover on COVER with one collider for each
/// entity, and everything else on DEFAULT. Every collider's material is named "Dirt", "Concrete", "Metal" or "Wood".
/// The texture of each terrain layer is named "Grass", "Soil", "Sand", "Gravel" or "Rock".
#pragma once

#include <vector>

#include "content/maps/layout/map_sites.h"
#include "engine/core/ref.h"

namespace Engine {
class Entity;
}

namespace Content::Maps {

/// Distance in m that a camera must see to show the skyline.
inline constexpr float SkylineDistance = 2500;

struct BuiltDoor {
    Ref<Entity> leaf;  ///< Turns about its hinge, with its collider. At a local rotation of 0 the door is closed.
    Vec3 openAngles;
    Volume zone;
};

struct BuiltMap {
    const MapSites& sites;
    Ref<Entity> root;
    std::vector<Ref<Entity>> taskProps;  ///< One for each of `sites.tasks`; inactive.
    std::vector<BuiltDoor> doors;
    /// The light of lamps and fires, the map's own first and then each task's. Inactive, and meant for the dark hours.
    std::vector<Ref<Entity>> lamps;
};

/// Lays the map out and builds its navigation mesh, once for the process. Safe on any thread, and slow the first time:
/// call it from a scene's `prepare`.
const MapSites& PrepareMap(MapId map);

/// Brings back the painted ground if its memory has been freed since it was last drawn. Call this too from a scene's
/// `prepare`.
void RestoreGround(MapId map);

/// Like PrepareMap, but also prepares what drawing needs, which would otherwise delay the first frame.
void PrepareMapForDrawing(MapId map);

/// Adds the map's ground, scenery, colliders and navigation to the current App, under a new root. It brings no sky.
BuiltMap BuildMap(MapId map);

}  // namespace Content::Maps
