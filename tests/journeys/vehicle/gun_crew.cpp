/*
 * Seats two players of two joined games in one vehicle, then moves it in the driver's game and
 * aims and fires its gun in the gunner's.
 */
#include "gun_crew.h"

#include <cmath>

#include "engine/scene/scene.h"

namespace Testing {

using namespace Engine;

GunCrew::GunCrew(Playtest& world, Player& wheel, Player& trigger, int vehicleId)
    : driver(world, wheel), gunner(world, trigger), vehicle(driver.Call(vehicleId)), world(world) {
    world.RunUntil([&] { return bool(CopyOf(vehicle, trigger)); }, 3s);
    driver.GetIn(vehicle, "Drive");
    gunner.GetIn(*CopyOf(vehicle, trigger), "Get in");
    trigger.Tap("Gunner seat");
    // `gun` is read right after this wait, so both the weapon and the control of it must have
    // arrived.
    world.RunUntil([&] { return gunner.Seat().CurrentVehicleWeapon() && gunner.Seat().ViewedWeapon()->controlOn; }, 3s);
    gun = gunner.Seat().CurrentVehicleWeapon();
}

void GunCrew::PutAt(Vec3 point, float yaw) {
    driver.player.Inside([&] { vehicle.GetEntity().SetPose(point, Euler(0, yaw, 0)); });
    world.RunFor(2s);
}

void LayOn(Playtest& world, Player& gunner, Kestrum::Morvask2::Vehicle::GunMount& mount, const Camera& sight,
           Vec3 point) {
    // The sight moves as the turret turns, so one correction is not enough.
    for (int correction = 0; correction < 3; ++correction) {
        gunner.Inside([&] {
            // In the mount's own frame, a point 10 m ahead and 10 m to the right gives a _newX of
            // 45 degrees, and a point above gives a negative _newY.
            const Vec3 way = mount.GetEntity().Root().InverseTransformDirection(point - sight.GetEntity().Position());
            mount._newX = glm::degrees(std::atan2(way.x, way.z));
            mount._newY = -glm::degrees(std::atan2(way.y, glm::length(Vec2(way.x, way.z))));
        });
        world.RunFor(700ms);
    }
}

void GunCrew::HoldFire(Duration duration) {
    gunner.player.FingerDown(3, gunner.player.PointOf("Fire"));
    world.RunFor(duration);
    gunner.player.FingerUp(3);
}

}  // namespace Testing
