/// Gives players vehicles without the walk to the park.
#pragma once

#include "game/match/vehicles/vehicle_behaviour.h"
#include "support/playtest/playtest.h"

namespace Kestrum::Morvask2::Item {
struct VehicleItem;
}

namespace Testing {

/// Calls a vehicle to the map's park or pads, and does not wait.
void OrderVehicle(Player& player, const Kestrum::Morvask2::Item::VehicleItem& item);
/// The player's own copy of the vehicle that they have called; empty if there is none.
Engine::Ref<Kestrum::Morvask2::Vehicle::VehicleBehaviour> OwnVehicleOf(Player& player);
/// Calls a vehicle, and returns it once it stands there.
Kestrum::Morvask2::Vehicle::VehicleBehaviour& CallVehicle(Playtest& world, Player& player,
                                                          const Kestrum::Morvask2::Item::VehicleItem& item);

}  // namespace Testing
