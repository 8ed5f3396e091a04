#pragma once

#include <array>

#include "game/services/items/owned_items.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Item {

/// Damage, accuracy, range and rate of fire.
using WeaponStats = std::array<float, 4>;

/// With the grip and the muzzle device that it has in `owned`, or bare for a weapon that the player does not own.
WeaponStats StatsOf(const WeaponItem& weapon, const WeaponItemVariables* owned);

}  // namespace Kestrum::Morvask2::Item
