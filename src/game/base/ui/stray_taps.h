#pragma once

#include "engine/core/ref.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Entity;
}

namespace Kestrum::UI {

enum class MovedBy { Player, Others };

/// For a button or a list that comes up or moves by itself, when a server answers or another player acts: a finger may
/// be on its way to what stood there. This lets it answer only after a moment. What a player's own tap brings up needs
/// none, as the second tap of a double tap clicks nothing there. What others bring about as often as they like counts
/// only now and then, or they could keep him out for good.
void KeepFromStrayTaps(const Ref<Entity>& target, MovedBy by = MovedBy::Player);

}  // namespace Kestrum::UI
