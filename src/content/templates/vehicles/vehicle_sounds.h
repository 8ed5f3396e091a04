#pragma once

namespace Kestrum::Morvask2::Vehicle {
class VehicleBehaviour;
}

namespace Content {

/// Gives a land vehicle its engine's voice and all that can be heard of the rest.
void AddSounds(Kestrum::Morvask2::Vehicle::VehicleBehaviour& vehicle);

}  // namespace Content
