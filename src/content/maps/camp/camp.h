#pragma once

#include "game/base/framework/engine.h"

namespace Engine {
class Entity;
}

namespace Content {

/// Builds the scene behind the main menu: a mountain outpost at sundown, with its sky and lights. The camera should
/// look along +z from a few metres before the origin, where a soldier can stand. Nothing in it is solid.
void BuildCamp(Entity& parent);

}  // namespace Content
