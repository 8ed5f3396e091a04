#pragma once

#include "game/match/enemies/enemy_behaviour.h"

namespace Engine {
class AimSolver;
class Animator;
class LimbSolver;
}  // namespace Engine

namespace Kestrum::Morvask2::EnemyAI {

/// Carries out what an enemy's mind wants. It tells the animator where the agent would like to go, moves the agent by
/// the clips' root motion, and raises the weapon once the body faces its target.
class EnemyAnimation final : public Component {
public:
    void SetupEnemyAnimationValues();
    void ChangeWeapon(Enemy::HeldWeapon weapon);
    void EnemyHit() const;
    void Reload() const;
    void SetCrouch(bool value) const;
    bool IsCrouching() const;
    void SetStrafing(bool value);
    /// One frame's share of a quick pivot. `Nowhere` keeps the facing.
    void TurnTowards(Vec3 point) const;
    /// Leaves the bones as they are, for the dead body to take over.
    void Stop();

    // A requested aim begins when the enemy focuses on a point and has turned to it.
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

    /// Degrees from straight ahead to the attended point, as last measured while aiming.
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
    /// Answers the degrees that are left for the clips to turn.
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
