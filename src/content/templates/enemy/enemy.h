#pragma once

#include "engine/scene/template.h"
#include "game/base/framework/engine.h"

namespace Content {

/// The enemy soldier that a task creates as a room object.
Template EnemyTemplate();

/// The bar over a figure that has an `EnemyHealth`.
Template HealthBarTemplate();

}  // namespace Content
