#pragma once

#include <string>

namespace Kestrum::Morvask2::Item {

/// Returns the weapon's name in the player's language, or an empty one for an unknown id.
std::string GetWeaponNameToID(int id);

}  // namespace Kestrum::Morvask2::Item
