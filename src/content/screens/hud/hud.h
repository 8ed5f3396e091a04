/// The HUD's functions for the scenes and templates of a match.
#pragma once

#include <string>

#include "content/maps/layout/map_sites.h"
#include "content/screens/kit/node.h"
#include "engine/scene/template.h"

namespace Kestrum::Morvask2::GameManagement {
class GameModeHelper;
}

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Content {

/// Adds markers and a name tag to a soldier. For the local soldier it also builds the HUD under `parent`, which must
/// fill a screen canvas.
void AddHud(Kestrum::Morvask2::Player::PlayerBehaviour& soldier, const Ui::Node& parent);

/// Adds the map and the list of markers to a scene.
void AddHudManager(Kestrum::Morvask2::GameManagement::GameModeHelper& mode, Maps::MapId map);

/// Marks the base, where players find ammunition and healing. Visible from any distance.
void AddBaseMarker(Entity& base);
/// Marks a vehicle park on the minimap only, for players who are near.
void AddVehicleParkMarker(Entity& spawner, bool forHelicopters);
/// Marks supplies on both maps, for a match without a base.
void AddSupplyMarker(Entity& supply);
/// A ring on the ground and a marker on both maps, where the shell of a howitzer will land.
Template ImpactMarker();
/// Shows the name of a place on the full map only.
void AddPlaceName(Entity& place, std::string nameKey);

/// Marks a task from any distance. `task` is the root of the task's template, which has the SandboxTask.
void AddTaskMarker(Entity& task);

}  // namespace Content
