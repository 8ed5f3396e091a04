/*
 * Builds one posture of the human skeleton from goals in the model's space. The posture stores
 * each bone relative to its parent; At chains these poses into the model's space, and Orient and
 * Place convert back by undoing the parent's pose. So a parent has to be set before its children:
 * the constructor works from the hips up to the head before it plants the feet, and a limb is bent
 * before its hand or foot is oriented.
 */
#include "content/clips/poser.h"

#include <cmath>

#include "engine/animation/two_bone.h"

namespace Content {

using namespace Engine;

namespace {

constexpr Vec3 Heel{0, 0, -0.06f};   ///< relative to the point on the ground below the ankle
constexpr float BoreHeight = 0.08f;  ///< m above a weapon's origin

/// Where a bent joint points: 1 is forward, -1 backward.
constexpr float KneeSide = 1;
constexpr float ElbowSide = -1;

// The twist acts first and the lean then tilts its axis, so a figure that leans 40 degrees still
// twists about its own leaning spine.
Quat TorsoTurn(Vec3 degrees) {
    return Euler(degrees.x, 0, degrees.z) * Euler(0, degrees.y, 0);
}

// The hips and the foot goals are roots. For them this is Skeleton::NoBone, which At passes on to
// InModel.
Bone ParentOf(Bone bone) {
    return static_cast<Bone>(HumanSkeleton().bones[Index(bone)].parent);
}

}  // namespace

Poser::Poser(const TorsoPose& torso) : posture(HumanSkeleton().RestPosture()) {
    const Quat hips = TorsoTurn(torso.hips);
    const Quat chest = TorsoTurn(torso.chest);
    const Quat head = TorsoTurn(torso.head);
    Place(Bone::Hips, {torso.hipsAt, hips});
    Orient(Bone::Spine, Slerp(hips, chest, 0.5f));
    Orient(Bone::Chest, chest);
    Orient(Bone::Neck, Euler(torso.crane, 0, 0) * Slerp(chest, head, 0.5f));
    Orient(Bone::Head, head);
    // The shoulder has carried the aim line along with the chest. This keeps that position, but
    // aligns the rotation with the model's axes.
    Place(Bone::AimLine, {.position = At(Bone::AimLine).position});
    for (const BodySide side : BothSides) {
        Foot(side, Ground(BindPosition(OnSide(side, Bone::LeftFoot)).x, 0, 0));
        Swing(side, 0, 8, 12);
    }
}

Pose Poser::At(Bone bone) const {
    return HumanSkeleton().InModel(posture, Index(bone));
}

void Poser::Orient(Bone bone, Quat rotation) {
    posture[Index(bone)].rotation = glm::conjugate(At(ParentOf(bone)).rotation) * rotation;
}

void Poser::Place(Bone bone, const Pose& pose) {
    posture[Index(bone)] = At(ParentOf(bone)).Inverse() * pose;
}

// Writes back only the upper and the middle bone, so callers set the rotation of `tip` afterwards.
// The limb is solved in the space of the upper bone's parent.
void Poser::Bend(Bone tip, Vec3 point, Vec3 jointTowards, float jointSide) {
    const Bone middle = ParentOf(tip);
    const Bone upper = ParentOf(middle);
    const Pose toBase = At(ParentOf(upper)).Inverse();
    // The limb starts with a bent joint, because Reach would bend a straight limb in an arbitrary direction.
    TwoBoneLimb limb{{.position = posture[Index(upper)].position},
                     {posture[Index(middle)].position, Euler(jointSide * 45, 0, 0)},
                     posture[Index(tip)]};
    limb.Reach(toBase.Point(point));
    limb.PointJointAt(limb.upper.position + toBase.rotation * jointTowards);
    posture[Index(upper)] = limb.upper;
    posture[Index(middle)] = limb.middle;
}

Poser& Poser::Foot(BodySide side, const Pose& sole, float roll, float toeGrip) {
    // The left bones serve both sides, because x is dropped and the sides differ only in its sign.
    const auto fromSole = [](Bone bone) { return BindPosition(bone) * Vec3(0, 1, 1); };
    const Vec3 pivot = roll > 0 ? fromSole(Bone::LeftToe) : Heel;
    // The foot turns about the toe joint or the heel, which stays in place. At a roll of 30, the
    // ankle rises from 0.09 m to about 0.146 m above the ground.
    const Pose ankle = sole * Pose{pivot, Euler(roll, 0, 0)} * Pose{.position = fromSole(Bone::LeftFoot) - pivot};
    // The knee points in the direction of the toes, at a right angle to the leg.
    const Vec3 leg = ankle.position - At(OnSide(side, Bone::LeftUpLeg)).position;
    Ankle(side, ankle, glm::cross(leg, sole.rotation * Axis::Right));
    // With a roll of 30 and a grip of 1, the toes turn back by 30 and so stay flat. A negative
    // roll leaves them in line with the foot.
    posture[Index(OnSide(side, Bone::LeftToe))].rotation = Euler(-std::max(roll, 0.0f) * toeGrip, 0, 0);
    return *this;
}

Poser& Poser::Ankle(BodySide side, const Pose& ankle, Vec3 kneeTowards) {
    const Bone foot = OnSide(side, Bone::LeftFoot);
    Bend(foot, ankle.position, kneeTowards, KneeSide);
    Orient(foot, ankle.rotation);
    // The goal records the ankle that was asked for, not where the leg's bones ended up.
    Place(OnSide(side, Bone::LeftFootGoal), ankle);
    return *this;
}

Poser& Poser::Swing(BodySide side, float forward, float outward, float elbow) {
    constexpr float InwardTwist = 12;  // how far a relaxed arm turns inwards (degrees)
    const float out = Outward(side);
    posture[Index(OnSide(side, Bone::LeftArm))].rotation =
        Euler(-forward, 0, out * outward) * Euler(0, -out * InwardTwist, 0);
    posture[Index(OnSide(side, Bone::LeftForeArm))].rotation = Euler(-elbow, 0, 0);
    posture[Index(OnSide(side, Bone::LeftHand))].rotation = {};
    return *this;
}

Poser& Poser::Reach(BodySide side, Vec3 wrist, Vec3 elbowTowards, float twist) {
    const Bone hand = OnSide(side, Bone::LeftHand);
    const Quat half = Euler(0, -Outward(side) * twist / 2, 0);
    Bend(hand, wrist, elbowTowards, ElbowSide);
    // Both halves turn about the length of the forearm, so the wrist stays where Bend put it.
    posture[Index(ParentOf(hand))].rotation *= half;
    posture[Index(hand)].rotation = half;
    return *this;
}

void Poser::Hand(BodySide side, const Pose& wrist, Vec3 elbowTowards) {
    const Bone hand = OnSide(side, Bone::LeftHand);
    Bend(hand, wrist.position, elbowTowards, ElbowSide);
    Orient(hand, wrist.rotation);
    // The forearm takes half of the hand's twist, because the wrist would otherwise look wrung.
    const Quat turn = posture[Index(hand)].rotation;
    // Keeping only w and y leaves the part of the rotation that turns about the forearm's length.
    posture[Index(ParentOf(hand))].rotation *= Lerp(Quat(), glm::normalize(Quat(turn.w, 0, turn.y, 0)), 0.5f);
    // The forearm has just turned the hand along with it, so the hand's rotation must be set
    // again.
    Orient(hand, wrist.rotation);
}

Poser& Poser::Press(BodySide side, Vec3 wrist, Vec3 elbowTowards, Vec3 fingers, Vec3 palm) {
    // For a hanging right hand with its palm to the left, this gives straight ahead. `fingers` and
    // `palm` must not be parallel, or the product is zero.
    const Vec3 thumb = glm::cross(palm * -Outward(side), -fingers);
    Hand(side, {wrist, LookRotation(thumb, -fingers)}, elbowTowards);
    return *this;
}

Poser& Poser::Fingers(BodySide side, float curl) {
    posture[Index(OnSide(side, Bone::LeftFingers))].rotation = Euler(0, 0, -Outward(side) * curl);
    return *this;
}

Poser& Poser::Look(float yaw) {
    for (const Bone bone : {Bone::Neck, Bone::Head}) {
        // The head inherits the neck's half, so a yaw of 40 turns it by 40 in all. Repeated calls
        // add up.
        posture[Index(bone)].rotation *= Euler(0, yaw / 2, 0);
    }
    return *this;
}

Poser& Poser::Hold(const Pose& weapon, float elbowOut) {
    constexpr float GripCurl = 45;
    constexpr float ShoulderReach = 18;  // how far the left shoulder comes forward (degrees)
    // This must precede Support, because the left arm is solved from where its shoulder is.
    posture[Index(Bone::LeftShoulder)].rotation = Euler(0, ShoulderReach, 0);
    Place(Bone::WeaponGrip, weapon);
    Place(Bone::AimLine, {.position = weapon.Point(Axis::Up * BoreHeight)});
    // A grip is the weapon's pose in the hand's space, so its inverse leads from the weapon to the
    // wrist.
    Hand(BodySide::Right, weapon * RightHandGrip().Inverse(), At(Bone::Chest).rotation * Vec3(elbowOut, -1, -0.35f));
    Fingers(BodySide::Right, GripCurl).Fingers(BodySide::Left, HandguardCurl);
    return Support(weapon * Pose{.position = UsualHandguard});
}

Poser& Poser::Support(const Pose& hold) {
    Hand(BodySide::Left, hold * LeftHandGrip().Inverse(), At(Bone::Chest).rotation * Vec3(-0.55f, -1, -0.15f));
    return *this;
}

Pose Ground(float x, float z, float yaw) {
    return {{x, 0, z}, Euler(0, yaw, 0)};
}

float Sine(float phase) {
    return std::sin(2 * Pi * phase);
}

float Cosine(float phase) {
    return std::cos(2 * Pi * phase);
}

}  // namespace Content
