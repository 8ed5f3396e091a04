/// The crosshair, the scope and other marks for aiming.
#pragma once

#include "content/screens/kit/node.h"

namespace Kestrum::Morvask2::Player::Weapon {
class ScopeOverlay;
}

namespace Content {

Ui::Node Crosshair();

/// A crossed ring, which marks an obstacle between the muzzle and the target.
Ui::Node ObstacleMark();

/// A cross around the crosshair. It is invisible until its Ui::Image has a colour.
Ui::Node HitMarker();

/// The view through a sniper's scope, on a hidden canvas behind the HUD. There are pictures for magnifications of 4, 6
/// and 8.
Kestrum::Morvask2::Player::Weapon::ScopeOverlay& AddScopeOverlay(Entity& parent);

}  // namespace Content
