#pragma once

#include "game/match/enemies/enemy_behaviour.h"

namespace Engine {
class AimSolver;
class Animator;
class LimbSolver;
}  // namespace Engine

namespace Kestrum::Morvask2::EnemyAI {

/// Carries out what an enemy's `StateController` decides. It tells the animator where the navigation agent would like
/// to go, moves the agent by the clips' root motion, and raises the weapon once the body faces its target.
class EnemyAnimation final : public Component {
public:
    void SetupEnemyAnimationValues();
    void ChangeWeapon(Enemy::HeldWeapon weapon);
    void EnemyHit() const;
    void Reload() const;
    void SetCrouch(bool value) const;
    bool IsCrouching() const;
    void SetStrafing(bool value);
    /// Turns the body quickly towards a point, by one frame's step. Does nothing for `Nowhere`.
    void TurnTowards(Vec3 point) const;
    /// Freezes the pose. The dead body has an animator of its own.
    void Stop();

    // With a pending aim, the enemy first turns to the point of interest, and then aims.
    void ActivatePendingAim() { pendingAim = true; }
    void AbortPendingAim();
    void ActivateAimRPG() { pendingAimRPG = true; }
    void AbortPendingAimRPG();
    void SetAiming(bool value);
    bool IsAiming() const { return aiming; }
    bool IsAimingRPG() const { return aimingRpg; }
    bool IsLauncherShouldered() const;
    /// Whether the barrel has come all the way onto the target.
    bool IsAimSteady() const;

    /// The angle in degrees between the enemy's forward direction and the point of interest. It is updated only while
    /// the enemy aims.
    float CurrentAimAngleGap() const { return currentAimAngleGap; }
    bool IsTurning() const { return angularSpeed != 0; }

    void OnCreate() override;
    void OnUpdate() override;
    void OnLateUpdate() override;

    Ref<StateController> controller;
    Ref<Animator> anim;
    Ref<AimSolver> aimIk;
    Ref<LimbSolver> limbIk;

private:
    /// Turns the body, and returns the angle by which the turning clips must still turn it, in degrees.
    float Steer(Vec3 velocity);
    void BeginPendingAims();
    void SetAimingRPG(bool value);
    bool AimIK_Active() const;
    void ApplyRootMotion() const;

    bool strafing = false;
    bool aiming = false;
    bool aimingRpg = false;
    bool pendingAim = false;
    bool pendingAimRPG = false;
    float currentAimAngleGap = 0;
    float angularSpeed = 0;  ///< rad/s
    float weightV = 0;
};

}  // namespace Kestrum::Morvask2::EnemyAI
