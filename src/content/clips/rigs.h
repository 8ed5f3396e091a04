#pragma once

#include <memory>

#include "content/clips/skeleton.h"

namespace Engine {
class AimSolver;
class Animator;
class FullBodySolver;
class LimbSolver;
class LookAtSolver;
class RecoilSolver;
struct AnimatorGraph;
}  // namespace Engine

/// Brings a built figure to life. Each function adds the animator and the solvers to `character`, the entity that holds
/// the skeleton and that moves, and hangs what else its kind needs on the bones.
///
/// A weapon goes under a holder with zero local position and rotation.
namespace Content {

struct SoldierRig {
    Engine::Ref<Engine::Animator> animator;
    Engine::Ref<Engine::AimSolver> aim;         ///< weight 0; points the weapon at `aimTarget`
    Engine::Ref<Engine::LookAtSolver> look;     ///< weight 0; turns the head to `aimTarget`
    Engine::Ref<Engine::LimbSolver> leftHand;   ///< weights 0; its target is the weapon's to give
    Engine::Ref<Engine::LimbSolver> rightHand;  ///< weights 0; follows `rightHandTarget`
    Engine::Ref<Engine::FullBodySolver> fullBody;
    Engine::Ref<Engine::RecoilSolver> recoil;

    Engine::Ref<Engine::Entity> rightHandTarget;  ///< at local zero it is where the clips hold the weapon
    Engine::Ref<Engine::Entity> handHolder;
    Engine::Ref<Engine::Entity> rightBackHolder;
    Engine::Ref<Engine::Entity> leftBackHolder;
};

/// `aimTarget` is a point far along the camera's line of sight.
///
/// The animator sends the character "PlayFootstepSound", "PlayReloadAudio" and "ReloadingIsFinish".
SoldierRig RigSoldier(Engine::Entity& character, const Figure& figure, Engine::Ref<Engine::Entity> aimTarget);

struct EnemyRig {
    Engine::Ref<Engine::Animator> animator;
    Engine::Ref<Engine::AimSolver> aim;        ///< weight 0, no target
    Engine::Ref<Engine::LimbSolver> leftHand;  ///< weights 1, no target; lets go by itself during a reload

    Engine::Ref<Engine::Entity> handHolder;  ///< for the rifles and the launcher alike
    Engine::Ref<Engine::Entity> backHolder;  ///< for the slung launcher
};

/// The animator sends the character "EndReloadWeapon". Nothing can interrupt the reload that leads to it.
/// A launcher's tube lies 0.13 m above its origin, where the clips rest it on the shoulder.
EnemyRig RigEnemy(Engine::Entity& character, const Figure& figure);

/// For the animator of an enemy's body, once `Figure::root` has been moved under it: the one state "Die",
/// a fall onto the back or, with "Forward", onto the face.
std::shared_ptr<const Engine::AnimatorGraph> DeadBodyGraph();

struct MenuSoldierRig {
    Engine::Ref<Engine::Animator> animator;     ///< starts in "SoldierScene"; "LobbyScene" holds a weapon
    Engine::Ref<Engine::LimbSolver> leftHand;   ///< both disabled, with weights 1 and no target
    Engine::Ref<Engine::LimbSolver> rightHand;  ///< its target belongs at the weapon's origin, turned like the weapon

    Engine::Ref<Engine::Entity> weaponHolder;  ///< moves with the chest, not with a hand
};

MenuSoldierRig RigMenuSoldier(Engine::Entity& character, const Figure& figure);

enum class ZoneNames { Soldier, Enemy };

/// Hangs the eleven hit zones on the bones, each an entity with a collider on `layer`. The head comes first.
std::vector<Engine::Ref<Engine::Entity>> AddHitZones(const Figure& figure, ZoneNames names, int layer);

}  // namespace Content
