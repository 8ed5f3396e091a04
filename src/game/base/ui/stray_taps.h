#pragma once

#include "engine/core/ref.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Entity;
}

namespace Kestrum::UI {

enum class MovedBy { Player, Others };

/// Makes `target` ignore taps for half a second. Call this when a button or a list appears or moves without a tap by
/// the player, because he may be about to tap what was there before. What his own tap brings up does not need it:
/// there, the second tap of a double tap clicks nothing. With `MovedBy::Others`, it works only a few times in a row, so
/// that other players cannot block him.
void KeepFromStrayTaps(const Ref<Entity>& target, MovedBy by = MovedBy::Player);

}  // namespace Kestrum::UI
