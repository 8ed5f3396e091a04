#pragma once

#include <string>

namespace Kestrum::Morvask2::Item {

struct VehicleItem;

/// Returns the text key of the vehicle's class. The next function returns the text in the player's language.
const char* ClassKeyOf(const VehicleItem& vehicle);
std::string ClassTextOf(const VehicleItem& vehicle);

}  // namespace Kestrum::Morvask2::Item
