#pragma once

namespace Kestrum::Morvask2::Vehicle {
class VehicleBehaviour;
}

namespace Content {

struct VehicleModel;
struct VehiclePlaces;

/// Adds the weapons of a vehicle, and the places from which soldiers use them.
void AddWeapons(Kestrum::Morvask2::Vehicle::VehicleBehaviour& vehicle, const VehicleModel& model,
                const VehiclePlaces& places);

}  // namespace Content
