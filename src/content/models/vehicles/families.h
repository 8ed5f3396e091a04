#pragma once

#include "content/models/vehicles/blueprint.h"

namespace Kestrum::Morvask2::Item {
struct VehicleItem;
}

namespace Content::Vehicles {

using Kestrum::Morvask2::Item::VehicleItem;

/// Draws a vehicle of the catalogue with the function for its family.
Blueprint Draw(const VehicleItem& vehicle);

// One function for each family. It distinguishes the family's members by their ids.
Blueprint FieldCar(const VehicleItem& vehicle);
Blueprint WideUtility(const VehicleItem& vehicle);
Blueprint OpenFrame(const VehicleItem& vehicle);
Blueprint WedgeHull(const VehicleItem& vehicle);
Blueprint TallHull(const VehicleItem& vehicle);
Blueprint ArmouredCar(const VehicleItem& vehicle);
Blueprint Truck(const VehicleItem& vehicle);
/// An armoured carrier, on wheels or on tracks.
Blueprint Carrier(const VehicleItem& vehicle);
Blueprint Tank(const VehicleItem& vehicle);
Blueprint Helicopter(const VehicleItem& vehicle);
Blueprint Gunship(const VehicleItem& vehicle);

}  // namespace Content::Vehicles
