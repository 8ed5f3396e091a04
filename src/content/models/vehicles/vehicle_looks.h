#pragma once

#include "content/models/vehicles/vehicle_model.h"

namespace Kestrum::Morvask2 {
class VehicleVisualManager;
}

namespace Content {

/// Gives a built vehicle what dresses it.
Kestrum::Morvask2::VehicleVisualManager& AddVehicleLooks(const VehicleModel& model,
                                                         const Kestrum::Morvask2::Item::VehicleItem& vehicle);

}  // namespace Content
