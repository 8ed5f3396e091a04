#pragma once

#include <optional>
#include <string>

#include "rules/item_kinds.h"

namespace Online::Cloud {
class Snapshot;
}

namespace Kestrum::Morvask2 {

/// A player's service record, as the profile shows it. The ids are always the catalogue's.
struct PlayerProfileData {
    int TopVehicleId = 0;
    Item::VehicleType TopVehicleType = Item::VehicleType::Wheeled;  ///< `Wheeled` stands for any land vehicle.
    int TopVehicleValue = 0;
    int TopWeaponId = 0;
    int TopWeaponValue = 0;
    int TotalSandboxTaskCount = 0;
    std::int64_t TotalKill = 0;  ///< Headshots included.
    int TotalDeath = 0;

    /// From a user's statistics and owned weapons. Nothing if a key or a figure is not a whole number.
    static std::optional<PlayerProfileData> Read(const Online::Cloud::Snapshot& stats,
                                                 const Online::Cloud::Snapshot& weapons);

    /// With two decimals, or "0" for a player who has neither killed nor died. No death counts as one.
    std::string KillDeathRatio() const;
};

}  // namespace Kestrum::Morvask2
