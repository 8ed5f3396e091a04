#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/result.h"
#include "game/match/vehicles/special_weapon_set.h"

namespace Kestrum::Morvask2::Vehicle {

/// A remote gun is operated from under armour, and the commander can hold its fire. The last two kinds fire shells.
enum class WeaponSystem { Remote, OpenTower, TankMainGun, Artillery };

/// How the barrel moves when it fires.
enum class WeaponRecoilType { LessVibration, _25mmRecoil, _50calRecoil };

/// What a vehicle's gun can do, from data/vehicle_weapons.json.
struct VehicleWeaponAbilities {
    std::string nameRef;  ///< The gun's key in data/vehicle_weapons.json.
    int id = 0;           ///< Selects its sight.
    WeaponSystem weaponSystem = WeaponSystem::Remote;
    WeaponRecoilType recoilType = WeaponRecoilType::LessVibration;
    float damage = 5;
    float fireRate = 0.5f;       ///< shots in a second
    float HeatMultiplier = 1;    ///< The heat that a shot adds; at 50 the gun locks.
    std::vector<float> zoomFOV;  ///< degrees for each step of the sight, the widest first
    // Degrees by which a shot throws the aim off: up, and to the left or right.
    float recoilMinY = 0.1f;
    float recoilMaxY = 0.1f;
    float recoilMinX = 0.1f;
    float recoilMaxX = 0.3f;
    std::vector<VehicleSubWeaponAbilities> sets;

    static Result<VehicleWeaponAbilities> Load(std::string_view name);
};

}  // namespace Kestrum::Morvask2::Vehicle
