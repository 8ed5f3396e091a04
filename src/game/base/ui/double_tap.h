#pragma once

#include "engine/core/ref.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Entity;
}

namespace Kestrum::UI {

/// The second tap of a double tap works whatever the first has brought up beneath the finger. This lets a button that
/// would do harm, or a list in which the next one has moved up, answer only after a moment.
void KeepFromDoubleTap(const Ref<Entity>& target);

}  // namespace Kestrum::UI
