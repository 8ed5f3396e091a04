#pragma once

#include "game/base/framework/engine.h"

namespace Engine {
class Entity;
}

namespace Kestrum::Morvask2::Player {

/// For scenery that has just appeared: puts this game's soldier beside it if he stands in it or under it, where he
/// could be shut in.
void FreeSoldierFrom(const Entity& scenery);

}  // namespace Kestrum::Morvask2::Player
