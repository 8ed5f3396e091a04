#pragma once

#include "content/screens/kit/node.h"

namespace Kestrum::Morvask2::UI {
class VehicleWeaponHud;
}

namespace Content {

/// A sight for each kind of mounted gun, which it tells the HUD of.
Ui::Node GunSights(Kestrum::Morvask2::UI::VehicleWeaponHud& readings);

}  // namespace Content
