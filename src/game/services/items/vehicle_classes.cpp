#include "game/services/items/vehicle_classes.h"

#include <array>

#include "game/base/localization/localization_system.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Item {

std::string ClassTextOf(const VehicleItem& vehicle) {
    constexpr std::array HelicopterKeys{"", "utilityHeli", "attackHeli"};
    constexpr std::array LandKeys{"", "lightVehicle", "mrap", "apc", "medic", "truck", "utv", "ifv", "mbt", "sph"};
    const std::string_view key = vehicle.IsHelicopter()
                                     ? HelicopterKeys.at(static_cast<std::size_t>(vehicle.helicopterClass))
                                     : LandKeys.at(static_cast<std::size_t>(vehicle.vehicleClass));
    return key.empty() ? std::string() : LocalizationSystem::GetLocalisedValue(key);
}

}  // namespace Kestrum::Morvask2::Item
