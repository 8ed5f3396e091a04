#pragma once

#include <vector>

#include "engine/core/math.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Entity;
}

namespace Kestrum::Morvask2::Vehicle {

/// For scenery that has just appeared, and for the places where figures are about to: puts each vehicle of this game's
/// that stands there beside them.
void FreeVehiclesFrom(const Entity& scenery, const std::vector<Vec3>& figures);

}  // namespace Kestrum::Morvask2::Vehicle
