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

/// What the scenes of both modes are made of.
namespace Content {

struct MatchBasics {
    Maps::BuiltMap map;
    Ref<Sky> sky;
    Ref<Kestrum::Morvask2::GameManagement::GameModeHelper> mode;
    Ref<Kestrum::Morvask2::GameManagement::GameController> gameController;
    std::vector<Ref<Kestrum::Morvask2::GameManagement::SpawnPoint>> spawnPoints;
};

/// The map with its doors and zones at work, a sky, and the services that soldiers look for. Call it before adding the
/// mode's controller, whose creation announces the scene.
MatchBasics BuildMatchBasics(Maps::MapId map, Kestrum::Morvask2::GameValues::GameMode mode);

/// An operation's parks, with the zones where vehicles are called and repaired.
void AddVehicleServices(const Maps::MapSites& sites);

/// A camera on the map's overview.
Camera& AddOverviewCamera(const Maps::MapSites& sites, int priority);

}  // namespace Content
