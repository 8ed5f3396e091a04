/// The actions and decisions by which an enemy shoots and reloads.
#include "engine/physics/physics.h"
#include "engine/render/particles.h"
#include "engine/scene/scene.h"
#include "game/base/framework/game_layers.h"
#include "game/match/enemies/enemy_animation.h"
#include "game/match/enemies/enemy_health.h"
#include "game/match/enemies/enemy_weapon.h"
#include "game/match/enemies/graph_pieces.h"
#include "game/match/enemies/state_controller.h"
#include "game/match/soldier/target_dedector.h"

namespace Kestrum::Morvask2::EnemyAI {
namespace {

using Enemy::HeldWeapon;

constexpr float PointBlank = 0.5f;      ///< m from the muzzle; at a nearer target, the enemy fires at any angle
constexpr float LocalShotPause = 0.1f;  ///< s, at a `shotRateFactor` of 1

/// The wait between aiming at the target and opening fire.
class AimSettling {
public:
    AimSettling(const Settings& settings, float usualDelay)
        : startShootDelay(settings.Or("startShootDelay", usualDelay)), aimAngleGap(settings.Or("aimAngleGap", 50.0f)) {}

    /// This adds the frame's time to the wait, so call it once in each frame while the weapon is raised.
    bool IsOver(StateController& controller) const {
        const Vec3 muzzle = controller.enemyBehaviour->CurrentWeapon().FirePoint->Position();
        if (controller.enemyAnimation->CurrentAimAngleGap() >= aimAngleGap &&
            glm::distance(controller.personalTarget, muzzle) > PointBlank) {
            return false;
        }
        if (controller.variables.startShootTimer >= startShootDelay) {
            return true;
        }
        controller.variables.startShootTimer += Time::Delta();
        return false;
    }

private:
    float startShootDelay;  ///< s
    float aimAngleGap;      ///< degrees
};

void BeginBurst(StateController& controller) {
    EnemyVariables& variables = controller.variables;
    variables.shotsInRound = Dice().Int(StateController::maximumBurst / 2, StateController::maximumBurst);
    variables.currentShots = 0;
    variables.startShootTimer = 0;
    variables.waitInCoverTimer = 0;
    controller.enemyAnimation->ActivatePendingAim();
}

/// Stands, raises the rifle and asks the controller for a burst.
class AttackAction final : public Action {
public:
    explicit AttackAction(const Settings& settings) : settling(settings, 0.2f) {}

    void OnEnableAction(StateController& controller) const override {
        EnemyAnimation& animation = *controller.enemyAnimation;
        controller.doShot = false;
        animation.SetCrouch(false);
        animation.AbortPendingAimRPG();
        animation.ChangeWeapon(HeldWeapon::Rifle);
        BeginBurst(controller);
    }

    void Act(StateController& controller) const override {
        controller.focusSight = true;
        if (controller.enemyAnimation->IsAiming() && settling.IsOver(controller)) {
            controller.doShot = true;
        }
        controller.variables.blindEngageTimer += Time::Delta();
    }

private:
    AimSettling settling;
};

/// Silent fire that each client computes for itself. It hurts only what has a `HealthManager`.
class FarAttackAction final : public Action {
public:
    explicit FarAttackAction(const Settings& settings) : settling(settings, 0.2f) {}

    void OnEnableAction(StateController& controller) const override { BeginBurst(controller); }

    void Act(StateController& controller) const override {
        controller.focusSight = true;
        if (controller.enemyAnimation->IsAiming() && settling.IsOver(controller) && !controller.reloading) {
            Shoot(controller);
        }
        controller.variables.blindEngageTimer += Time::Delta();
    }

private:
    static void Shoot(StateController& controller) {
        float& timer = controller.variables.shotTimer;
        if (timer >= 2 * Time::Delta() + LocalShotPause) {
            controller.bullets = std::max(controller.bullets - 1, 0);
            ++controller.variables.currentShots;
            timer = 0;
            return;
        }
        if (timer == 0 && Time::Delta() > 0 && IsFinite(controller.personalTarget)) {
            CastLocalShot(controller);
        }
        timer += controller.Class().shotRateFactor * Time::Delta();
    }

    static void CastLocalShot(StateController& controller) {
        const Enemy::EnemyWeapon& weapon = controller.enemyBehaviour->CurrentWeapon();
        const Vec3 direction = controller.personalTarget - weapon.FirePoint->Position();
        const std::optional<RaycastHit> hit = controller.TraceShot(direction, controller.RandomImprecision());
        weapon.Flash(controller.personalTarget);
        if (!hit || hit->GetEntity().Root().Layer() != GameLayers::PLAYER) {
            return;
        }
        if (const Ref<HealthManager> health = hit->GetEntity().Get<HealthManager>()) {
            health->TakeDamage(
                {hit->point, direction, controller.Class().bulletDamage, hit->collider, controller.GetEntity()});
        }
    }

