/// The actions and decisions by which an enemy finds cover, and leaves it.
#include <algorithm>

#include "engine/navigation/navigation_agent.h"
#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/match/enemies/cover_lookup.h"
#include "game/match/enemies/enemy_animation.h"
#include "game/match/enemies/enemy_calls.h"
#include "game/match/enemies/graph_pieces.h"
#include "game/match/enemies/state_controller.h"

namespace Kestrum::Morvask2::EnemyAI {
namespace {

constexpr float SecondsWithoutCover = 0.1f;
constexpr float AtSpotDistance = 0.5f;  ///< m

void ClaimSpot(StateController& controller, Vec3 spot) {
    controller.coverSpot = spot;
    controller.enemyBehaviour->view->Call(EnemyCalls::ChangeCoverSpot, Online::Target::Others, spot);
}

/// Ends the burst, and runs to the place that `Choose` returns on the owner's client.
class DashAction : public Action {
public:
    void OnEnableAction(StateController& controller) const final {
        controller.BreakOff();
        if (controller.IsMine()) {
            controller.HeadFor(Choose(controller));
        }
        controller.nav->speed = controller.General().evadeSpeed;
        controller.variables.currentShots = controller.variables.shotsInRound;
    }

private:
    virtual Vec3 Choose(StateController& controller) const = 0;
};

/// Runs to the enemy's present cover, or to the nearest free one if that is closer to the target. A cover that the
/// target has outflanked is given up first.
class FindCoverAction final : public DashAction {
    Vec3 Choose(StateController& controller) const override {
        if (IsFinite(controller.coverSpot) && !controller.coverLookup->IsSpotStillGood(controller)) {
            controller.coverSpot = Nowhere;
            controller.coverHash = -1;
        }
        const std::optional<CoverLookup::Choice> best = controller.coverLookup->GetBestCoverSpot(controller);
        if (!best) {
            return controller.coverSpot;
        }
        const Vec3 threat = controller.personalTarget;
        if (SquaredLength(best->spot - threat) < SquaredLength(controller.coverSpot - threat)) {
            controller.coverHash = best->cover;
            ClaimSpot(controller, best->spot);
        }
        return controller.coverSpot;
    }
};

/// Runs to the guard's waypoint that is nearest to the point of interest.
class GuardFindCoverAction final : public DashAction {
    Vec3 Choose(StateController& controller) const override {
        if (controller.patrolWayPoints.empty()) {
            return Nowhere;
        }
        const auto distance = [&](Vec3 post) { return SquaredLength(post - controller.personalTarget); };
        ClaimSpot(controller, std::ranges::min(controller.patrolWayPoints, {}, distance));
        return controller.coverSpot;
    }
};

class TakeCoverAction final : public Action {
public:
    explicit TakeCoverAction(const Settings& settings)
        : coverMin(settings.Or("coverMin", 2)), coverMax(settings.Or("coverMax", 5)) {}

    void OnEnableAction(StateController& controller) const override {
        EnemyVariables& variables = controller.variables;
        controller.doShot = false;
        variables.feelAlert = false;
        variables.waitInCoverTimer = 0;
        variables.coverTime = SecondsWithoutCover;
        if (IsFinite(controller.coverSpot)) {
            controller.enemyAnimation->SetCrouch(true);
            variables.coverTime = static_cast<float>(Dice().Int(coverMin, coverMax));
        }
        controller.enemyAnimation->AbortPendingAim();
        if (controller.Target()) {
            controller.enemyAnimation->TurnTowards(controller.AimTarget()->Position());
        }
    }

    void Act(StateController& controller) const override {
        if (!controller.reloading) {
            controller.variables.waitInCoverTimer += Time::Delta();
        }
        controller.variables.blindEngageTimer += Time::Delta();
    }

private:
    int coverMin;  ///< s
    int coverMax;  ///< s, exclusive
};

class ReturnToCoverAction final : public Action {
public:
    void OnEnableAction(StateController& controller) const override {
        controller.HeadFor(controller.coverSpot);
        if (!IsFinite(controller.coverSpot)) {
            return;
        }
        controller.nav->speed = controller.General().chaseSpeed;
        if (glm::distance(controller.coverSpot, controller.Position()) > AtSpotDistance) {
            controller.enemyAnimation->AbortPendingAim();
        }
    }

