#pragma once

#include <string>

#include "engine/scene/template.h"
#include "engine/ui/picture.h"
#include "game/match/ordnance/shell_flight.h"

namespace Kestrum::Morvask2::Vehicle {

/// The first two are for turrets, the others for helicopters.
enum class TankWeaponClass { Cannon, Coaxiel, Gatling, TV_GuidedMissle, AutoCannon_30mm };

/// One of several weapons that are operated from the same seat, from data/vehicle_weapons.json.
struct VehicleSubWeaponAbilities {
    std::string nameRef;
    TankWeaponClass WepClass = TankWeaponClass::Cannon;
    bool singleMagazine = false;  ///< Everything is in the magazine, and nothing in reserve.
    int maxAmmo = 15;
    float reloadTime = 2.5f;          ///< s
    float rackRecoilForce = 100'000;  ///< N s on the hull
    // The next two are for helicopters.
    float fireRate = 2.5f;   ///< shots in a second
    float spreadAmount = 0;  ///< degrees to any side
    Ballistic::ShellFlight shell;
};

/// One of the weapons that are operated from a seat, with the ammunition that is left.
struct SpecialWeaponSet {
    VehicleSubWeaponAbilities abilities;
    Ui::Picture icon;
    // For cannons:
    Template ProjectilePrefab;
    Template MinimapMarker;  ///< Shows where a howitzer's shell will land.
    Template muzzleEffect;
    Template groundEffect;  ///< The dust that a shot raises below the vehicle. Its +z is up.

    int currentAmmoInMag = 0;
    int totalAmmo = 0;  ///< in reserve

    bool IsCannon() const { return abilities.WepClass == TankWeaponClass::Cannon; }
    bool NeedsReload() const { return currentAmmoInMag <= 0 && totalAmmo > 0; }
    bool IsEmpty() const { return currentAmmoInMag <= 0 && totalAmmo <= 0; }

    /// Gives the weapon all its ammunition. Only helicopters get more later, at their base.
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
