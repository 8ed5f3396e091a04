/*
 * Turns an entity into a menu soldier: BuildSoldier makes the body, RigMenuSoldier poses it, and
 * the MenuCharacterAnimation gets the rig's animator and hand solvers.
 */
#include "content/models/soldier/menu_soldier.h"

#include "content/clips/rigs.h"
#include "content/models/deferred_mesh.h"
#include "content/models/soldier/soldier_model.h"
#include "engine/animation/animator.h"
#include "engine/animation/solvers.h"
#include "engine/scene/entity.h"
#include "game/services/character/player_visiual_manager.h"

namespace Content {

MenuSoldier BuildMenuSoldier(Entity& character, Kestrum::Morvask2::AnimSceneType type) {
    const SoldierModel model = BuildSoldier(character);
    KeepDetail(character);
    // Needs the figure that BuildSoldier returns, so the two calls cannot change places.
    const MenuSoldierRig rig = RigMenuSoldier(character, model.figure);
    auto& animation = character.Add<Kestrum::Morvask2::MenuCharacterAnimation>();
    animation.type = type;
    animation.anim = rig.animator;
    animation.LeftHandIK = rig.leftHand;
    animation.RightHandIK = rig.rightHand;
    return {model.visualManager, animation, rig.weaponHolder};
}

}  // namespace Content
