#pragma once

#include <array>
#include <span>
#include <string_view>
#include <vector>

#include "engine/animation/skeleton.h"
#include "engine/core/ref.h"

namespace Engine {
class Entity;
}

/// The skeleton of soldiers and enemies. The figure is 1.8 m tall, and its origin is on the ground between the feet.
///
/// In the bind pose the figure faces +Z with its right side at +X. The legs are straight, the arms hang straight down,
/// the palms face the thighs and the thumbs point forward. No bone is rotated, so a bone's space is the model's, moved
/// to the joint.
namespace Content {

/// A bone's number is also its index in a skinned mesh. The comments give the joints' positions in the bind pose, in
/// metres.
enum class Bone {
    Hips,          ///< (0, 0.98, 0)
    Spine,         ///< (0, 1.11, 0): belly
    Chest,         ///< (0, 1.28, 0): ribs, vest, backpack
    Neck,          ///< (0, 1.50, -0.01)
    Head,          ///< (0, 1.59, 0); chin at 1.56, eyes at 1.68, crown at 1.80
    LeftShoulder,  ///< (-0.04, 1.45, 0): collar bone
    LeftArm,       ///< (-0.195, 1.45, 0)
    LeftForeArm,   ///< (-0.195, 1.15, 0)
    LeftHand,      ///< (-0.195, 0.88, 0): wrist
    LeftFingers,   ///< (-0.195, 0.785, 0): knuckles. Model the fingers half curled; this bone closes them.
    RightShoulder,
    RightArm,
    RightForeArm,
    RightHand,
    RightFingers,
    LeftUpLeg,  ///< (-0.095, 0.93, 0)
    LeftLeg,    ///< (-0.095, 0.51, 0): knee
    LeftFoot,   ///< (-0.095, 0.09, 0): ankle; the heel ends at z = -0.07
    LeftToe,    ///< (-0.095, 0.02, 0.13): ball of the foot; the boot ends at z = 0.21
    RightUpLeg,
    RightLeg,
    RightFoot,
    RightToe,

    // Markers that clips move. No vertex follows them.
    WeaponGrip,  ///< where the clip places the weapon
    AimLine,     ///< +Z is the direction of the upper body, and of the barrel while the weapon is shouldered
    LeftFootGoal,
    RightFootGoal,
};

constexpr int SkinnedBoneCount = static_cast<int>(Bone::RightToe) + 1;
constexpr int BoneCount = static_cast<int>(Bone::RightFootGoal) + 1;
constexpr float HumanHeight = 1.8f;  ///< m

constexpr int Index(Bone bone) {
    return static_cast<int>(bone);
}

enum class BodySide { Left, Right };
constexpr std::array BothSides{BodySide::Left, BodySide::Right};

/// The sign of x on that side of the body.
constexpr float Outward(BodySide side) {
    return side == BodySide::Left ? -1.0f : 1.0f;
}

/// Returns `left`, a bone of the left arm or leg, or its counterpart on the right.
constexpr Bone OnSide(BodySide side, Bone left) {
    if (side == BodySide::Left) {
        return left;
    }
    if (left == Bone::LeftFootGoal) {
        return Bone::RightFootGoal;
    }
    const int toRight = left < Bone::LeftUpLeg ? Index(Bone::RightArm) - Index(Bone::LeftArm)
                                               : Index(Bone::RightLeg) - Index(Bone::LeftLeg);
    return static_cast<Bone>(Index(left) + toRight);
}

const Engine::Skeleton& HumanSkeleton();

/// The position of a joint in the bind pose, in the model's space. A bone's inverse bind matrix translates by
/// -BindPosition.
Engine::Vec3 BindPosition(Bone bone);

/// The pose of a weapon in the right hand's space. A weapon has its origin in the middle of the pistol grip, +Z along
/// the barrel and +Y up. The clips fit a butt near (0, 0.06, -0.28) and a bore 0.08 m above the origin.
Engine::Pose RightHandGrip();

/// The pose of the left hand's target, relative to the hand. Put the target in the middle of what the hand holds, at
/// most 0.36 m from the weapon's origin. If the target is turned like the weapon, the hand cups a handguard from below.
Engine::Pose LeftHandGrip();

/// Where the clips put the left hand on a weapon if no solver moves it.
constexpr Engine::Vec3 UsualHandguard{0, 0.06f, 0.25f};

/// Euler angles of a left-hand target on an upright foregrip.
constexpr Engine::Vec3 UprightGripAngles{0, 0, -70};

/// The entities of one figure's skeleton.
struct Figure {
    Engine::Ref<Engine::Entity> root;  ///< "Skeleton": the parent of all bones, never animated
    std::array<Engine::Ref<Engine::Entity>, BoneCount> bones;

    Engine::Entity& operator[](Bone bone) const;

    /// The bones that a skinned mesh follows, in index order.
    std::vector<Engine::Ref<Engine::Entity>> SkinnedBones() const;
};

/// Builds the bones under `parent`, in the bind pose.
Figure BuildSkeleton(Engine::Entity& parent);

/// A part of the body that a shot can hit. It is a capsule on a child entity of `bone`, along the bone's Y axis. The
/// damage tables have different names for the zones of soldiers and enemies.
struct HitZone {
    std::string_view soldierName;
    std::string_view enemyName;
    Bone bone;
    Engine::Vec3 centre;  ///< in the bone's space
    float radius;         ///< m
    float height;         ///< m, end to end
};

/// All eleven zones, the head first.
std::span<const HitZone> HitZones();

}  // namespace Content
