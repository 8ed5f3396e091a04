/// The actions and decisions by which an enemy walks, turns and waits.
#include <algorithm>

#include "engine/navigation/navigation_agent.h"
#include "engine/scene/scene.h"
#include "game/match/enemies/enemy_animation.h"
#include "game/match/enemies/graph_pieces.h"
#include "game/match/enemies/state_controller.h"

namespace Kestrum::Morvask2::EnemyAI {
namespace {

/// Walks from waypoint to waypoint in an endless loop, and rests at each.
class PatrolAction : public Action {
public:
    void OnEnableAction(StateController& controller) const override {
        controller.BreakOff();
        controller.personalTarget = Nowhere;
        controller.coverSpot = Nowhere;
    }

    void Act(StateController& controller) const override {
        const std::vector<Vec3>& points = controller.patrolWayPoints;
        if (controller.IsMine() && points.empty()) {
            return;
        }
        controller.focusSight = false;
        controller.nav->speed = controller.General().patrolSpeed;
        if (!controller.IsMine()) {
            return;
        }
        EnemyVariables& variables = controller.variables;
        if (controller.nav->HasArrived()) {
            variables.patrolTimer += Time::Delta();
        }
        if (variables.patrolTimer >= controller.General().patrolWaitTime) {
            variables.waypointIndex = (variables.waypointIndex + 1) % static_cast<int>(points.size());
            variables.patrolTimer = 0;
        }
        controller.HeadFor(points[variables.waypointIndex]);
    }
};

/// A patrol for an enemy that may have to put away a launcher first.
class GuardAction final : public PatrolAction {
public:
    void OnEnableAction(StateController& controller) const override {
        PatrolAction::OnEnableAction(controller);
        controller.enemyAnimation->AbortPendingAimRPG();
        controller.enemyAnimation->ChangeWeapon(Enemy::HeldWeapon::Rifle);
    }
};

void RunToPointOfInterest(StateController& controller) {
    controller.nav->speed = controller.General().chaseSpeed;
    if (controller.IsMine()) {
        controller.HeadFor(controller.personalTarget);
    }
}

/// Runs to the point of interest, and follows it when a new noise moves it.
class SearchAction final : public Action {
public:
    void OnEnableAction(StateController& controller) const override {
        controller.BreakOff();
        controller.coverSpot = Nowhere;
    }

    void Act(StateController& controller) const override { RunToPointOfInterest(controller); }
};

/// Runs to where the point of interest was when the state began.
class GoToShotSpotAction final : public Action {
public:
    void OnEnableAction(StateController& controller) const override {
        controller.BreakOff();
        RunToPointOfInterest(controller);
    }
};

/// Turns to the point of interest, and then sidesteps to the enemy's previous destination. The enemy aims while its
/// shot is clear. Only `ExitFocusAction` ends the sidestep.
class FocusMoveAction final : public Action {
public:
    explicit FocusMoveAction(const Settings& settings) : clearShot(settings.DecisionAt("clearShotDecision")) {}

    void OnEnableAction(StateController& controller) const override {
        controller.MemoryOf(this) = {.currentDest = controller.nav->Destination()};
        controller.focusSight = true;
    }

    void Act(StateController& controller) const override {
        Memory& move = controller.MemoryOf(this);
        if (!move.aligned) {
            Align(controller, move);
            return;
        }
        const bool haveClearShot = clearShot->Decide(controller);
        if (haveClearShot == std::exchange(move.hadClearShot, haveClearShot)) {
            return;
        }
        controller.enemyAnimation->SetAiming(haveClearShot);
        if (haveClearShot && move.currentDest != controller.coverSpot) {
            controller.HeadFor(controller.Position());
        }
    }

private:
    static void Align(StateController& controller, Memory& move) {
        if (controller.enemyAnimation->IsTurning()) {
            controller.Halt();
            return;
        }
        move.aligned = true;
        controller.enemyAnimation->SetStrafing(true);
        controller.HeadFor(move.currentDest);
        controller.nav->speed = controller.General().evadeSpeed;
    }

    DecisionRef clearShot;
};

/// Keeps the point of interest on the target. The enemy stands still or crouches.
class SpotFocusAction final : public Action {
public:
    explicit SpotFocusAction(const Settings& settings) : isCrouch(settings.Or("isCrouch", false)) {}

    void OnEnableAction(StateController& controller) const override { controller.doShot = false; }

