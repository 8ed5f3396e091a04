#pragma once

#include <string_view>
#include <vector>

#include "engine/core/result.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Vehicle {

/// A remote gun is served from under armour, and the commander can hold its fire.
enum class WeaponSystem { Remote, OpenTower };

/// What a vehicle's gun can do, from data/vehicle_weapons.json.
struct VehicleWeaponAbilities {
    WeaponSystem weaponSystem = WeaponSystem::Remote;
    float damage = 5;
    float fireRate = 0.5f;       ///< shots in a second
    float HeatMultiplier = 1;    ///< What a shot adds; at 50 the gun locks.
    std::vector<float> zoomFOV;  ///< degrees for each step of the sight, the widest first
    // Degrees by which a shot throws the aim off: up, and to the left or right.
    float recoilMinY = 0.1f;
    float recoilMaxY = 0.1f;
    float recoilMinX = 0.1f;
    float recoilMaxX = 0.3f;

    static Result<VehicleWeaponAbilities> Load(std::string_view name);
};

}  // namespace Kestrum::Morvask2::Vehicle
