#pragma once

#include <string>

namespace Kestrum::Morvask2::Item {

/// The weapon's name in the player's language; empty for an id that the catalogue lacks.
std::string GetWeaponNameToID(int id);

}  // namespace Kestrum::Morvask2::Item
