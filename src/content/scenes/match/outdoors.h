#pragma once

#include "content/maps/maps.h"
#include "game/match/world/world_manager.h"

namespace Content {

/// Adds the time of day, the weather, the rain and their sounds to the sky of an operation.
Kestrum::Morvask2::World::WorldManager& AddWorldManager(Maps::MapId id, const Maps::BuiltMap& map, Sky& sky);

}  // namespace Content
