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

/// Adds animation to a built figure. Each `Rig` function adds the animator and the solvers to `character`, the entity
/// that moves and has the skeleton, and holders for weapons to the bones.
///
/// Put a weapon under a holder with zero local position and rotation.
namespace Content {

struct SoldierRig {
    Engine::Ref<Engine::Animator> animator;
    Engine::Ref<Engine::AimSolver> aim;         ///< weight 0 at first; points the weapon at `aimTarget`
    Engine::Ref<Engine::LookAtSolver> look;     ///< weight 0 at first; turns the head to `aimTarget`
    Engine::Ref<Engine::LimbSolver> leftHand;   ///< weights 0 at first; the weapon provides its target
    Engine::Ref<Engine::LimbSolver> rightHand;  ///< weights 0 at first; follows `rightHandTarget`
    Engine::Ref<Engine::FullBodySolver> fullBody;
    Engine::Ref<Engine::RecoilSolver> recoil;

    Engine::Ref<Engine::Entity> rightHandTarget;  ///< At local zero it is where the clips hold the weapon.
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
    Engine::Ref<Engine::AimSolver> aim;        ///< weight 0 at first; needs a target
    Engine::Ref<Engine::LimbSolver> leftHand;  ///< needs a target; releases the weapon during a reload

    Engine::Ref<Engine::Entity> handHolder;  ///< the parent of what the enemy holds, rifle or launcher
    Engine::Ref<Engine::Entity> backHolder;  ///< for the slung launcher
};

/// The animator sends the character "EndReloadWeapon". Nothing can interrupt the reload before that. Build launchers
/// with the tube 0.13 m above the origin, because the clips rest it on the shoulder there.
EnemyRig RigEnemy(Engine::Entity& character, const Figure& figure);

/// The animator graph for a dead body: a new entity, to which the enemy's `Figure::root` has been moved. Its only state
/// "Die" is a fall onto the back, or onto the face if "Forward" is set.
std::shared_ptr<const Engine::AnimatorGraph> DeadBodyGraph();

struct MenuSoldierRig {
    Engine::Ref<Engine::Animator> animator;     ///< starts in "SoldierScene"; "LobbyScene" holds a weapon
    Engine::Ref<Engine::LimbSolver> leftHand;   ///< disabled at first, like the right one; needs a target
    Engine::Ref<Engine::LimbSolver> rightHand;  ///< needs a target at the weapon's origin, with the weapon's rotation

    Engine::Ref<Engine::Entity> weaponHolder;  ///< moves with the chest, not with a hand
};

MenuSoldierRig RigMenuSoldier(Engine::Entity& character, const Figure& figure);

enum class ZoneNames { Soldier, Enemy };

/// Adds the eleven hit zones to the bones, and returns them with the head first. Each has a collider on `layer`.
std::vector<Engine::Ref<Engine::Entity>> AddHitZones(const Figure& figure, ZoneNames names, int layer);

}  // namespace Content
