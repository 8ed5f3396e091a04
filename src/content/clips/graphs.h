#pragma once

#include <memory>

#include "engine/animation/graph.h"

/// The animator graphs of the human figures. Each is built once for the process.
namespace Content {

/// Parameters: "Strafe" (forward, -1..1), "Forward" (to the right, -1..1), "IsRun", "IsCrouching", "WeaponMod" (-1 for
/// unarmed), "LeftHandValue", "WeaponType" and the trigger "Reload". Layers: the body, the left hand, "Reload Layer".
std::shared_ptr<const Engine::AnimatorGraph> SoldierGraph();

/// Parameters: "Speed" (m/s), "AngularSpeed" (rad/s), "H" and "V" (the direction of a strafe), "Aim", "RpgAim",
/// "Strafe", "Crouch", "Weapon" (3 for the launcher) and the triggers "Hit", "Reload" and "ChangeWeapon".
/// Layers: the legs, the weapon, and an additive flinch, which therefore interrupts nothing.
std::shared_ptr<const Engine::AnimatorGraph> EnemyGraph();
constexpr int EnemyWeaponLayer = 1;
constexpr const char* EnemyReloadState = "reload";

/// States "SoldierScene" and "LobbyScene"; layer 1 is the left hand, by "LeftHandValue".
std::shared_ptr<const Engine::AnimatorGraph> MenuSoldierGraph();

}  // namespace Content
