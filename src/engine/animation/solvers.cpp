/*
 * Adjusts bones that already have a pose, so that a figure aims, reaches for things or recoils.
 * Solvers register with the `Animator` above them on creation. Each `Solve` reads the present pose
 * from the entities and writes its result back to them, so solvers that share bones build on each
 * other's results. Recoil alone carries state from one frame to the next, as a spring that `Fire`
 * pushes.
 */
#include "engine/animation/solvers.h"

#include <algorithm>
#include <cmath>

#include "engine/animation/animator.h"
#include "engine/animation/two_bone.h"
#include "engine/scene/app.h"

namespace Engine {
namespace {

Pose LocalPoseOf(const Entity& entity) {
    return {entity.LocalPosition(), entity.LocalRotation()};
}

/// Turns a bone about its own joint by a rotation in the world's axes.
void Turn(Entity& bone, Quat turn) {
    const Quat world = bone.Rotation();
    // The local rotation times the inverse of the world rotation is the inverse of the parent's
    // rotation. It brings the turned world rotation back into the parent's space.
    bone.SetLocalRotation(glm::normalize(bone.LocalRotation() * glm::conjugate(world) * turn * world));
}

/// Yaw and pitch of a direction, in radians.
Vec2 Bearing(Vec3 direction) {
    // Straight along +z is (0, 0). Yaw grows towards +x, and pitch grows downwards: (0, -1, 1) has
    // a pitch of 45 degrees.
    return {std::atan2(direction.x, direction.z), std::atan2(-direction.y, glm::length(Flat(direction)))};
}

/// The turn from one bearing to another that adds no roll.
Quat TurnBetween(Vec2 from, Vec2 to) {
    return glm::angleAxis(to.x, Axis::Up) * glm::angleAxis(to.y - from.y, Axis::Right) *
           glm::angleAxis(-from.x, Axis::Up);
}

}  // namespace

void Solver::OnCreate() {
    animator = GetEntity().GetInParents<Animator>();
    if (animator) {
        animator->solvers.emplace_back(this);
    }
}

// Turns the links in order, each by its share of what remains, and the last by all of it. With
// shares of 0.5 and 0.5 before the last, the aim is at 1/2, then 3/4, then there.
void AimSolver::Solve() {
    const auto isThere = [](const Link& link) { return static_cast<bool>(link.bone); };
    if (!(weight > 0) || !target || !pointer || chain.empty() || !std::ranges::all_of(chain, isThere) ||
        !IsFinite(target->Position())) {
        return;
    }
    // Bearings are relative to the figure, so that it also aims correctly while a vehicle tilts it.
    const Quat body = animator->GetEntity().Rotation();
    const Quat toBody = glm::conjugate(body);
    const Entity& pivot = *chain.back().bone;
    const Vec3 fromPivot = target->Position() - pivot.Position();
    // A very near target is pushed out along its own direction. The aiming line cannot be turned
    // onto a point that is nearer to the pivot than the line itself passes.
    const Vec3 goal = pivot.Position() + Normalized(fromPivot) * std::max(glm::length(fromPivot), nearestTarget);

    const Vec2 posed = Bearing(toBody * pointer->Forward());
    Vec2 now = posed;
    for (const Link& link : chain) {
        // The line along which the pointer aims passes the pivot at this offset, so the turn has to allow for it.
        const Vec3 offset = ProjectOnPlane(pointer->Position() - pivot.Position(), pointer->Forward());
        // Worked out anew for each link, because turning a lower bone moves the pivot. The first
        // estimate ignores the offset, and the second subtracts it as that estimate would turn it.
        const Vec2 rough = Bearing(toBody * (goal - pivot.Position()));
        const Vec2 full = Bearing(toBody * (goal - pivot.Position()) - TurnBetween(now, rough) * (toBody * offset));
        // Yaw is limited relative to the posed aim, but pitch relative to the figure's horizontal.
        const float yaw = Clamp(DeltaAngle(Degrees(posed.x), Degrees(full.x)), -widestYaw, widestYaw);
        const float pitch = Clamp(full.y, -Radians(widestPitch), Radians(widestPitch));
        const Vec2 wanted = Lerp(posed, Vec2(posed.x + Radians(yaw), pitch), weight);

        const bool isLast = &link == &chain.back();
        const Vec2 next = isLast ? wanted : Lerp(now, wanted, link.share);
        const Quat turn = body * TurnBetween(now, next) * toBody;
        Turn(*link.bone, turn);
        now = next;
        for (const Ref<Entity>& companion : companions) {
            if (isLast && companion) {
                Turn(*companion, turn);
            }
        }
    }
}

// Everything is solved in the space of the upper bone's parent, so the tip needs three ancestors.
// Only rotations are written back, which leaves the bone lengths alone.
void Limb::Reach(float strength) const {
    const float reach = Clamp01(positionWeight) * strength;
    const float twist = Clamp01(rotationWeight) * strength;
    Entity* middle = tip ? tip->ParentOrNull() : nullptr;
    Entity* upper = middle ? middle->ParentOrNull() : nullptr;
    const Entity* base = upper ? upper->ParentOrNull() : nullptr;
    if (!(reach > 0 || twist > 0) || !target || !base || !IsFinite(target->Position())) {
        return;
    }
    TwoBoneLimb limb{LocalPoseOf(*upper), LocalPoseOf(*middle), LocalPoseOf(*tip)};
    // This is where the grip is now, and it is the grip, not the tip, that is to meet the target.
    // Below, `grip.Inverse()` turns the wanted grip back into a pose of the tip.
    const Pose posed = limb.upper * limb.middle * limb.tip * grip;
    const Quat targetRotation = glm::conjugate(base->Rotation()) * target->Rotation();
    const Pose held{Lerp(posed.position, base->InverseTransformPoint(target->Position()), reach),
                    Lerp(posed.rotation, targetRotation, twist)};
    const Pose wanted = held * grip.Inverse();

    limb.Reach(wanted.position);
    if (bendGoal && bendWeight > 0) {
        limb.PointJointAt(base->InverseTransformPoint(bendGoal->Position()), Clamp01(bendWeight) * strength);
    }
    upper->SetLocalRotation(limb.upper.rotation);
    middle->SetLocalRotation(limb.middle.rotation);
    tip->SetLocalRotation(glm::conjugate(limb.upper.rotation * limb.middle.rotation) * wanted.rotation);
}

void LimbSolver::Solve() {
    // The limb lets go as the state fades in: at a state weight of 0.25 it still reaches with a
    // strength of 0.75.
    Reach(releasedBy.empty() ? 1 : 1 - animator->StateWeight(releaseLayer, releasedBy));
}

void FullBodySolver::Solve() {
    leftHand.Reach();
    rightHand.Reach();
}

// Adds to the present speed, so quick shots build up. Upward kick is fixed by `magnitude`, while
// the second axis gets a random part of it to either side.
void RecoilSolver::Fire(float magnitude) {
    if (IsLive() && std::isfinite(magnitude)) {
        // A critically damped spring that starts at this speed peaks at `magnitude`.
        joltSpeed += Vec2(1, Dice().Float(-1, 1)) * (magnitude * std::exp(1.0f) / riseSeconds);
    }
}

void RecoilSolver::OnDisable() {
    jolt = joltSpeed = Vec2(0);
}

void RecoilSolver::Solve() {
    constexpr float Imperceptible = 1e-3f;
    // The speed is tested as well, because just after `Fire` the jolt is still 0 and must not be
    // cancelled.
    if (jolt.x < Imperceptible && joltSpeed.x <= 0) {
        jolt = joltSpeed = Vec2(0);
        return;
    }
    const float seconds = Time::Delta();
    const float decay = std::exp(-seconds / riseSeconds);
    // This is the exact solution for a critically damped spring, not a small-step estimate, so the
    // curve does not depend on the frame rate.
    const Vec2 drive = (joltSpeed + jolt / riseSeconds) * seconds;
    jolt = (jolt + drive) * decay;
    joltSpeed = (joltSpeed - drive / riseSeconds) * decay;
    if (!barrel) {
        return;
    }
    const Vec2 shown = jolt * Clamp01(weight);
    // Read once before the loop, so that a kick that turns the barrel does not change the axes for
    // those after it.
    const Quat axes = barrel->Rotation();
    for (const Kick& kick : kicks) {
        if (kick.bone) {
            kick.bone->SetPosition(kick.bone->Position() + axes * kick.offset * shown.x);
            Turn(*kick.bone, axes * Euler(kick.angles * Vec3(shown.x, shown.y, shown.x)) * glm::conjugate(axes));
        }
    }
}

}  // namespace Engine
