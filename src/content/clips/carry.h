#pragma once

#include "content/clips/poser.h"

namespace Content {

/// What the upper body does.
enum class Carry {
    Unarmed,
    Shouldered,  ///< the stock in the shoulder and the barrel straight ahead
    LowReady,    ///< across the belly, muzzle down
    Port,        ///< muzzle up beside the head, for running
    Launcher,    ///< a tube on the shoulder, pointing straight ahead
};

/// Adds the twist of the chest and the set of the head that go with a carry to a trunk that faces forward.
Trunk Bladed(Trunk trunk, Carry carry);

/// Where the weapon of a carry is, on a body whose trunk is posed. `sway` (-1..1) follows the shoulders of a gait.
Engine::Pose CarriedWeapon(const Poser& body, Carry carry, float sway = 0);

/// Where a foot of a standing figure is.
Engine::Pose StandingSole(Carry carry, BodySide side);

/// A figure that stands with its feet apart. `breath` runs from -1 to 1 and `shift` moves its weight to the right.
Poser Standing(Carry carry, float breath = 0, float shift = 0);

/// A figure that shows itself and its weapon off: weight on one leg, the weapon high across the chest.
Poser Posing(float breath, float shift);

/// A figure down on its right knee.
Poser Kneeling(Carry carry, float breath = 0);

}  // namespace Content
