#pragma once

#include <string>
#include <vector>

#include "engine/animation/skeleton.h"
#include "engine/scene/component.h"

namespace Engine {

class Animator;

/// Adjusts the posture of an `Animator` after OnLateUpdate. A solver sits on the animator's entity or below it.
/// An animator runs its solvers in the order in which they were added, and skips those that are not enabled.
/// A solver that lacks a bone or its target does nothing. Every weight is clamped to 0..1.
class Solver : public Component {
public:
    void OnCreate() override;
    virtual void Solve() = 0;

protected:
    Ref<Animator> animator;
};

/// Turns a chain of bones until the +Z of `pointer`, which the chain carries, points at the target.
class AimSolver : public Solver {
public:
    struct Link {
        Ref<Entity> bone;
        float share = 1;  ///< fraction of the remaining turn that this bone takes
    };

    Ref<Entity> target;
    float weight = 1;

    Ref<Entity> pointer;
    std::vector<Link> chain;              ///< from the root outwards; the last takes all of the remaining turn
    std::vector<Ref<Entity>> companions;  ///< bones beside the last link that turn with it
    float widestYaw = 80;                 ///< largest yaw to either side of the clip's own aim (degrees)
    float widestPitch = 89;               ///< largest pitch above or below the figure's own level (degrees)
    float nearestTarget = 1.5f;           ///< distance from the last link (m); a nearer target counts as this far away

    void Solve() override;
};

/// Turns the head to look at the target: an aim whose pointer is the face.
class LookAtSolver final : public AimSolver {};

/// Puts the end of an arm or a leg on a target.
struct Limb {
    Ref<Entity> target;
    float positionWeight = 1;
    float rotationWeight = 1;
    Ref<Entity> bendGoal;  ///< the elbow or knee points at it; if empty, the clip decides
    float bendWeight = 0;

    Ref<Entity> tip;  ///< the hand or foot; its parent and grandparent are the limb's bones
    Pose grip;        ///< the pose in the tip's space that is to coincide with the target

    /// Moves the limb to its target. `strength` scales the position, rotation and bend weights.
    void Reach(float strength = 1) const;
};

/// Holds one limb on its target, such as a hand on a weapon.
class LimbSolver final : public Solver, public Limb {
public:
    /// While the animator is in this state, the limb lets go, as a hand does to change a magazine.
    std::string releasedBy;
    int releaseLayer = 0;

    void Solve() override;
};

/// Puts both hands on something, such as a steering wheel. The weights of the hands start at 0.
class FullBodySolver final : public Solver {
public:
    Limb leftHand{.positionWeight = 0, .rotationWeight = 0};
    Limb rightHand{.positionWeight = 0, .rotationWeight = 0};

    void Solve() override;
};

/// Adds the jolt of a shot to the posture. The jolts of shots in quick succession add up.
class RecoilSolver final : public Solver {
public:
    /// How far one bone moves at the peak of a jolt of magnitude 1, measured along and about the axes of `barrel`.
    struct Kick {
        Ref<Entity> bone;
        Vec3 offset;  ///< m
        Vec3 angles;  ///< degrees; the yaw goes to a random side with each shot
    };

    Ref<Entity> barrel;
    std::vector<Kick> kicks;
    float weight = 1;
    /// The time from the shot to the peak of the jolt. After about six times as long, the jolt has faded.
    float riseSeconds = 0.04f;

    void Fire(float magnitude);
    void Solve() override;
    void OnDisable() override;

private:
    Vec2 jolt;  ///< x backwards, y sideways
    Vec2 joltSpeed;
};

}  // namespace Engine
