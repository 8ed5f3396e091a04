/*
 * Plays the same round of rides six times and checks that it leaves the player's game as it found
 * it. One round calls two land vehicles in turn, drives them and fires from them, then takes a
 * helicopter up and puts it back on its pad. A vehicle is sent back before the next is called, and
 * world, player and driver are shared by the rounds, so leftovers would add up in the census.
 */
#include "convoy.h"
#include "engine/physics/rigid_body.h"
#include "engine/scene/scene.h"
#include "support/playtest/census.h"

namespace Testing {
namespace {

using namespace Engine;

constexpr int ShieldedCar = 14;
constexpr int Tank = 35;
constexpr int Nightjar = 1;

TEST(VehicleJourney, RidesLeaveNothingBehind) {
    Playtest world;
    MatchRoom room(world);
    Player& wolf = room.Enter("wolf");
    Driver driver(world, wolf);

    const auto sendBack = [&](VehicleBehaviour& vehicle) {
        driver.GetOut();
        // The request is made inside the player's game and names the vehicle's owner. The wait
        // after it matters because the next call must start with no vehicle left in the scene.
        wolf.Inside([&] { vehicle.OnReturnVehicleRequest(vehicle.owner); });
        world.RunUntil([&] { return wolf.FindAll<VehicleBehaviour>().empty(); }, 3s);
    };
    const auto driveAndGun = [&](int vehicleId) {
        VehicleBehaviour& vehicle = driver.Call(vehicleId);
        driver.GetIn(vehicle, "Drive");
        driver.Press({.throttle = 1});
        world.RunFor(2s);
        driver.Press({.brake = 1});
        world.RunFor(1s);
        driver.Press({});
        wolf.Tap("Gunner seat");
        world.RunFor(2s);
        wolf.FingerDown(3, wolf.PointOf("Fire"));
        world.RunFor(1s);
        wolf.FingerUp(3);
        sendBack(vehicle);
    };
    const auto fly = [&] {
        VehicleBehaviour& craft = driver.CallHelicopter(Nightjar);
        // Taken before take-off, since the craft's own pose changes in flight. It is both the
        // height that the climb is measured from and the place to return to.
        const Pose pad{craft.GetEntity().Position(), craft.GetEntity().Rotation()};
        driver.GetIn(craft, "Fly");
        wolf.Tap("Engine");
        world.RunFor(6500ms);
        driver.Fly({.collective = 1});
        world.RunFor(4s);
        EXPECT_GT(craft.GetEntity().Position().y, pad.position.y + 2);
        driver.Fly({.collective = -1});
        wolf.Inside([&] {
            craft.GetEntity().SetPose(pad.position, pad.rotation);
            craft.compoments.body->SetVelocity({});
        });
        world.RunFor(1s);
        sendBack(craft);
    };

    constexpr int WarmUp = 3;  ///< rounds, after which every pooled effect has been shown once
    std::map<std::string, std::size_t> before;
    for (int round = 1; round <= WarmUp + 3; ++round) {
        driveAndGun(ShieldedCar);
        driveAndGun(Tank);
        fly();
        world.RunFor(15s);
        // Rounds 1 to 3 overwrite the reference, so their check compares two censuses taken back
        // to back. Rounds 4 to 6 are held against the census of round 3.
        if (round <= WarmUp) {
            before = Census(wolf);
        }
        EXPECT_EQ(Census(wolf), before) << "after round " << round;
    }
}

}  // namespace
}  // namespace Testing
