/*
 * Builds the figures that the motion tests watch, from the same models and rigs as the content
 * code provides. On creation an actor subscribes to clip events, lets its subclass build the rig,
 * and then follows the animator's root motion. Weapons and aim can be changed afterwards, and each
 * change must keep the hand solvers' targets up to date.
 */
#include "actors.h"

#include "content/models/soldier/soldier_model.h"
#include "engine/scene/world.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/items/weapon_visual_manager.h"

namespace Testing {

using namespace Engine;

void Actor::OnCreate() {
    Receive("PlayFootstepSound", &Actor::CountFootstep);
    Receive("PlayReloadAudio", &Actor::CountReloadSound);
    Receive("ReloadingIsFinish", &Actor::CountReloadEnd);
    Receive("EndReloadWeapon", &Actor::CountReloadEnd);
    // `Rig` has to come before the subscription below, because it sets `animator`.
    Rig();
    animator->moved.Add(this, [this] {
        // The position adds up the steps of each frame, while the rotation is taken over whole.
        GetEntity().SetPose(GetEntity().Position() + animator->DeltaPosition(), animator->RootRotation());
    });
}

Ref<Entity> Actor::AddAimTarget() {
    return aimTarget = GetEntity().AddChild("Aim").SetLocalPosition({0, 1.5f, 50});
}

void SoldierActor::Rig() {
    constexpr int Helmet = 15, Vest = 24, Backpack = 29, NoExtra = 3, Suit = 4;
    const Content::SoldierModel model = Content::BuildSoldier(GetEntity());
    model.visualManager->SetAllSoldierItem(Helmet, Vest, Backpack, NoExtra, Suit);
    figure = model.figure;
    rig = Content::RigSoldier(GetEntity(), figure, AddAimTarget());
    animator = rig.animator;
    Equip(0);
}

void SoldierActor::Equip(int weaponId) {
    // There is no weapon yet when `Rig` calls this for the first time.
    if (weapon) {
        weapon->Destroy();
    }
    // A new weapon starts on the back, so `Arm(true)` must follow before the hands can hold it.
    weapon = rig.rightBackHolder->AddChild("Weapon");
    const Content::WeaponModel model = Content::BuildWeapon(*weapon, weaponId);
    model.visualManager->SetDefaultItems();
    rig.leftHand->target = handguard = model.leftHand;
}

void SoldierActor::Arm(bool armed) {
    weapon->SetParent(armed ? rig.handHolder : rig.rightBackHolder, Keep::LocalPose);
    animator->SetInt("WeaponMod", armed ? 0 : -1);
    rig.aim->weight = armed ? 1 : 0;
    SetHandWeights(rig.aim->weight);
}

void SoldierActor::Move(float right, float forward) {
    // `Move(0, 1)` walks along +z, so "Strafe" carries the forward part of the stick and "Forward"
    // the sideways part.
    animator->SetFloat("Forward", right);
    animator->SetFloat("Strafe", forward);
}

void SoldierActor::SetHandWeights(float weight) {
    for (const Ref<LimbSolver>& hand : {rig.leftHand, rig.rightHand}) {
        hand->positionWeight = hand->rotationWeight = weight;
    }
}

void EnemyActor::Rig() {
    const Content::EnemyModel model = Content::BuildEnemy(GetEntity());
    figure = model.figure;
    skins = model.skins;
    rig = Content::RigEnemy(GetEntity(), figure);
    animator = rig.animator;
    rig.aim->target = AddAimTarget();
    Equip(Content::EnemyWeapon::MilitiaRifle);
}

void EnemyActor::Equip(Content::EnemyWeapon kind) {
    rig.handHolder->DestroyChildren();
    weapon = rig.handHolder->AddChild("Weapon");
    rig.leftHand->target = handguard = Content::BuildEnemyWeapon(*weapon, kind).leftHand;
}

Entity& EnemyActor::Die() {
    Entity& body = CreateEntity("DeadBodie").SetPosition(GetEntity().Position());
    Animator& falling = body.Add<Animator>(Content::DeadBodyGraph());
    // The bones and the first skin must leave before the enemy's entity is destroyed, or they
    // would go with it. The animator was added while the body was still empty, hence `Rebind`
    // before `Play`.
    figure.root->SetParent(body);
    skins.front()->SetParent(body);
    weapon->Destroy();
    GetEntity().Destroy();
    falling.Rebind();
    falling.Play("Die");
    return body;
}

}  // namespace Testing
