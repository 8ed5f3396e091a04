#pragma once

#include "content/clips/carry.h"
#include "engine/animation/graph.h"
#include "rules/item_kinds.h"

/// All clips of human figures except for those in locomotion.h. None of them has root motion.
namespace Content {

/// Changes the magazine of this type of weapon. The clip starts and ends with the weapon held as in `carry`.
Engine::Clip ReloadClip(Carry carry, Kestrum::Morvask2::Item::WeaponType type);

/// Bringing the launcher over the shoulder from the back.
Engine::Clip LauncherEquipClip();

/// A launcher on the shoulder with its muzzle lowered.
Engine::Clip LauncherRestClip();

/// A short jerk of the torso, as an additive clip.
Engine::Clip FlinchClip();

/// A fall to the knees and then onto the face, so that a backpack ends up on top.
Engine::Clip FallForwardClip();

/// Knocked off the feet and onto the back.
Engine::Clip FallBackwardClip();

/// One looping state for each emote.
std::vector<Engine::AnimatorState> EmoteStates();
/// One looping state for each pose in a vehicle: seated (named as in `SeatPosition::animation`), at a gun, and dead.
std::vector<Engine::AnimatorState> SeatedStates();

/// Curls the fingers of the left hand: round a handguard if "LeftHandValue" is 0, and tighter, round a foregrip, if it
/// is 1. The layer's weight is 0 at first.
Engine::AnimatorLayer LeftHandLayer(Engine::AnimatorGraph& graph);

/// The mask of the arms, the weapon and the head.
std::vector<int> UpperBodyMask();

}  // namespace Content
