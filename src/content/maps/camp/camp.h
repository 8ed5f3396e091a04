#pragma once

#include "game/base/framework/engine.h"

namespace Engine {
class Entity;
}

namespace Content {

/// The place of the main menu: a mountain outpost at sundown, with its sky and lights. It is made to be seen along +z
/// from a few metres before the origin, which is left free for a soldier. Nothing in it is solid.
void BuildCamp(Entity& parent);

}  // namespace Content
