#pragma once

#include "content/maps/maps.h"
#include "game/match/world/world_manager.h"

namespace Content {

/// Gives an operation's sky its clock, its weathers, their rain and their sounds.
Kestrum::Morvask2::World::WorldManager& AddWorldManager(Maps::MapId id, const Maps::BuiltMap& map, Sky& sky);

}  // namespace Content
