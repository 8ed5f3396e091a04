#include "content/clips/rigs.h"

#include <array>
#include <string_view>
#include <utility>

#include "content/clips/graphs.h"
#include "engine/animation/animator.h"
#include "engine/animation/solvers.h"
#include "engine/scene/entity.h"
#include "game/match/combat/footing.h"

namespace Content {

using namespace Engine;

namespace {

Entity& AddHolder(Entity& bone, std::string name, const Pose& pose) {
    return bone.AddChild(std::move(name)).SetLocalPose(pose.position, pose.rotation);
}

/// Weapons are enlarged in the hands of players' soldiers, because they look too small from outside at their true size.
constexpr Vec3 HeldWeaponScale{1.18f};

/// Returns the pose of a slung weapon: flat against the back, with the muzzle down and the sights outwards. So it does
/// not block the view of the camera behind the shoulder.
Pose SlungMuzzleDown(float out) {
    return {{out * 0.14f, 0.04f, -0.16f}, LookRotation({out * 0.02f, -1, 0.03f}, {out, 0, 0.2f})};
}

Pose SlungMuzzleUp(float out) {
    return {{out * 0.16f, -0.06f, -0.17f}, LookRotation({out * 0.08f, 1, -0.03f}, {out, 0, 0.2f})};
}

/// Turns slung weapons muzzle up while their owner sits or lies on the ground, because they are too long to hang down.
class Sling final : public Solver {
public:
    std::array<Ref<Entity>, 2> holders;  ///< by side

