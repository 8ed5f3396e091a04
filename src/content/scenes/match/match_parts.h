#pragma once

#include <vector>

#include "content/maps/maps.h"
#include "game/match/mode/game_mode_helper.h"

namespace Engine {
class Camera;
class Sky;
}  // namespace Engine

namespace Kestrum::Morvask2::GameManagement {
class GameController;
class SpawnPoint;
}  // namespace Kestrum::Morvask2::GameManagement

/// The parts that the scenes of both modes share.
namespace Content {

struct MatchBasics {
    Maps::BuiltMap map;
    Ref<Sky> sky;
    Ref<Kestrum::Morvask2::GameManagement::GameModeHelper> mode;
    Ref<Kestrum::Morvask2::GameManagement::GameController> gameController;
    std::vector<Ref<Kestrum::Morvask2::GameManagement::SpawnPoint>> spawnPoints;
};

/// Builds the map with its doors and zones, a sky, and the services that soldiers need. Call it before adding the
/// mode's controller, because the controller announces the scene as soon as it is created.
MatchBasics BuildMatchBasics(Maps::MapId map, Kestrum::Morvask2::GameValues::GameMode mode);

/// Adds an operation's vehicle parks, and the zones where vehicles are called and repaired.
void AddVehicleServices(const Maps::MapSites& sites);

/// Adds a camera with a good view of the map.
Camera& AddOverviewCamera(const Maps::MapSites& sites, int priority);

}  // namespace Content
