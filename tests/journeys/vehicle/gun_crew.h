#pragma once

#include "convoy.h"
#include "engine/render/camera.h"
#include "game/match/vehicles/vehicle_weapon_behaviour.h"
#include "game/match/vehicles/vehicle_weapon_rotar.h"

namespace Testing {

/// Turns a gun until the middle of its sight lies on the point.
void LayOn(Playtest& world, Player& gunner, Kestrum::Morvask2::Vehicle::GunMount& mount, const Engine::Camera& sight,
           Engine::Vec3 point);
inline void LayOn(Playtest& world, Player& gunner, Kestrum::Morvask2::Vehicle::VehicleWeaponBehaviour& gun,
                  Engine::Vec3 point) {
    LayOn(world, gunner, *gun.weaponRotar, *gun.weaponSettings.weaponCamera, point);
}

/// One player drives an armed vehicle, and another serves its gun.
class GunCrew {
public:
    GunCrew(Playtest& world, Player& driver, Player& gunner, int vehicleId);

    void PutAt(Engine::Vec3 point, float yaw = 0);
    void LayOn(Engine::Vec3 point) { Testing::LayOn(world, gunner.player, *gun, point); }
    void HoldFire(Engine::Duration duration);
    void FireOnce() { HoldFire(66ms); }
    /// The shells in the main gun's magazine.
    int Shells() const { return gun->TankWeapons.front().currentAmmoInMag; }

    Driver driver;
    Driver gunner;
    VehicleBehaviour& vehicle;                                            ///< The driver's copy.
    Engine::Ref<Kestrum::Morvask2::Vehicle::VehicleWeaponBehaviour> gun;  ///< The gunner's.

private:
    Playtest& world;
};

}  // namespace Testing
