#pragma once

#include <vector>

#include "engine/core/math.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Entity;
}

namespace Kestrum::Morvask2::Vehicle {

/// Moves vehicles that this client controls out of scenery that has just appeared, and off places where figures are
/// about to appear.
void FreeVehiclesFrom(const Entity& scenery, const std::vector<Vec3>& figures);

}  // namespace Kestrum::Morvask2::Vehicle
