#pragma once

namespace Kestrum::Morvask2::Vehicle {
class VehicleBehaviour;
}

namespace Content {

struct VehicleModel;
struct VehiclePlaces;

/// Lets a helicopter fly: its controls and rotors, what it can lose, and its lamps, dust and sounds.
void AddFlight(Kestrum::Morvask2::Vehicle::VehicleBehaviour& vehicle, const VehicleModel& model,
               const VehiclePlaces& places);

}  // namespace Content
