#pragma once

#include "content/models/vehicles/vehicle_model.h"

namespace Kestrum::Morvask2 {
class VehicleVisualManager;
}

namespace Content {

/// Gives a built vehicle what dresses it.
Kestrum::Morvask2::VehicleVisualManager& AddVehicleLooks(const VehicleModel& model,
                                                         const Kestrum::Morvask2::Item::VehicleItem& vehicle);

/// Shows every part of it in full from any distance and at any quality, for a stage that shows nothing else.
void KeepDetail(const VehicleModel& model);

/// Darkens the ground between the wheels of a vehicle that drives, without which it seems to hover.
void AddContactShade(const VehicleModel& model, const Kestrum::Morvask2::Item::VehicleItem& vehicle);

/// Turns the rotors so that no blade lies across a view from that bearing, where it would make the helicopter small,
/// nor hides the cabin.
void FoldBlades(const VehicleModel& vehicle, float cameraYaw);

}  // namespace Content
