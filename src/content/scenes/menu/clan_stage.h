#pragma once

#include "game/base/framework/engine.h"

namespace Engine {
class Entity;
}

namespace Content {

/// Adds a stage in the camp with the flag of the player's clan (ClanFlag3D). It is inactive, and has a camera with the
/// flag in the left third of its view.
Entity& BuildClanStage();

}  // namespace Content
