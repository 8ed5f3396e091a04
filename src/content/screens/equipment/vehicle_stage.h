#pragma once

#include "engine/scene/template.h"
#include "game/base/framework/engine.h"
#include "game/menu/equipment/vehicle_attachment_manager.h"

namespace Content {

/// A turntable (AllVehicleMenuManager) in front of the camp, with its own camera.
Template VehicleStage(Kestrum::Morvask2::Item::VehicleManagerType type);

}  // namespace Content
