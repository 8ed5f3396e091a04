#include "actors.h"

namespace Testing {

using namespace Engine;

namespace {

Entity& AddHandguard(Entity& holder) {
    return holder.AddChild("Handguard").SetLocalPosition(Content::UsualHandguard + Vec3(0, -0.01f, 0.08f));
}

}  // namespace

void Actor::OnCreate() {
    Receive("PlayFootstepSound", &Actor::CountFootstep);
    Receive("PlayReloadAudio", &Actor::CountReloadSound);
    Receive("ReloadingIsFinish", &Actor::CountReloadEnd);
    Receive("EndReloadWeapon", &Actor::CountReloadEnd);
    figure = Content::BuildSkeleton(GetEntity());
    aimTarget = GetEntity().AddChild("Aim").SetLocalPosition({0, 1.5f, 50});
    Rig();
    animator->moved.Add(this, [this] {
        GetEntity().SetPose(GetEntity().Position() + animator->DeltaPosition(), animator->RootRotation());
    });
}

void SoldierActor::Rig() {
    rig = Content::RigSoldier(GetEntity(), figure, aimTarget);
    animator = rig.animator;
    rig.leftHand->target = handguard = AddHandguard(*rig.handHolder);
}

void SoldierActor::Arm(bool armed) {
    animator->SetInt("WeaponMod", armed ? 0 : -1);
    rig.aim->weight = armed ? 1 : 0;
    SetHandWeights(rig.aim->weight);
}

void SoldierActor::Move(float right, float forward) {
    animator->SetFloat("Forward", right);
    animator->SetFloat("Strafe", forward);
}

void SoldierActor::SetHandWeights(float weight) {
    for (const Ref<LimbSolver>& hand : {rig.leftHand, rig.rightHand}) {
        hand->positionWeight = hand->rotationWeight = weight;
    }
}

void EnemyActor::Rig() {
    rig = Content::RigEnemy(GetEntity(), figure);
    animator = rig.animator;
    rig.aim->target = aimTarget;
    rig.leftHand->target = handguard = AddHandguard(*rig.handHolder);
}

}  // namespace Testing
