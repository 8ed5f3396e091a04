#pragma once

#include "engine/core/ref.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Component;
class Entity;
}  // namespace Engine

namespace Kestrum::UI {

/// The second tap of a double tap works whatever the first has brought up beneath the finger. This lets a button that
/// would do harm answer only after a moment, in which `holder` must last.
void KeepFromDoubleTap(Component& holder, const Ref<Entity>& button);

}  // namespace Kestrum::UI
