#pragma once

#include "engine/scene/template.h"
#include "game/base/framework/engine.h"
#include "game/menu/equipment/vehicle_attachment_manager.h"

namespace Content {

/// A turntable in front of the camp with a camera of its own: AllVehicleMenuManager.
Template VehicleStage(Kestrum::Morvask2::Item::VehicleManagerType type);

}  // namespace Content