    void Act(StateController& controller) const override {
        if (controller.Target()) {
            controller.personalTarget = controller.AimTarget()->Position();
        }
        if (isCrouch) {
            controller.enemyAnimation->SetCrouch(true);
            controller.enemyAnimation->TurnTowards(controller.personalTarget);
        } else {
            controller.Halt();
        }
    }

private:
    bool isCrouch;
};

/// Crouches, facing a distant target.
class TargetFarAction final : public Action {
public:
    void OnEnableAction(StateController& controller) const override { controller.enemyAnimation->SetCrouch(true); }

    void Act(StateController& controller) const override {
        if (controller.IsMine() && controller.Target()) {
            controller.personalTarget = controller.AimTarget()->Position();
        }
        if (controller.enemyAnimation->IsCrouching()) {
            controller.enemyAnimation->TurnTowards(controller.personalTarget);
        }
    }
};

/// Drops every alert and stands still.
class ExitFocusAction final : public Action {
public:
    void OnEnableAction(StateController& controller) const override {
        controller.focusSight = false;
        controller.variables.feelAlert = false;
        controller.variables.hearAlert = false;
        controller.enemyAnimation->SetStrafing(false);
        controller.Halt();
    }
};

/// Ducks at the sound of a gun, and forgets its cover.
class GuardGunSoundAction final : public Action {
public:
    void OnEnableAction(StateController& controller) const override {
        controller.focusSight = false;
        controller.enemyAnimation->AbortPendingAim();
        controller.enemyAnimation->SetCrouch(true);
        controller.coverSpot = Nowhere;
    }
};

class ReachedPointDecision final : public Decision {
public:
    bool Decide(StateController& controller) const override { return controller.nav->HasArrived(); }
};

/// True if the enemy is too far from all its waypoints to follow anybody any farther.
class StrayedDecision final : public Decision {
public:
    explicit StrayedDecision(const Settings& settings) : distance(settings.Or("distance", 70.0f)) {}

    bool Decide(StateController& controller) const override {
        const std::vector<Vec3>& points = controller.patrolWayPoints;
        return !points.empty() && std::ranges::none_of(points, [&](Vec3 point) {
            return glm::distance(point, controller.Position()) < distance;
        });
    }

private:
    float distance;  ///< m
};

/// True if the target is too far away for a good shot, and the enemy may still go nearer.
class PursueDecision final : public Decision {
public:
    explicit PursueDecision(const Settings& settings)
        : outOfRange(settings.DecisionAt("outOfRange")), strayed(settings.DecisionAt("strayed")) {}

    bool Decide(StateController& controller) const override {
        return outOfRange->Decide(controller) && !strayed->Decide(controller);
    }

private:
    DecisionRef outOfRange;
    DecisionRef strayed;
};

/// True once the enemy has been in the state for a random time.
class WaitedDecision final : public Decision {
public:
    explicit WaitedDecision(const Settings& settings)
        : minTimeToWait(settings.entry["minTimeToWait"].Required().Or(0.0f)),
          maxTimeToWait(settings.Or("maxTimeToWait", minTimeToWait)) {
        settings.entry.Expect(minTimeToWait <= maxTimeToWait, "has its times the wrong way round");
    }

    void OnEnableDecision(StateController& controller) const override {
        controller.MemoryOf(this).deadline = Time::Now() + Dice().Float(minTimeToWait, maxTimeToWait);
    }

    bool Decide(StateController& controller) const override {
        return Time::Now() >= controller.MemoryOf(this).deadline;
    }

private:
    float minTimeToWait;  ///< s
    float maxTimeToWait;  ///< s
};

}  // namespace

void AddMovementKinds(GraphPieces& pieces) {
    pieces.AddKind<PatrolAction>("Patrol");
    pieces.AddKind<GuardAction>("Guard");
    pieces.AddKind<SearchAction>("Search");
    pieces.AddKind<GoToShotSpotAction>("GoToShotSpot");
    pieces.AddKind<FocusMoveAction>("FocusMove");
    pieces.AddKind<SpotFocusAction>("SpotFocus");
    pieces.AddKind<TargetFarAction>("TargetFar");
    pieces.AddKind<ExitFocusAction>("ExitFocus");
    pieces.AddKind<GuardGunSoundAction>("GuardGunSound");
    // These two do nothing.
    pieces.AddKind<Action>("GuardSearch");
    pieces.AddKind<Action>("DebugAim");
    pieces.AddKind<ReachedPointDecision>("ReachedPoint");
    pieces.AddKind<StrayedDecision>("Strayed");
    pieces.AddKind<PursueDecision>("Pursue");
    pieces.AddKind<WaitedDecision>("Waited");
}

}  // namespace Kestrum::Morvask2::EnemyAI