    void Act(StateController& controller) const override {
        if (controller.coverSpot != controller.Position()) {
            controller.focusSight = false;
        }
    }
};

/// True if the magazine is empty and the enemy has not yet spent its full time in its cover.
class TakeCoverDecision final : public Decision {
public:
    bool Decide(StateController& controller) const override {
        return controller.bullets <= 0 && controller.variables.waitInCoverTimer <= controller.variables.coverTime &&
               IsFinite(controller.coverSpot);
    }
};

/// Lets the enemy change its cover with the probability `changeCoverChance`, unless a soldier is near. False in the
/// first `waitRounds` visits to the state, and in as many after each such choice.
class AdvanceCoverDecision final : public Decision {
public:
    explicit AdvanceCoverDecision(const Settings& settings)
        : waitRounds(settings.Or("waitRounds", 1)), targetNear(settings.DecisionAt("targetNear")) {}

    void OnEnableDecision(StateController& controller) const override {
        ++controller.variables.waitRounds;
        controller.variables.advanceCoverDecision =
            Dice().Chance(static_cast<float>(controller.Class().changeCoverChance) / 100);
    }

    bool Decide(StateController& controller) const override {
        if (controller.variables.waitRounds <= waitRounds) {
            return false;
        }
        controller.variables.waitRounds = 0;
        return controller.variables.advanceCoverDecision && !targetNear->Decide(controller);
    }

private:
    int waitRounds;
    DecisionRef targetNear;
};

/// True if a soldier is near, or if nothing blocks the line to the point of interest. For the first metres, this line
/// is as wide as the enemy.
class ClearShotDecision final : public Decision {
public:
    explicit ClearShotDecision(const Settings& settings) : targetNear(settings.DecisionAt("targetNear")) {}

    bool Decide(StateController& controller) const override {
        if (targetNear->Decide(controller)) {
            return true;
        }
        if (!IsFinite(controller.personalTarget)) {
            return false;
        }
        const float room = controller.nav->radius;
        const Vec3 origin = controller.Position() + Axis::Up * (controller.General().aboveCoverHeight + room);
        const Ray line{origin, controller.personalTarget - origin};
        const QueryFilter blockers{.layers = controller.General().SightBlockers()};
        if (Physics::SphereCast(line, room, controller.Class().NearRadius(), blockers)) {
            return false;
        }
        const std::optional<RaycastHit> hit = Physics::Raycast(line, glm::length(line.direction), blockers);
        return !hit || (controller.Target() && &hit->GetEntity().Root() == &controller.AimTarget()->Root());
    }

private:
    DecisionRef targetNear;
};

/// True if a burst from here is worthwhile: the enemy has a clear shot, sees its target through a narrow gap, or was
/// just hit by it.
class StandGroundDecision final : public Decision {
public:
    explicit StandGroundDecision(const Settings& settings) : clearShot(settings.DecisionAt("clearShot")) {}

    bool Decide(StateController& controller) const override {
        return controller.variables.feelAlert || clearShot->Decide(controller) || !controller.BlockedSight();
    }

private:
    DecisionRef clearShot;
};

/// True if the enemy has a clear shot. For an enemy that has strayed too far to look for a better place, it is enough
/// that `standGround` is true.
class FightOnDecision final : public Decision {
public:
    explicit FightOnDecision(const Settings& settings)
        : clearShot(settings.DecisionAt("clearShot")),
          strayed(settings.DecisionAt("strayed")),
          standGround(settings.DecisionAt("standGround")) {}

    bool Decide(StateController& controller) const override {
        return clearShot->Decide(controller) || (strayed->Decide(controller) && standGround->Decide(controller));
    }

private:
    DecisionRef clearShot;
    DecisionRef strayed;
    DecisionRef standGround;
};

}  // namespace

void AddCoverKinds(GraphPieces& pieces) {
    pieces.AddKind<FindCoverAction>("FindCover");
    pieces.AddKind<GuardFindCoverAction>("GuardFindCover");
    pieces.AddKind<TakeCoverAction>("TakeCover");
    pieces.AddKind<ReturnToCoverAction>("ReturnToCover");
    pieces.AddKind<TakeCoverDecision>("TakeCover");
    pieces.AddKind<AdvanceCoverDecision>("AdvanceCover");
    pieces.AddKind<ClearShotDecision>("ClearShot");
    pieces.AddKind<StandGroundDecision>("StandGround");
    pieces.AddKind<FightOnDecision>("FightOn");
}

}  // namespace Kestrum::Morvask2::EnemyAI
