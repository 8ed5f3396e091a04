#pragma once

#include "engine/scene/template.h"
#include "game/base/framework/engine.h"

namespace Content {

/// An enemy soldier, which tasks create as an object of the room.
Template EnemyTemplate();

/// The health bar over an entity that has an `EnemyHealth`.
Template HealthBarTemplate();

}  // namespace Content
