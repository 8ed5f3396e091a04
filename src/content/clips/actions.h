#pragma once

#include "content/clips/carry.h"
#include "engine/animation/graph.h"
#include "rules/item_kinds.h"

/// The clips that are not locomotion. None has root motion.
namespace Content {

/// A change of magazine as that type of weapon wants it. It starts and ends in a carry.
Engine::Clip ReloadClip(Carry carry, Kestrum::Morvask2::Item::WeaponType type);

/// Bringing the launcher over the shoulder from the back.
Engine::Clip LauncherEquipClip();

/// A launcher on the shoulder with its muzzle lowered.
Engine::Clip LauncherRestClip();

/// An additive jerk of the trunk.
Engine::Clip FlinchClip();

/// To the knees and then onto the face, which leaves a backpack on top.
Engine::Clip FallForwardClip();

/// Knocked off the feet and onto the back.
Engine::Clip FallBackwardClip();

/// One looping state for each emote.
std::vector<Engine::AnimatorState> EmoteStates();
/// The poses of vehicles' seats, by the names of `SeatPosition::animation`, those of gunners, and of the dead in both.
std::vector<Engine::AnimatorState> SeatedStates();

/// The fingers of the left hand, from cupping a handguard at 0 to a fist round a foregrip at 1. It starts without
/// weight.
Engine::AnimatorLayer LeftHandLayer(Engine::AnimatorGraph& graph);

/// The mask of the arms, the weapon and the head.
std::vector<int> AboveTheChest();

}  // namespace Content
