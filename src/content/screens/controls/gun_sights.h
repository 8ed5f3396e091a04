#pragma once

#include "content/screens/kit/node.h"

namespace Kestrum::Morvask2::UI {
class VehicleWeaponHud;
}

namespace Content {

/// A sight for each kind of mounted gun, which it tells the HUD of.
Ui::Node GunSights(Kestrum::Morvask2::UI::VehicleWeaponHud& readings);

/// What the co-pilot of an attack helicopter aims one of his weapons with: a crosshair for each zoom step.
Ui::Node ComputerSight(int weaponSet, std::vector<Ref<Entity>>& crosshairs);

}  // namespace Content
