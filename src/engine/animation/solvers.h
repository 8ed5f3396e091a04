#pragma once

#include <string>
#include <vector>

#include "engine/animation/skeleton.h"
#include "engine/scene/component.h"

namespace Engine {

class Animator;

/// Bends the posture that an `Animator` has made, after OnLateUpdate. It sits on the animator's entity or below it.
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
        float share = 1;  ///< of the turn that is still needed when this bone's moment comes
    };

    Ref<Entity> target;
    float weight = 1;

    Ref<Entity> pointer;
    std::vector<Link> chain;              ///< from the root outwards; the last takes the rest
    std::vector<Ref<Entity>> companions;  ///< bones beside the last link that turn with it
    float widestYaw = 80;                 ///< degrees to either side of where the clip points
    float widestPitch = 89;               ///< degrees above or below the level
    float nearestTarget = 1.5f;           ///< m from the last link; a nearer target is taken to be this far

    void Solve() override;
};

/// Turns the head to look at the target: an aim whose pointer is the face.
class LookAtSolver final : public AimSolver {};

/// Puts the end of an arm or a leg on a target.
struct Limb {
    Ref<Entity> target;
    float positionWeight = 1;
    float rotationWeight = 1;
    Ref<Entity> bendGoal;  ///< the elbow or knee points at it; without one, it stays as the clip has it
    float bendWeight = 0;

    Ref<Entity> tip;  ///< the hand or foot; its parent and grandparent are the limb's bones
    Pose grip;        ///< the frame in the tip's space that is brought onto the target

    /// `strength` scales all three weights.
    void Reach(float strength = 1) const;
};

/// One limb: a hand on a weapon.
class LimbSolver final : public Solver, public Limb {
public:
    /// A state in which the limb lets go whatever its weights are, as a hand does to change a magazine.
    std::string releasedBy;
    int releaseLayer = 0;

    void Solve() override;
};

/// Both hands on something that is not carried, such as a steering wheel. Their weights start at 0.
class FullBodySolver final : public Solver {
public:
    Limb leftHand{.positionWeight = 0, .rotationWeight = 0};
    Limb rightHand{.positionWeight = 0, .rotationWeight = 0};

    void Solve() override;
};

/// Adds the jolt of a shot to the posture. Shots in quick succession pile up.
class RecoilSolver final : public Solver {
public:
    /// What a jolt of magnitude 1 does to one bone at its height, in the axes of `barrel`.
    struct Kick {
        Ref<Entity> bone;
        Vec3 offset;  ///< m
        Vec3 angles;  ///< degrees; the yaw goes to a random side with each shot
    };

    Ref<Entity> barrel;
    std::vector<Kick> kicks;
    float weight = 1;
    float riseSeconds = 0.04f;  ///< from the shot to the height of the jolt; it has died away after about six of these

    void Fire(float magnitude);
    void Solve() override;
    void OnDisable() override;

private:
    Vec2 jolt;  ///< x backwards, y sideways
    Vec2 joltSpeed;
};

}  // namespace Engine
