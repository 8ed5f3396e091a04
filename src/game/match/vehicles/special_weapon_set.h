#pragma once

#include <string>

#include "engine/scene/template.h"
#include "engine/ui/picture.h"
#include "game/match/ordnance/shell_flight.h"

namespace Kestrum::Morvask2::Vehicle {

/// The first two are a turret's, the others a helicopter's.
enum class TankWeaponClass { Cannon, Coaxiel, Gatling, TV_GuidedMissle, AutoCannon_30mm };

/// One of several weapons that are served from the same seat, from data/vehicle_weapons.json.
struct VehicleSubWeaponAbilities {
    std::string nameRef;
    TankWeaponClass WepClass = TankWeaponClass::Cannon;
    bool singleMagazine = false;  ///< Everything is in the magazine, and nothing in reserve.
    int maxAmmo = 15;
    float reloadTime = 2.5f;          ///< s
    float rackRecoilForce = 100'000;  ///< N s on the hull
    // A helicopter's.
    float fireRate = 2.5f;   ///< shots in a second
    float spreadAmount = 0;  ///< degrees to any side
    Ballistic::ShellFlight shell;
};

/// Such a weapon on a vehicle, with the ammunition that is left.
struct SpecialWeaponSet {
    VehicleSubWeaponAbilities abilities;
    Ui::Picture icon;
    // Of a cannon.
    Template ProjectilePrefab;
    Template MinimapMarker;  ///< Where a howitzer's shell will land.
    Template muzzleEffect;
    Template groundEffect;  ///< Under the vehicle; its +z is up.

    int currentAmmoInMag = 0;
    int totalAmmo = 0;  ///< in reserve

    bool IsCannon() const { return abilities.WepClass == TankWeaponClass::Cannon; }
    bool NeedsReload() const { return currentAmmoInMag <= 0 && totalAmmo > 0; }
    bool IsEmpty() const { return currentAmmoInMag <= 0 && totalAmmo <= 0; }

    /// Fills it for the vehicle's life: there is no more to be had.
    void Issue() {
        currentAmmoInMag = abilities.singleMagazine ? abilities.maxAmmo : 1;
        totalAmmo = abilities.singleMagazine ? 0 : abilities.maxAmmo;
    }
    void LoadNext() {
        currentAmmoInMag = 1;
        --totalAmmo;
    }
};

}  // namespace Kestrum::Morvask2::Vehicle
