#pragma once

#include "content/screens/kit/node.h"

namespace Kestrum::Morvask2::UI {
class VehicleWeaponHud;
}

namespace Content {

/// The sights for all kinds of mounted guns. Also stores them in `readings`.
Ui::Node GunSights(Kestrum::Morvask2::UI::VehicleWeaponHud& readings);

/// The sight for one weapon of an attack helicopter's co-pilot, with a crosshair for each zoom step.
Ui::Node ComputerSight(int weaponSet, std::vector<Ref<Entity>>& crosshairs);

}  // namespace Content
