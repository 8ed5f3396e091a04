/// Scenery that a journey lays out for itself.
#pragma once

#include <string>

#include "engine/scene/entity.h"
#include "support/playtest/playtest.h"

namespace Testing {

/// Lays a level concrete yard high above the base in that player's match, so that what a journey measures does not
/// depend on the map. Returns the middle of its surface.
Engine::Vec3 AddYard(Player& player);

/// A box of scenery.
Engine::Entity& AddBlock(Player& player, Engine::Vec3 centre, Engine::Vec3 size, std::string material = "Concrete");

}  // namespace Testing
