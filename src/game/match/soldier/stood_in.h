#pragma once

#include "game/base/framework/engine.h"

namespace Engine {
class Entity;
}

namespace Kestrum::Morvask2::Player {

/// Moves the local soldier away if he stands inside or under scenery that has just appeared. Otherwise he could be
/// trapped there.
void FreeSoldierFrom(const Entity& scenery);

}  // namespace Kestrum::Morvask2::Player
