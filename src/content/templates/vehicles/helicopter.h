#pragma once

namespace Kestrum::Morvask2::Vehicle {
class VehicleBehaviour;
}

namespace Content {

struct VehicleModel;

/// Lets a helicopter fly: its controls and rotors, what it can lose, and its dust and sounds.
void AddFlight(Kestrum::Morvask2::Vehicle::VehicleBehaviour& vehicle, const VehicleModel& model);

}  // namespace Content
