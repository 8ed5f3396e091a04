/// What a player aims with.
#pragma once

#include "content/screens/kit/node.h"

namespace Kestrum::Morvask2::Player::Weapon {
class ScopeOverlay;
}

namespace Content {

Ui::Node Crosshair();

/// A crossed ring: the shot goes no farther.
Ui::Node ObstacleMark();

/// A cross around the crosshair, clear until its Ui::Image is given a colour.
Ui::Node HitMarker();

/// A sniper's view, on a hidden canvas behind the HUD. Its pictures are for four, six and eight times.
Kestrum::Morvask2::Player::Weapon::ScopeOverlay& AddScopeOverlay(Entity& parent);

}  // namespace Content
