#pragma once

#include "engine/scene/template.h"
#include "game/base/framework/engine.h"

namespace Content {

/// A turntable in front of the camp with a camera of its own: AllVehicleMenuManager.
Template VehicleStage();

}  // namespace Content
