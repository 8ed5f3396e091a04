/// The pieces of the soldier's template, in the order in which they are built.
#pragma once

#include "game/base/framework/engine.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/player_weapon.h"

namespace Content {

using Kestrum::Morvask2::Player::PlayerBehaviour;

/// Adds the camera with its scope picture and black screen. Returns where aimed weapons are placed.
Kestrum::Morvask2::Player::Weapon::WeaponScopeSettings AddSoldierCamera(PlayerBehaviour& soldier);

/// Adds an inactive weapon for each in the catalogue.
void AddSoldierWeapons(PlayerBehaviour& soldier, const Kestrum::Morvask2::Player::Weapon::WeaponScopeSettings& scope);

/// Voice, handling and footsteps.
void AddSoldierSounds(PlayerBehaviour& soldier);

}  // namespace Content