    AimSettling settling;
};

bool TargetSitsInArmour(const StateController& controller) {
    using Status = Player::TargetDedector::PlayerVehicleStatus;
    const Status status = controller.Target() ? controller.Target()->vehicleStatus : Status::noVehicle;
    return status == Status::inArmoredVehicle || status == Status::inArmedVehicle;
}

/// Shoulders the launcher and asks the controller for a rocket. A reload cancels that request, and so does a target who
/// has left his armoured vehicle.
class AntiTankAttackAction final : public Action {
public:
    explicit AntiTankAttackAction(const Settings& settings) : settling(settings, 2) {}

    void OnEnableAction(StateController& controller) const override {
        EnemyAnimation& animation = *controller.enemyAnimation;
        controller.doShot = false;
        animation.AbortPendingAim();
        animation.ChangeWeapon(HeldWeapon::Launcher);
        animation.ActivateAimRPG();
    }

    void Act(StateController& controller) const override {
        controller.focusSight = true;
        const bool isReady = controller.enemyAnimation->IsAimingRPG() && settling.IsOver(controller);
        controller.doFireRocket = (isReady || controller.doFireRocket) && TargetSitsInArmour(controller);
    }

private:
    AimSettling settling;
};

/// Holds fire, and reloads whatever is empty.
class ReloadAction final : public Action {
public:
    void Act(StateController& controller) const override {
        controller.doShot = false;
        controller.doFireRocket = false;
        const bool needsRocket = controller.enemyBehaviour->HasAntiTank() && controller.rocket <= 0;
        if (!controller.reloading && (controller.bullets <= 0 || needsRocket)) {
            controller.enemyAnimation->Reload();
            controller.reloading = true;
        }
    }
};

class EndBurstDecision final : public Decision {
public:
    bool Decide(StateController& controller) const override {
        return controller.variables.currentShots >= controller.variables.shotsInRound || controller.bullets <= 0;
    }
};

/// True if the target is nearer than a distance or, with `greater`, farther. False without a target.
class DistanceTargetDecision : public Decision {
public:
    explicit DistanceTargetDecision(const Settings& settings)
        : DistanceTargetDecision(settings.Or("distance", 20.0f), settings.Or("greater", false)) {}

    bool Decide(StateController& controller) const override {
        if (!controller.Target()) {
            return false;
        }
        const float gap = glm::distance(controller.Position(), controller.AimTarget()->Position());
        return greater ? gap > distance : gap < distance;
    }

protected:
    DistanceTargetDecision(float distance, bool greater) : distance(distance), greater(greater) {}

private:
    float distance;  ///< m
    bool greater;
};

class AdvanceShotDecision final : public DistanceTargetDecision {
public:
    explicit AdvanceShotDecision(const Settings& settings)
        : DistanceTargetDecision(settings.Or("closeDistance", 15.0f), false) {}
};

/// True if the enemy has a launcher and a clear shot, has not fired a rocket lately, and its target sits in an armoured
/// or armed vehicle. While it waits after a rocket, this also loads the next one.
class AntiTankDecision final : public Decision {
public:
    explicit AntiTankDecision(const Settings& settings)
        : coolDown(settings.Or("rocketCoolDownTime", 30.0f)), clearShot(settings.DecisionAt("clearShot")) {}

    bool Decide(StateController& controller) const override {
        if (!controller.enemyBehaviour->HasAntiTank()) {
            return false;
        }
        if (Time::Now() - controller.variables.lastFireRocketTime < coolDown) {
            controller.rocket = 1;
            return false;
        }
        return TargetSitsInArmour(controller) && clearShot->Decide(controller);
    }

private:
    float coolDown;  ///< s
    DecisionRef clearShot;
};

class InArmourDecision final : public Decision {
public:
    bool Decide(StateController& controller) const override { return TargetSitsInArmour(controller); }
};

class ReloadRpgDecision final : public Decision {
public:
    bool Decide(StateController& controller) const override { return controller.rocket <= 0; }
};

}  // namespace

void AddCombatKinds(GraphPieces& pieces) {
    pieces.AddKind<AttackAction>("Attack");
    pieces.AddKind<FarAttackAction>("FarAttack");
    pieces.AddKind<AntiTankAttackAction>("AntiTankAttack");
    pieces.AddKind<ReloadAction>("Reload");
    pieces.AddKind<EndBurstDecision>("EndBurst");
    pieces.AddKind<DistanceTargetDecision>("DistanceTarget");
    pieces.AddKind<AdvanceShotDecision>("AdvanceShot");
    pieces.AddKind<AntiTankDecision>("AntiTank");
    pieces.AddKind<InArmourDecision>("InArmour");
    pieces.AddKind<ReloadRpgDecision>("ReloadRpg");
}

}  // namespace Kestrum::Morvask2::EnemyAI
