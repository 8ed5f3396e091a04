/*
 * Maps a vehicle's class to a text key through one table for helicopters and one for land
 * vehicles, and localises that key.
 */
#include "game/services/items/vehicle_classes.h"

#include <array>

#include "game/base/localization/localization_system.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Item {

const char* ClassKeyOf(const VehicleItem& vehicle) {
    constexpr std::array HelicopterKeys{"", "utilityHeli", "attackHeli"};
    constexpr std::array LandKeys{"", "lightVehicle", "mrap", "apc", "medic", "truck", "utv", "ifv", "mbt", "sph"};
    // The enum's value is the index, so the tables must keep the enum's order. A value past the
    // end makes at() throw.
    return vehicle.IsHelicopter() ? HelicopterKeys.at(static_cast<std::size_t>(vehicle.helicopterClass))
                                  : LandKeys.at(static_cast<std::size_t>(vehicle.vehicleClass));
}

std::string ClassTextOf(const VehicleItem& vehicle) {
    const std::string_view key = ClassKeyOf(vehicle);
    return key.empty() ? std::string() : LocalizationSystem::GetLocalisedValue(key);
}

}  // namespace Kestrum::Morvask2::Item
