#pragma once

#include <memory>

#include "engine/animation/graph.h"

/// The animator graphs of the human figures. Each is built once for the process.
namespace Content {

/// Parameters: "Strafe" and "Forward" (-1..1, with swapped names: "Strafe" is forward, "Forward" to the right),
/// "IsRun", "IsCrouching", "WeaponMod" (-1 for unarmed), "LeftHandValue", "WeaponType" and the trigger "Reload".
/// Layers: the body, the left hand, "Reload Layer".
std::shared_ptr<const Engine::AnimatorGraph> SoldierGraph();

/// Parameters: "Speed" (m/s), "AngularSpeed" (rad/s), "H" and "V" (the direction of a strafe), "Aim", "RpgAim",
/// "Strafe", "Crouch", "Weapon" (3 for the launcher) and the triggers "Hit", "Reload" and "ChangeWeapon". Layers: the
/// legs, the weapon, and a flinch, which is added to the other clips without interrupting them.
std::shared_ptr<const Engine::AnimatorGraph> EnemyGraph();
constexpr int EnemyWeaponLayer = 1;
constexpr const char* EnemyReloadState = "reload";

/// States: "SoldierScene" and "LobbyScene". Layer 1 is the left hand, which "LeftHandValue" closes.
std::shared_ptr<const Engine::AnimatorGraph> MenuSoldierGraph();

}  // namespace Content
