/*
 * Turns the wishes of the navigation agent and the `StateController` into animator parameters, and
 * feeds the resulting root motion back to the agent. Each update steers the body and sets the
 * speeds, and the late update then blends the aim solver in or out. Aiming has two stages: a
 * pending flag waits until `Steer` finds the body facing its target, and only then is the animator
 * told to raise the weapon. Updates and root motion do nothing while the controller is inactive.
 */
#include "game/match/enemies/enemy_animation.h"

#include "engine/animation/animator.h"
#include "engine/animation/solvers.h"
#include "engine/navigation/navigation_agent.h"
#include "engine/scene/scene.h"
#include "game/match/enemies/enemy_weapon.h"
#include "game/match/enemies/state_controller.h"

namespace Kestrum::Morvask2::EnemyAI {
namespace {

constexpr int WeaponLayer = 1;
constexpr float weightSmoothTime = 0.2f;  ///< s
// The weight nears 1 ever more slowly under `SmoothDamp`, so a test for exactly 1 could wait very
// long.
constexpr float SteadyAimWeight = 0.999f;
constexpr float IdleAimWeight = 0.01f;
constexpr float PivotRate = 10;     ///< per second
constexpr float PivotDeadzone = 5;  ///< degrees

}  // namespace

void EnemyAnimation::OnCreate() {
    // From here on, the clips move the agent: `ApplyRootMotion` runs whenever the animator reports
    // movement.
    anim->moved.Add(this, &EnemyAnimation::ApplyRootMotion);
}

void EnemyAnimation::SetupEnemyAnimationValues() {
    limbIk->target = controller->enemyBehaviour->CurrentWeapon().LeftHandIK;
    anim->SetTrigger("ChangeWeapon");
    anim->SetInt("Weapon", static_cast<int>(controller->Class().weaponType));
}

void EnemyAnimation::ChangeWeapon(Enemy::HeldWeapon weapon) {
    Enemy::EnemyBehaviour& enemy = *controller->enemyBehaviour;
    // The weapon must be swapped first, because the left hand's target below is read from the new
    // one.
    enemy.ChangeWeapon(weapon);
    limbIk->target = enemy.CurrentWeapon().LeftHandIK;
    // The trigger is set only for a real change, or the enemy would play the weapon change again
    // for what it already holds.
    if (anim->GetInt("Weapon") != static_cast<int>(weapon)) {
        anim->SetTrigger("ChangeWeapon");
        anim->SetInt("Weapon", static_cast<int>(weapon));
    }
}

void EnemyAnimation::EnemyHit() const {
    anim->SetTrigger("Hit");
}

void EnemyAnimation::Reload() const {
    anim->SetTrigger("Reload");
}

void EnemyAnimation::SetCrouch(bool value) const {
    anim->SetBool("Crouch", value);
}

bool EnemyAnimation::IsCrouching() const {
    return anim->GetBool("Crouch");
}

void EnemyAnimation::SetStrafing(bool value) {
    strafing = value;
    anim->SetBool("Strafe", value);
}

void EnemyAnimation::TurnTowards(Vec3 point) const {
    Entity& body = GetEntity();
    if (!IsFinite(point)) {
        return;
    }
    // Turn only about the vertical axis, because a body that leaned towards a high target would stay tilted.
    const Vec3 towards = Flat(point - body.Position());
    if (Angle(body.Forward(), towards) > PivotDeadzone) {
        // Each frame covers a share of the remaining angle. At 60 frames per second the share is a
        // sixth, so a gap of 90 degrees shrinks by 15 in the first frame, and the turn slows down
        // towards its end.
        body.SetRotation(Slerp(body.Rotation(), LookRotation(towards), Time::Delta() * PivotRate));
    }
}

void EnemyAnimation::Stop() {
    anim->SetEnabled(false);
    aimIk->SetEnabled(false);
    limbIk->SetEnabled(false);
    // The component goes off as well, because its late update could switch the aim solver on
    // again.
    SetEnabled(false);
}

// ---- Aiming

void EnemyAnimation::AbortPendingAim() {
    // Drops the waiting request and also lowers a weapon that is already raised.
    pendingAim = false;
    SetAiming(false);
}

void EnemyAnimation::AbortPendingAimRPG() {
    pendingAimRPG = false;
    SetAimingRPG(false);
}

void EnemyAnimation::SetAiming(bool value) {
    aiming = value;
    anim->SetBool("Aim", value);
}

void EnemyAnimation::SetAimingRPG(bool value) {
    aimingRpg = value;
    anim->SetBool("RpgAim", value);
}

void EnemyAnimation::BeginPendingAims() {
    // The flag is cleared as it is read, so a request raises the weapon once, although this runs
    // in every focused frame in which the body faces its target.
    if (std::exchange(pendingAim, false)) {
        SetAiming(true);
    }
    if (std::exchange(pendingAimRPG, false)) {
        SetAimingRPG(true);
    }
}

bool EnemyAnimation::IsLauncherShouldered() const {
    // The state's name alone is not enough, since the launcher is still moving during a blend.
    return anim->CurrentState(WeaponLayer) == "Rpg_aim" && !anim->InTransition(WeaponLayer);
}

bool EnemyAnimation::IsAimSteady() const {
    return aimIk->weight >= SteadyAimWeight;
}

bool EnemyAnimation::AimIK_Active() const {
    // While the rifle is being drawn or raised, the solver must stay out, or it would pull the
    // half-raised weapon onto the target. The launcher is stricter and needs its aiming state to
    // be fully reached.
    if (aiming && !anim->InTransition(WeaponLayer, "AnyState -> rifle_idle") &&
        !anim->InTransition(WeaponLayer, "rifle_idle -> rifle_aim")) {
        return true;
    }
    return aimingRpg && !pendingAimRPG && IsLauncherShouldered();
}

void EnemyAnimation::OnLateUpdate() {
    if (!controller->IsActive()) {
        return;
    }
    const bool active = AimIK_Active();
    // After losing its target, the enemy keeps aiming at it until the weapon is lowered.
    if (const Ref<Entity> target = controller->AimTarget()) {
        aimIk->target = target;
    }
    aimIk->weight = SmoothDamp(aimIk->weight, active ? 1 : 0, weightV, weightSmoothTime, Time::Delta());
    // The solver stays on while its weight fades, so the weapon does not jump when aiming ends.
    aimIk->SetEnabled(active || aimIk->weight >= IdleAimWeight);

    if ((aiming || aimingRpg) && IsFinite(controller->personalTarget)) {
        // This angle includes height. A target 10 m ahead and 10 m up gives 45 degrees even when
        // the body faces it.
        currentAimAngleGap = Angle(GetEntity().Forward(), controller->personalTarget - GetEntity().Position());
    }
}

// ---- Moving

void EnemyAnimation::OnUpdate() {
    if (!controller->IsActive()) {
        return;
    }
    const GeneralStats& stats = controller->General();
    const Vec3 velocity = controller->nav->DesiredVelocity();
    // If the way leads backwards, the enemy turns before it runs.
    const float speed = std::max(glm::dot(velocity, GetEntity().Forward()), 0.0f);
    // `Steer` may turn the body, so it runs before the strafe direction is put into the body's
    // axes. An angle of 90 degrees and a response time of 0.5 s give about 3.1 rad/s.
    angularSpeed = Radians(Steer(velocity)) / stats.angleResponseTime;
    const Vec3 strafe = Normalized(GetEntity().InverseTransformDirection(Flat(velocity)));

    const float seconds = Time::Delta();
    anim->SetFloat("Speed", speed, stats.speedDampTime, seconds);
    anim->SetFloat("AngularSpeed", angularSpeed, stats.angularSpeedDampTime, seconds);
    anim->SetFloat("H", strafe.x, stats.speedDampTime, seconds);
    anim->SetFloat("V", strafe.z, stats.speedDampTime, seconds);
}

float EnemyAnimation::Steer(Vec3 velocity) {
    Entity& body = GetEntity();
    const bool focused = controller->focusSight;
    Vec3 wanted = velocity;
    if (focused) {
        wanted = IsFinite(controller->personalTarget) ? Flat(controller->personalTarget - body.Position()) : Vec3();
    }
    const float angle = SignedAngle(body.Forward(), wanted, Axis::Up);

    // When strafing, the body is set straight onto the target, and the angle from before that turn
    // is returned. Pending aims are not begun on this path.
    if (strafing) {
        if (focused) {
            body.LookAt(body.Position() + wanted);
        }
        return angle;
    }
    // Outside the dead zone the turning clips do the work. Inside it, the body is set directly and
    // 0 is returned, which also makes `IsTurning` false.
    if (std::abs(angle) >= controller->General().angleDeadzone) {
        return angle;
    }
    body.LookAt(body.Position() + velocity);
    if (focused) {
        BeginPendingAims();
    }
    return 0;
}

void EnemyAnimation::ApplyRootMotion() const {
    // A frame without elapsed time gives no usable velocity.
    if (!controller->IsActive() || Time::Delta() <= 0) {
        return;
    }
    controller->nav->SetVelocity(anim->Velocity());
    // While strafing, `Steer` decides the rotation, and the clips' own rotation would work against
    // it.
    if (!strafing) {
        GetEntity().SetRotation(anim->RootRotation());
    }
}

}  // namespace Kestrum::Morvask2::EnemyAI
