#pragma once

#include <string>

namespace Kestrum::Morvask2::Item {

struct VehicleItem;

/// What kind of vehicle it is: the text's key, and the text in the player's language.
const char* ClassKeyOf(const VehicleItem& vehicle);
std::string ClassTextOf(const VehicleItem& vehicle);

}  // namespace Kestrum::Morvask2::Item
