/// The pieces of the soldier's template, in the order in which they are built.
#pragma once

#include "game/base/framework/engine.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/player_weapon.h"

namespace Content {

using Kestrum::Morvask2::Player::PlayerBehaviour;

/// The camera rig with its scope picture and black screen. Answers where aimed weapons go.
Kestrum::Morvask2::Player::Weapon::WeaponScopeSettings AddSoldierCamera(PlayerBehaviour& soldier);

/// One inactive weapon for each of the catalogue's.
void AddSoldierWeapons(PlayerBehaviour& soldier, const Kestrum::Morvask2::Player::Weapon::WeaponScopeSettings& scope);

/// Voice, handling and footsteps.
void AddSoldierSounds(PlayerBehaviour& soldier);

}  // namespace Content
