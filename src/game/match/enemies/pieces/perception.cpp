/// The decisions by which an enemy sees, hears and feels soldiers.
#include "engine/scene/scene.h"
#include "game/match/enemies/graph_pieces.h"
#include "game/match/enemies/state_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/target_dedector.h"

namespace Kestrum::Morvask2::EnemyAI {
namespace {

using Player::TargetDedector;

constexpr float SecondsToNotice = 1;
constexpr float AudibleNoise = 4.5f;

Vec3 SpineOf(const TargetDedector& soldier) {
    return soldier.playerBehaviour->spineTarget->Position();
}

/// Whether the point is within the enemy's angle of view. Any height between its feet and its eyes counts as level, or
/// a soldier right before it would seem too high up to be seen.
bool IsInViewCone(const StateController& controller, Vec3 point) {
    const Vec3 feet = controller.Position();
    const float level = Clamp(point.y - feet.y, 0, controller.General().aboveCoverHeight);
    const Vec3 direction = point - feet - Axis::Up * level;
    return Angle(controller.GetEntity().Forward(), direction) < controller.Class().viewAngle / 2;
}

/// Returns the nearest soldier whom `accepts` allows. `accepts` may be slow, so it is called only for soldiers who are
/// nearer than the best so far.
template <class Accepts>
Ref<TargetDedector> Nearest(const std::vector<Ref<TargetDedector>>& soldiers, Vec3 position, Accepts accepts) {
    Ref<TargetDedector> nearest;
    float nearestDistance = Infinity;
    for (const Ref<TargetDedector>& soldier : soldiers) {
        const Vec3 spine = SpineOf(*soldier);
        const float distance = SquaredLength(spine - position);
        if (distance < nearestDistance && accepts(spine)) {
            nearest = soldier;
            nearestDistance = distance;
        }
    }
    return nearest;
}

/// True once a soldier has been in plain view for a second. The time for which he hides nearby is subtracted.
class LookDecision final : public Decision {
public:
    bool Decide(StateController& controller) const override {
        const std::vector<Ref<TargetDedector>>& soldiers = controller.TargetsInRadius(controller.Class().viewRadius);
        if (soldiers.empty()) {
            return false;
        }
        const Ref<TargetDedector> seen = Nearest(soldiers, controller.Position(), [&](Vec3 spine) {
            return IsInViewCone(controller, spine) && controller.CanSee(spine);
        });

        float& timer = controller.variables.lookSenseTimer;
        timer = Clamp(timer + (seen ? Time::Delta() : -Time::Delta()), 0, SecondsToNotice);
        if (!seen || timer < SecondsToNotice) {
            return false;
        }
        timer = 0;
        controller.TakeTarget(*seen);
        return true;
    }
};

/// True if nothing hides the nearest soldier within a radius, or the one who has hit the enemy. The enemy need not face
/// him.
class FocusDecision final : public Decision {
public:
    explicit FocusDecision(const Settings& settings) : invalidateCoverSpot(settings.Or("invalidateCoverSpot", false)) {
        settings.entry["sense"].Required().ReadName(sense, {"NEAR", "PERCEPTION", "VIEW"});
    }

    bool Decide(StateController& controller) const override {
        if (sense != Sense::NEAR && controller.variables.feelAlert && !controller.BlockedSight()) {
            return true;
        }
        const Ref<TargetDedector> nearest = Nearest(controller.TargetsInRadius(Radius(controller.Class())),
                                                    controller.Position(), [](Vec3) { return true; });
        if (!nearest) {
            return false;
        }
        controller.TakeTarget(*nearest);
        if (controller.BlockedSight()) {
            return false;
        }
        if (invalidateCoverSpot) {
            controller.coverSpot = Nowhere;
        }
        controller.personalTarget = SpineOf(*nearest);
        return true;
    }

private:
    enum class Sense { NEAR, PERCEPTION, VIEW };

    float Radius(const ClassStats& stats) const {
        const std::array radii{stats.NearRadius(), stats.perceptionRadius, stats.viewRadius};
        return radii[static_cast<int>(sense)];
    }

    Sense sense = Sense::NEAR;
    bool invalidateCoverSpot;
};

/// True if a noisy soldier nearby has moved since the last check.
class HearDecision final : public Decision {
public:
    void OnEnableDecision(StateController& controller) const override { controller.MemoryOf(this).lastPos = Nowhere; }

    bool Decide(StateController& controller) const override {
        Vec3& lastPos = controller.MemoryOf(this).lastPos;
        Vec3 currentPos = lastPos;
        for (const Ref<TargetDedector>& soldier : controller.TargetsInRadius(controller.Class().perceptionRadius)) {
            if (soldier->noiseLevel < AudibleNoise) {
                continue;
            }
            currentPos = SpineOf(*soldier);
            if (IsFinite(lastPos) && currentPos != lastPos) {
                controller.personalTarget = currentPos;
                return true;
            }
        }
        lastPos = currentPos;
        return false;
    }
};

class HearGunDecision final : public Decision {
public:
    bool Decide(StateController& controller) const override {
        return std::exchange(controller.variables.hearAlert, false);
    }
};

class FeelAlertDecision final : public Decision {
public:
    bool Decide(StateController& controller) const override { return controller.variables.feelAlert; }
};

/// True until the enemy has fought for too long without sensing anybody.
class EngageDecision final : public Decision {
public:
    explicit EngageDecision(const Settings& settings)
        : isViewing(settings.DecisionAt("isViewing")), targetNear(settings.DecisionAt("targetNear")) {}

    bool Decide(StateController& controller) const override {
        float& blindSeconds = controller.variables.blindEngageTimer;
        const bool senses = isViewing->Decide(controller) || targetNear->Decide(controller);
        const bool givesUp = !senses && blindSeconds >= StateController::blindEngageTime;
        if (senses || givesUp) {
            blindSeconds = 0;
        }
        return !givesUp;
    }

private:
    DecisionRef isViewing;
    DecisionRef targetNear;
};

class NoTargetDecision final : public Decision {
public:
    bool Decide(StateController& controller) const override {
        if (controller.Target()) {
            return false;
        }
        controller.Halt();
        controller.focusSight = false;
        return true;
    }
};

/// Also true without a target.
class TargetDeadDecision final : public Decision {
public:
    bool Decide(StateController& controller) const override {
        if (controller.Target() && controller.Target()->playerBehaviour->IsAlive()) {
            return false;
        }
        controller.focusSight = false;
        return true;
    }
};

}  // namespace

void AddPerceptionKinds(GraphPieces& pieces) {
    pieces.AddKind<LookDecision>("Look");
    pieces.AddKind<FocusDecision>("Focus");
    pieces.AddKind<HearDecision>("Hear");
    pieces.AddKind<HearGunDecision>("HearGun");
    pieces.AddKind<FeelAlertDecision>("FeelAlert");
    pieces.AddKind<EngageDecision>("Engage");
    pieces.AddKind<NoTargetDecision>("NoTarget");
    pieces.AddKind<TargetDeadDecision>("TargetDead");
}

}  // namespace Kestrum::Morvask2::EnemyAI
