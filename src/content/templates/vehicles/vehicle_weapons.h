#pragma once

namespace Kestrum::Morvask2::Vehicle {
class VehicleBehaviour;
}

namespace Content {

struct VehicleModel;
struct VehiclePlaces;

/// Lets soldiers serve the weapons of a vehicle.
void AddWeapons(Kestrum::Morvask2::Vehicle::VehicleBehaviour& vehicle, const VehicleModel& model,
                const VehiclePlaces& places);

}  // namespace Content
