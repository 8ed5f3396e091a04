#include <gtest/gtest.h>

#include "convoy.h"
#include "engine/scene/scene.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/vehicle_drive.h"

namespace Testing {
namespace {

using namespace Engine;

constexpr int FieldCar = 0;

TEST(VehicleJourney, ADriveOutOfTheBaseAndBackOnFoot) {
    Playtest world;
    MatchRoom room(world);
    Player& wolf = room.Enter("wolf");
    Player& hawk = room.Enter("hawk");
    Driver driver(world, wolf);

    VehicleBehaviour& car = driver.Call(FieldCar);
    world.RunUntil([&] { return bool(CopyOf(car, hawk)); }, 3s);
    const VehicleRef seen = CopyOf(car, hawk);
    driver.GetIn(car, "Drive");
    EXPECT_TRUE(driver.Seat().IsDriver());
    wolf.Screenshot("vehicles/start");
    SoldierControls watcher(world, hawk);
    watcher.PlaceAt(car.GetEntity().TransformPoint({5, 0.5f, 7}));
    watcher.AimAt(car.GetEntity().TransformPoint({0, 1.2f, 0}));
    hawk.Screenshot("vehicles/seen_at_rest");
    watcher.PlaceAt(car.GetEntity().TransformPoint({-1.7f, 0.3f, 1.5f}));
    watcher.AimAt(car.GetEntity().TransformPoint({-0.4f, 1.3f, 0.3f}));
    hawk.Screenshot("vehicles/hands");
    watcher.PlaceAt(car.GetEntity().TransformPoint({5, 0.5f, 7}));
    watcher.AimAt(car.GetEntity().TransformPoint({0, 1.2f, 0}));

    const Vec3 start = car.GetEntity().Position();
    driver.Press({.throttle = 1});
    world.RunUntil([&] { return glm::distance(car.GetEntity().Position(), start) > 12; }, 6s);
    wolf.Screenshot("vehicles/behind");
    EXPECT_GT(driver.Speed(), 15);
    hawk.Screenshot("vehicles/seen");
    EXPECT_LT(glm::distance(seen->GetEntity().Position(), car.GetEntity().Position()), 2);
    EXPECT_TRUE(SoldierOf(wolf, hawk)->InVehicle());

    driver.Press({.brake = 1});
    world.RunUntil([&] { return driver.Speed() < 1; }, 4s);
    driver.Press({.steer = 1, .brake = 1});
    world.RunFor(2s);
    EXPECT_LT(driver.Speed(), -5) << "the same pedal reverses";
    driver.Press({});

    driver.ChangeView();
    wolf.Screenshot("vehicles/round");
    driver.ChangeView();
    wolf.Screenshot("vehicles/inside");
    driver.ChangeView();

    driver.GetOut();
    EXPECT_FALSE(SoldierOf(wolf)->InVehicle());
    const Vec3 stopped = car.GetEntity().Position();
    world.RunFor(2s);
    wolf.Screenshot("vehicles/out");
    EXPECT_LT(glm::distance(car.GetEntity().Position(), stopped), 0.05f);
    EXPECT_FALSE(SoldierOf(wolf, hawk)->InVehicle());
    EXPECT_LT(glm::distance(seen->GetEntity().Position(), car.GetEntity().Position()), 0.05f);
}

}  // namespace
}  // namespace Testing
