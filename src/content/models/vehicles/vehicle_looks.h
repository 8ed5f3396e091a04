#pragma once

#include "content/models/vehicles/vehicle_model.h"

namespace Kestrum::Morvask2 {
class VehicleVisualManager;
}

namespace Content {

/// Adds the manager that dresses a vehicle in its skin, flags and badge.
Kestrum::Morvask2::VehicleVisualManager& AddVehicleLooks(const VehicleModel& model,
                                                         const Kestrum::Morvask2::Item::VehicleItem& vehicle);

/// Shows every part of a vehicle in full from any distance and at any quality, for a stage that shows nothing else.
void KeepDetail(const VehicleModel& model);

/// Darkens the ground between the wheels of a vehicle that drives, which would otherwise seem to hover.
void AddContactShade(const VehicleModel& model, const Kestrum::Morvask2::Item::VehicleItem& vehicle);

/// Turns the rotors for a picture taken from the direction `cameraYaw`. No blade then hides the cabin, and the
/// helicopter fills the picture.
void FoldBlades(const VehicleModel& vehicle, float cameraYaw);

}  // namespace Content
