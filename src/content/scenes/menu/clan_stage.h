#pragma once

#include "game/base/framework/engine.h"

namespace Engine {
class Entity;
}

namespace Content {

/// A place in the camp for the flag of the player's clan: ClanFlag3D. It is switched off, with a camera of its own that
/// has the flag in the left third of its view.
Entity& BuildClanStage();

}  // namespace Content
