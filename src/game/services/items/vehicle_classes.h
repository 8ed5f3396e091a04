#pragma once

#include <string>

namespace Kestrum::Morvask2::Item {

struct VehicleItem;

/// What kind of vehicle it is, in the player's language.
std::string ClassTextOf(const VehicleItem& vehicle);

}  // namespace Kestrum::Morvask2::Item
