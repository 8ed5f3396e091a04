#pragma once

#include "engine/core/ref.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Entity;
}

namespace Kestrum::UI {

/// For a button or a list that comes up or moves by itself, when a server answers or another player acts: a finger may
/// be on its way to what stood there. This lets it answer only after a moment. What a player's own tap brings up needs
/// none, as the second tap of a double tap clicks nothing there.
void KeepFromStrayTaps(const Ref<Entity>& target);

}  // namespace Kestrum::UI
