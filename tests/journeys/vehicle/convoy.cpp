/*
 * Drives vehicles in a simulated match on a player's behalf. A Driver keeps the wanted control
 * positions and copies them into the player's input as the world steps, so callers set them once
 * and let time pass. Getting in or out waits for the seat to change, and Seaside combines these
 * steps into a player already aboard.
 */
#include "convoy.h"

#include "engine/scene/scene.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/vehicle_drive.h"
#include "game/services/input/input_controller.h"
#include "rules/catalogue.h"
#include "support/playtest/either_hand.h"
#include "support/playtest/vehicle_steps.h"

namespace Testing {

using namespace Engine;
using namespace Kestrum::Morvask2;
using Kestrum::InputSystem::InputController;

// The callback keeps this, so the driver must stay in place and alive while the world steps. The
// lambda writes this->player because the constructor's parameter hides the member.
Driver::Driver(Playtest& world, Player& player) : player(player), world(world) {
    world.stepping.Add(nullptr, [this] {
        if (!this->player.IsRunning()) {
            return;
        }
        this->player.Inside([this] {
            InputController& hub = InputController::Get();
            hub.SteerAxis = pedals.steer;
            hub.ThrottleAxis = pedals.throttle;
            hub.BrakeAxis = pedals.brake;
            // Until Fly is first called, the three flight axes are left untouched.
            if (sticks) {
                hub.Cylics = sticks->cyclic;
                hub.Pedals = sticks->pedal;
                hub.Collective = sticks->collective;
            }
        });
    });
}

void Driver::Order(int vehicleId) {
    OrderVehicle(player, Item::ItemManagement::Get().landVehicles.at(vehicleId));
}

VehicleBehaviour& Driver::Call(int vehicleId) {
    return CallVehicle(world, player, Item::ItemManagement::Get().landVehicles.at(vehicleId));
}

VehicleBehaviour& Driver::CallHelicopter(int helicopterId) {
    return CallVehicle(world, player, Item::ItemManagement::Get().helicopters.at(helicopterId));
}

void Driver::GetIn(VehicleBehaviour& vehicle, std::string_view prompt) {
    SoldierControls(world, player).PlaceAt(vehicle.seats.exitPosition[0]->Position());
    PointAt(player, prompt);
    world.RunUntil([&] { return bool(Seat().CurrentVehicleBehaviour()); }, 3s);
    world.RunFor(1s);
}

void Driver::GetOut() {
    // Releases the pedals first, or the last values would go on being written while the player
    // leaves.
    Press({});
    player.Inside([&] { Seat().OnVehicleExitRequest(); });
    world.RunUntil([&] { return !Seat().CurrentVehicleBehaviour(); }, 3s);
    world.RunFor(1s);
}

void Driver::ChangeView() {
    player.Inside([&] { Seat().ChangeVehicleCameraRequested(); });
    world.RunFor(1s);
}

SoldierSeat& Driver::Seat() const {
    return SoldierSeat::Of(*SoldierOf(player));
}

float Driver::Speed() const {
    return player.Inside([&] { return Vehicle().compoments.drive->Speed() * 3.6f; });
}

// Members are built in the order of their declaration, world, wolf, driver, vehicle, and each
// initializer relies on the ones before it.
Seaside::Seaside(VehicleBehaviour& (Driver::*call)(int id), int id)
    : wolf(MatchRoom(world, {.map = 2}).Enter("wolf")), driver(world, wolf), vehicle((driver.*call)(id)) {
    driver.GetIn(vehicle, vehicle.vehicleAbilities->IsHelicopter() ? "Fly" : "Drive");
}

void Seaside::MoveTo(Vec3 place, float yaw) {
    wolf.Inside([&] { vehicle.GetEntity().SetPose(place, Euler(0, yaw, 0)); });
    world.RunFor(100ms);
}

void Watch(Playtest& world, Player& player, double seconds, const std::function<void(float passed)>& look) {
    const Duration start = world.clock.Now();
    double passed = 0;
    // Steps before it looks, so the last call comes at or just past the end: with frames of 1/30 s
    // and 0.05 s wanted, look gets about 0.033 and then 0.067.
    while (passed < seconds) {
        world.Step();
        passed = ToSeconds(world.clock.Now() - start);
        player.Inside([&] { look(static_cast<float>(passed)); });
    }
}

VehicleRef CopyOf(const VehicleBehaviour& vehicle, Player& viewer) {
    return viewer.Inside([&] { return VehicleBehaviour::Find(vehicle.Id()); });
}

}  // namespace Testing
