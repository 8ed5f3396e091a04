#pragma once

#include "content/clips/poser.h"

namespace Content {

/// How the upper body carries a weapon, if any.
enum class Carry {
    Unarmed,
    Shouldered,  ///< the stock in the shoulder and the barrel straight ahead
    LowReady,    ///< across the belly, muzzle down
    Port,        ///< muzzle up beside the head, for running
    Launcher,    ///< a tube on the shoulder, pointing straight ahead
};

/// Returns `torso`, which must face forward, with the chest twisted and the head tilted to suit the carry.
TorsoPose Bladed(TorsoPose torso, Carry carry);

/// Returns the weapon's pose for a carry. The torso of `body` must be posed already. `sway` (-1..1) is the swing of the
/// shoulders while walking.
Engine::Pose CarriedWeapon(const Poser& body, Carry carry, float sway = 0);

/// Returns where a foot of a standing figure is.
Engine::Pose StandingSole(Carry carry, BodySide side);

/// A figure that stands with its feet apart. `breath` runs from -1 to 1 and `shift` moves its weight to the right.
Poser Standing(Carry carry, float breath = 0, float shift = 0);

/// Poses a figure that shows off its weapon: the weight on one leg, and the weapon high across the chest.
Poser Posing(float breath, float shift);

/// A figure down on its right knee.
Poser Kneeling(Carry carry, float breath = 0);

}  // namespace Content
