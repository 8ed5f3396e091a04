/// What the journeys with vehicles have in common.
#pragma once

#include <functional>
#include <optional>

#include <gtest/gtest.h>

#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "support/playtest/match_room.h"
#include "support/playtest/soldier_controls.h"

namespace Testing {

using Kestrum::Morvask2::Vehicle::SoldierSeat;
using Kestrum::Morvask2::Vehicle::VehicleBehaviour;
using VehicleRef = Engine::Ref<VehicleBehaviour>;

/// What a driver does with hands and feet. It holds until the next change.
struct Pedals {
    float steer = 0;  ///< -1..1, to the right
    float throttle = 0;
    float brake = 0;
};

/// What a pilot does with both hands. It holds until the next change.
struct Sticks {
    Engine::Vec2 cyclic;  ///< to the right and forward
    float pedal = 0;      ///< -1..1, to the right
    float collective = 0;
};

/// A player with a vehicle.
class Driver {
public:
    Driver(Playtest& world, Player& player);
    Driver(const Driver&) = delete;

    /// Calls a vehicle, and does not wait.
    void Order(int vehicleId);
    /// Calls a vehicle to the first park, and returns it once it stands there.
    VehicleBehaviour& Call(int vehicleId);
    /// Calls a helicopter to the first pad, and returns it once it stands there.
    VehicleBehaviour& CallHelicopter(int helicopterId);
    /// Goes to the vehicle's first door, takes the prompt, and waits for the view from the vehicle.
    void GetIn(VehicleBehaviour& vehicle, std::string_view prompt);
    void GetOut();
    void Press(Pedals wanted) { pedals = wanted; }
    /// Takes the controls over from the player's thumbs and keys.
    void Fly(Sticks wanted) { sticks = wanted; }
    void ChangeView();

    SoldierSeat& Seat() const;
    /// The player's own copy.
    VehicleBehaviour& Vehicle() const { return *Seat().CurrentVehicleBehaviour(); }
    /// km/h
    float Speed() const;

    Player& player;

private:
    Playtest& world;
    Pedals pedals;
    std::optional<Sticks> sticks;
};

/// A player at the controls of his vehicle on Port Selmin, to test what happens at sea.
struct Seaside {
    /// `call` is how the driver gets the vehicle: `Seaside sea(&Driver::CallHelicopter, Wren)`.
    Seaside(VehicleBehaviour& (Driver::*call)(int id), int id);

    void MoveTo(Engine::Vec3 place, float yaw = 0);

    Playtest world;
    Player& wolf;
    Driver driver;
    VehicleBehaviour& vehicle;
};

/// Lets that time pass, and calls `look` in the player's game after each frame, with the seconds since the start.
void Watch(Playtest& world, Player& player, double seconds, const std::function<void(float passed)>& look);

/// The same vehicle in another player's game; empty while it has not come there.
VehicleRef CopyOf(const VehicleBehaviour& vehicle, Player& viewer);

}  // namespace Testing
