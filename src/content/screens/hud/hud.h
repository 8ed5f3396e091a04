/// What a match's scenes and templates need of the HUD.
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

/// Gives a soldier its markers and its name tag. On the local soldier alone, the HUD is then built under `parent`,
/// which must fill a screen canvas.
void AddHud(Kestrum::Morvask2::Player::PlayerBehaviour& soldier, const Ui::Node& parent);

/// Gives a scene its register of markers and its map.
void AddHudManager(Kestrum::Morvask2::GameManagement::GameModeHelper& mode, Maps::MapId map);

/// Shows players the way back to ammunition and healing, from any distance.
void AddBaseMarker(Entity& base);
/// On the minimap alone, for those who are near.
void AddVehicleParkMarker(Entity& spawner, bool forHelicopters);
/// On both maps, for a match without a base.
void AddSupplyMarker(Entity& supply);
/// Where a howitzer's shell will land: a ring on the ground, and a marker on both maps.
Template ImpactMarker();
/// On the full map alone.
void AddPlaceName(Entity& place, std::string nameKey);

/// For the root of the task's template, which has its SandboxTask. It shows from any distance.
void AddTaskMarker(Entity& task);

}  // namespace Content
