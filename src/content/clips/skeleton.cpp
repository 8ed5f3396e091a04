/*
 * Defines the human skeleton in its bind pose and builds entities from it. One table holds the
 * joints in the model's space; MakeSkeleton turns them into offsets from their parents, which
 * BuildSkeleton gives to a tree of entities. The table, the skeleton's bones and a figure's bones
 * all share the numbering of Bone, so their order must agree.
 */
#include "content/clips/skeleton.h"

#include "engine/scene/entity.h"

namespace Content {

using namespace Engine;

namespace {

struct Joint {
    const char* name;
    // The index of an earlier row, or None for a root.
    int parent;
    Vec3 position;  ///< in the model's space
};

constexpr int None = Skeleton::NoBone;

// Parents come before their children, as BuildSkeleton needs. The limbs hang straight down, so a
// turn about a limb bone's y axis twists it without moving the next joint. The foot goals are
// roots, so that the legs do not carry them along.
constexpr std::array<Joint, BoneCount> Joints{{
    {"Hips", None, {0, 0.98f, 0}},
    {"Spine", Index(Bone::Hips), {0, 1.11f, 0}},
    {"Chest", Index(Bone::Spine), {0, 1.28f, 0}},
    {"Neck", Index(Bone::Chest), {0, 1.50f, -0.01f}},
    {"Head", Index(Bone::Neck), {0, 1.59f, 0}},
    {"LeftShoulder", Index(Bone::Chest), {-0.04f, 1.45f, 0}},
    {"LeftArm", Index(Bone::LeftShoulder), {-0.195f, 1.45f, 0}},
    {"LeftForeArm", Index(Bone::LeftArm), {-0.195f, 1.15f, 0}},
    {"LeftHand", Index(Bone::LeftForeArm), {-0.195f, 0.88f, 0}},
    {"LeftFingers", Index(Bone::LeftHand), {-0.195f, 0.785f, 0}},
    {"RightShoulder", Index(Bone::Chest), {0.04f, 1.45f, 0}},
    {"RightArm", Index(Bone::RightShoulder), {0.195f, 1.45f, 0}},
    {"RightForeArm", Index(Bone::RightArm), {0.195f, 1.15f, 0}},
    {"RightHand", Index(Bone::RightForeArm), {0.195f, 0.88f, 0}},
    {"RightFingers", Index(Bone::RightHand), {0.195f, 0.785f, 0}},
    {"LeftUpLeg", Index(Bone::Hips), {-0.095f, 0.93f, 0}},
    {"LeftLeg", Index(Bone::LeftUpLeg), {-0.095f, 0.51f, 0}},
    {"LeftFoot", Index(Bone::LeftLeg), {-0.095f, 0.09f, 0}},
    {"LeftToe", Index(Bone::LeftFoot), {-0.095f, 0.02f, 0.13f}},
    {"RightUpLeg", Index(Bone::Hips), {0.095f, 0.93f, 0}},
    {"RightLeg", Index(Bone::RightUpLeg), {0.095f, 0.51f, 0}},
    {"RightFoot", Index(Bone::RightLeg), {0.095f, 0.09f, 0}},
    {"RightToe", Index(Bone::RightFoot), {0.095f, 0.02f, 0.13f}},
    {"WeaponGrip", Index(Bone::RightShoulder), {0.12f, 1.38f, 0.3f}},
    {"AimLine", Index(Bone::RightShoulder), {0.12f, 1.46f, 0.3f}},
    {"LeftFootGoal", None, {-0.095f, 0.09f, 0}},
    {"RightFootGoal", None, {0.095f, 0.09f, 0}},
}};

// Offsets are relative to the bone: -0.21 is halfway down the 0.42 m from hip to knee. The head
// stays first, because AddHitZones promises that order.
constexpr std::array<HitZone, 11> Zones{{
    {"Neck1", "Head", Bone::Head, {0, 0.08f, 0.01f}, 0.125f, 0.31f},
    {"Spine", "Spine", Bone::Chest, {0, 0.01f, 0}, 0.19f, 0.46f},
    {"Hips", "Hips", Bone::Hips, {0, 0.01f, 0}, 0.18f, 0.36f},
    {"LeftUpLeg", "UpLeg.L", Bone::LeftUpLeg, {0, -0.21f, 0}, 0.1f, 0.52f},
    {"RightUpLeg", "UpLeg.R", Bone::RightUpLeg, {0, -0.21f, 0}, 0.1f, 0.52f},
    {"LeftLeg", "Leg.L", Bone::LeftLeg, {0, -0.24f, 0}, 0.08f, 0.54f},
    {"RightLeg", "Leg.R", Bone::RightLeg, {0, -0.24f, 0}, 0.08f, 0.54f},
    {"LeftArm", "Arm.L", Bone::LeftArm, {0, -0.14f, 0}, 0.07f, 0.4f},
    {"RightArm", "Arm.R", Bone::RightArm, {0, -0.14f, 0}, 0.07f, 0.4f},
    {"LeftForeArm", "ForeArm.L", Bone::LeftForeArm, {0, -0.14f, 0}, 0.055f, 0.34f},
    {"RightForeArm", "ForeArm.R", Bone::RightForeArm, {0, -0.14f, 0}, 0.055f, 0.34f},
}};

Skeleton MakeSkeleton() {
    Skeleton skeleton;
    for (const Joint& joint : Joints) {
        // Subtracting positions is enough, because no joint is rotated in the bind pose. The left
        // forearm gets 1.15 - 1.45 = -0.3 m in y.
        const Vec3 origin = joint.parent == None ? Vec3(0) : Joints[joint.parent].position;
        skeleton.bones.push_back({joint.name, joint.parent, {.position = joint.position - origin}});
    }
    for (const BodySide side : BothSides) {
        skeleton.pinnedLimbs.push_back({Index(OnSide(side, Bone::LeftFoot)), Index(OnSide(side, Bone::LeftFootGoal))});
    }
    return skeleton;
}

}  // namespace

// Built on the first call and then shared, so the reference stays valid and later calls cost
// little.
const Skeleton& HumanSkeleton() {
    static const Skeleton skeleton = MakeSkeleton();
    return skeleton;
}

// In the model's space, unlike the `rest` of a skeleton's bone, which is relative to the parent.
Vec3 BindPosition(Bone bone) {
    return Joints[Index(bone)].position;
}

// The weapon's pose in the hand's space. The fingers point along -y there, so 100 degrees about x
// lay the barrel along them, tipped 10 degrees away from the thumb.
Pose RightHandGrip() {
    return {{-0.03f, -0.08f, 0}, Euler(100, 0, 0)};
}

Pose LeftHandGrip() {
    // The hand's rotation relative to the weapon: palm up, with the fingers pointing forward and to the right, across
    // the handguard.
    const Quat handOnWeapon = Euler(0, -42, 0) * Euler(0, 0, 108);
    // The conjugate turns the hand's rotation on the weapon into the weapon's rotation in the
    // hand, which is the form that RightHandGrip has too.
    return {{0.042f, -0.075f, 0}, glm::conjugate(handOnWeapon)};
}

Entity& Figure::operator[](Bone bone) const {
    return *bones[Index(bone)];
}

// Relies on Bone listing the skinned bones before all others.
std::vector<Ref<Entity>> Figure::SkinnedBones() const {
    return {bones.begin(), bones.begin() + SkinnedBoneCount};
}

Figure BuildSkeleton(Entity& parent) {
    Figure figure;
    figure.root = parent.AddChild("Skeleton");
    for (int index = 0; index < BoneCount; ++index) {
        const Skeleton::Bone& bone = HumanSkeleton().bones[index];
        // Root bones go under one common entity, so moving `root` takes the foot goals along with
        // the body. Other parents already exist, because they have lower indices.
        Entity& above = bone.parent == None ? *figure.root : *figure.bones[bone.parent];
        Entity& entity = above.AddChild(bone.name);
        entity.SetLocalPosition(bone.rest.position);
        figure.bones[index] = entity;
    }
    return figure;
}

// The span refers to a constant table, so it stays valid for the whole run.
std::span<const HitZone> HitZones() {
    return Zones;
}

}  // namespace Content