    void Solve() override {
        float wanted = 0;
        for (const std::string_view state : {"Crunches", "lowSit_0", "lowSit_1"}) {
            wanted += animator->StateWeight(0, state);
        }
        if (std::exchange(turned, wanted) == wanted) {
            return;
        }
        for (const BodySide side : BothSides) {
            const Pose down = SlungMuzzleDown(Outward(side));
            const Pose up = SlungMuzzleUp(Outward(side));
            holders[static_cast<int>(side)]->SetLocalPose(Lerp(down.position, up.position, wanted),
                                                          Slerp(down.rotation, up.rotation, wanted));
        }
    }

private:
    float turned = 0;
};

LimbSolver& AddHand(Entity& character, const Figure& figure, BodySide side, float weight) {
    LimbSolver& hand = character.Add<LimbSolver>();
    hand.tip = figure[OnSide(side, Bone::LeftHand)];
    hand.grip = side == BodySide::Left ? LeftHandGrip() : RightHandGrip();
    hand.positionWeight = hand.rotationWeight = weight;
    return hand;
}

/// Turns the upper body towards the aim. The back makes about half of the turn, and the shoulders make the rest. They
/// turn about the stock, so that the stock stays in place.
AimSolver& AddAim(Entity& character, const Figure& figure) {
    AimSolver& aim = character.Add<AimSolver>();
    aim.weight = 0;
    aim.pointer = figure[Bone::AimLine];
    aim.chain = {{figure[Bone::Spine], 0.26f}, {figure[Bone::Chest], 0.4f}, {figure[Bone::RightShoulder]}};
    aim.companions = {figure[Bone::LeftShoulder], figure[Bone::Neck]};
    return aim;
}

LookAtSolver& AddLook(Entity& character, const Figure& figure) {
    LookAtSolver& look = character.Add<LookAtSolver>();
    look.weight = 0;
    look.pointer = figure[Bone::Head];
    look.chain = {{figure[Bone::Chest], 0.2f}, {figure[Bone::Neck], 0.4f}, {figure[Bone::Head]}};
    look.widestYaw = 70;
    look.widestPitch = 55;
    return look;
}

/// The kicks are tuned for calls of `Fire` with a magnitude of about 0.3.
RecoilSolver& AddRecoil(Entity& character, const Figure& figure) {
    RecoilSolver& recoil = character.Add<RecoilSolver>();
    recoil.barrel = figure[Bone::AimLine];
    recoil.kicks = {
        {.bone = figure[Bone::Chest], .angles = {-5, 0, 0}},
        {.bone = figure[Bone::RightShoulder], .offset = {0, 0, -0.09f}, .angles = {-2, 2, 0}},
        {.bone = figure[Bone::Neck], .angles = {3, 0, 0}},
    };
    return recoil;
}

void AddFooting(Entity& character, const Figure& figure) {
    auto& footing = character.Add<Kestrum::Morvask2::Footing>();
    footing.hips = figure[Bone::Hips];
    footing.feet = {{{.ankle = figure[Bone::LeftFoot], .goal = figure[Bone::LeftFootGoal]},
                     {.ankle = figure[Bone::RightFoot], .goal = figure[Bone::RightFootGoal]}}};
}

FullBodySolver& AddFullBody(Entity& character, const Figure& figure) {
    FullBodySolver& fullBody = character.Add<FullBodySolver>();
    fullBody.leftHand.tip = figure[Bone::LeftHand];
    fullBody.rightHand.tip = figure[Bone::RightHand];
    // Both hands hold a wheel or a handle in the way the right one holds a pistol grip.
    fullBody.leftHand.grip = fullBody.rightHand.grip = RightHandGrip();
    fullBody.leftHand.grip.position.x *= -1;
    return fullBody;
}

}  // namespace

SoldierRig RigSoldier(Entity& character, const Figure& figure, Ref<Entity> aimTarget) {
    SoldierRig rig;
    rig.handHolder = AddHolder(figure[Bone::RightHand], "HandHolder", RightHandGrip()).SetLocalScale(HeldWeaponScale);
    rig.rightBackHolder = AddHolder(figure[Bone::Chest], "WeaponHolder_R", SlungMuzzleDown(Outward(BodySide::Right)));
    rig.leftBackHolder = AddHolder(figure[Bone::Chest], "WeaponHolder_L", SlungMuzzleDown(Outward(BodySide::Left)));
    rig.rightHandTarget = figure[Bone::WeaponGrip].AddChild("RightHandIKTarget");

    // The solver of the left hand must come after everything that moves the weapon.
    rig.animator = character.Add<Animator>(SoldierGraph());
    AddFooting(character, figure);
    character.Add<Sling>().holders = {rig.leftBackHolder, rig.rightBackHolder};
    rig.rightHand = AddHand(character, figure, BodySide::Right, 0);
    rig.aim = AddAim(character, figure);
    rig.look = AddLook(character, figure);
    rig.recoil = AddRecoil(character, figure);
    rig.leftHand = AddHand(character, figure, BodySide::Left, 0);
    rig.fullBody = AddFullBody(character, figure);

    rig.rightHand->target = rig.rightHandTarget;
    rig.aim->target = rig.look->target = aimTarget;
    return rig;
}

EnemyRig RigEnemy(Entity& character, const Figure& figure) {
    EnemyRig rig;
    rig.handHolder = AddHolder(figure[Bone::RightHand], "HandHolder", RightHandGrip());
    rig.backHolder =
        AddHolder(figure[Bone::Chest], "BackHolder", {{0, 0.1f, -0.22f}, LookRotation({0.45f, 1, 0}, Axis::Right)});
    rig.animator = character.Add<Animator>(EnemyGraph());
    AddFooting(character, figure);
    rig.aim = AddAim(character, figure);
    rig.leftHand = AddHand(character, figure, BodySide::Left, 1);
    rig.leftHand->releasedBy = EnemyReloadState;
    rig.leftHand->releaseLayer = EnemyWeaponLayer;
    return rig;
}

MenuSoldierRig RigMenuSoldier(Entity& character, const Figure& figure) {
    MenuSoldierRig rig;
    rig.weaponHolder = figure[Bone::WeaponGrip].AddChild("WeaponHolder").SetLocalScale(HeldWeaponScale);
    rig.animator = character.Add<Animator>(MenuSoldierGraph());
    rig.rightHand = AddHand(character, figure, BodySide::Right, 1);
    rig.leftHand = AddHand(character, figure, BodySide::Left, 1);
    rig.rightHand->SetEnabled(false);
    rig.leftHand->SetEnabled(false);
    return rig;
}

}  // namespace Content
