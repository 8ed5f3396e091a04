#pragma once

namespace Kestrum::Morvask2::Vehicle {
class VehicleBehaviour;
}

namespace Content {

struct VehicleModel;
struct VehiclePlaces;

/// Lets a helicopter fly. Adds its controls and rotors, the parts that can break off, and its lamps, dust and sounds.
void AddFlight(Kestrum::Morvask2::Vehicle::VehicleBehaviour& vehicle, const VehicleModel& model,
               const VehiclePlaces& places);

}  // namespace Content
