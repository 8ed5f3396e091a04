#pragma once

#include "game/base/framework/engine.h"

namespace Engine {
class Entity;
}

namespace Kestrum::Morvask2::Vehicle {

/// For scenery that has just appeared: puts each vehicle of this game's that it would hold fast beside it.
void FreeVehiclesFrom(const Entity& scenery);

}  // namespace Kestrum::Morvask2::Vehicle
