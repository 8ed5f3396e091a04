#pragma once

#include <optional>
#include <string>

#include "rules/item_kinds.h"

namespace Online::Cloud {
class Snapshot;
}

namespace Kestrum::Morvask2 {

/// A player's statistics, as his profile shows them. All ids exist in the catalogue.
struct PlayerProfileData {
    int TopVehicleId = 0;
    Item::VehicleType TopVehicleType = Item::VehicleType::Wheeled;  ///< `Wheeled` stands for any land vehicle.
    int TopVehicleValue = 0;
    int TopWeaponId = 0;
    int TopWeaponValue = 0;
    int TotalSandboxTaskCount = 0;
    std::int64_t TotalKill = 0;  ///< Headshots included.
    int TotalDeath = 0;

    /// Reads a player's statistics and owned weapons. Returns nothing if a key or a value is not a whole number.
    static std::optional<PlayerProfileData> Read(const Online::Cloud::Snapshot& stats,
                                                 const Online::Cloud::Snapshot& weapons);

    /// Returns the ratio with two decimals, or "0" for a player without kills and deaths. Zero deaths count as one.
    std::string KillDeathRatio() const;
};

}  // namespace Kestrum::Morvask2
